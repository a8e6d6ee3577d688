#pragma once

#include <string>
#include <string_view>

namespace karvo {

class Host;

// What testers type on the host's standard input. Returns what it has to say, with line ends.
std::string runCommand(Host& host, std::string_view line);

}  // namespace karvo
