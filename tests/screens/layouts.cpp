// Every layout, built by the class that shows it: a handler, a picture or a view that one of the two names and the
// other lacks fails here.
#include <filesystem>

#include "base/Log.h"
#include "base/ZQUtility.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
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
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/hud/BattleTipsUIBase.h"
#include "screens/hud/GameStepUIBase.h"
#include "screens/options/OptionViewItem.h"
#include "screens/results/GameResultRankUIBase.h"
#include "tests/screens/Battle.h"
#include "tests/screens/Screens.h"
#include "tests/screens/TextFaults.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/dialogs/LoadingBase.h"
#include "ui/display/UIText.h"

namespace karvo {
namespace {

// Opens whatever shows each layout of the interface, one after another, and puts a check to the
// result. Layouts gathers log lines and failed assertions in faults, and show() wraps one opening:
// it clears faults, opens, settles, checks and tidies up. showLayouts() goes through the layout
// files and finds an opener for each by name; showStates() adds pages, battles and words beyond
// those. Editions, BrowserPages and Texts set a device, a window size or a language and pass their
// own check: names and faults, places after resizing, or texts that fit.
class Layouts : public Screens {
 protected:
  Layouts() {
    // Anything logged at another level than Info is a fault. The text is copied, since a
    // string_view does not keep alive what it points to.
    setLogSink([this](LogLevel level, std::string_view text) {
      if (level != LogLevel::Info) faults.emplace_back(text);
    });
    // A failed assertion is put with the other faults, so that it can be reported together with
    // the layout that was open at the time.
    world.app.ensure<AssertHandler>().report = [this](std::string_view text) { faults.emplace_back(text); };
  }
  // The sink holds this object. Left in place, it would write to faults after the fixture is gone.
  ~Layouts() override { setLogSink({}); }

  void dialog(uint32_t mode) { UIViewManager::instance()->createDialog("key", mode, "title", "text"); }
  BattleUIBase& battleList() {
    // The list makes its rows from map_info, so the table has to be there before the screen opens.
    // The instance is fetched after settle(), when the screen has been built.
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
  void advise(uint32_t mode, const std::string& key = "") {
    const auto text = std::make_shared<StyledText>(LT(LTString(key), LTOption::AVATAR, LTOption::COLOR_LIGHTKHAKI));
    auto* views = UIViewManager::instance();
    views->createThisDialog(views->createAvatar({.valueKey = key, .value = text, .mode = mode}));
  }
  // The bubble hangs in the window and not among the dialogs, so it is kept here for show() to
  // remove.
  void whisper(uint32_t mode) { bubble = karvo::make<AvatarSmallUIBase>(mode, "key", StyledText(), *window); }

  // The key of the longest text of the language, of those that begin so.
  static std::string longest(std::string_view prefix) {
    // A language code such as pt-br becomes a column name such as pt_br, and the table is then
    // string_pt_br.
    std::string column = LTOption::getCurrentLanguageCode(), best;
    std::ranges::replace(column, '-', '_');
    for (const DataRow& row : *StaticDataMapping::instance()->getDataMapping("string_" + column)) {
      const auto key = row["keyword"].text();
      // Length is taken by size() and not by width on the screen. Of equally long texts the first
      // stays, and the result is empty if no key begins with the prefix.
      if (key.starts_with(prefix) && LTString(key).size() > LTString(best).size()) best = key;
    }
    return best;
  }

  // Whether a view below this one has everything that stands at the layout's root.
  static bool shows(const UIView& view, const XmlNode& layout) {
    // Parts marked wide or high are passed over, and so is what is not a view. A layout with
    // nothing left to ask for is found at the very first view, for all_of is true of an empty
    // range.
    const bool isHere = std::ranges::all_of(layout.children, [&](auto& child) {
      return child->name != "view" || child->has("wide") || child->has("high") || view.child(child->get("name"));
    });
    return isHere || std::ranges::any_of(view.children(), [&](auto& child) { return shows(*child, layout); });
  }

  // With what a player can have at most.
  void becomeVeteran() {
    // 4294967295 is the largest unsigned number of 32 bits, ten digits wide; the long name and the
    // sums likewise try the room that texts have.
    attributes(R"({"role_id": 4294967295, "nickname": "Nordmannsson", "nationality": "DE", "money": 123456,
      "fund": 12345678, "energy": 20, "level": 50, "rank_level": 7, "tanks": [{"tank_id": 1, "model_id": 1,
        "is_default": 1, "patterns": [{"model_id": 0, "is_using": 1}], "decals": [{"model_id": 0, "is_using": 1}],
        "upgrades": [{"upgrade_type_id": 1, "upgrade_level": 1}, {"upgrade_type_id": 2, "upgrade_level": 3}]}]})");
  }

