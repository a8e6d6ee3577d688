/*
 * Shows the ranking during a battle, after a death with the countdown and the offer to revive, and
 * at the end with the result. startLoading builds the board and a row per player; setTo then opens
 * it for one occasion, described by a Showing. While it is visible, refresh runs in each frame,
 * takes the ranks and totals from the world and the lobby, and hands the rows their slots. Team
 * boards split the players into two lists, other boards use one. The continue and revive buttons
 * share one handler, which decides by the state of the battle what the click means.
 */
#include "screens/hud/ScoreUIBase.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "base/NotifyCenter.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourceController.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "net/packet/Lists.h"
#include "screens/frame/Fitting.h"
#include "screens/hud/HUDBase.h"
#include "screens/hud/PlayerScoreObjectBase.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

constexpr char description[] = "assets/ui/battle/score.json", picture[] = "assets/ui/battle/score.png";

// Where the rows lie. Those of a team board are two lists of four.
constexpr double allSlots[] = {110, 145, 180, 215, 250, 285, 320, 355};
constexpr double teamSlots[] = {110, 145, 180, 215, 269, 304, 339, 374};
// Has to be half the length of teamSlots, since refreshTeams takes that many from the front and
// from the back. Rows lie 35 apart, and the step of 54 from 215 to 269 separates the teams.
constexpr size_t teamSize = 4;

constexpr double reviveY = 15, lockedReviveY = 34;

struct Heading {
  const char* view;
  const char* text;
};
constexpr Heading headings[] = {{"rank_title", "SCORE_RANK"},
                                {"name_title", "SCORE_NAME"},
                                {"killed_title", "SCORE_KILLED"},
                                {"died_title", "SCORE_DIED"},
                                {"score_title", "SCORE_EXPLOIT"}};

bool isHunt(int type) { return type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || type == BATTLE_TYPE::FREE_FAK_FUND_TYPE; }
bool isTeamBoard(int type) { return BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(type)); }

const char* buttonColor() { return configuration().isWebBrowser ? LTOption::COLOR_WHITE : LTOption::COLOR_BROWNGREEN; }

}  // namespace

// Picks title, colour, icon and the team on top from the state alone, without touching a view. The
// order of the tests is the priority: in a running battle death comes before the standing, and
// after it a lost connection comes before the result. With 12 to 9 in a running battle a living
// player reads SCORE_TEAM_LEADING.
BoardTitle titleOf(const BoardState& state) {
  constexpr const char *calm = LTOption::COLOR_APRICOT, *alarm = LTOption::COLOR_RED;
  const bool isAhead = state.own > state.enemy, isBehind = state.own < state.enemy;
  if (!state.isOver) {
    if (state.isDead) return {"DIALOG_YOU_ARE_DEAD", alarm, nullptr, !isBehind};
    const char* text = isBehind ? "SCORE_TEAM_BEHIND" : isAhead ? "SCORE_TEAM_LEADING" : "SCORE_TEAM_DRAW";
    return {text, calm, nullptr, !isBehind};
  }
  if (state.result && state.result->is_offline) return {"SCORE_OFFLINE", alarm, nullptr, !isBehind};
  const auto* result = state.result;
  const uint32_t other = state.team == TEAM_TYPE::TEAM_1 ? TEAM_TYPE::TEAM_2 : TEAM_TYPE::TEAM_1;
  // A reported result outranks the totals: with 5 to 3 but the other team as winner, the battle is
  // lost. A winner that is neither team gives a draw. Only without a result do the totals decide.
  const bool hasWon = result ? result->winner == state.team : isAhead;
  const bool hasLost = !hasWon && (result ? result->winner == other : isBehind);
  if (hasWon) return {"SCORE_TEAM_WIN", calm, "Score_Win.png", true};
  if (hasLost) return {"SCORE_TEAM_LOST", calm, "Score_Lose.png", false};
  return {"SCORE_TEAM_DRAW", calm, "Score_Draw.png", true};
}

void ScoreUIBase::preloadResource() {
  auto& resources = *ResourceController::instance();
  resources.loadByteArray(description);
  resources.loadTexture(picture);
}

ScoreUIBase::ScoreUIBase(HUDBase& hud, int battleType) : hud_(hud), battleType_(battleType) {}
ScoreUIBase::~ScoreUIBase() = default;

