#pragma once

#include <cstdint>

namespace karvo {

// What a dialog asks, and how it looks.
struct DialogModes {
  enum Mode : uint32_t {
    ALERT_MODE = 1,
    DIALOG_YES_MODE = 2,
    DIALOG_NO_MODE = 3,  // the looks of the two buttons are swapped
    ENJOY_MODE = 7,
    ENERGY_MODE = 9,
    NO_CLOSE_MODE = 10,  // stays whatever is answered
    CHANGE_ACCOUNT_MODE = 11,
    SERVER_BONUS_MODE = 13,
    BIND_ACCOUNT_MODE = 14,
  };
  enum Style : uint32_t { STYLE_NONE = 0, STYLE_GRIL = 1 };
};

}  // namespace karvo