  // Opens what shows a layout, one after the other, and calls with it.
  void showLayouts(const std::function<void(const XmlNode&)>& check);
  // The same with what the layouts' own rows leave out: other pages, battles and words.
  void showStates(const std::function<void()>& check);
  void show(const std::string& name, const std::function<void()>& open, const std::function<void()>& check);

  HUDBase& fight(Configuration::Controller controls, int type = BATTLE_TYPE::FREE_MULTI_PLAY_TYPE) {
    // The old battle ends before controllerType changes and the HUD is loaded anew, so no battle
    // lives through a change of controls.
    battle = nullptr;
    configuration().controllerType = controls;
    preloadHUD();
    settle();
    lobbyUI->setVisible(false);
    // Its line is open, or most of the HUD would stand still.
    auto& session = *SessionManager::instance()->gameplaySession();
    // One line serves the battles of a test: the peer is kept in the fixture, and a second fight()
    // finds the session online and leaves it alone.
    if (!session.isOnline()) {
      session.connect("battle", 1);
      battlePeer.emplace(world.network.socket(), MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE);
      // EXPECT and not ASSERT, since ASSERT returns without a value and this method has to return
      // a reference.
      EXPECT_TRUE(battlePeer->accept());
      frames(2);
    }
    battle = std::make_unique<ToldBattle>(static_cast<uint32_t>(type));
    return battle->hud();
  }

