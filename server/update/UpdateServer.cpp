/*
 * Answers clients' HTTP requests for version lists and files and collects what they report. The
 * constructor registers the routes and binds the port, start runs the listening loop on its own
 * thread, and the destructor stops and joins it. The GET handlers read their file afresh from the
 * application folder, while the POST handlers turn forms into lines of text. These gather in
 * reports, the one piece of shared state that handlers change and the reason for the mutex, until
 * takeReports empties it.
 */
#include "server/update/UpdateServer.h"

#include <httplib.h>

#include <algorithm>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "base/Log.h"
#include "system/Files.h"
#include "system/Json.h"

namespace karvo {

namespace {

constexpr size_t mostReports = 1000;
constexpr size_t longestReport = 2000;
constexpr size_t longestBody = 256u << 10;
// Whoever breaks off in the middle of a request keeps one of the threads for so long.
constexpr size_t threads = 64;
constexpr int patience = 2;  // seconds

// Where the documents that a client may ask for lie in the application folder.
constexpr std::pair<const char*, const char*> documents[] = {
    {"version.inf", "version.inf"},
    {"list.inf", "list.inf"},
    {"pkgver.inf", "assets/pkgver.inf"},
    {"pkglist.inf", "assets/pkglist.inf"},
    {"pkgtankver.inf", "assets/pkgtankver.inf"},
    {"pkgtanklist.inf", "assets/pkgtanklist.inf"},
};
// The address that content/build writes, in whose place the lists get this server's own.
constexpr std::string_view writtenHost = "http://127.0.0.1:8106";

std::string replaceAll(std::string text, std::string_view from, std::string_view to) {
  // Going on behind the inserted text is what ends the loop: on port 8106 both addresses are
  // equal, and a search from the same place would find the same match forever.
  for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

std::string oneLine(std::string text) {
  // A line break in a client's text would otherwise split one report into several. The unsigned
  // type matters, because bytes of 128 and more, as in UTF-8, would be negative in a signed char
  // and be blanked too.
  std::replace_if(
      text.begin(), text.end(), [](unsigned char c) { return c < ' '; }, ' ');
  if (text.size() > longestReport) text.resize(longestReport);
  return text;
}

}  // namespace

// The constructor sets application and port before the thread starts and handlers only read them,
// so they need no lock.
struct UpdateServer::Insides {
  std::filesystem::path application;
  int port = 0;
  httplib::Server server;
  std::thread thread;
  std::mutex mutex;
  std::vector<std::string> reports;

  void sendFile(const std::string& name, httplib::Response& response) const {
    const auto safe = safeFileName(name);
    const auto bytes = safe ? readFile(application / "assets" / *safe) : std::nullopt;
    if (!bytes) {
      response.status = 404;
      return;
    }
    response.set_content(reinterpret_cast<const char*>(bytes->data()), bytes->size(), "application/octet-stream");
  }

  void sendDocument(const std::string& name, httplib::Response& response) const {
    // The requested name is only compared with the table and never becomes part of a path. A
    // missing inf matches no row and ends in a 404.
    const auto row = std::find_if(std::begin(documents), std::end(documents),
                                  [&](const auto& document) { return name == document.first; });
    const auto bytes = row == std::end(documents) ? std::nullopt : readFile(application / row->second);
    if (!bytes) {
      response.status = 404;
      return;
    }
    const auto host = fmt::format("http://127.0.0.1:{}", port);
    response.set_content(replaceAll(std::string(textOf(*bytes)), writtenHost, host), "application/json");
  }

  void log(std::string line) {
    const std::lock_guard lock(mutex);
    // When the list is full, the new line is dropped and the old ones stay, until takeReports
    // makes room.
    if (reports.size() < mostReports) reports.push_back(oneLine(std::move(line)));
  }

  void takeReport(const std::string& path, const httplib::Params& form) {
    std::string line = path;
    // The form is sorted by name, so b=2&a=1 sent to /report.asp becomes "/report.asp a=1 b=2".
    for (const auto& [name, value] : form) line += fmt::format(" {}={}", name, value);
    log(std::move(line));
  }

