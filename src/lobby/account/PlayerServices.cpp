// Refilling energy, the hints and states that the server keeps as flags, and the prompts of the lobby.

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/services/Native.h"
#include "lobby/shop/Promotions.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "ui/UIWindow.h"

namespace karvo {

namespace {

// Serves both as the text of the dialog and as the reply text that the failed refill in buyEnergy
// is compared with, so the two uses must stay the same string.
constexpr char shortage[] = "SERVER_ERROR_NOT_ENOUGH_OF_MONEY";

// The mode tells the two callers apart: 1 when the balance kept here is already too low, 2 when
// the server refused the purchase. The lobby is looked up when yes is pressed, since it may be
// gone by then.
void offerStore(uint32_t mode) {
  Presenter::instance().createDialog({.content = shortage, .mode = mode, .style = 1, .yes = [] {
                                        if (auto* lobby = ExhibitionUIBase::instance()) lobby->enterStoreUI();
                                      }});
}

}  // namespace

// Only asks. The callback travels inside the yes handler to buyEnergy, which does the purchase and
// runs the callback after a success. Without a yes it is never run.
void GameManager::fillEnergy(std::function<void()> callback) {
  Presenter::instance().createDialog({.content = "ENERGY_CLICK_CONTENT",
                                      .mode = 9,
                                      .title = "ENERGY_CLICK_TITLE",
                                      .style = 1,
                                      .yes = [callback = std::move(callback)] {
                                        if (auto* game = instance()) game->buyEnergy(callback);
                                      }});
}

double GameManager::energyRefillPrice() const {
  // This 0 means "no price known", not "free". That is why buyEnergy tests energyPrice itself
  // before it compares the balance with the result.
  if (!energyPrice) return 0;
  // The discount is a percentage that is passed on as a fraction: 80 becomes 0.8, and 1 is passed
  // when no promotion runs.
  const auto promotion = getActiveMessage(GARAGE_TYPE::FULL_ENERGY);
  return economy().energyRefill(energyPrice->price_money, defaultTankId(),
                                xAttributeInfo() ? xAttributeInfo()->rank_level : 0,
                                promotion ? promotion->info.discount / 100.0 : 1);
}

// Does nothing before the player's record and the price are there. A shortage that can be seen
// here is answered without a request; otherwise the waiting screen stays up until one of the two
// reply handlers releases it, so each of them must do so.
void GameManager::buyEnergy(std::function<void()> callback) {
  if (!xAttributeInfo() || !energyPrice) return;
  if (xAttributeInfo()->money < energyRefillPrice()) {
    offerStore(1);
    return;
  }
  Presenter::instance().createWaiting();
  // Kept in the member so that both reply handlers reach it: a success runs it once, a failure
  // drops it.
  if (callback) fillEnergyCallback_ = std::move(callback);
  GameDataManager::requestData(
      GameDataManager::ENERGY_BUY_TYPE, true,
      [](const op::Reply&) {
        auto& presenter = Presenter::instance();
        presenter.setWaitingPrepared();
        auto* game = instance();
        if (!game) return;
        // Called without values, the three setters leave the record as it is and only draw again
        // what it holds.
        game->setDiamond();
        game->setFund();
        game->setEnergy();
        presenter.playSound("energy_fill");
        // The member is emptied before the call, so a callback that starts another refill can
        // store its own without losing it afterwards.
        if (auto filled = std::exchange(game->fillEnergyCallback_, nullptr)) filled();
      },
      [](const op::Reply& reply) {
        Presenter::instance().setWaitingPrepared();
        // The server can still refuse after the check above has passed, as its balance may differ
        // from the one held here. Only this reply text leads to the store; after another error
        // just the waiting ends.
        if (reply.text == shortage) offerStore(2);
        if (auto* game = instance()) game->fillEnergyCallback_ = nullptr;
      },
      {xAttributeInfo()->energy_max});
}

// False before the record has come. Given a mask of several bits, one of them is enough: flags
// 0b010 with the mask 0b110 yields true.
bool GameManager::roleFlag(uint32_t bit) const { return xAttributeInfo() && (xAttributeInfo()->role_flags & bit); }

// Changes the local word first and then sends the whole word, not the single bit. With flags
// 0b0101, setting 0b0010 gives 0b0111, and clearing 0b0001 gives 0b0100.
void GameManager::setRoleFlag(uint32_t bit, bool value, bool submit) {
  if (!xAttributeInfo()) return;
  auto& flags = xAttributeInfo()->role_flags;
  flags = value ? flags | bit : flags & ~bit;
  if (submit) GameDataManager::requestData(GameDataManager::ROLE_FLAG_SUBMIT, true, {}, {}, {flags});
}

using Flags = op::RoleFlags;
void GameManager::setFirstArmyFlagsTrue() { setRoleFlag(Flags::ARMY_AVATAR_SHOWED); }
void GameManager::setFirstCustomFlagsTrue() { setRoleFlag(Flags::CUSTOM_AVATAR_SHOWED); }
void GameManager::setFreeEnergyCommingFlagsTrue() {
  setRoleFlag(Flags::FREE_ENERGY_COMMING);
  Presenter::instance().playSound("energy_fill");
}
void GameManager::setFreeEnergyCommingFlagsFalse() { setRoleFlag(Flags::FREE_ENERGY_COMMING, false); }
void GameManager::setFreeEnergyGoneFlagsTrue() { setRoleFlag(Flags::FREE_ENERGY_GONE); }
void GameManager::setShowUnlockShowAchievement() { setRoleFlag(Flags::SHOW_UNLOCK_ACHIEVEMENT); }
// Marked here without a request of its own. Because a submit carries the whole word, the bit still
// goes out with the next flag that is submitted.
void GameManager::setFreeChangeNickName() { setRoleFlag(Flags::FREE_CHANGE_NICKNAME, true, false); }
void GameManager::setTechGameStepFlagsTrue() { setRoleFlag(Flags::IS_SHOW_TECH_GAME_STEP); }
void GameManager::setTechBattleTipsFlagsTrue() { setRoleFlag(Flags::IS_SHOW_TECH_BATTLE_TIPS); }
void GameManager::setDMBattleTipsFlagsTrue() { setRoleFlag(Flags::IS_SHOW_DM_TIPS); }

// Without USE_LOCK this is open even before the record exists; with it, closed until the record
// comes and the level reaches the limit, the limit itself included.
bool GameManager::isScopeUnlock() const {
  return !configuration().USE_LOCK || (xAttributeInfo() && xAttributeInfo()->level >= unlock_scope_level());
}
bool GameManager::isN2oUnlock() const {
  return !configuration().USE_LOCK || (xAttributeInfo() && xAttributeInfo()->level >= unlock_N2O_level());
}

// True tells the caller that a dialog was raised. The mark is cleared only then, so on other
// devices it stays as it was.
bool GameManager::showServerNotification() {
  if (!showRateStarLater || !(configuration().isIOSDevice || configuration().isAndroidDevice)) return false;
  showStarRateDialog();
  showRateStarLater = false;
  return true;
}

void GameManager::showStarRateDialog() {
  const auto rate = [] {
    auto* game = instance();
    if (!game) return;
    // Once the player comes back, the server is told.
    game->rating_ = Native::addActivesListeners(
        [] {
          auto* controller = instance();
          if (!controller) return;
          // The member gives up its handle on the first return to the game, and the local keeps it
          // until this call ends, whichever way it leaves.
          const Handle once = std::move(controller->rating_);
          auto* lobby = SessionManager::lobby();
          // Offline the mark stays, and the main screen reports later.
          if (!lobby || !lobby->isOnline() || LocalData::loadString(LocalData::RATE_INFO) != "1") return;
          // Reset before the report starts, so that the same visit is not reported a second time.
          LocalData::saveString(LocalData::RATE_INFO, "0");
          controller->startSocial(std::make_unique<op::AppraiseIOS>(lobby));
        },
        {});
    // Written before the address is opened, because the player then leaves the game and the
    // handler above reports only if it finds "1".
    LocalData::saveString(LocalData::RATE_INFO, "1");
    Presenter::instance().openAddress(game->rate_address());
  };
  Presenter::instance().createDialog(
      {.content = "AVATAR_RATE_CONTENT",
       .mode = 7,
       .title = "AVATAR_RATE_TITLE",
       .message = LTString("AVATAR_RATE_CONTENT") + "\n" + LTString("AVATAR_RATE_REWARDS"),
       .style = 1,
       .yes = rate});
}

// The flag is set and submitted before the avatar appears, so later calls for this player return
// false. True means that it was shown just now.
bool GameManager::showUnlockAchievement() {
  if (!flag("locked_achievement") || !hasUnlockedAchievement()) return false;
  if (roleFlag(Flags::SHOW_UNLOCK_ACHIEVEMENT)) return false;
  setShowUnlockShowAchievement();
  Presenter::instance().createAvatar("AVATAR_UNLOCK_ACHIEVEMENT");
  return true;
}

void GameManager::showGarageNoMerchandiseDialog(const std::string& currency, uint32_t) {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  if (currency == "number.diamond") lobby->enterStoreUI();
  if (currency == "number.fund") lobby->enterStoreUI(1);
}

// Goes from the lobby's last tank to its countdowns, and from there to the one of this paint.
// Where a link of that chain is missing the result is 1; otherwise the time left is set against
// the useful life in the paint's table.
double GameManager::paintDurability(Paint kind, uint32_t id) const {
  const auto* lobby = ExhibitionUIBase::instance();
  auto* countdowns = lobby ? tankRmnants(lobby->lastTank()) : nullptr;
  const auto* remnant = countdowns ? countdowns->paint(kind, id) : nullptr;
  if (!remnant) return 1;
  const auto life = paintTable(kind).find("model_id", id)["useful_life"].integer();
  return getDurability(remnant->remnant_millisecond(), static_cast<int32_t>(life));
}

// Without a window the length comes back unscaled, as it does in getAdaptY.
double GameManager::getAdaptX(double length) {
  auto* window = UIWindow::instance();
  return window ? window->getAdaptX(length) : length;
}
double GameManager::getAdaptY(double length) {
  auto* window = UIWindow::instance();
  return window ? window->getAdaptY(length) : length;
}

}  // namespace karvo
