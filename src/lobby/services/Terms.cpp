/*
 * Keeps the game waiting until the age service has given its answer. A Gate held by the
 * application owns the service, its listener and two flags. start() opens the session, the status
 * events then show the dialog or complete the gate, and onResume() shows the dialog again while an
 * answer is still due. Where the session cannot be started, the gate is completed at once.
 */
#include "lobby/services/Terms.h"

#include "base/Application.h"
#include "lobby/services/Offers.h"
#include "lobby/services/Service.h"
#include "system/Timers.h"

namespace karvo {

namespace {

constexpr int64_t resumeDelay = 100;

struct Gate {
  Gate() {
    events = service.listen([this](const std::string& code, const std::string&) { onStatus(code); });
  }

  void onStatus(const std::string& code) {
    if (code == "AGE_VERIFICATION_PENDING_DIALOG_DISPLAY") {
      service.call("showTermsUI");
      displayTermsUIOnResume = !allowEnterGame;
    } else if (code == "AGE_VERIFICATION_CRITERIA_MET" || code == "AGE_VERIFICATION_CRITERIA_NOT_MET") {
      complete();
    }
  }

  // Either answer about the age leads into the game.
  void complete() {
    displayTermsUIOnResume = false;
    allowEnterGame = true;
    events.reset();
    resume.reset();
    // The session is closed before the next line drops the service that the call needs.
    service.call("closeTermsSession");
    service = Service();
    Offers::isSupported();
  }

  Service service{"com.brevano.offers.ane.Terms"};
  // Taken once when the gate is built, so it still tells what was found after complete() has
  // emptied the service. It must be declared below service, from which it is initialised.
  const bool isSupported = static_cast<bool>(service);
  bool allowEnterGame = false;
  bool displayTermsUIOnResume = false;
  Handle events;
  Handle resume;
};

Gate& gate() { return Application::current()->ensure<Gate>(); }

}  // namespace

bool Terms::isSupported() { return gate().isSupported; }
bool Terms::allowEnterGame() { return gate().allowEnterGame; }

void Terms::start() {
  auto& terms = gate();
  // Two flags that the publisher leaves off, and how strict to be.
  if (!terms.service.call("initialiseTermsSession", {false, false, "FULLY_COMPLIANT"})) terms.complete();
}

void Terms::onResume() {
  auto& terms = gate();
  if (!terms.displayTermsUIOnResume) return;
  // The handle is kept in the gate so that complete() can drop a showing that is still waiting
  // when the answer arrives within the 100 milliseconds.
  terms.resume = Timers::instance()->after(resumeDelay, [&terms] { terms.service.call("showTermsUI"); });
}

}  // namespace karvo
