#include "lobby/services/Fiksu.h"

#include "base/Application.h"
#include "base/Configuration.h"
#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"

namespace karvo {

namespace {
struct Session {
  Service service;
  bool isSupported = false;
};
Session& session() { return Application::current()->ensure<Session>(); }
}  // namespace

bool Fiksu::isSupported() { return session().isSupported; }

void Fiksu::initFiksu() {
  auto& now = session();
  const bool isAndroid = configuration().isAndroidDevice;
  now.service = Service(isAndroid ? "com.brevano.fiksu.ane.Fiksu" : serviceNames().fiksu);
  if (!isAndroid && !now.service.call("isSupported")) return;
  if (now.service.call(isAndroid ? "initialiseFiksuSession" : "createSession")) now.isSupported = true;
}

}  // namespace karvo
