#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace karvo {

// The update server: version and file lists, the files themselves, and the place where clients leave their
// reports. It works on threads of its own, which touch nothing else.
class UpdateServer {
 public:
  // Port 0 takes a free one. Throws std::runtime_error where the port is taken.
  UpdateServer(std::filesystem::path application, int port);
  ~UpdateServer();

  int port() const;
  // The lists name the address of this server, which is known only now.
  void start();
  // What came in since the last call, one line each.
  std::vector<std::string> takeReports();

 private:
  struct Insides;
  std::unique_ptr<Insides> insides_;
};

}  // namespace karvo
