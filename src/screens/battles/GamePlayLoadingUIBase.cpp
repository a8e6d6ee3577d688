/*
 * Builds the loading picture with a random tip, and before a battle of clan against clan also the
 * view of the two sides. One check of the clan records decides both whether that view's pictures
 * are preloaded and whether it is made. Making it uses up the flag in the records, so preloading
 * has to come first. The Escape key leaves the game from here.
 */
#include "screens/battles/GamePlayLoadingUIBase.h"

#include <cmath>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourceLibrary.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/game/LobbySession.h"
#include "media/Input.h"
#include "net/packet/Clan.h"
#include "screens/battles/ShowVSUIBase.h"
#include "system/Random.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/dialogs/SplashUIBase.h"
#include "ui/display/UIText.h"
#include "ui/events/UITouch.h"

namespace karvo {

GamePlayLoadingUIBase::GamePlayLoadingUIBase() {
  isPop = true;
  layer = UIViewManager::LOAD_LAYER;  // the bar's, or the back key never gets here
}

namespace {

// The pointer is tested before its battle type is read, for the flag alone does not promise a
// record.
bool isClanWar() {
  const auto& clans = ClanRecords::instance();
  return clans.needShowFightInfo && clans.legionArenaFightInfo &&
         clans.legionArenaFightInfo->battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
}

}  // namespace

// The same picture as while files are downloaded, and in front of it the two clans.
std::vector<std::string> GamePlayLoadingUIBase::resourcesURL() {
  // The splash's own files must stay in front: startLoading takes entry 0 as the atlas
  // description, and onloadResourcesCompleted takes entry 1 as its picture.
  auto all = SplashLoadingUIBase::resourcesURL();
  for (auto& url : ShowVSUIBase::resourcesURL()) all.push_back(std::move(url));
  return all;
}

void GamePlayLoadingUIBase::preloadResource() {
  SplashLoadingUIBase::preloadResource();
  if (isClanWar()) ShowVSUIBase::preloadResource();
}

void GamePlayLoadingUIBase::unloadResource() {
  SplashLoadingUIBase::unloadResource();
  // No isClanWar here, since introduceClans has cleared the flag by then and the clans' pictures
  // would stay behind.
  for (const auto& url : ShowVSUIBase::resourcesURL()) ResourceLibrary::instance()->removeItem(url);
}

void GamePlayLoadingUIBase::startLoading() { loadResources({{"LoadingUI_JSON", resourcesURL()[0]}}); }

std::string GamePlayLoadingUIBase::tipKey(const std::function<double()>& chance) {
  constexpr int storeTip = 15;  // of the store that a channel's edition does not have
  const int most = static_cast<int>(parseNumber(LTString("LOADING_TIPS_MAX")).value_or(0));
  const auto& config = configuration();
  int number = 0;
  do {
    // With 20 tips, a chance of 0 gives 1, 0.5 gives ceil(9.5) + 1 = 11, and 1 gives 20. A missing
    // or zero maximum gives tip 1.
    number = static_cast<int>(std::ceil(chance() * std::max(0, most - 1))) + 1;
  } while (number == storeTip && config.PACKAGE_PLATFORM != 0);
  const bool isAndroidTip = number == storeTip && config.isAndroidDevice;
  return "LOADING_TIPS_" + std::to_string(number) + (isAndroidTip ? "_ANDROID" : "");
}

void GamePlayLoadingUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("LoadingUI_JSON"), resourcesURL()[1], engineSettings().defaultSamplerFormat,
                     RenderLayer::SPRITE2D_BACKGROUND_LAYER);
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::GAMEPLAYLOADING));
  auto& tip = at<UIText>("tips_text");
  tip.setComposeWidth(UIWindow::instance()->defaultScreenResolution().x - 80);
  tip.setWordWrap(true);
  tip.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  tip.setText(
      LT(LTString(tipKey([] { return Random::instance()->uniform(); })), LTOption::T26, LTOption::COLOR_LIGHTKHAKI));
  addEventListener(UIEventType::KEYBOARD, this, &GamePlayLoadingUIBase::onBack);
  introduceClans();
  UISprite::onloadResourcesCompleted();
}

// Of other battles the HUD tells.
void GamePlayLoadingUIBase::introduceClans() {
  if (!isClanWar()) return;
  // Cleared before the view is made, so one fight is introduced once; the record itself stays.
  ClanRecords::instance().needShowFightInfo = false;
  versus_ = make<ShowVSUIBase>(ClanRecords::instance().legionArenaFightInfo);
}

void GamePlayLoadingUIBase::dispose() {
  UISprite::dispose();
  // The view adds itself to the window and not to this sprite, so it has to be disposed of by
  // hand. It is null when no clans were introduced.
  if (versus_) versus_->dispose();
  versus_ = nullptr;
}

void GamePlayLoadingUIBase::onBack(UIKeyBoardEvent& event) {
  auto* key = event.getKeyBoard(this);
  if (key && key->keycode == Key::Escape) LobbySession::instance().OutGame();
}

}  // namespace karvo
