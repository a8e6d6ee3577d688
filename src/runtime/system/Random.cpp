/*
 * Asks the Application for its Random anew on each call.
 */
#include "runtime/system/Random.h"

#include "framework/utils/Application.h"

namespace karvo {

Random* Random::instance() { return Application::find<Random>(); }

}  // namespace karvo
