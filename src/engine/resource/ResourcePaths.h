/*
 * Fixed relative paths, known at compile time, from which the addresses of asset files are put
 * together.
 */
#pragma once

#include <string_view>

namespace karvo {

// Where the game's files lie, below the application's and the cache folder.
namespace ResourcePaths {
// The folders end in a slash, so a file name can follow directly. std::string::append takes a
// string_view as it is.
inline constexpr std::string_view RES_PATH = "assets/";
inline constexpr std::string_view RES_PACKAGES = "packages/";
inline constexpr std::string_view MAP_PATH = "assets/model/scene/";
inline constexpr std::string_view MAP_TEXTURE_PATH = "assets/image/scene/";
inline constexpr std::string_view TANK_PATH = "assets/model/tank/";
inline constexpr std::string_view TANK_TEXTURE_PATH = "assets/image/tank/";
// A whole file and not a folder, so nothing is to be appended. It lies below TANK_TEXTURE_PATH.
inline constexpr std::string_view TANK_SHADOW_TEXTURE_PATH = "assets/image/tank/common/TankShadowsA.atf";
inline constexpr std::string_view SOUND_PATH = "assets/sound/";
inline constexpr std::string_view COUNTRY_FLAG_PATH = "assets/ui/country/";
inline constexpr std::string_view DB_PATH = "assets/data/";
inline constexpr std::string_view STYLE_PATH = "assets/ui/style/";
inline constexpr std::string_view UPGRADE_ICON_PATH = "assets/ui/upgradeicon/";
inline constexpr std::string_view TECH_ICON_PATH = "assets/baseui/icon/technology/";
}  // namespace ResourcePaths

}  // namespace karvo