void ScoreUIBase::startLoading() {
  // The views exist only once this callback has run, so whatever looks them up belongs inside it.
  loadResources({{.key = "ScoreUI_JSON", .url = description}}, [this] {
    const auto frames = getJSONResource("ScoreUI_JSON");
    // The rows' pictures lie on the board's.
    addAtlasTextureRes(frames, picture, 0, RenderLayer::SPRITE2D_TOP_LAYER);
    // Takes out the atlas just added, so the rows get the top layer one, and leaves the list empty
    // for the board's own atlas in the foreground layer. Both use the same picture.
    rowAtlas_ = std::exchange(atlasTextureResourceVector, {});
    addAtlasTextureRes(frames, picture, 0, RenderLayer::SPRITE2D_FOREGROUND_LAYER);

    const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::SCORE);
    // The layout is completed first: the ranking part that suits the battle type, then both
    // buttons, all placed in "group", where the later lookups expect them.
    for (const char* part : {isTeamBoard(battleType_) ? "team" : "personal", "dead", "continue"}) {
      addTemplates(getTemplates(layout, part), layout, "group");
    }
    UIViewFactory::instace().loadFromXml(*this, layout);
    layer = UIViewManager::DIALOG_LAYER;
    writeHeadings();
    addToParent(&hud_);
    // Players already in the battle get their rows here. addPlayer ignores one who has a row, so
    // it may also be called for the same player elsewhere.
    for (auto* player : hud_.world()->updatePlayersRank()) addPlayer(*player);
  });
  if (auto* events = NotifyCenter::instance()) {
    onRevenge_ = events->revengeEvent.add([this](int id) {
      for (const auto& row : rows_) row->handleRevenge(id);
    });
  }
}

void ScoreUIBase::dispose() {
  // The subscription goes first, because its handler walks through the rows and uses this object.
  onRevenge_.reset();
  rows_.clear();
  PopUI::dispose();
}

void ScoreUIBase::writeHeadings() {
  for (const auto& heading : headings) {
    // Compares addresses, not letters. That works because both pointers come from the same table:
    // the second entry, the name, is aligned left and the others are centred.
    const char* align = heading.view == headings[1].view ? LTOption::ALIGN_LEFT : LTOption::ALIGN_CENTER;
    auto& text = at<UIText>(std::string("group/") + heading.view);
    // Some languages need more room than a column has.
    const auto sized = [&](const char* size) {
      return LT(LTString(heading.text), size, {LTOption::COLOR_GRAY, align});
    };
    writeFitting(text, text.composeWidth(), {sized(LTOption::T24), sized(LTOption::T20), sized(LTOption::T18)});
  }
  if (!isHunt(battleType_)) return;
  const char* found =
      battleType_ == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE ? "HUD_STATS_DIAMONDS_GAINED" : "HUD_STATS_FUND_GAINED";
  at<UIText>("group/found_title").setText(LT(LTString(found), LTOption::T24, LTOption::COLOR_GRAY));
  at("group/found_title").setVisible(true);
  // The rows hide the same three columns in a hunt, so headings and figures have to be changed
  // together.
  for (const char* view : {"group/score_title", "group/killed_title", "group/died_title"}) at(view).setVisible(false);
}

const Handlers& ScoreUIBase::handlers() const {
  static const Handlers table{{"onContinueClicked", &ScoreUIBase::onContinueClicked},
                              {"onScoreButtonClicked", &ScoreUIBase::onScoreButtonClicked}};
  return table;
}

// -- players --------------------------------------------------------------------------------------------------

void ScoreUIBase::addPlayer(Player& player) {
  const auto isHis = [&player](const auto& row) { return &row->player() == &player; };
  // Players are told apart by address, and one player never gets two rows.
  if (std::ranges::any_of(rows_, isHis)) return;
  auto row = make<PlayerScoreObjectBase>(player, battleType_, rowAtlas_);
  // The row is both a child of the group, which shows it, and an entry in rows_, by which it is
  // found again. removePlayer has to undo both.
  at<UIViewContainer>("group").addChild(row);
  rows_.push_back(std::move(row));
}

void ScoreUIBase::removePlayer(const Player& player) {
  const auto row = std::ranges::find_if(rows_, [&player](const auto& one) { return &one->player() == &player; });
  if (row == rows_.end()) return;
  (*row)->dispose();
  rows_.erase(row);
}

