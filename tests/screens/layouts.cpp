// Every layout, built by the class that shows it: a handler, a picture or a view that one of the two names and the
// other lacks fails here.
#include <filesystem>

#include "base/Log.h"
#include "base/ZQUtility.h"
#include "lobby/Presenter.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/Missions.h"
#include "lobby/progress/RankLevelUpInfo.h"
#include "lobby/progress/SignIn.h"
#include "screens/advisor/AvatarSmallUIBase.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/advisor/CountryUIBase.h"
#include "screens/advisor/ShowHLBorder.h"
#include "screens/advisor/ShowTouchAnimation.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/clan/LegionHistoryUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/hud/BattleTipsUIBase.h"
#include "screens/hud/GameStepUIBase.h"
#include "screens/results/GameResultRankUIBase.h"
#include "tests/screens/Battle.h"
#include "tests/screens/Screens.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/dialogs/LoadingBase.h"

namespace karvo {
namespace {

class Layouts : public Screens {
 protected:
  Layouts() {
    setLogSink([this](LogLevel level, std::string_view text) {
      if (level != LogLevel::Info) faults.emplace_back(text);
    });
    world.app.ensure<AssertHandler>().report = [this](std::string_view text) { faults.emplace_back(text); };
  }
  ~Layouts() override { setLogSink({}); }

  void dialog(uint32_t mode) { UIViewManager::instance()->createDialog("key", mode, "title", "text"); }
  BattleUIBase& battleList() {
    table("map_info",
          R"([{"map_id": 9}, {"map_id": 1, "name": "sandstone", "sale_in": 7, "resource_conf": "Death.png"}])");
    lobbyUI->open(Screen::Battle);
    settle();
    return *BattleUIBase::instance();
  }
  void loading(UIViewManager::LoadingBackground background) {
    UIViewManager::instance()->createLoading(background, LoadingBase::Load_MODE);
  }

  static void showRanking() {
    const auto result = make<XMO_GameResult_200>(R"({"rank": [{"role_id": 7}]})");
    UIViewManager::instance()->createThisDialog(karvo::make<GameResultRankUIBase>(*result));
  }
  void advise(uint32_t mode) {
    auto* views = UIViewManager::instance();
    views->createThisDialog(views->createAvatar({.valueKey = "key", .value = nullptr, .mode = mode}));
  }
  void whisper(uint32_t mode) { bubble = karvo::make<AvatarSmallUIBase>(mode, "key", StyledText(), *window); }

  // Whether a view below this one has everything that stands at the layout's root.
  static bool shows(const UIView& view, const XmlNode& layout) {
    const bool isHere = std::ranges::all_of(layout.children, [&](auto& child) {
      return child->name != "view" || child->has("wide") || child->has("high") || view.child(child->get("name"));
    });
    return isHere || std::ranges::any_of(view.children(), [&](auto& child) { return shows(*child, layout); });
  }

