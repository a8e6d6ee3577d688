#include "system/Random.h"

#include "base/Application.h"

namespace karvo {

Random* Random::instance() { return Application::find<Random>(); }

}  // namespace karvo