  std::vector<std::string> faults;
  std::shared_ptr<UIView> bubble, pointer;
  std::optional<GamePeer> battlePeer;
  std::unique_ptr<ToldBattle> battle;
};

// A throw is noted and does not stop the walk: the check and the tidying still run, so that the
// next layout starts from the same state. What is logged while tidying up is dropped by the next
// clear().
void Layouts::show(const std::string& name, const std::function<void()>& open, const std::function<void()>& check) {
  SCOPED_TRACE(name);
  faults.clear();
  EXPECT_NO_THROW(open());
  EXPECT_NO_THROW(settle());
  check();
  // The bubble may have been disposed of already while the page was open, and must not be removed
  // a second time.
  if (bubble && !bubble->disposed()) bubble->removeFromParent(true);
  battle = nullptr;
  lobbyUI->setVisible(true);
  UIViewManager::instance()->clear();
  presenter->destoryWaiting();  // nobody answers what pages ask
  GameDataManager::instance().cleanAllRequest();
  lobbyUI->removeUIinDictionary();
  frames(1);
}

void Layouts::showLayouts(const std::function<void(const XmlNode&)>& check) {
  using Background = UIViewManager::LoadingBackground;
  const auto keys = Configuration::Controller::Keyboard;
  // Maps the name of a layout to what shows it. Most lambdas take the locals of this method by
  // reference, which works because they run before it returns.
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
         // Garage comes last, so it is what the check sees. Opening the other three on the way
         // still gathers their faults.
         for (const Screen one : {Screen::Pattern, Screen::Decal, Screen::Upgrade, Screen::Garage}) {
           lobbyUI->open(one);
           settle();
         }
       }},
      {"tank_show_room", [&] { lobbyUI->enterMyShowRoomUI(0); }},
      {"item_show_room", [&] { lobbyUI->enterMyShowRoomUI(1); }},
      {"technology",
       [&] {
         // The atlas is read from the source tree and handed to the window here, and has to be
         // there before the page opens.
         const std::string path = "assets/ui/MainUI/tech_background";
         window->addAtlasTextureRes(parseTable(textOf(*readFile(KARVO_ROOT "/" + path + ".json"))), path + ".atf");
         lobbyUI->enterTechnologyUI();
       }},
      {"tech_equip_list",
       [&] {
         table("tank_model", R"([{"model_id": 1, "active_tech_num": 1, "sale_in": 7}])");
         table("tech", R"([{"id": 1, "trigger_mode": 2, "sale_in": 7}])");
         table("tech_upgrade", R"([{"tech_type": 1, "level": 1}])");
         // The order counts: the tables describe the tech, the request has to be out before
         // reply() can answer it, and the page is opened last, when there is something to list.
         TechManager::instance().requestDynamicTechInfo();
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
         // The loading screen is the one opened for gameplayloading; the fight info and this flag
         // are what make it show vs.
         ClanRecords::instance().needShowFightInfo = true;
         loading(Background::GamePlay);
       }},
      {"game_step", [&] { karvo::make<GameStepUIBase>(fight(keys)); }},
      // The icon over another tank takes its pictures from the HUD too.
      {"head",
       [&] {
         auto& hud = fight(keys);
         auto icon = karvo::make<UISprite>();
         // The parent is set before the layout is loaded, because the pictures are looked up
         // through it.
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
  // The comma keeps the order: the offer has arrived before the main screen is opened to show its
  // button.
  openers["main_sale_button"] = [&] { offer(), lobbyUI->enterMainUI(); };
  openers["sale_list_item"] = [&] { offer(), lobbyUI->open(Screen::Sale, {.mode = SCREEN_MODE::SALES}); };
  openers["creditcontent"] = [&] { lobbyUI->open(Screen::Credit); };
  const auto achievement = [&] {
    table("new_achievement",
          R"([{"id": 11, "type": 1, "level": 1, "target_value": 5, "reward_type": 1, "sale_in": 7}])");
    table("new_achievement_type", R"([{"type": 1, "type_name": "N", "type_content": "T"}])");
    Achievements::instance().setAchievement(
        *make<XMO_Achievement_Data>(R"({"achievement_list": [{"achievement_id": 11}]})"));
    // The tables come before setAchievement(), which matches id 11 with its row. Were nothing
    // matched, at(0) would throw, and show() would report it.
    return Achievements::instance().achievementViewInfos.at(0);
  };
  // Pages of the clan screen, as the way back shows them.
  const std::pair<const char*, uint32_t> clanPages[] = {{"legion2D_creat", 1}, {"legion2D_search", 2},
                                                        {"legion2D_list", 2},  {"statistics2D", 4},
                                                        {"legion2D", 5},       {"legion2D_rank", 8}};
  for (const auto& [name, page] : clanPages) {
    // mode is a copy, because the opener runs long after this loop has moved on; the other names
    // are taken by reference.
    openers[name] = [&, mode = page] {
      ClanRecords::instance().army_list = make<XMO_Army_List>(R"({"armies": [{"army_id": 3, "army_icon": 1,
        "army_name": "Nordmannsson", "total_member": 50, "limit_member": 50, "total_exploit": 12345678}]})");
      ClanRecords::instance().army_details = make<XMO_Army_Info>(R"({"army_id": 3, "army_icon": 1, "army_mode": 2,
        "army_name": "Nordmannsson", "total_member": 50, "limit_member": 50, "total_exploit": 12345678, "lvl_cup": 1234,
        "members": [{"role_id": 9, "role_nickname": "Nordmannsson", "role_rank_level": 7, "access": 8,
          "exploit_score": 1234567, "lvl_cup": 123}]})");
      auto kept = std::make_shared<PrevLegion2DStatus>();
      kept->legion2DUIMode = mode;
      // Page 5 is that of one clan, and its key is the army_id 3 of the data above; the other
      // pages get an empty key.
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
  openers["friend_list"] = [&] {
    RunState::instance().localFacebookID = "me";
    lobbyUI->open(Screen::Friend);
    frames(20);
    reply<XMO_Facebook_Friends_S2c>(R"({"list": [{"role_id": 3, "fund": 5}]})");
  };
  // Screens and pop-ups are opened by their rows.
  for (int i = 0; i < static_cast<int>(Screen::COUNT); ++i) {
    const auto& row = ScreenTable::instance().row(static_cast<Screen>(i));
    // try_emplace leaves the openers written above in place, so a row serves just the layouts that
    // were not named by hand.
    if (!row.layout.empty()) openers.try_emplace(std::string(row.layout), [&] { lobbyUI->open(row.screen); });
  }
  for (auto& file : Files::instance()->list(Folder::Application, "assets/layout")) {
    const auto name = std::filesystem::path(file).stem().string();
    const auto layout = XMLResourcesBase::getXMLByName(name);
    if (layout->children.empty()) continue;  // a text only
    const auto opener = openers.find(name);
    // The files lead and not the openers: a new layout without an opener fails here, while an
    // opener whose file is gone is not run and not missed.
    if (opener == openers.end()) {
      ADD_FAILURE() << "tell this test what shows the layout " << name;
      continue;
    }
    show(name, opener->second, [&] { check(*layout); });
  }
}

