#pragma once

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <fstream>
#include <stdexcept>
#include <string>

#include "tests/support/TemporaryFolder.h"

namespace karvo {

// The real program, on free ports, with a folder of its own.
class HostProcess {
 public:
  // What the date brings is only in the way of most tests.
  explicit HostProcess(bool hasOffers = false) : hasOffers_(hasOffers) { start(); }
  ~HostProcess() {
    if (const int code = stop()) {
      std::ifstream errors(folder / "errors");
      ADD_FAILURE() << "the host ended with " << code << ": " << errors.rdbuf();
    }
  }

  void start() {
    int input[2], output[2];
    if (::pipe2(input, O_CLOEXEC) != 0 || ::pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
    const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "karvo-server";
    pid_ = ::fork();
    if (pid_ == 0) {
      // It must not outlive a test that crashed.
      ::prctl(PR_SET_PDEATHSIG, SIGKILL);
      ::signal(SIGXFSZ, SIG_IGN);  // for a full disk
      ::dup2(input[0], STDIN_FILENO);
      ::dup2(output[1], STDOUT_FILENO);
      ::close(STDERR_FILENO);  // where the file cannot be opened, there is none
      ::open((folder / "errors").c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
      ::execl(program.c_str(), program.c_str(), "--port", "0", "--battle-port", "0", "--http-port", "0", "--seed", "7",
              "--assets", KARVO_ROOT, "--data", folder.c_str(), "--past-tutorial", hasOffers_ ? nullptr : "--no-offers",
              nullptr);
      ::_exit(127);
    }
    ::close(input[0]);
    ::close(output[1]);
    in_ = input[1];
    out_ = output[0];
    const auto ready = readLine();
    if (std::sscanf(ready.c_str(), "ready lobby=%d battle=%d http=%d", &port, &battlePort, &httpPort) != 3) {
      throw std::runtime_error("the host says: " + ready);
    }
  }

  // Returns its exit code.
  int stop(int signal = SIGTERM) {
    if (pid_ == 0) return 0;
    ::kill(pid_, signal);
    ::close(in_);
    ::close(out_);
    int status = 0;
    ::waitpid(std::exchange(pid_, 0), &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }

  void signal(int number) const { ::kill(pid_, number); }

  // The first line of its answer; ask only for what has one.
  std::string command(const std::string& line) {
    const std::string text = line + "\n";
    if (::write(in_, text.data(), text.size()) < 0) throw std::runtime_error("the host does not listen");
    return readLine();
  }

  size_t memory() const;         // resident, in kilobytes
  double processorTime() const;  // seconds so far
  // From now on it can open so many files more.
  void leaveFiles(size_t count) const;
  // From now on no file takes another byte.
  void fillDisk() const;

  int port = 0, battlePort = 0, httpPort = 0;
  TemporaryFolder folder;

 private:
  std::string readLine() {
    std::string line;
    for (char c; line.empty() || line.back() != '\n'; line += c) {
      pollfd file{out_, POLLIN, 0};
      if (::poll(&file, 1, 60'000) <= 0 || ::read(out_, &c, 1) != 1) throw std::runtime_error("the host is silent");
    }
    line.pop_back();
    return line;
  }

  bool hasOffers_;
  pid_t pid_ = 0;
  int in_ = -1, out_ = -1;
};

inline size_t HostProcess::memory() const {
  auto* file = std::fopen(("/proc/" + std::to_string(pid_) + "/statm").c_str(), "r");
  size_t all = 0, resident = 0;
  if (file) {
    if (std::fscanf(file, "%zu %zu", &all, &resident) != 2) resident = 0;
    std::fclose(file);
  }
  return resident * 4;
}

inline double HostProcess::processorTime() const {
  clockid_t clock{};
  timespec time{};
  if (::clock_getcpuclockid(pid_, &clock) != 0 || ::clock_gettime(clock, &time) != 0) return 0;
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

inline void HostProcess::leaveFiles(size_t count) const {
  rlimit limit{};
  ::prlimit(pid_, RLIMIT_NOFILE, nullptr, &limit);
  // The lowest free numbers are given first.
  const auto files = std::filesystem::path("/proc") / std::to_string(pid_) / "fd";
  for (limit.rlim_cur = 0; count > 0; ++limit.rlim_cur) {
    count -= !std::filesystem::is_symlink(files / std::to_string(limit.rlim_cur));
  }
  ::prlimit(pid_, RLIMIT_NOFILE, &limit, nullptr);
}

inline void HostProcess::fillDisk() const {
  const rlimit limit{};
  ::prlimit(pid_, RLIMIT_FSIZE, &limit, nullptr);
}

}  // namespace karvo
