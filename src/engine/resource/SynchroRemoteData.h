#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "base/Value.h"
#include "system/ByteArray.h"

namespace karvo {

// Brings the downloaded files to the version that the update server publishes. What is left to do stands
// in a journal, so an interrupted run goes on at the next start.
class SynchroRemoteData {
 public:
  static SynchroRemoteData* instance();  // made on first use
  SynchroRemoteData();

  void startSynchronization();
  void giveUp();  // ends it without success; what is left to do waits for the next start
  bool isCompleted() const { return isCompleted_; }
  // False only where the game cannot start; files that failed come again at the next start.
  bool isSucceed() const { return isSucceed_; }
  bool hasFailed() const { return isCompleted_ && !isSucceed_; }
  uint32_t totalTaskCount() const { return total_; }
  uint32_t currentTaskCount() const { return left_ - std::min(left_, failed_); }  // still under way

  // What the bar shows while it downloads, in the player's language, and its style for LT.
  const std::string& downloadLocalString() const { return label_.text; }
  const Value& downloadLocalStyle() const { return label_.style; }

  // For a downloaded file that turned out to be damaged: the next start fetches it.
  static void fetchAgain(const std::string& file);

 private:
  struct Task {
    Task(std::string kind, std::string name, std::string address);
    std::string type;  // "DOWNLOAD" or "REMOVE"
    std::string filename;
    std::string url;
    std::string line;  // of the journal, which is written after every download
  };
  struct FileList {
    std::string root;
    std::vector<std::pair<std::string, std::string>> files;  // name, checksum
    std::map<std::string, std::string, std::less<>> checksums;
  };
  using Journal = std::vector<Task>;
  struct Label {
    std::string text = "DOWNLOADING";
    Value style = Value::Object{{"size", 22}, {"align", "center"}, {"color", "D0CABD"}};
  };

  static std::optional<FileList> parseList(const std::optional<Bytes>& bytes);
  static Journal readJournal();
  static bool writeJournal(const Journal& journal);
  // What a power cut leaves of the last downloads are empty files.
  static void addEmptied(Journal& journal, const FileList& list);
  static void clearOldCache();

  void readLabel();
  void load(const std::string& url, void (SynchroRemoteData::*arrived)(const Bytes&), const std::string& failure);
  void checkVersion();
  void onVersion(const Bytes& bytes);
  void onList(const Bytes& bytes);
  void saveRemoteFiles(const Bytes& list) const;
  void download(const Task& task);
  void runJournal();
  void onDownloaded(const Task& task, const Bytes& bytes);
  void onDownloadFailed(const Task& task, bool wasReceived);
  void checkEnd();
  void retry();
  void finish(bool isSucceed);

  bool isCompleted_;
  bool isSucceed_;
  uint32_t left_ = 0;
  uint32_t failed_ = 0;
  uint32_t total_ = 0;
  uint32_t retries_ = 0;
  bool isTableMissing_ = false;
  Bytes remoteVersion_;
  FileList remoteList_;
  Journal journal_;
  std::vector<Handle> loads_;
  Label label_;
};

}  // namespace karvo
