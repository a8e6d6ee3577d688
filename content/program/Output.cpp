/*
 * Makes files again only when their recipe has changed or they are gone. The constructor reads the
 * recipes of the last run, add() queues jobs, and run() compares the two, removes what is no
 * longer asked for and makes the rest on several threads. remember() then writes down the state
 * for the next run.
 */
#include "content/program/Output.h"

#include <fmt/format.h>

#include <atomic>
#include <mutex>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "system/Compression.h"
#include "system/Files.h"

namespace karvo {

namespace {

// Beside the files, so that removing assets/ forgets them together.
constexpr const char* memory = ".recipes";

// Threads draw indices from a shared counter until none are left. A failure does not stop the
// other work; the first one caught is thrown again at the end. hardware_concurrency() may be 0,
// hence the minimum of one thread.
void parallel(size_t count, const std::function<void(size_t)>& work) {
  std::atomic<size_t> next = 0;
  std::mutex mutex;
  std::exception_ptr failure;
  const auto loop = [&] {
    for (size_t i = next++; i < count; i = next++) {
      try {
        work(i);
      } catch (...) {
        const std::lock_guard lock(mutex);
        if (!failure) failure = std::current_exception();
      }
    }
  };
  std::vector<std::jthread> threads(std::max(1u, std::thread::hardware_concurrency()));
  for (auto& thread : threads) thread = std::jthread(loop);
  // Destroying a jthread joins it, so `failure` is read only after all work has ended.
  threads.clear();
  if (failure) std::rethrow_exception(failure);
}

}  // namespace

Output::Output(std::filesystem::path root, std::string salt) : root_(std::move(root)), salt_(std::move(salt)) {
  const auto bytes = readFile(root_ / memory);
  if (!bytes) return;
  std::istringstream lines{std::string(textOf(*bytes))};
  std::string recipe;
  Product product;
  std::string name;
  // The name comes last and is read to the end of the line, so it may contain blanks.
  while (lines >> recipe >> product.md5 >> product.size && std::getline(lines >> std::ws, name)) {
    recipes_[name] = recipe;
    products_[name] = product;
  }
}

// The salt goes into each hash, so a new salt makes every job due again.
void Output::add(std::vector<std::string> names, const std::string& recipe, std::function<std::vector<Bytes>()> make) {
  jobs_.push_back({std::move(names), md5(bytesOf(salt_ + recipe)), std::move(make)});
}

void Output::add(const std::string& name, Bytes content) {
  const std::string recipe(textOf(content));
  add({name}, recipe, [content = std::move(content)] { return std::vector<Bytes>{content}; });
}

void Output::run() {
  std::vector<const Job*> due;
  std::map<std::string, std::string> wanted;
  // One missing or outdated file makes the whole job due, since make() yields all its files at
  // once. `due` points into jobs_, which must not grow meanwhile.
  for (const auto& job : jobs_) {
    bool isDue = false;
    for (const auto& name : job.names) {
      if (!wanted.emplace(name, job.recipe).second) throw std::runtime_error(name + " would be made twice");
      const auto known = recipes_.find(name);
      isDue |= known == recipes_.end() || known->second != job.recipe || !std::filesystem::exists(root_ / name);
    }
    if (isDue) due.push_back(&job);
  }
  // Both maps lose the name together, because remember() expects a product for each recipe.
  std::erase_if(recipes_, [&](const auto& entry) {
    if (wanted.contains(entry.first)) return false;
    std::filesystem::remove(root_ / entry.first);
    products_.erase(entry.first);
    return true;
  });
  std::mutex mutex;
  const auto finish = [&](const std::string& name, const std::string& recipe, const Bytes& content) {
    if (!writeFile(root_ / name, content)) throw std::runtime_error("cannot write " + name);
    const Product product{md5(content), content.size()};
    const std::lock_guard lock(mutex);
    recipes_[name] = recipe;
    products_[name] = product;
    ++made_;
  };
  try {
    parallel(due.size(), [&](size_t i) {
      const auto contents = due[i]->make();
      for (size_t n = 0; n < due[i]->names.size(); ++n) finish(due[i]->names[n], due[i]->recipe, contents.at(n));
    });
  } catch (...) {
    // What was finished before the failure is kept, so the next run need not make it again.
    remember();
    throw;
  }
  remember();
}

void Output::remember() const {
  std::string text;
  for (const auto& [name, recipe] : recipes_) {
    const auto& product = products_.at(name);
    text += fmt::format("{} {} {} {}\n", recipe, product.md5, product.size, name);
  }
  writeFile(root_ / memory, bytesOf(text));
}

}  // namespace karvo
