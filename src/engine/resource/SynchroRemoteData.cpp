/*
 * Brings the cached resources up to the server's version. startSynchronization clears a cache that
 * the installed game has overtaken, then checkVersion fetches the version file; onVersion ends,
 * resumes the saved journal or fetches the list, from which onList works out what to remove and
 * download. runJournal carries that out, and each finished download shortens the journal on disk
 * before checkEnd chooses between finish and retry. The journal is saved before the list, and the
 * list before the version, so that a run cut off midway can be resumed.
 */
#include "engine/resource/SynchroRemoteData.h"

#include <unordered_set>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Reports.h"
#include "base/ZQUtility.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LocalData.h"
#include "system/Compression.h"
#include "system/Files.h"
#include "system/Json.h"

namespace karvo {

namespace {

constexpr char versionFile[] = "version.inf";
constexpr char listFile[] = "list.inf";
constexpr char journalFile[] = "update.inf";
constexpr std::string_view resources = "/assets/";
constexpr char tankPackages[] = "pkgtanklist.inf";
constexpr uint32_t mostRetries = 2;

void warn(const std::string& text) { ClientLog::push("WRONG", "SynchroRemoteData", text); }

std::optional<Value> parse(const std::optional<Bytes>& bytes) {
  return bytes ? parseJson(textOf(*bytes)) : std::nullopt;
}

std::optional<double> numberOf(const Value& value) {
  return value.isNumber() || value.isText() ? parseNumber(value.text()) : std::nullopt;
}

// What a version file says, or what is wrong with it.
struct Version {
  double number = 0;
  std::string fault;
  bool isJson = false;

