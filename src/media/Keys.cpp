/*
 * Turns key names and SDL key events into one set of integer codes, so that a key named in text
 * can be compared with a key pressed. Both functions try rules for letters, digits, function keys
 * and numpad digits first, then search the same table for the rest. What neither finds becomes 0.
 * A new key needs a table row or a rule in both functions, or it is known in one direction only.
 */
#include <SDL.h>

#include <algorithm>
#include <cctype>
#include <string>

#include "media/Input.h"
#include "media/SdlKeys.h"

namespace karvo {

namespace {

// Several rows may share a name, one for each physical key, such as the two Shift keys. A search
// by name stops at the first, so rows of one name must keep the same code.
struct KeyRow {
  const char* name;
  int code;
  SDL_Scancode scan;
};

// Letters, digits and function keys follow rules, see below.
constexpr KeyRow kKeys[] = {
    {"backspace", Key::Backspace, SDL_SCANCODE_BACKSPACE},
    {"tab", Key::Tab, SDL_SCANCODE_TAB},
    {"enter", Key::Enter, SDL_SCANCODE_RETURN},
    {"enter", Key::Enter, SDL_SCANCODE_KP_ENTER},
    {"shift", Key::Shift, SDL_SCANCODE_LSHIFT},
    {"shift", Key::Shift, SDL_SCANCODE_RSHIFT},
    {"control", Key::Control, SDL_SCANCODE_LCTRL},
    {"control", Key::Control, SDL_SCANCODE_RCTRL},
    {"alt", Key::Alternate, SDL_SCANCODE_LALT},
    {"alt", Key::Alternate, SDL_SCANCODE_RALT},
    {"capslock", Key::CapsLock, SDL_SCANCODE_CAPSLOCK},
    {"escape", Key::Escape, SDL_SCANCODE_ESCAPE},
    {"space", Key::Space, SDL_SCANCODE_SPACE},
    {"pageup", Key::PageUp, SDL_SCANCODE_PAGEUP},
    {"pagedown", Key::PageDown, SDL_SCANCODE_PAGEDOWN},
    {"end", Key::End, SDL_SCANCODE_END},
    {"home", Key::Home, SDL_SCANCODE_HOME},
    {"left", Key::Left, SDL_SCANCODE_LEFT},
    {"up", Key::Up, SDL_SCANCODE_UP},
    {"right", Key::Right, SDL_SCANCODE_RIGHT},
    {"down", Key::Down, SDL_SCANCODE_DOWN},
    {"insert", Key::Insert, SDL_SCANCODE_INSERT},
    {"delete", Key::Delete, SDL_SCANCODE_DELETE},
    {"menu", Key::Menu, SDL_SCANCODE_MENU},
    {"menu", Key::Menu, SDL_SCANCODE_APPLICATION},
    {"back", Key::Back, SDL_SCANCODE_AC_BACK},
    {"search", Key::Search, SDL_SCANCODE_AC_SEARCH},
    {"semicolon", 186, SDL_SCANCODE_SEMICOLON},
    {"equals", 187, SDL_SCANCODE_EQUALS},
    {"comma", 188, SDL_SCANCODE_COMMA},
    {"minus", 189, SDL_SCANCODE_MINUS},
    {"period", 190, SDL_SCANCODE_PERIOD},
    {"slash", 191, SDL_SCANCODE_SLASH},
    {"backquote", 192, SDL_SCANCODE_GRAVE},
    {"leftbracket", 219, SDL_SCANCODE_LEFTBRACKET},
    {"backslash", 220, SDL_SCANCODE_BACKSLASH},
    {"rightbracket", 221, SDL_SCANCODE_RIGHTBRACKET},
    {"quote", 222, SDL_SCANCODE_APOSTROPHE},
    {"numpadmultiply", 106, SDL_SCANCODE_KP_MULTIPLY},
    {"numpadadd", 107, SDL_SCANCODE_KP_PLUS},
    {"numpadsubtract", 109, SDL_SCANCODE_KP_MINUS},
    {"numpaddecimal", 110, SDL_SCANCODE_KP_PERIOD},
    {"numpaddivide", 111, SDL_SCANCODE_KP_DIVIDE},
};

}  // namespace

// Case counts except for a single letter: "a" and "A" both give 65, but "Escape" gives 0.
int keyCode(std::string_view name) {
  if (name.size() == 1 && std::isalnum(static_cast<unsigned char>(name[0]))) return std::toupper(name[0]);
  // Reads the one or two digits after the prefix; -1 means that the name has another form or the
  // value is out of range. "numpadadd" has three characters after its prefix, so it goes on to the
  // table.
  auto number = [&](std::string_view prefix, int low, int high) {
    if (name.size() <= prefix.size() || name.size() > prefix.size() + 2 || name.substr(0, prefix.size()) != prefix)
      return -1;
    int value = 0;
    for (char digit : name.substr(prefix.size())) {
      if (digit < '0' || digit > '9') return -1;
      value = value * 10 + digit - '0';
    }
    return value >= low && value <= high ? value : -1;
  };
  if (int f = number("f", 1, 12); f > 0) return Key::F1 + f - 1;
  // Zero is a real digit here, so failure has to be negative: "numpad0" gives 96, "numpad7" 103.
  if (int digit = number("numpad", 0, 9); digit >= 0) return Key::Numpad0 + digit;
  auto row = std::find_if(std::begin(kKeys), std::end(kKeys), [&](const KeyRow& key) { return name == key.name; });
  return row == std::end(kKeys) ? 0 : row->code;
}

int keyCodeOf(const SDL_Keysym& key) {
  // Letters go by what is printed on the keys, except where that is no Latin letter.
  if (key.sym >= 'a' && key.sym <= 'z') return key.sym - 'a' + 'A';
  const int scan = key.scancode;
  // SDL puts 0 after 9, on the keypad too, so zero needs a line of its own.
  if (scan >= SDL_SCANCODE_1 && scan <= SDL_SCANCODE_9) return '1' + scan - SDL_SCANCODE_1;
  if (scan == SDL_SCANCODE_0) return '0';
  if (scan >= SDL_SCANCODE_F1 && scan <= SDL_SCANCODE_F12) return Key::F1 + scan - SDL_SCANCODE_F1;
  if (scan >= SDL_SCANCODE_KP_1 && scan <= SDL_SCANCODE_KP_9) return Key::Numpad0 + 1 + scan - SDL_SCANCODE_KP_1;
  if (scan == SDL_SCANCODE_KP_0) return Key::Numpad0;
  // In a Cyrillic layout the key in the place of A has a symbol above 127, and its position gives
  // 65.
  if (scan >= SDL_SCANCODE_A && scan <= SDL_SCANCODE_Z && key.sym > 127) return 'A' + scan - SDL_SCANCODE_A;
  auto row = std::find_if(std::begin(kKeys), std::end(kKeys), [&](const KeyRow& k) { return k.scan == scan; });
  return row == std::end(kKeys) ? 0 : row->code;
}

}  // namespace karvo