void Layouts::showStates(const std::function<void()>& check) {
  auto* views = UIViewManager::instance();
  const auto keys = Configuration::Controller::Keyboard;
  // A vector keeps the order in which the states are written; the names serve the trace of a
  // failure and need not be unique.
  std::vector<std::pair<std::string, std::function<void()>>> shown{
      {"upgrades", [&] { lobbyUI->open(Screen::Upgrade); }},
      {"patterns", [&] { lobbyUI->open(Screen::Pattern); }},
      {"decals", [&] { lobbyUI->open(Screen::Decal); }},
      {"store of funds", [&] { lobbyUI->enterStoreUI(1); }},
      {"store of VIP time", [&] { lobbyUI->enterStoreUI(2); }},
      // The longest of what is said in one place.
      {"question", [&] { views->createDialog("key", DialogUIBase::DIALOG_YES_MODE, "", longest("SERVER_")); }},
      {"fault", [&] { views->createDialog("key", DialogUIBase::ALERT_MODE, "", longest("NETWORK_")); }},
      {"advice", [&] { advise(AvatarUIBase::NORMAL_MODE, longest("AVATAR_")); }},
      {"hint",
       [&] {
         loading(UIViewManager::LoadingBackground::GamePlay);
         settle();
         // The page writes a tip of its own when it opens, so the longest one takes its place
         // after settle() and not before.
         window->at<UIText>("loadingui/tips_text")
             .setText(LT(LTString(longest("LOADING_TIPS_")), LTOption::T26, LTOption::COLOR_WHITE));
       }},
      {"streak",
       [&] {
         auto& hud = fight(keys);
         hud.showTipsText(LT("Nordmannsson" + LTString("HUD_GOT") + LTString(longest("HUD_U")), LTOption::T40,
                             LTOption::ALIGN_CENTER));
         hud.showLock(longest("HUD_SCOPE_EXP"));
         for (auto& line : hud.at("special_text").children()) {
           // Keeps the lines from running out while a check lets frames pass.
           if (auto* text = dynamic_cast<UIText*>(line.get())) text->showtime = 60;
         }
       }},
  };
  // The rankings and a player, as the server tells of them.
  const auto answer = [&] {
    // Gives both answers whichever page is open, a list of rankings and a player, once the page
    // has had 20 frames to ask.
    frames(20);
    reply<XMO_Toplist_List>(R"({"role_nickname": "Nordmannsson", "role_serial": 12345, "role_rank_exploit": 1234567,
      "main_group": 3, "secondary_group": 2, "next_main_group": 3, "next_secondary_group": 1,
      "season_end_time": "2030-01-01", "army_name": "Nordmannsson", "army_serial": 12345, "army_exploit": 12345678,
      "rank": [{"serial_number": 100, "role_id": 5, "role_nickname": "Nordmannsson", "level": 7, "exploit": 12345678}],
      "army": [{"serial_number": 100, "army_id": 5, "army_icon": 1, "army_name": "Nordmannsson", "army_member": 50,
        "limit_member": 50, "exploit": 12345678}],
      "season_groups": [{"main_group": 3, "secondary_group": 2, "reward_type": 1, "reward_number": 3000}]})");
    reply<XMO_State_Data>(R"({"role_id": 9, "nickname": "Nordmannsson", "nationality": "DE", "level": 50,
      "rank_level": 7, "army_id": 5, "army_icon": 2, "army_name": "Nordmannsson", "main_group": 4, "secondary_group": 2,
      "season_exploit": 1234567, "fire_count": 1000000, "score_count": 1000000, "run_distance": 12345678,
      "total_killed": 123456, "total_dead": 123456, "total_war_count": 123456, "help_killed": 123456,
      "one_shot_killed": 123456, "has_person_cup": 12})");
    frames(3);
  };
  using Clans = LegionUIBase;
  for (const auto enter :
       {&Clans::enterGlobalLegionMode, &Clans::enterGlobalPersonMode, &Clans::enterSeasonLegionMode,
        &Clans::enterSeasonPersonMode, &Clans::enterSeasonTopPersonMode, &Clans::enterLegionVsLegionMode}) {
    // The size of the list numbers the rankings, since a pointer to a method has no name to print.
    // enter is copied because it belongs to the loop.
    shown.emplace_back(fmt::format("ranking {}", shown.size()), [&, enter] {
      lobbyUI->enterLegionUI(SCREEN_MODE::LEGION_RANKINGS);
      answer();
      settle();
      std::invoke(enter, *Clans::instance());
      // Changing the mode makes the page ask again, so a second answer is needed.
      answer();
    });
  }
  shown.emplace_back("another player", [&] {
    // The same id as role_id in the answer, so the page gets the player it asked for.
    Rankings::instance().state_id = 9;
    lobbyUI->prevSelected = Legion2DUIBase::STATISTICS_MODE;
    lobbyUI->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL);
    answer();
  });
  for (uint32_t mode : {1, 2}) {
    shown.emplace_back(fmt::format("battle list {}", mode), [&, mode] {
      Battles::instance().last_select_battle_play_mode = mode;
      battleList();
      // Set back at once, so that battle lists opened later do not start in this mode.
      Battles::instance().last_select_battle_play_mode = 0;
    });
  }
  for (uint32_t page = OptionViewItem::LANGUAGE_VIEW; page <= OptionViewItem::OHTERS_VIEW; ++page) {
    shown.emplace_back(fmt::format("options {}", page), [&, page] { lobbyUI->enterOptionUI(page); });
  }
  for (const int type :
       {BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE, BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE, BATTLE_TYPE::FREE_FAK_FUND_TYPE,
        BATTLE_TYPE::LEGION_VS_LEGION_TYPE, BATTLE_TYPE::DEATH_MATCH_TYPE}) {
    const auto name = fmt::format("battle {}", type);
    shown.emplace_back(name, [&, type] { fight(keys, type); });
    shown.emplace_back(name + ", dead", [&, type] {
      fight(keys, type).prepareDeadScoreDialog([] {}, 9, true);
      // The board of the dead comes with a delay, and these frames give it time to arrive.
      frames(90);
    });
    shown.emplace_back(name + ", result", [&, type] {
      // fmt reads doubled braces as one, so the JSON keeps its own, and the type goes into the one
      // single pair.
      BattleResults::instance().gameResultInfo = make<XMO_GameResult_200>(fmt::format(
          R"({{"battle_type": {}, "winner": 1, "fund": 10000, "vip_fund": 5000, "pick_fund": 3000, "pick_money": 400,
            "main_group": 3, "secondary_group": 2, "lvl_group_type": 5, "lvl_battle_fund": 4000,
            "season_groups": [{{"main_group": 3, "secondary_group": 2, "reward_number": 3000}}]}})",
          type));
      // Cleared for each battle type, or the result would count as shown after the first.
      BattleResults::instance().gameResultShowed = false;
      lobbyUI->enterGameResultFrameUI();
    });
  }
  for (const auto& [name, open] : shown) show(name, open, check);
}