  explicit Version(const std::optional<Bytes>& bytes) {
    auto file = parse(bytes);
    isJson = file.has_value();
    if (!file) return;
    auto ver = numberOf((*file)["ver"]);
    if (!(*file)["ver"]) {
      fault = "Missing (ver) setting value from ";
    } else if (!(*file)["count"]) {
      fault = "Missing (count) setting value from ";
    } else if (!ver || !numberOf((*file)["count"])) {
      fault = "Illegal value of Version/FileCount from ";
    }
    // An unreadable number counts as 0, so clearOldCache ranks such a file below one with a
    // positive version.
    number = ver.value_or(0);
  }
};

}  // namespace

SynchroRemoteData::Task::Task(std::string kind, std::string name, std::string address)
    : type(std::move(kind)), filename(std::move(name)), url(std::move(address)) {
  line = writeJson(Value::Object{{"type", type}, {"filename", filename}, {"url", url}});
}

// Where nothing can be kept there is nothing to wait for, from the beginning.
SynchroRemoteData::SynchroRemoteData() : isCompleted_(!AssetFile::isFileAccessSupported()), isSucceed_(isCompleted_) {}

SynchroRemoteData* SynchroRemoteData::instance() { return &Application::current()->ensure<SynchroRemoteData>(); }

std::optional<SynchroRemoteData::FileList> SynchroRemoteData::parseList(const std::optional<Bytes>& bytes) {
  auto file = parse(bytes);
  if (!file || !(*file)["resource"].isList()) return std::nullopt;
  FileList list;
  list.root = (*file)["root"].text();
  for (const Value& row : (*file)["resource"].list()) {
    // A row holds the checksum first and then the name: ["ab12", "ui/a.png"] ends up as
    // checksums["ui/a.png"] = "ab12".
    std::string name = row[1].text();
    if (name.empty() || name.ends_with('/') || !safeFileName("assets/" + name)) continue;
    // The map comes first, as the next line moves the name away. For a repeated name it keeps the
    // last checksum, while files holds both rows.
    list.checksums[name] = row[0].text();
    list.files.emplace_back(std::move(name), row[0].text());
  }
  return list;
}

SynchroRemoteData::Journal SynchroRemoteData::readJournal() {
  Journal journal;
  auto file = parse(AssetFile::syncLoadFileFromCacheFolder(journalFile));
  if (!file) return journal;
  for (const Value& task : file->list()) {
    const std::string& name = task["filename"].string();
    const std::string& url = task["url"].string();
    // download cuts the length of this prefix off the name to look up its checksum, so a name
    // without it must not get into the journal.
    if (!name.starts_with(resources) || !safeFileName(name)) continue;
    // A download from nowhere would never end.
    if (task["type"].string() != "REMOVE" && url.empty()) continue;
    journal.emplace_back(task["type"].string(), name, url);
  }
  return journal;
}

bool SynchroRemoteData::writeJournal(const Journal& journal) {
  if (journal.empty()) return AssetFile::syncDeleteFile(journalFile);
  std::string text = "[\r\n";
  text.reserve(journal.size() * (journal.back().line.size() + 16));
  for (const Task& task : journal) {
    text += task.line;
    // Comparing addresses finds the last task, which gets no comma because JSON allows none before
    // the bracket.
    text += &task == &journal.back() ? "\r\n" : ",\r\n";
  }
  return AssetFile::syncSaveFile(journalFile, text + "]\r\n");
}

void SynchroRemoteData::addEmptied(Journal& journal, const FileList& list) {
  const std::string noContent = md5({});
  for (const auto& [name, checksum] : list.files) {
    const std::string file = "/assets/" + name;
    const auto path = Files::instance()->path(Folder::Cache, file);
    std::error_code error;
    // With an error code, file_size gives the largest value for a file that is not there, so
    // missing files are passed over and those of zero length go on. A file that is meant to be
    // empty has the checksum of no content.
    if (!path || std::filesystem::file_size(*path, error) != 0 || checksum == noContent) continue;
    if (std::ranges::find(journal, file, &Task::filename) != journal.end()) continue;
    journal.emplace_back("DOWNLOAD", file, list.root + "/" + name);
  }
}

void SynchroRemoteData::fetchAgain(const std::string& file) {
  auto list = parseList(AssetFile::syncLoadFile(listFile));
  std::string_view name = file;
  if (!list || !name.starts_with("assets/")) return;
  name.remove_prefix(7);
  Journal journal = readJournal();
  // An older task for the same file gives way whatever its letter case, so the file stands in the
  // journal once. For assets/db/zone.db the new task names /assets/db/zone.db and the address is
  // the root followed by /db/zone.db.
  std::erase_if(journal, [&](const Task& task) {
    return ZQUtility::lowerCase(task.filename) == ZQUtility::lowerCase("/" + file);
  });
  journal.emplace_back("DOWNLOAD", "/" + file, list->root + "/" + std::string(name));
  writeJournal(journal);
}

void SynchroRemoteData::startSynchronization() {
  isCompleted_ = isSucceed_ = false;
  retries_ = 0;
  readLabel();
  if (!AssetFile::isFileAccessSupported()) return finish(true);  // nowhere to keep what it would fetch
  clearOldCache();
  checkVersion();
}

void SynchroRemoteData::giveUp() {
  loads_.clear();
  finish(false);
}

void SynchroRemoteData::readLabel() {
  label_ = {};
  std::string language = ZQUtility::lowerCase(LocalData::loadString(LocalData::LANGUAGE_CODE));
  // The label is looked up in lower case with an underscore: zh-CN becomes zh_cn. Only the first
  // dash is changed.
  if (auto dash = language.find('-'); dash != language.npos) language[dash] = '_';
  auto bytes = AssetFile::syncLoadFile("assets/ui/splash/downloading.json");
  if (!bytes) return;
  std::string_view text = textOf(*bytes);
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  auto file = parseJson(text);
  if (!file) return;
  const Value& labels = (*file)["DOWNLOADING"];
  if (labels[language].isText()) label_.text = labels[language].string();
  if (labels["T26"].isObject()) label_.style = labels["T26"];
}

// What the installed game brings itself must not be hidden by older downloads.
void SynchroRemoteData::clearOldCache() {
  if (!AssetFile::isCacheFileExist(versionFile)) return;
  double shipped = Version(AssetFile::syncLoadFileFromAppFolder(versionFile)).number;
  double cached = Version(AssetFile::syncLoadFileFromCacheFolder(versionFile)).number;
  // With 12 shipped and 10 cached the whole cache is outdated. With 12 and 12 it stays and only
  // the journal is dealt with; with 10 and 12 nothing is touched.
  if (shipped > cached) {
    AssetFile::syncDeleteFolder("assets");
    for (const char* file : {tankPackages, listFile, journalFile}) AssetFile::syncDeleteFile(file);
    // Last, so that a run that is cut off here does all of it again.
    AssetFile::syncDeleteFile(versionFile);
  } else if (shipped == cached) {
    // At equal versions the installed game already has what these downloads were to bring, so the
    // cached copies that would hide it are deleted and the journal is dropped.
    for (const Task& task : readJournal()) {
      bool isShipped = Files::instance()->exists(Folder::Application, task.filename);
      if (task.type == "DOWNLOAD" && isShipped) AssetFile::syncDeleteFile(task.filename);
    }
    AssetFile::syncDeleteFile(journalFile);
  }
}

void SynchroRemoteData::load(const std::string& url, void (SynchroRemoteData::*arrived)(const Bytes&),
                             const std::string& failure) {
  auto* files = AssetFile::instance();
  uint32_t task = files->loadFile(
      url, [this, arrived](uint32_t, const std::string&, const Bytes& bytes) { (this->*arrived)(bytes); },
      [this, failure](uint32_t, const std::string& uri) {
        warn(failure + " <URI>" + uri);
        retry();
      });
  loads_.push_back(files->guard(task));
}

void SynchroRemoteData::checkVersion() {
  // Retries come through here too, so the counts of the last attempt must not carry over. retries_
  // is left alone, or its limit would not hold.
  left_ = failed_ = total_ = 0;
  isTableMissing_ = false;
  loads_.clear();
  load(configuration().URI_RESOURCE_PRIMARY_VERSION, &SynchroRemoteData::onVersion,
       "Download remote version info file failed!");
}

void SynchroRemoteData::onVersion(const Bytes& bytes) {
  const std::string& uri = configuration().URI_RESOURCE_PRIMARY_VERSION;
  Version remote(bytes);
  if (!remote.isJson) {
    warn("Parse JSON (remote)version.inf failed! <URI>" + uri);
    return retry();
  }
  if (!remote.fault.empty()) {
    warn(remote.fault + "(remote)version.inf <URI>" + uri);
    return finish(true);
  }
  remoteVersion_ = bytes;

  auto localBytes = AssetFile::syncLoadFile(versionFile);
  Version local(localBytes);
  std::string fault = !localBytes            ? "Load local version.inf failed"
                      : !local.isJson        ? "JSON.parse local version.inf failed"
                      : !local.fault.empty() ? local.fault + "(local)version.inf"
                                             : "";
  if (!fault.empty()) warn(fault + ", direct to download list.inf and update files.");
  // Local 10 against remote 12 fetches the list, as does a local file that cannot be read. Local
  // 12 against 10 warns and ends with success, and equal numbers go on to what the journal left
  // over.
  if (!fault.empty() || local.number < remote.number) {
    load(configuration().URI_RESOURCE_FULL_LIST, &SynchroRemoteData::onList,
         "Download remote resources list file (list.inf) failed!");
    return;
  }
  if (local.number > remote.number) {
    warn("Client has downloaded a lower version info file. CLIENT_VERSION_INF: " + numberText(local.number) +
         " SERVER_VERSION_INF: " + numberText(remote.number));
    return finish(true);
  }
  const bool hasJournal = AssetFile::isCacheFileExist(journalFile);
  journal_ = readJournal();
  remoteList_ = parseList(AssetFile::syncLoadFile(listFile)).value_or(FileList());
  addEmptied(journal_, remoteList_);
  if (!journal_.empty()) return runJournal();
  if (hasJournal) {
    AssetFile::syncDeleteFile(journalFile);
    warn("Whitout new version resource found, and there is an illegal task list (update.inf) exist in local folder.");
  }
  finish(true);
}

void SynchroRemoteData::onList(const Bytes& bytes) {
  auto remote = parseList(bytes);
  if (!remote) {
    warn("Parse JSON files list (remote)list.inf failed! <URI>" + configuration().URI_RESOURCE_FULL_LIST);
    return retry();
  }
  auto localBytes = AssetFile::syncLoadFile(listFile);
  auto local = parseList(localBytes);
  // A damaged list would bar the way for ever. That of the installed game costs only some more downloads.
  if (localBytes && !local && AssetFile::syncDeleteFile(listFile)) local = parseList(AssetFile::syncLoadFile(listFile));
  if (!local) {
    warn(localBytes ? "JSON.parse local list.inf failed, resources updating aborted!"
                    : "Load local list.inf failed, resources updating aborted!");
    return finish(true);
  }

  Journal changes;
  // From local a:1, b:2 and remote b:3, c:4 this makes REMOVE a, DOWNLOAD b and DOWNLOAD c. Equal
  // checksums on both sides make no task.
  for (const auto& [name, checksum] : local->files) {
    if (!remote->checksums.contains(name)) changes.emplace_back("REMOVE", "/assets/" + name, "");
  }
  for (const auto& [name, checksum] : remote->files) {
    auto found = local->checksums.find(name);
    if (found != local->checksums.end() && found->second == checksum) continue;
    changes.emplace_back("DOWNLOAD", "/assets/" + name, remote->root + "/" + name);
  }
  // What an earlier run left to do stays, unless it is about the same files.
  std::unordered_set<std::string> changed;
  for (const Task& task : changes) changed.insert(ZQUtility::lowerCase(task.filename));
  journal_ = readJournal();
  // The new task carries the address from the new list, so the old download of that file gives way
  // and the file is not fetched twice.
  std::erase_if(journal_, [&](const Task& task) {
    return task.type == "DOWNLOAD" && changed.contains(ZQUtility::lowerCase(task.filename));
  });
  std::ranges::move(changes, std::back_inserter(journal_));
  // download looks checksums up in remoteList_, so it must hold the new list before runJournal.
  remoteList_ = std::move(*remote);
  addEmptied(journal_, remoteList_);

  // Without its journal the new list would claim files that are not there.
  if (writeJournal(journal_)) saveRemoteFiles(bytes);
  if (journal_.empty()) {
    warn("No different found from (list.inf).");
    return finish(true);
  }
  runJournal();
}

void SynchroRemoteData::saveRemoteFiles(const Bytes& list) const {
  // The version goes last. If the run is cut off before it, the old number is still there and the
  // next start compares the lists again; the new number alone would vouch for a list that was not
  // saved.
  if (AssetFile::syncSaveFile(listFile, list)) AssetFile::syncSaveFile(versionFile, remoteVersion_);
}

void SynchroRemoteData::runJournal() {
  total_ = static_cast<uint32_t>(journal_.size());
  for (const Task& task : journal_) {
    // Removals are carried out before they leave the journal, so a run cut off here repeats them.
    // They also come before the downloads start, so an old removal cannot delete a new file.
    if (task.type == "REMOVE") AssetFile::syncDeleteFile(task.filename);
  }
  std::erase_if(journal_, [](const Task& task) { return task.type != "DOWNLOAD"; });
  writeJournal(journal_);
  left_ = static_cast<uint32_t>(journal_.size());
  if (journal_.empty()) return finish(true);
  // Walks a copy, because onDownloaded erases finished tasks from journal_.
  for (const Task& task : Journal(journal_)) download(task);
}

void SynchroRemoteData::download(const Task& task) {
  auto* files = AssetFile::instance();
  auto found = remoteList_.checksums.find(std::string_view(task.filename).substr(resources.size()));
  std::string checksum = found == remoteList_.checksums.end() ? "" : found->second;
  // Set as soon as bytes arrive, even if the checksum then fails, which lets onDownloadFailed tell
  // a damaged file from one that the server did not give.
  auto wasReceived = std::make_shared<bool>(false);
  uint32_t id = files->loadFile(
      task.url, [this, task](uint32_t, const std::string&, const Bytes& bytes) { onDownloaded(task, bytes); },
      [this, task, wasReceived](uint32_t, const std::string&) { onDownloadFailed(task, *wasReceived); }, 2,
      [checksum, wasReceived](const Bytes& received, const Bytes& unpacked) {
        *wasReceived = true;
        return AssetFile::hasMd5(checksum, received, unpacked);
      });
  loads_.push_back(files->guard(id));
}

void SynchroRemoteData::onDownloaded(const Task& task, const Bytes& bytes) {
  // The file is saved before its task leaves the journal. A cut between the two costs a second
  // download; the other order would lose the file.
  if (!AssetFile::syncSaveFile(task.filename, bytes)) return onDownloadFailed(task, true);
  auto done = std::ranges::find(journal_, task.filename, &Task::filename);
  if (done != journal_.end()) journal_.erase(done);
  writeJournal(journal_);
  left_ = static_cast<uint32_t>(journal_.size());
  checkEnd();
}

// The game does not start without a table that the server refuses to give; a full disk or a damaged
// file leaves the one that is there.
void SynchroRemoteData::onDownloadFailed(const Task& task, bool wasReceived) {
  warn("Download file failed! <URI>" + task.url);
  ++failed_;
  if (!wasReceived && task.url.size() > 3 && task.url.ends_with(".db")) isTableMissing_ = true;
  checkEnd();
}

void SynchroRemoteData::checkEnd() {
  // Failed tasks stay in the journal, so left_ counts them too. Of 5 tasks with 2 failures, the
  // third success brings left_ down to 2, equal to failed_, and the run is over; at 3 against 2
  // one is still on its way.
  if (left_ > failed_) return;
  if (failed_ > 0) {
    ClientLog::push("INFO", "SynchroRemoteData",
                    fmt::format("Just did resource synchro to new version. {} task(s) failed.", failed_));
  }
  if (isTableMissing_) {
    // Starts over from the version file. With list and version already saved, the equal numbers
    // lead straight to the journal, which still holds the files that failed.
    retry();
  } else {
    finish(true);
  }
}

void SynchroRemoteData::retry() {
  // The count is raised first: 1 and 2 start again, 3 ends without success. Only
  // startSynchronization sets it back.
  if (++retries_ <= mostRetries) {
    checkVersion();
  } else {
    finish(false);
  }
}

void SynchroRemoteData::finish(bool isSucceed) {
  isSucceed_ = isSucceed;
  isCompleted_ = true;
}

}  // namespace karvo
