#pragma once

#include <cstdint>
#include <functional>

namespace karvo {

// Shows all flags of clans above the page; `chosen` hears the one that the player confirms.
void chooseLegionFlag(uint32_t selected, std::function<void(uint32_t flag)> chosen);

}  // namespace karvo