// Each edition asks for some files of its own.
struct Edition {
  const char* name;
  DeviceFacts device;
};
const Edition editions[] = {
    {"desktop", {}},
    {"browser", {.isWebBrowser = true}},
    {"iOS", {.manufacturer = "iOS", .processorArchitecture = "ARM"}},
    {"Google Play", {.manufacturer = "Android", .processorArchitecture = "ARM"}},
    {"a store", {.manufacturer = "Android", .processorArchitecture = "ARM", .bundleID = "com.karvo.vivo"}},
};

// GoogleTest finds this through the argument's namespace, so failures name the edition instead of
// printing its bytes.
void PrintTo(const Edition& one, std::ostream* out) { *out << one.name; }

struct Editions : Layouts, testing::WithParamInterface<Edition> {
  // Runs before SetUp, so the screens are built for this edition from the start.
  Editions() { configuration().initialize(GetParam().device); }
};

TEST_P(Editions, FitTheClassesThatShowThem) {
  // The lowest telephone: what were higher would push the bars out of the picture.
  window->setResolution(Point2D(1136, 640));
  lobbyUI->initRectFullScreen();
  const auto report = [this] {
    for (auto& fault : faults) ADD_FAILURE() << fault;
  };
  const Point2D size = window->defaultScreenResolution();
  showLayouts([&](const XmlNode& layout) {
    EXPECT_TRUE(shows(*window, layout));
    // A part that reaches beyond the page would widen the lobby's rectangle, so it must still be
    // exactly the page.
    EXPECT_EQ(lobbyUI->rect(), (Rectangle{0, 0, size.x, size.y}));
    report();
  });
  // Comes after the layouts, which are thus shown with what SetUp gave the player, while the
  // states get the long names and numbers.
  becomeVeteran();
  showStates(report);
}