// Who has no slot is not to be seen, but for the local player: that row takes the last slot, with its true rank.
void ScoreUIBase::place(std::span<Player* const> players, std::span<const double> slots) {
  const auto own = std::ranges::find_if(players, [](const Player* player) { return player->isOwner; });
  const auto ownPlace = static_cast<size_t>(own - players.begin());
  // With ten players, eight slots and the local player tenth, ownPlace is 9 and the row goes to
  // slot 7 with rank 10. The eighth player, who would have had that slot, is hidden. If the local
  // player is not in the list, ownPlace equals its size and the first test keeps it from being
  // used.
  const bool isOwnLast = own != players.end() && ownPlace >= slots.size();
  for (size_t i = 0; i < players.size(); ++i) {
    const auto row = std::ranges::find_if(rows_, [&](const auto& one) { return &one->player() == players[i]; });
    // A player may be ranked without having a row here; the place is still counted.
    if (row == rows_.end()) continue;
    size_t slot = i;
    if (isOwnLast && i == ownPlace) slot = slots.size() - 1;
    // An index just past the end means no slot, and the row hides.
    if (isOwnLast && i == slots.size() - 1) slot = slots.size();
    (*row)->setText();
    (*row)->setRank(static_cast<int>(i) + 1, slot < slots.size() ? std::optional(slots[slot]) : std::nullopt);
  }
}

// -- a showing -------------------------------------------------------------------------------------------------

bool ScoreUIBase::isGameOver() const { return hud_.world() && hud_.world()->gameOver(); }

void ScoreUIBase::setTo(Showing showing) {
  showing_ = std::move(showing);
  // Drops what was left of the last countdown, so the new one starts with a full second.
  timeCounter_ = 0;
  const bool isDead = showing_.isDead;
  for (const char* view : {"dead_text", "dead", "total_diamond_bg", "total_diamond"}) {
    at(std::string("group/") + view).setVisible(isDead);
  }
  at("group/continue").setVisible(!isDead);
  // The hint explains why the revive button is locked, so it appears only with a death that cannot
  // be paid off.
  at("group/dead_tips").setVisible(isDead && !showing_.canPay);
  if (isDead) {
    setToDead();
  } else {
    at<UIText>("group/continue/text").setText(LT(LTString("SCORE_CONTINUE"), LTOption::T24, buttonColor()));
  }
  // After a death or the end of the battle the board may not simply be put away, so its small
  // button goes.
  at("score_button").setVisible(!isGameOver() && !isDead);
  setVisible(true);
  // Fills in ranks and title at once instead of waiting for the next update.
  refresh();
}

void ScoreUIBase::setToDead() {
  const auto& world = *hud_.world();
  countDown();
  at<UIText>("group/total_diamond")
      .setText(LT(hud_.roleDiamond, LTOption::NUMBER_DIAMOND, {LTOption::ALIGN_CENTER, LTOption::NUMBER_MODE_SMALL}));

  // A price in fund goes before one in money: with fund 0 and money 5 the button asks for 5
  // diamonds. If neither is above 0, the button keeps its text.
  const bool isFund = world.rebornPayFund > 0;
  const int32_t price = isFund ? world.rebornPayFund : world.rebornPayMoney;
  auto& revive = at<UIButton>("group/dead");
  if (price > 0) {
    const char* name = isFund ? "fund" : "diamond";
    const char* style = isFund ? LTOption::NUMBER_FUND : LTOption::NUMBER_DIAMOND;
    // The name stands in the text as a placeholder, such as #{diamond}, and the last argument
    // gives the price and number style to put there. Both must use the same name.
    at<UIText>("group/dead/text")
        .setText(LT(LTString("DIALOG_REVIVE_TANK") + "#{" + name + "}", LTOption::T24, buttonColor(),
                    {{name, price, style, LTOption::NUMBER_MODE_SMALL}}));
  }
  // Also undoes the lock that onContinueClicked put on the button after an earlier death.
  revive.setEnabled(showing_.canPay);
  revive.setAlignPointY(getAdaptY(showing_.canPay ? reviveY : lockedReviveY));
  if (!showing_.canPay) {
    at<UIText>("group/dead_tips").setText(LT(LTString("CAN_REBORN_TIPS"), LTOption::T18, LTOption::COLOR_WHITE));
  }
}

void ScoreUIBase::countDown() {
  // Whole seconds only: 9.8 is shown as 9.
  at<UIText>("group/dead_text")
      .setText(LT(std::to_string(static_cast<int>(showing_.seconds)), LTOption::T260, LTOption::COLOR_RED));
}

void ScoreUIBase::update(double seconds) {
  if (showing_.isDead) {
    // Counts by the HUD's frame time, not by the argument, and goes on while the board is hidden.
    timeCounter_ += hud_.frameSeconds();
    if (timeCounter_ >= 1) {
      // Subtracting keeps the remainder, so 1.05 leaves 0.05 and no time is lost. One step is
      // taken per frame; after a frame of 3 seconds the other two follow in the next frames.
      timeCounter_ -= 1;
      showing_.seconds = std::max(0.0, showing_.seconds - 1);
      countDown();
    }
  }
  if (visible() && hud_.world()) refresh();
  PopUI::update(seconds);
}

