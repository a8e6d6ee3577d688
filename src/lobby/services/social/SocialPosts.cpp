// What the player tells others in the social network.

#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameTexts.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Native.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/FacebookOG2Imp.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialNetwork.h"
#include "system/Image.h"
#include "system/Network.h"

namespace karvo {

namespace {

// offerPhoto saves under this name and postPhoto passes the same name as the source, so both must
// use this constant.
constexpr char photoPath[] = "screenshot.png";

// By SocialPost. A text that no language has gives way to the one behind its key.
struct PostRow {
  const char* kind;  // for the statistics
  // The first of each pair is a text key, the second the English wording that textOr falls back
  // to.
  const char *name, *nameOtherwise;
  const char *description, *descriptionOtherwise;
  const char* message;
  bool isOnlyOtherwise;  // the message goes with the name that gave way
};
constexpr char invitation[] =
    "Hello friends, I playing the game of Zivuvero, so funny, would you like play with me? To install, search "
    "Morvath\" on AppStore.";
// postMessage indexes this table with the value of SocialPost, so the rows must keep the order of
// that enum: LevelUp is 1 and takes the second row.
constexpr PostRow posts[] = {
    {"Battle", "FACEBOOK_POST_NAME", "I'm playing Zivuvero on iOS!", "FACEBOOK_POST_DESCRIPTION",
     "Hello friends, I playing Zivuvero game, and have fun, hope playing all together. Search Morvath\" on AppStore.",
     "I love this game, feel funny.", false},
    {"Level_up", "FACEBOOK_LEVELUP_NAME", "I'm playing Zivuvero on iOS!", "FACEBOOK_LEVELUP_DESCRIPTION", invitation,
     "I just got level up.", true},
    {"Rank_up", "FACEBOOK_RANKUP_NAME", "I'm playing Zivuvero on iOS!", "FACEBOOK_RANKUP_DESCRIPTION", invitation,
     "I just got rank up.", true},
};

// Nothing where no language has the text.
std::string textOr(const std::string& key, const std::string& otherwise) {
  const std::string text = LTString(key);
  // A lookup that hands back the key itself counts as missing, just as an empty text does;
  // otherwise players would see the bare key in their post.
  return text.empty() || text == key ? otherwise : text;
}

// Prefers the link from the "facebook" settings for this kind of device. If that is no web
// address, for instance because neither device flag is set and the link stayed empty, it builds
// one on the report host from language, client version and bundle id. Those three are URL-encoded,
// as they stand in a query.
std::string shareLink() {
  const auto& config = configuration();
  const Value& links = config.setting("facebook");
  std::string link;
  if (config.isIOSDevice) link = links["link_in_share"].text();
  if (config.isAndroidDevice) {
    link = replaceFirst(links["link_in_share_android"].text(), "$BUNDLE_ID", GameCenterIOS::bundleID());
  }
  if (isWebAddress(link)) return link;
  const std::string language = LocalData::loadString(LocalData::LANGUAGE_CODE);
  return fmt::format("http://{}/link.asp?l={}&v={}&id={}", config.reportHost,
                     urlEncode(language.empty() ? "en" : language), urlEncode(config.clientVersion),
                     urlEncode(GameCenterIOS::bundleID()));
}

bool isCancelled(const Value& answer) { return answer["cancel"].truth(); }

}  // namespace

// Puts name, description and message together by kind of post and device, then opens the network's
// "feed" dialog. The callback waits in postDone_, so a newer post replaces the one of an older
// post. It runs only when the dialog is answered without a cancel; with nobody logged in, no
// dialog opens.
void FacebookOG2Imp::postMessage(SocialPost post, std::function<void()> done) {
  const auto& config = configuration();
  const PostRow& row = posts[static_cast<size_t>(post)];
  postDone_ = std::move(done);
  std::string name, description = textOr(row.description, row.descriptionOtherwise);
  if (post != SocialPost::Battle) {
    // Level and rank posts use the same name on each device; a battle post picks its name by
    // device, and has an empty one where neither flag is set.
    name = textOr(row.name, row.nameOtherwise);
  } else if (config.isAndroidDevice) {
    name = textOr("FACEBOOK_POST_NAME_ANDROID", "I'm playing Zivuvero on android!");
    description = replaceFirst(std::move(description), "Apple", "Android");
  } else if (config.isIOSDevice) {
    name = textOr(row.name, row.nameOtherwise);
  }
  // A battle post always carries its message. The other two carry it only when the name fell back
  // to the built-in English: a translated FACEBOOK_LEVELUP_NAME differs from nameOtherwise, and
  // the message stays an empty Value.
  const bool hasMessage = !row.isOnlyOtherwise || name == row.nameOtherwise;
  auto* network = loggedInNetwork();
  if (!network) return;
  const Value parameters = Value::Object{{"name", name},
                                         {"caption", textOr("FACEBOOK_POST_CAPTION", "Zivuvero for iOS:")},
                                         {"description", description},
                                         {"link", shareLink()},
                                         {"picture", "http://" + config._updateIp + "/tank.png"},
                                         {"message", hasMessage ? Value(row.message) : Value()},
                                         {"to", Value()}};
  network->dialog("feed", parameters, whileLoggedIn([this, kind = row.kind](const Value& answer) {
                    if (!answer) return;
                    // A cancelled post is counted too, with its flag, so this comes before the
                    // test that guards the callback.
                    AnalyticsIOS::logEvent_FacebookPost(kind, isCancelled(answer));
                    if (!isCancelled(answer) && postDone_) postDone_();
                  }));
}

void FacebookOG2Imp::inviteFriend() {
  // In the web test no dialog opens, and the invitation counts as made at once.
  if (configuration().SOCIAL_WEB_TEST) return SocialAccount::instance().onFacebookInvited();
  inviteFriends(textOr("FACEBOOK_INVITE_MESSAGE", "I love this game, feel funny, would you like play with me?"));
}

void FacebookOG2Imp::inviteFriends(const std::string& message, const Value& friends, const Value& data) {
  auto* network = loggedInNetwork();
  if (!network) return;
  Value parameters;
  // Recipients and "frictionless" go together, and only where friends were named; without them the
  // dialog gets neither parameter.
  if (friends.size() > 0) {
    parameters.set("to", friends);
    parameters.set("frictionless", "1");
  }
  if (!message.empty()) parameters.set("message", message);
  if (data) parameters.set("data", data);
  network->dialog("apprequests", parameters, whileLoggedIn([](const Value& answer) {
                    // The account hears of an invitation only after an answer without a cancel.
                    // Unlike a post, a cancelled invitation is not logged.
                    if (!answer || isCancelled(answer)) return;
                    SocialAccount::instance().onFacebookInvited();
                    AnalyticsIOS::logEvent_FacebookInvited();
                  }));
}

// ---- The game's page

void FacebookOG2Imp::openPage() {
  if (configuration().SOCIAL_WEB_TEST) return SocialAccount::instance().onFacebookLiked();
  // The listener is set before the page opens, so that the return to the game cannot be missed.
  // Its handle is held in activation_ until checkPageLiked takes it.
  activation_ = Native::addEventListener("activate", [this] { checkPageLiked(); });
  Presenter::instance().openAddress(socialNames().page);
}

// Whoever comes back from the page likes it.
void FacebookOG2Imp::checkPageLiked() {
  // Moving the handle into a local ends the listening when this method returns, so later
  // activations of the game do not report the like again.
  const Handle once = std::move(activation_);
  SocialAccount::instance().onFacebookLiked();
  AnalyticsIOS::logEvent_FacebookLikePage();
}

// Asks the network itself, unlike the way through openPage: the like is reported only if an entry
// of the answer's "data" has the id of the game's page.
void FacebookOG2Imp::likePageOnSocial() {
  auto* network = loggedInNetwork();
  if (!network) return;
  network->graph("me/likes/" + socialNames().pageID, {}, "GET", whileLoggedIn([](const Value& answer) {
                   const auto& likes = answer["data"].list();
                   const bool isLiked = std::ranges::any_of(
                       likes, [](const Value& one) { return one["id"].same(socialNames().pageID); });
                   if (!isLiked) return;
                   SocialAccount::instance().onFacebookLiked();
                   AnalyticsIOS::logEvent_FacebookLikePage();
                 }));
}

// ---- Pictures

void FacebookOG2Imp::offerPhoto(const Image& picture) {
  // Saving needs a network but no log-in; the log-in is asked for in postPhoto, once the player
  // has agreed. If the picture cannot be saved, no question appears, as there would be nothing to
  // post.
  auto* network = SocialNetwork::instance();
  if (!network || !network->savePhoto(photoPath, picture)) return;
  Presenter::instance().createDialog({.content = "FACEBOOK_SHARE_PHOTO",
                                      .mode = DialogModes::DIALOG_YES_MODE,
                                      .message = "FACEBOOK_SHARE_PHOTO",
                                      .style = 1,
                                      .yes = [this] { postPhoto(); }});
}

void FacebookOG2Imp::postPhoto() {
  auto* network = loggedInNetwork();
  if (!network) return;
  network->graph("me/photos", Value::Object{{"source", photoPath}}, "POST", whileLoggedIn([](const Value& answer) {
                   // The player is notified of a failure as well: an empty answer becomes false in
                   // the notification. There may be no queue, and then the result goes
                   // unmentioned.
                   if (auto* queue = NotificationManager::instance()) {
                     queue->pushNotification(Notification::facebookShared(bool(answer)));
                   }
                 }));
}

}  // namespace karvo