INSTANTIATE_TEST_SUITE_P(, Editions, testing::ValuesIn(editions));

class BrowserPages : public Layouts {
 protected:
  BrowserPages() { configuration().initialize({.isWebBrowser = true}); }

  // Where everything is that can be seen, by its way through the views.
  using Places = std::map<std::string, Rectangle>;
  static void note(const UIView& view, const std::string& way, Places& places) {
    std::map<std::string, int> count;
    for (const auto& child : view.children()) {
      // Siblings of one name are numbered, so the second item in a list becomes /list 1/item 2.
      // Counting comes before the test for visibility, so a hidden sibling keeps its number and
      // the names of the others do not shift.
      const auto name = fmt::format("{}/{} {}", way, child->name(), ++count[child->name()]);
      if (!child->visible() || child->name() == "billboard") continue;  // which comes and goes
      places[name] = child->rect();
      note(*child, name, places);
    }
  }
  Places look() {
    frames(30);  // what moves in has arrived
    Places places;
    note(*lobbyUI, "", places);
    return places;
  }
  void resize(const Point2D& size) {
    window->onResized(size.x, size.y);
    settle();
  }
};

TEST_F(BrowserPages, LookTheSameWhicheverWayTheyCameToTheirSize) {
  const Point2D small(1366, 625), large(1920, 937);
  showLayouts([](const XmlNode&) {});  // some leave behind what others show
  for (const Point2D& size : {small, large}) {
    SCOPED_TRACE(size.x);
    std::vector<Places> opened;
    resize(size);
    showLayouts([&](const XmlNode&) {
      // Kept by position and not by name: both walks go through the same files in the same order,
      // so the n-th entry belongs to the n-th layout.
      opened.push_back(look());
      EXPECT_EQ(lobbyUI->rect(), Rectangle(0, 0, size.x, size.y)) << "something pushes the bars out of the page";
    });
    const Point2D other = size == small ? large : small;
    resize(other);
    auto wanted = opened.begin();
    showLayouts([&](const XmlNode&) {
      // The page was opened at the other size and is brought to the wanted one here, so that what
      // is compared is the way and not the size.
      resize(size);
      const auto places = look();
      // The range is evaluated once, so wanted moves on by one layout and not by one view.
      for (const auto& [name, place] : *wanted++) {
        const auto found = places.find(name);
        // What was seen on one of the two ways alone is passed over.
        if (found == places.end()) continue;
        const Rectangle& now = found->second;
        const double distance = std::max({std::abs(now.x - place.x), std::abs(now.y - place.y),
                                          std::abs(now.width - place.width), std::abs(now.height - place.height)});
        // The largest of the four differences counts, and less than half a unit is forgiven: 100
        // against 100.4 passes.
        EXPECT_LT(distance, 0.5) << name;
      }
      resize(other);
    });
  }
}

