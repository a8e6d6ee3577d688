/*
 * Stands between the game and its social network, so that callers need not know whether there is
 * one. Most functions ask implementor() for the Facebook side and do nothing, or answer with
 * something empty, if it gives null. The account's talk with the server goes on to SocialAccount,
 * and friends are held by SocialFriends. A screenshot works without any network; only the offer to
 * share it needs one.
 */
#include "lobby/services/social/SocialIOS.h"

#include <fmt/chrono.h>

#include "base/Application.h"
#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/services/social/FacebookOG2Imp.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialNetwork.h"
#include "net/packet/Social.h"
#include "system/ByteArray.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Image.h"
#include "system/Tasks.h"

namespace karvo {

// Null if another network is set or Facebook is not supported here. It is decided anew at each
// call, so callers test the pointer and do not keep it.
FacebookOG2Imp* SocialIOS::implementor() {
  if (social_use_type() != SOCIAL_SDK_TYPE::FACEBOOK) return nullptr;
  auto& facebook = Application::current()->ensure<FacebookOG2Imp>();
  return facebook.isSupported() ? &facebook : nullptr;
}

SocialFriends& SocialIOS::friends() { return Application::current()->ensure<SocialFriends>(); }

bool SocialIOS::isSupported() { return implementor() != nullptr; }

// ---- The account

void SocialIOS::login() {
  if (auto* facebook = implementor()) facebook->login();
}

void SocialIOS::logout() {
  if (auto* facebook = implementor()) facebook->logout();
}

void SocialIOS::onEnterMainUI() {
  if (auto* facebook = implementor()) facebook->onEnterMainUI();
}

SocialOffer SocialIOS::offer() {
  const auto* facebook = implementor();
  return facebook ? facebook->offer() : SocialOffer();
}

void SocialIOS::checkBonus() {
  if (implementor()) SocialAccount::instance().checkBonus();
}

void SocialIOS::takeBonuses(const MessagePtr& left) {
  // A reply of another kind gives null and is passed over.
  const auto bonuses = as<XMO_Facebook_Bonus>(left);
  auto* facebook = implementor();
  if (bonuses && facebook) facebook->takeBonuses(*bonuses);
}

void SocialIOS::onLobbyLost() {
  // Makes the friend list count as not yet sent, so that it is committed again with the next
  // lobby.
  friends().setSyncServerFinish(false);
  SocialAccount::instance().forgetRequests();
  if (auto* facebook = implementor()) facebook->forgetProfile();
}

void SocialIOS::pause() {
  if (auto* network = SocialNetwork::instance()) network->pause();
}

// ---- Friends

void SocialIOS::updateObtainFriendList(int64_t milliseconds) {
  auto* facebook = implementor();
  // The friends' waits stand still for this step while the profile is awaited.
  if (facebook && facebook->waitForProfile()) return;
  friends().updateObtainFriendList(milliseconds);
}

std::string SocialIOS::findFriendUid(uint32_t roleId) {
  return implementor() ? friends().findFriendUid(roleId) : std::string();
}

std::string SocialIOS::findFriendPicture(uint32_t roleId) {
  const std::string id = findFriendUid(roleId);
  // The pointer needs no test here: findFriendUid gives an id only if implementor() is there.
  return id.empty() ? id : implementor()->findFriendPicture(id);
}

// ---- Telling others

void SocialIOS::inviteFriend() {
  if (auto* facebook = implementor()) facebook->inviteFriend();
}

void SocialIOS::inviteFriends(const std::string& message) {
  if (auto* facebook = implementor()) facebook->inviteFriends(message);
}

void SocialIOS::openPage() {
  if (auto* facebook = implementor()) facebook->openPage();
}

void SocialIOS::postMessage(std::function<void()> done, SocialPost post) {
  // Without Facebook the callback is not called, so nothing that must happen may depend on it.
  if (auto* facebook = implementor()) facebook->postMessage(post, std::move(done));
}

void SocialIOS::takeScreenShot() {
  auto picture = Presenter::instance().screenShot();
  if (!picture) return;
  static constexpr char album[] = "photos/";
  // The zone is added by hand and the sum formatted as if it were UTC, which keeps it from being
  // applied twice: 12:00 UTC with an offset of 120 minutes is written as 14.00.00.
  const std::time_t local = wallClockMilliseconds() / 1000 + Clock::instance()->zoneOffsetMinutes() * 60;
  const std::string name = fmt::format("{}{:%Y-%m-%d %H.%M.%S}.png", album, fmt::gmtime(local));
  Presenter::instance().playSound("camera");
  // Shared, because the packing, the callback after it and the dialog's answer each hold the
  // picture, and the last of them lets it go.
  const auto shown = std::make_shared<const Image>(std::move(*picture));
  // Packing it takes longer than a frame has time for.
  Tasks::instance()
      ->run<Bytes>([shown] { return encodePng(*shown); },
                   [name, shown](const Bytes& png) {
                     auto* folders = Files::instance();
                     // If the file cannot be written no dialog follows, since it would name a
                     // folder without the picture.
                     if (!folders->write(Folder::Storage, name, png)) return;
                     const std::string folder = folders->path(Folder::Storage, album)->string();
                     Presenter::instance().createDialog(
                         {.content = "PHOTO_SAVED",
                          .message = replaceFirst(LTString("PHOTO_SAVED"), "#{folder}", LTPlain(folder)),
                          .style = 1,
                          .yes = [shown] {
                            if (auto* facebook = implementor()) facebook->offerPhoto(*shown);
                          }});
                   })
      .release();
}

}  // namespace karvo
