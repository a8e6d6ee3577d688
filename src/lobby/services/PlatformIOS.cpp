/*
 * Passes the game's account calls on to the one PlatformImp that the application keeps for this
 * edition's store channel. implementor yields it wherever the channel is known, supported only
 * once the store's service has been found or started. Where the one asked yields null, calls do
 * nothing and questions answer false or nothing.
 */
#include "lobby/services/PlatformIOS.h"

#include "base/Application.h"
#include "lobby/services/PlatformImp.h"

namespace karvo {

namespace {

struct Implementor {
  // PlatformImp's constructor dereferences what storeChannel finds, so a number without a channel
  // must leave the optional empty.
  Implementor() {
    if (storeChannel(PlatformIOS::platfrom_use_type())) channel.emplace(PlatformIOS::platfrom_use_type());
  }
  std::optional<PlatformImp> channel;
};

PlatformImp* implementor() {
  auto& channel = Application::current()->ensure<Implementor>().channel;
  return channel ? &*channel : nullptr;
}

// Null while the store's service is not there.
PlatformImp* supported() {
  auto* channel = implementor();
  return channel && channel->isSupport() ? channel : nullptr;
}

}  // namespace

bool PlatformIOS::isSupported() { return supported() != nullptr; }

// init and login go through implementor, not supported: for most stores it is they that make
// isSupport true, so asking for it first would keep them from ever starting.
void PlatformIOS::init() {
  if (auto* channel = implementor()) channel->init();
}
void PlatformIOS::login() {
  if (auto* channel = implementor()) channel->login();
}
void PlatformIOS::logout() {
  if (auto* channel = supported()) channel->logOut();
}
void PlatformIOS::switchAccount() {
  auto* channel = supported();
  if (!channel) return;
  // Forgotten before the store is asked: an answer that comes within the call sets a new open_id,
  // which a later reset would wipe.
  channel->open_id.reset();
  channel->switchAccount();
}
void PlatformIOS::quit() {
  if (auto* channel = supported()) channel->quit();
}
void PlatformIOS::showFloatView() {
  // InitSuccess has already asked for support, so the pointer is not null here.
  if (InitSuccess()) supported()->showFloatView(true);
}
void PlatformIOS::hideFloatView() {
  if (InitSuccess()) supported()->showFloatView(false);
}
void PlatformIOS::pushPauseData(int isDeactivated) {
  if (auto* channel = supported()) channel->pushPauseData(isDeactivated);
}
void PlatformIOS::onLogin(Connection* connection) {
  if (auto* channel = supported()) channel->onLogin(connection);
}
void PlatformIOS::doAddictionQuery(const std::string& /*userId*/, const std::string& /*token*/) {
  if (auto* channel = supported()) channel->doAddictionQuery();
}
void PlatformIOS::submitExtendData(uint32_t roleId, const std::string& name, int level, int zoneId,
                                   const std::string& zone) {
  if (auto* channel = supported()) channel->submitExtendData({roleId, name, level, zoneId, zone});
}

std::optional<std::string> PlatformIOS::open_id() { return isSupported() ? supported()->open_id : std::nullopt; }
std::optional<std::string> PlatformIOS::session_id() { return isSupported() ? supported()->session_id : std::nullopt; }
bool PlatformIOS::InitSuccess() { return isSupported() && supported()->InitSuccess(); }
bool PlatformIOS::LoginSuccess() { return isSupported() && supported()->LoginSuccess(); }
void PlatformIOS::setLoginSuccess(bool isLoggedIn) {
  if (auto* channel = supported()) channel->setLoginSuccess(isLoggedIn);
}
bool PlatformIOS::ToBeSwitch() { return isSupported() && supported()->isToBeSwitch; }
void PlatformIOS::setToBeSwitch(bool isToBeSwitch) {
  if (auto* channel = supported()) channel->isToBeSwitch = isToBeSwitch;
}

}  // namespace karvo
