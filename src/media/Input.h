#pragma once

#include <cstdint>
#include <string_view>

namespace karvo {

enum class PointerPhase : uint8_t { Down, Move, Up };

// A mouse or a finger, in stage pixels. The mouse has id 0; it also moves while no button is down.
struct PointerEvent {
  PointerPhase phase = PointerPhase::Move;
  int id = 0;
  double x = 0;
  double y = 0;
  bool isPressed = false;  // a button or the finger is down, for Up: was
};

struct WheelEvent {
  double x = 0;
  double y = 0;
  double delta = 0;  // 3 a notch; positive scrolls up
};

// Codes are those of Key. Nothing happens by itself on any key, the back key included.
struct KeyEvent {
  int code = 0;
  bool isDown = false;
  bool isRepeat = false;
};

// Letters and digits are their own capital ASCII codes.
namespace Key {
inline constexpr int Backspace = 8, Tab = 9, Enter = 13, Shift = 16, Control = 17, Alternate = 18, CapsLock = 20,
                     Escape = 27, Space = 32, PageUp = 33, PageDown = 34, End = 35, Home = 36, Left = 37, Up = 38,
                     Right = 39, Down = 40, Insert = 45, Delete = 46, Numpad0 = 96, F1 = 112;
inline constexpr int Menu = 0x01000012, Back = 0x01000016, Search = 0x0100001F;
}  // namespace Key

// "a", "7", "escape", "left", "f1", "back", …; 0 for a name that is none.
int keyCode(std::string_view name);

}  // namespace karvo