  std::vector<std::string> faults;
  std::shared_ptr<UIView> bubble, pointer;
};

TEST_F(Layouts, FitTheClassesThatShowThem) {
  using Background = UIViewManager::LoadingBackground;
  std::unique_ptr<ToldBattle> battle;
  const auto fight = [&](Configuration::Controller controls) -> HUDBase& {
    battle = nullptr;
    configuration().controllerType = controls;
    preloadHUD();
    settle();
    battle = std::make_unique<ToldBattle>();
    return battle->hud();
  };
  const auto keys = Configuration::Controller::Keyboard;
  std::map<std::string, std::function<void()>> openers{
      {"alert", [&] { dialog(DialogUIBase::ALERT_MODE); }},
      {"dialog", [&] { dialog(DialogUIBase::DIALOG_YES_MODE); }},
      {"dialog_energy", [&] { dialog(DialogUIBase::ENERGY_MODE); }},
      {"enjoy", [&] { dialog(DialogUIBase::ENJOY_MODE); }},
      {"avatar", [&] { advise(AvatarUIBase::NORMAL_MODE); }},
      {"avatar_named", [&] { advise(AvatarUIBase::CHANGE_PLAYER_MODE); }},
      {"avatar_change_legion", [&] { advise(AvatarUIBase::CHANGE_LEGION_MODE); }},
      {"avatar_small", [&] { whisper(AvatarSmallUIBase::NORMAL_MODE); }},
      {"avatar_small_full", [&] { whisper(AvatarSmallUIBase::FULL_MODE); }},
      {"country2D",
       [&] { UIViewManager::instance()->createThisDialog(karvo::make<CountryUIBase>(CountryUIBase::Choice{})); }},
      {"hl_border",
       [&] {
         pointer = karvo::make<ShowHLBorder>(Rectangle{100, 100, 80, 80});
       }},
      {"touch_animation", [&] { karvo::make<ShowTouchAnimation>(Point2D(100, 100)); }},
      {"exclamation", [&] { lobbyUI->enterExclamationUI(ExclamationUIBase::CHAT_MODE); }},
      {"exclamation_button", [&] { lobbyUI->enterMainUI(); }},
      {"garage",
       [&] {
         for (const Screen one : {Screen::Pattern, Screen::Decal, Screen::Upgrade, Screen::Garage}) {
           lobbyUI->open(one);
           settle();
         }
       }},
      {"tank_show_room", [&] { lobbyUI->enterMyShowRoomUI(0); }},
      {"item_show_room", [&] { lobbyUI->enterMyShowRoomUI(1); }},
      {"technology",
       [&] {
         const std::string path = "assets/ui/MainUI/tech_background";
         window->addAtlasTextureRes(parseTable(textOf(*readFile(KARVO_ROOT "/" + path + ".json"))), path + ".atf");
         lobbyUI->enterTechnologyUI();
       }},
      {"tech_equip_list",
       [&] {
         table("tank_model", R"([{"model_id": 1, "active_tech_num": 1, "sale_in": 7}])");
         table("tech", R"([{"id": 1, "trigger_mode": 2, "sale_in": 7}])");
         table("tech_upgrade", R"([{"tech_type": 1, "level": 1}])");
         TechManager::instance()->requestDynamicTechInfo();
         reply<XMO_Tech_Info>(R"({"techs": [{"type": 1, "level": 1, "state": 1}]})");
         lobbyUI->enterTechEquipUI();
       }},
      {"pattern_decal_countdown",
       [&] {
         OwnedTanks::instance().addNewPattern(5);
         lobbyUI->enterPatternDecalCountdownUI(1);
       }},
      {"gameplayloading", [&] { loading(Background::GamePlay); }},
      {"splashloading", [&] { loading(Background::Splash); }},
      {"top", [&] { lobbyUI->enterMainUI(); }},
      // Parts of the battle list.
      {"battle_list_item", [&] { battleList(); }},
      {"battle_legion_team",
       [&] {
         auto& list = battleList();
         list.addLegionTeamView(list.rows()[0]);
       }},
      {"battle_message", [&] { battleList().addMessage("LEGION_ARENA_FLOAT_INFO_4"); }},
      {"battle_equip", [&] { battleList(); }},
      {"hud", [&] { fight(keys); }},
      {"keyboard", [&] { fight(keys); }},
      {"joystick", [&] { fight(Configuration::Controller::Touch); }},
      {"score", [&] { fight(keys).displayScoreDialog(); }},
      {"scorelist", [&] { fight(keys).displayScoreDialog(); }},
      {"skill_buff", [&] { fight(keys).setSkillBuff(5); }},
      {"battle_tips",
       [&] { karvo::make<BattleTipsUIBase>(fight(keys), BattleTipsUIBase::TEXT_MODE, BattleTipsInfo()); }},
      {"game_result_rank", [&] { showRanking(); }},
      {"game_result_rank_list", [&] { showRanking(); }},
      {"vs",
       [&] {
         ClanRecords::instance().legionArenaFightInfo = make<XMO_Legion_Arena_Fight_Info>(R"({"battle_type": 8})");
         ClanRecords::instance().needShowFightInfo = true;
         loading(Background::GamePlay);
       }},
      {"game_step", [&] { karvo::make<GameStepUIBase>(fight(keys)); }},
      // The icon over another tank takes its pictures from the HUD too.
      {"head",
       [&] {
         auto& hud = fight(keys);
         auto icon = karvo::make<UISprite>();
         icon->setParent(&hud);
         UIViewFactory::instace().loadFromXml(*icon, XMLResourcesBase::getXMLByName(XMLResourcesBase::HEAD));
         hud.addChild(icon);
       }},
  };
  // Parts of others.
  openers["option_view_item"] = [&] { lobbyUI->open(Screen::Option); };
  const auto offer = [&] {
    push<XMO_Sales_Promotion_List>(R"({"sales_map": [{"sales_type": 3, "sales_model_id": 1, "end_seconds": 60}]})");
    frames(2);
  };
  openers["legion2D_rank"] = [&] {
    auto league = std::make_shared<PrevLegion2DStatus>();
    league->legion2DUIMode = 16;  // without a clan it asks nothing
    lobbyUI->enterLegionUI(SCREEN_MODE::LEGION_RANKINGS, false, league);
  };
  openers["main_season"] = [&] {
    push<XMO_Thumbnail_List>(R"({"individual_list": [{"title": "A"}], "legion_list": [{"title": "B"}]})");
    lobbyUI->enterMainUI();
  };
  openers["billboard"] = [&] {
    push<XMO_Active_Promotion_List>(R"({"active_map": [{"sales_type": 7, "end_seconds": 60}]})");
    lobbyUI->enterMainUI();
  };
  openers["main_sale_button"] = [&] { offer(), lobbyUI->enterMainUI(); };
  openers["sale_list_item"] = [&] { offer(), lobbyUI->open(Screen::Sale, {.mode = SCREEN_MODE::SALES}); };
  openers["creditcontent"] = [&] { lobbyUI->open(Screen::Credit); };
  const auto achievement = [&] {
    table("new_achievement",
          R"([{"id": 11, "type": 1, "level": 1, "target_value": 5, "reward_type": 1, "sale_in": 7}])");
    table("new_achievement_type", R"([{"type": 1, "type_name": "N", "type_content": "T"}])");
    Achievements::instance().setAchievement(
        *make<XMO_Achievement_Data>(R"({"achievement_list": [{"achievement_id": 11}]})"));
    return Achievements::instance().achievementViewInfos.at(0);
  };
  // Pages of the clan screen, as the way back shows them.
  const std::pair<const char*, uint32_t> clanPages[] = {{"legion2D_creat", 1}, {"legion2D_search", 2},
                                                        {"legion2D_list", 2},  {"statistics2D", 4},
                                                        {"legion2D", 5},       {"legion2D_rank", 8}};
  for (const auto& [name, page] : clanPages) {
    openers[name] = [&, mode = page] {
      ClanRecords::instance().army_list = make<XMO_Army_List>(R"({"armies": [{"army_id": 3, "army_icon": 1}]})");
      ClanRecords::instance().army_details = make<XMO_Army_Info>(R"({"army_id": 3, "army_icon": 1})");
      auto kept = std::make_shared<PrevLegion2DStatus>();
      kept->legion2DUIMode = mode;
      kept->key = mode == 5 ? "3" : "";
      kept->scroller_position = 0;
      lobbyUI->enterLegionUI(1, false, kept);
    };
  }
  openers["legion_history"] = openers["legion_history_list_item"] = [&] {
    UIViewManager::instance()->createThisDialog(karvo::make<LegionHistoryUIBase>(
        make<XMO_Legion_Arena_Result_Messages>(R"({"army_icon": 1, "result_messages": [{"match_army_icon": 1}]})")));
  };
  const auto calendar = [&] {
    SignIn::instance().signIn = make<XMO_MonthSignIn_Checkout>(R"({"month_signs": [{"reward_number": 5}]})");
    lobbyUI->enterMainUI();
    settle();
    lobbyUI->enterSignInUI();
  };
  const auto challenges = [&] {
    Missions::instance().day_mission = make<XMO_DayChallenge_200>(R"({"day_signs": [{"trigger_limit": 5}]})");
    lobbyUI->enterTaskDialogUI();
  };
  openers["achievement_list"] = [&] { achievement(), lobbyUI->enterAchievementUI(); };
  openers["achievement_dialog"] = [&] { lobbyUI->enterAchievementDialogUI(achievement()); };
  openers["level_up"] = [&] { lobbyUI->enterLevelUpUI(std::make_shared<RankLevelUpInfo>()); };
  openers["sign"] = openers["sign_list_item"] = calendar;
  openers["task_dialog"] = openers["task_list"] = challenges;
  // Screens and pop-ups are opened by their rows.
  for (int i = 0; i < static_cast<int>(Screen::COUNT); ++i) {
    const auto& row = ScreenTable::instance().row(static_cast<Screen>(i));
    if (!row.layout.empty()) openers.try_emplace(std::string(row.layout), [&] { lobbyUI->open(row.screen); });
  }
  for (auto& file : Files::instance()->list(Folder::Application, "assets/layout")) {
    const auto name = std::filesystem::path(file).stem().string();
    const auto layout = XMLResourcesBase::getXMLByName(name);
    if (layout->children.empty()) continue;  // a text only
    SCOPED_TRACE(name);
    const auto opener = openers.find(name);
    if (opener == openers.end()) {
      ADD_FAILURE() << "tell this test what shows the layout";
      continue;
    }
    faults.clear();
    EXPECT_NO_THROW(opener->second());
    EXPECT_NO_THROW(settle());
    EXPECT_TRUE(shows(*window, *layout));
    for (auto& fault : faults) ADD_FAILURE() << fault;
    UIViewManager::instance()->clear();
    presenter->destoryWaiting();  // nobody answers what pages ask
    GameDataManager::instance().cleanAllRequest();
    lobbyUI->removeUIinDictionary();
    frames(1);
  }
}

}  // namespace
}  // namespace karvo