  // Who reports whom for what; the lines around them are left out.
  void takeAbuse(const std::string&, const httplib::Params& form) {
    const auto text = form.find("json_string");
    const auto report = text == form.end() ? Value() : parseJson(text->second).value_or(Value());
    const auto& lines = report["msg_list"].list();
    // Clamping turns a negative index into 0 instead of a huge size_t.
    const auto first = static_cast<size_t>(std::clamp<int64_t>(report["index_top_msg"].integer(), 0, UINT32_MAX));
    const auto last = static_cast<size_t>(std::clamp<int64_t>(report["index_bottom_msg"].integer(), 0, UINT32_MAX));
    // With five lines, the indexes 1 and 3 give an end of 4 and thus three lines. A bottom index
    // of 5, or one smaller than the top index, makes end equal to first, so only the heading is
    // logged.
    const size_t end = last < lines.size() && first <= last ? last + 1 : first;  // an index beyond the list is none
    log(fmt::format("abuse reported by role {} in the {}, lines: {}", report["reporter_role_id"].integer(),
                    report["msg_channel"].integer() == 0 ? "global chat" : "clan's chat", end - first));
    for (size_t i = first; i < end; ++i) {
      log(fmt::format("abuse by role {} {}: {}", lines[i]["sender_id"].integer(), lines[i]["sender_nickname"].text(),
                      lines[i]["msg_matter"].text()));
    }
  }

  // The library reads forms of up to 8 KB by itself, and a report of the chat has all of its lines.
  void serveForm(const std::string& pattern, void (Insides::*take)(const std::string&, const httplib::Params&)) {
    server.Post(pattern,
                [this, take](const httplib::Request& request, httplib::Response&, const httplib::ContentReader& read) {
                  std::string body;
                  httplib::Params form;
                  // The body arrives in pieces, and returning false breaks off the reading, so a
                  // body over the limit is dropped whole and leaves no report.
                  const bool isWhole = read([&](const char* bytes, size_t count) {
                    body.append(bytes, count);
                    return body.size() <= longestBody;
                  });
                  if (!isWhole) return;
                  httplib::detail::parse_query_text(body, form);
                  (this->*take)(request.path, form);
                });
  }
};

UpdateServer::UpdateServer(std::filesystem::path application, int port) : insides_(std::make_unique<Insides>()) {
  auto& in = *insides_;
  in.application = std::move(application);
  auto& server = in.server;
  server.set_payload_max_length(longestBody);
  server.new_task_queue = [] { return new httplib::ThreadPool(threads); };
  server.set_read_timeout(patience);
  server.set_keep_alive_timeout(patience);
  server.Get(R"((?:/IOS|/Android)?/tank\.php)", [&in](const httplib::Request& request, httplib::Response& response) {
    in.sendDocument(request.get_param_value("inf"), response);
  });
  server.Get(R"(/assets/(.+))", [&in](const httplib::Request& request, httplib::Response& response) {
    in.sendFile(request.matches[1], response);
  });
  // A package is a folder that the files bear before their own name.
  server.Get(R"(/packages/[^/]+/(.+))", [&in](const httplib::Request& request, httplib::Response& response) {
    in.sendFile(request.matches[1], response);
  });
  in.serveForm("/report.asp", &Insides::takeReport);
  // The second is where clients go by themselves.
  in.serveForm(R"(/(abuse|report_abuse/post)\.asp)", &Insides::takeAbuse);
  // Binding here and not in start lets a taken port fail in the constructor, and gives port() the
  // real number when 0 was asked for. Both ways of binding signal failure as -1.
  in.port = port == 0 ? server.bind_to_any_port("127.0.0.1") : server.bind_to_port("127.0.0.1", port) ? port : -1;
  if (in.port <= 0) throw std::runtime_error(fmt::format("cannot listen on port {}", port));
}

UpdateServer::~UpdateServer() {
  // Without start there is no thread, and the wait below would never end.
  if (!insides_->thread.joinable()) return;
  // It cannot be stopped before it runs.
  while (!insides_->server.is_running()) std::this_thread::yield();
  insides_->server.stop();
  insides_->thread.join();
}

int UpdateServer::port() const { return insides_->port; }

void UpdateServer::start() {
  insides_->thread = std::thread([this] { insides_->server.listen_after_bind(); });
}

std::vector<std::string> UpdateServer::takeReports() {
  const std::lock_guard lock(insides_->mutex);
  return std::exchange(insides_->reports, {});
}

}  // namespace karvo