TEST_F(Layouts, FaultyTextsAreFound) {
  // With room 0 the text gets no box. updatePrimitive() brings the text up to date at once, as no
  // frame passes before the texts are judged.
  const auto write = [this](const char* text, double x, double y, double room = 0) {
    auto view = karvo::make<UIText>();
    view->setName(text);
    if (room > 0) view->setComposeWidth(room);
    view->setText(LT(text, LTOption::T26));
    window->addChild(view);
    view->setPosition({x, y});
    view->updatePrimitive();
  };
  write("fine", 100, 100);
  // A text without fault must be left alone; it stays in the window below, and must still not be
  // listed there.
  EXPECT_THAT(textFaults(*window), testing::IsEmpty());
  write("too long for it", 100, 200, 50);
  write("out of the window", 1200, 300);
  write("below", 100, 400);
  // 10 to the right of the text before and 5 lower, so the two overlap, which makes one fault and
  // not two.
  write("above", 110, 405);
  write("DIALOG_OF_OLD", 100, 500);
  using testing::HasSubstr;
  EXPECT_THAT(textFaults(*window), testing::ElementsAre(HasSubstr("in a box of 50"), HasSubstr("is cut"),
                                                        HasSubstr("lies over"), HasSubstr("shows a key")));
}

struct WindowCase {
  const char* name;
  Point2D size;
};

void PrintTo(const WindowCase& one, std::ostream* out) { *out << one.name; }

// Languages share the pictures that have loaded, which is half of the time.
class Texts : public Layouts, public testing::WithParamInterface<std::tuple<WindowCase, std::vector<std::string>>> {
 protected:
  Texts() { window->setResolution(std::get<0>(GetParam()).size); }
  void speak(const std::string& language) {
    for (auto& file : Files::instance()->list(Folder::Application, "assets/data")) {
      const auto table = std::filesystem::path(file).stem().string();
      // The string_ tables are left to the language, which is set further down.
      if (!table.starts_with("string_")) StaticDataMapping::instance()->syncLoadMapping(table);
    }
    becomeVeteran();
    LTOption::setCurrentLanguageCode(language);
    LTOption::setLanguage();
    settle();
    // The bar at the top and the pages kept by the lobby would go on with the words of the
    // language before, so they have to be built anew.
    if (auto* top = TopUIBase::instance()) top->dispose();
    lobbyUI->removeUIinDictionary();
  }
};

TEST_P(Texts, FitOnEveryScreen) {
  const auto check = [this] {
    frames(40);  // until pages have come in, and before words have faded
    for (auto& fault : textFaults(*window)) ADD_FAILURE() << fault;
  };
  for (const auto& language : std::get<1>(GetParam())) {
    SCOPED_TRACE(language);
    speak(language);
    showLayouts([&](const XmlNode&) { check(); });
    showStates(check);
  }
}

// Two windows by three groups of four languages make six tests, so each language is seen in both
// windows.
INSTANTIATE_TEST_SUITE_P(, Texts,
                         testing::Combine(testing::Values(WindowCase{"4:3", {1024, 768}},
                                                          WindowCase{"21:9", {1680, 720}}),
                                          testing::Values(std::vector<std::string>{"en", "de", "es", "fr"},
                                                          std::vector<std::string>{"it", "pt-br", "tr", "ru"},
                                                          std::vector<std::string>{"ja", "ko", "zh-cn", "zh-tw"})));

}  // namespace
}  // namespace karvo
