#include <unistd.h>

namespace {

// Tests and benches run in the project's folder, wherever they are started.
[[maybe_unused]] const int moved = ::chdir(KARVO_FOLDER);

}  // namespace
