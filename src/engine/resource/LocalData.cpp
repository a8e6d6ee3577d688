/*
 * Keeps texts by key, through AssetFile where the platform has file access and otherwise through
 * KeyValues, where an object with the one field "value" holds the text.
 */
#include "engine/resource/LocalData.h"

#include "engine/resource/AssetFile.h"
#include "system/Files.h"

namespace karvo {

std::string LocalData::loadString(std::string_view key) {
  if (AssetFile::isFileAccessSupported()) return AssetFile::syncLoadString(key);
  return key.empty() ? std::string() : KeyValues::load(key)["value"].string();
}

bool LocalData::saveString(std::string_view key, std::string_view value) {
  if (AssetFile::isFileAccessSupported()) return AssetFile::syncSaveString(key, value);
  return !key.empty() && KeyValues::save(key, Value::Object{{"value", value}});
}

}  // namespace karvo
