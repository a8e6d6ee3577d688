#pragma once

#include <string>
#include <string_view>

namespace karvo {

// A few texts that the player's device keeps between runs: one file a key, or one named object a key in a
// browser. Never a password: those go to Secrets.
class LocalData {
 public:
  // Some keys differ from their names, as stored by earlier versions.
  static constexpr char ACCOUNT_NAME[] = "ACCOUNT_NAME";
  static constexpr char ROLE_NICKNAME[] = "ROLE_NICKNAME";
  static constexpr char LANGUAGE_CODE[] = "LANGUAGE_CODE";
  static constexpr char LASTVIEW_GLOBE_MESSAGE[] = "LASTVIEW_GLOBE_MESSAGE";
  static constexpr char LASTVIEW_LEGION_MESSAGE[] = "LASTVIEW_LEGION_MESSAGE";
  static constexpr char LASTVIEW_GAGE_MESSAGE[] = "LASTVIEW_GAGE_MESSAGE";
  static constexpr char LAST_FACEBOOK_SIGNIN_BONUS[] = "LAST_FACEBOOK_BONUS";
  static constexpr char LAST_FACEBOOK_INVITE_BONUS[] = "LAST_FACEBOOK_INVITE_BONUS";
  static constexpr char LAST_FACEBOOK_LIKE_BONUS[] = "LAST_FACEBOOK_LIKE_BONUS";
  static constexpr char LAST_GAMECENTER_CANCEL[] = "LAST_GC_CANCEL";
  static constexpr char GOOGLE_PLAY_AUTO_LOGIN[] = "GOOGLE_PLAY_AUTO_LOGIN";
  static constexpr char GOOGLE_PLAY_NICKNAME[] = "GOOGLE_PLAY_NICKNAME";
  static constexpr char MUSIC_MUTE[] = "MUSIC_MUTE";
  static constexpr char SOUND_MUTE[] = "SOUND_MUTE";
  static constexpr char MUSIC_VOLUME[] = "MUSIC_VOLUME";
  static constexpr char SOUND_VOLUME[] = "SOUND_VOLUME";
  static constexpr char LOW_PERFORMANCE_DEVICE[] = "LOW_PERFORMANCE_DEVICE";
  static constexpr char RATE_INFO[] = "RATE_INFO";
  static constexpr char SOCIAL_TEST[] = "SOCIAL_TEST";
  static constexpr char PELLOC_INFO[] = "PELLOC_INFO";
  static constexpr char REALNAME_REG_POP_COUNT[] = "REALNAME_REG_POP_COUNT";

  // "" where nothing is stored or it cannot be read.
  static std::string loadString(std::string_view key);
  // False, and an earlier value stays, for an unsafe key, and in a file for an empty text or one over 65,535 bytes.
  static bool saveString(std::string_view key, std::string_view value);
};

}  // namespace karvo