void ScoreUIBase::refresh() {
  if (isTeamBoard(battleType_)) return refreshTeams();
  place(hud_.world()->updatePlayersRank(), allSlots);
  const auto& result = BattleResults::instance().gameResultInfo;
  // A lost connection outranks death here as well. The name of the game mode is the title when
  // there is nothing more urgent to say.
  if (result && result->is_offline) {
    writeTitle("SCORE_OFFLINE", LTOption::COLOR_RED);
  } else if (showing_.isDead && !isGameOver()) {
    writeTitle("DIALOG_YOU_ARE_DEAD", LTOption::COLOR_RED);
  } else {
    writeTitle(isHunt(battleType_) ? "BATTLE_FAK_GAME" : "BATTLE_FFA_GAME", LTOption::COLOR_APRICOT);
  }
}

void ScoreUIBase::refreshTeams() {
  auto& world = *hud_.world();
  const auto& totals = Battles::instance();
  const bool countsKills = battleType_ == BATTLE_TYPE::DEATH_MATCH_TYPE;
  int64_t own = countsKills ? totals.team1KillCount : totals.team1Score;
  int64_t enemy = countsKills ? totals.team2KillCount : totals.team2Score;
  // The totals are kept by team number, the board by own and enemy. If team 1 has 7, team 2 has 5
  // and blueFlagTeam is team 2, the swap gives own 5 and enemy 7.
  if (world.blueFlagTeam != TEAM_TYPE::TEAM_1) std::swap(own, enemy);
  const auto write = [this](std::optional<int64_t>& drawn, int64_t score, const char* view, const char* align) {
    // The remembered score is empty at first, so even a 0 is written once.
    if (drawn == score) return;
    drawn = score;
    at<UIText>(view).setText(LT(std::to_string(score), LTOption::T28, {LTOption::COLOR_YELLOW_1, align}));
  };
  write(ownScore_, own, "group/green_team_score", LTOption::ALIGN_LEFT);
  write(enemyScore_, enemy, "group/red_team_score", LTOption::ALIGN_RIGHT);

  const auto title = titleOf(
      {own, enemy, showing_.isDead, isGameOver(), world.blueFlagTeam, BattleResults::instance().gameResultInfo.get()});
  writeTitle(title.text, title.color, title.icon);
  const uint32_t first = title.isOwnFirst ? FLAG_TYPE::BLUE_FLAG : FLAG_TYPE::RED_FLAG;
  std::vector<Player*> lists[2];
  // The comparison serves as index: false, 0, for the team on top and true, 1, for the other. Both
  // lists keep the order of the ranking, and since place is called for each, ranks start at 1 in
  // both teams.
  for (auto* player : world.updatePlayersRank()) lists[player->flag != first].push_back(player);
  const std::span slots = teamSlots;
  place(lists[0], slots.first(teamSize));
  place(lists[1], slots.last(teamSize));
}

void ScoreUIBase::writeTitle(const char* key, const char* color, const char* icon) {
  const auto title = std::string(key) + color;
  if (title == title_) return;
  title_ = title;
  auto& text = at<UIText>("group/team_title");
  text.setText(LT(LTString(key), LTOption::T30, color));
  text.setVisible(!icon);
  // An icon replaces the words. The lookup may find none, which is why the pointer is tested,
  // while the title text has to exist.
  if (auto* sign = child<UIImage>("group/result_icon")) {
    sign->setVisible(icon != nullptr);
    if (icon) sign->setFrame(icon);
  }
}

// -- buttons ---------------------------------------------------------------------------------------------------

void ScoreUIBase::onContinueClicked() {
  // Taken out before anything else, so a second click finds it empty and it cannot run twice. At
  // the end of a battle it is dropped without being called.
  const auto callback = std::exchange(showing_.callback, {});
  if (isGameOver()) return NotifyCenter::instance()->notifyGameOver();
  if (showing_.isDead) {
    at<UIButton>("group/dead").setDisabled();  // one request is enough
  } else {
    // The board is dismissed before the callback runs. A dead player's board stays open, with its
    // button locked, while the callback goes ahead.
    hud_.dismissScoreDialog();
  }
  if (callback) callback();
}

void ScoreUIBase::onScoreButtonClicked() {
  if (!isGameOver()) hud_.dismissScoreDialog();
}

void ScoreUIBase::closeUI() {
  // For a dead player in a running battle, closing does nothing, because the handler would take it
  // as a click on the revive button.
  if (visible() && (!showing_.isDead || isGameOver())) onContinueClicked();
}

}  // namespace karvo
