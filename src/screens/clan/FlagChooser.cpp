/*
 * Answers a call for the flags with one dialog, made through the shared Presenter.
 */
#include "screens/clan/FlagChooser.h"

#include "lobby/Presenter.h"

namespace karvo {

void chooseLegionFlag(uint32_t /*selected*/, std::function<void(uint32_t flag)> /*chosen*/) {
  Presenter::instance().createDialog({.content = "NOT_BUILT_YET", .style = 1});
}

}  // namespace karvo
