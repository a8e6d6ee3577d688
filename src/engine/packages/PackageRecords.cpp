/*
 * Turns the JSON lists of packages into records and keeps the rules for what may stand in them.
 * parsePackages() hands each member of the top object to IPackage::fromRows(), which reads the
 * rows with IFile::fromRow() and adds them through addFile(), so broken or repeated rows drop out
 * one by one while the rest survives. The searches run from front to back and return pointers into
 * the vectors, which hold only until the list changes.
 */
#include "engine/packages/PackageRecords.h"

#include <algorithm>

#include "system/Files.h"
#include "system/Json.h"

namespace karvo::packages {

std::optional<IFile> IFile::fromRow(const Value& row) {
  IFile file;
  file.md5 = row[0].text();
  file.file_name = row[1].text();
  file.file_size = toUint32(row[2].number());
  file.file_version = row[3].number();
  bool isGood = !file.md5.empty() && file.file_size > 0 && safeFileName(file.file_name);
  return isGood ? std::optional(std::move(file)) : std::nullopt;
}

std::string IFile::jsonSource() const { return writeJson(Value::List{md5, file_name, file_size, file_version}); }

std::optional<IPackage> IPackage::fromRows(const std::string& name, const Value& rows) {
  if (name.empty() || !rows.isList()) return std::nullopt;
  IPackage package{name, {}};
  for (const Value& row : rows.list()) {
    if (auto file = IFile::fromRow(row)) package.addFile(*file);
  }
  return package;
}

uint32_t IPackage::fileSize() const {
  uint32_t size = 0;
  for (const IFile& file : fileList) size += file.file_size;
  return size;
}

// The first file of a name wins and a later one is refused, so removing by name leaves none
// behind.
bool IPackage::addFile(const IFile& file) {
  if (file.md5.empty() || file.file_name.empty() || file.file_size == 0) return false;
  if (searchFileByFilename(file.file_name)) return false;
  fileList.push_back(file);
  return true;
}

bool IPackage::removeFile(std::string_view name) {
  IFile* file = searchFileByFilename(name);
  // The distance from the start of the array turns the pointer back into an iterator: the third
  // file gives begin() + 2.
  if (file) fileList.erase(fileList.begin() + (file - fileList.data()));
  return file != nullptr;
}

IFile* IPackage::searchFileByFilename(std::string_view name) {
  auto found = std::ranges::find(fileList, name, &IFile::file_name);
  return found == fileList.end() ? nullptr : &*found;
}

std::optional<PackageList> parsePackages(std::string_view json) {
  auto file = parseJson(json);
  if (!file || !file->isObject()) return std::nullopt;
  PackageList list;
  for (const auto& [name, rows] : file->object()) {
    auto package = IPackage::fromRows(name, rows);
    // What is there twice would be fetched at every start.
    if (package && package->fileSize() > 0 && !findPackage(list, name)) list.push_back(std::move(*package));
  }
  return list;
}

IPackage* findPackage(PackageList& list, std::string_view name) {
  auto found = std::ranges::find(list, name, &IPackage::packageName);
  return found == list.end() ? nullptr : &*found;
}

// Takes at most one "/" off the second part: "a/" and "/b" give "a/b", and so do "a" and "b".
std::string joinPath(std::string_view first, std::string_view second) {
  if (second.starts_with('/')) second.remove_prefix(1);
  return fmt::format("{}{}{}", first, first.ends_with('/') ? "" : "/", second);
}

std::string ERROR::getDescription(uint32_t code) {
  // The code is the index, so the texts must stay in the order of the ERROR constants. With six
  // texts, 5 is the last known code and 6 gives "Unknown error type: 6".
  constexpr const char* texts[] = {
      "",
      "Packages update does not support.",
      "State error, the current state does not allow to call start repeat.",
      "State error, the current state does not allow to call pause.",
      "State error, the current state does not allow to call Continue.",
      "Failed to load server packages info.",
  };
  return code < std::size(texts) ? texts[code] : fmt::format("Unknown error type: {}", code);
}

}  // namespace karvo::packages
