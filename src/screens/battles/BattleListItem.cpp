// How a row looks; what its buttons do is in BattleListJoin.cpp.
#include "screens/battles/BattleListItem.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/ConstTypes.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleMaps.h"
#include "lobby/battles/Battles.h"
#include "lobby/clan/Corps.h"
#include "lobby/progress/Rewards.h"
#include "net/packet/Player.h"
#include "screens/battles/BattleLegionTeamUIBase.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/battles/DownloadItem.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/MenuBar.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

namespace {

// Indexed by kind_, so the order must stay that of the enum Kind.
constexpr const char* layouts[] = {"FFA", "TEAM", "EVENT", "DEATH_MATCH"};  // by kind
// initViews hides these before it chooses a look, so that nothing of the look before stays. A part
// that only some looks show belongs here.
constexpr const char* hiddenAtFirst[] = {
    "disabled_lock", "lock_text",   "download_text", "map_text",  "energy_text",
    "type_text",     "reward_text", "event_text",    "countdown", "countdown_text",
};

}  // namespace

BattleListItem::BattleListItem(BattleUIBase& screen, Kind kind, DataRow map)
    : screen_(screen), kind_(kind), map_(std::move(map)) {}

BattleListItem::BattleListItem(BattleUIBase& screen, Shared<BattleActivityInfo> activity, DataRow map)
    : screen_(screen), kind_(EVENT), map_(std::move(map)), activity_(std::move(activity)) {}

// Defined here and not in the header, where DownloadItem is only declared: the unique_ptr needs
// the whole type to delete it.
BattleListItem::~BattleListItem() = default;

void BattleListItem::startLoading() {
  setParent(&screen_);  // which lends it the pictures
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::BATTLE_LIST_ITEM);
  addTemplates(getTemplates(layout, layouts[kind_]), layout);
  UIViewFactory::instace().loadFromXml(*this, layout);
  const bool isClanBattle = types().shown == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  // The clan battle has a picture of its own, while other rows take the one named in the map's
  // table row.
  button().at<UIImage>("map").setFrame(isClanBattle ? "LVsL_Map.png" : map_["resource_conf"].text());
  if (isClanBattle) {
    // Nobody fights for the clan alone.
    button().callbackFuncName = "onCreateTeamClicked";
    button().at<UIImage>("default").setFrame("LVsL_Go.png");
    button().at<UIImage>("pressed").setFrame("LVsL_Go_Press.png");
  }
  initViews();
  const auto& unseen = Battles::instance().new_battles;
  // FFA and TEAM come first in the enum, so this leaves out events and death match. The badge is
  // set only here and initViews does not touch it, so it stays through changes of look.
  if (kind_ <= TEAM && std::ranges::count(unseen, mapId()) > 0) {
    button().at("unlock").setVisible(true);
    write("unlocktext", LT(LTString("BATTLE_NEW"), LTOption::T17, LTOption::COLOR_WHITE));
  }
}

void BattleListItem::dispose() {
  // The download item was built on this row's button, so it goes before the base class disposes of
  // the row.
  download_ = nullptr;
  UIScrollBarSprite::dispose();
}

uint32_t BattleListItem::activityId() const { return activity_ ? activity_->activityID : 0; }
bool BattleListItem::isRunning() const { return activity_ && activity_->eventState() == BATTLE_EVENT_TYPE::GOING; }
UIButton& BattleListItem::button() const { return at<UIButton>("battle_button"); }

// Solo and team play differ only for TEAM rows: a clan team plays the encounter type there, a
// single player the ordinary team battle. The EVENT case may use activity_ unchecked, since the
// constructor that takes an activity is the one that sets this kind.
BattleListItem::Types BattleListItem::types() const {
  switch (kind_) {
    case TEAM:
      return {BATTLE_TYPE::LEGION_ENCOUNTER_TYPE, BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE};
    case EVENT:
      return {activity_->date.battle_type, activity_->date.battle_type};
    case DEATH_MATCH:
      return {BATTLE_TYPE::DEATH_MATCH_TYPE, BATTLE_TYPE::DEATH_MATCH_TYPE};
    default:
      return {BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, BATTLE_TYPE::FREE_MULTI_PLAY_TYPE};
  }
}

// ---- What it shows

uint32_t BattleListItem::unlockLevel() const {
  // Death match is gated by rank in isOpen and not by level.
  if (kind_ == DEATH_MATCH) return 0;
  // An event brings its own least level, which replaces the one of the map it is played on.
  return BattleMaps::unlockLevel(mapId(), activity_ ? activity_->date.min_join_level : map_.whole("level_required"));
}

bool BattleListItem::isOpen() const {
  const auto* player = PlayerAccount::player();
  // Until the player's data is there, every row counts as locked.
  if (!player) return false;
  if (kind_ == DEATH_MATCH) return player->rank_level >= GameSettings::whole("min_join_death_match_rank");
  return player->level >= (kind_ == FFA ? map_.whole("level_required") : unlockLevel());
}

bool BattleListItem::canFormTeam() const {
  // A clan battle is not counted here, because its main button already opens the team panel and
  // needs no second one. FFA rows never form teams.
  const bool isTeamEvent = activity_ && types().shown == BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE;
  return Corps::instance().id != 0 && (kind_ == TEAM || kind_ == DEATH_MATCH || isTeamEvent);
}

void BattleListItem::write(const char* view, const StyledText& text) {
  auto& found = button().at<UIText>(view);
  found.setText(text);
  found.setVisible(true);
}

// Resets the row and then picks one look: the map is downloading, else the row is locked, else it
// can be played. It runs again when the team panel leaves the row, when a download begins or ends
// and when an event changes state, so it has to undo whatever the earlier looks and openTeam have
// set.
void BattleListItem::initViews() {
  button().setVisible(true);
  if (auto* team = child("legion_team_button")) {
    team->setVisible(false);
    // openTeam swaps this icon for the one for leaving, so it is put back here.
    team->at<UIImage>("icon").setFrame("LegionTeam_Icon.png");
  }
  for (const char* part : hiddenAtFirst) MenuBar::show(button().child(part), false);
  MenuBar::show(button().child("reward"), isOpen());
  // Dropped first, so that a finished download leaves no item behind. One that still runs gets a
  // new item below.
  download_ = nullptr;
  // The map of a death match row only stands in for the one the server picks, so its download does
  // not matter.
  if (kind_ != DEATH_MATCH && BattleMaps::isDownloadingMap(mapId(), unlockLevel())) {
    button().setDisabled();
    button().at("download_text").setVisible(true);
    download_ = std::make_unique<DownloadItem>(button(), mapId());
  } else if (!isOpen()) {
    showLock();
  } else {
    // Shared by events and ordinary battles; the branch after it adds what differs.
    write("energy_text", LT(cost(), LTOption::NUMBER_FUEL, {LTOption::NUMBER_ICON_LAST, LTOption::ALIGN_LEFT}));
    activity_ ? showEvent() : showBattle();
  }
}

void BattleListItem::showLock() {
  button().setDisabled();
  button().at("disabled_lock").setVisible(true);
  const auto rank = std::to_string(GameSettings::whole("min_join_death_match_rank"));
  // Death match names the rank that is needed, by its text key, and other rows name a level.
  const auto text = kind_ == DEATH_MATCH
                        ? GameTexts::fill("BATTLE_DEATH_MATCH_UNLOCKED", "#{number}", LTString("RANK_" + rank))
                        : GameTexts::fill("BATTLE_UNLOCKED", "#{number}", std::to_string(unlockLevel()));
  write("lock_text", LT(text, LTOption::T22, LTOption::COLOR_LIGHTBLUE));
}

void BattleListItem::showBattle() {
  button().setDefault();
  write("map_text", LT(title(), LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  // initViews has hidden this button, so it appears only where a team can be formed.
  MenuBar::show(child("legion_team_button"), canFormTeam());
}

void BattleListItem::showTeam(const XMO_Team_Base_Info& team) {
  // The panel must lie on this row before it is filled. setMembersView answers true only when it
  // has just filled the last free place, so the message does not come with each update of a full
  // team.
  openTeam();
  if (screen_.team().setMembersView(team)) screen_.addMessage("LEGION_ARENA_FLOAT_INFO_4");
}

// ---- Events

void BattleListItem::showEvent() {
  // Several types share one name. A type that is not listed gets an empty title, and the line then
  // shows the tickets alone.
  constexpr std::pair<uint32_t, const char*> names[] = {
      {BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, "BATTLE_FFA"},   {BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE, "BATTLE_TEAM"},
      {BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE, "BATTLE_FAK"},  {BATTLE_TYPE::FREE_FAK_FUND_TYPE, "BATTLE_FAK"},
      {BATTLE_TYPE::LEGION_ENCOUNTER_TYPE, "BATTLE_TEAM"}, {BATTLE_TYPE::LEGION_VS_LEGION_TYPE, "BATTLE_L_VS_L_GAME"},
  };
  const auto name = std::ranges::find(names, types().shown, &std::pair<uint32_t, const char*>::first);
  // With 2 of 5 tickets this reads "( 2 / 5 )", the 2 in white and the rest in khaki.
  const auto tickets = [this](const char* size) {
    const auto part = [size](const std::string& text, const char* colour) {
      return LT(text, size, {colour, LTOption::FONT_EN});
    };
    return joined({part("( ", LTOption::COLOR_LIGHTKHAKI),
                   part(std::to_string(activity_->ticket), LTOption::COLOR_WHITE),
                   part(fmt::format(" / {} )", activity_->total_ticket()), LTOption::COLOR_LIGHTKHAKI)});
  };
  const auto line = [&](const char* size) {
    const auto title = name == std::end(names) ? "" : LTString(name->second) + " ";
    auto text = joined({LT(title, size, LTOption::COLOR_LIGHTKHAKI), tickets(size)});
    text.align = "left";
    return text;
  };
  constexpr double room = 366;
  auto& type = button().at<UIText>("type_text");
  // The same line in three sizes, the largest first, for a width of 366.
  writeFitting(type, room, {line(LTOption::T22), line(LTOption::T20), line(LTOption::T17)});
  type.setVisible(true);
  write("reward_text", reward());

  // Kept for updateEvent, which rebuilds the row when the event's state no longer equals this.
  shownState_ = activity_->eventState();
  const bool isOn = isRunning();
  // An event that is not running cannot be entered. It shows event_text with the time to its
  // start, where a running one shows the countdown to its end.
  button().setEnabled(isOn);
  button().at("event_text").setVisible(!isOn);
  for (const char* part : {"countdown", "countdown_text"}) button().at(part).setVisible(isOn);
  MenuBar::show(child("legion_team_button"), isOn && canFormTeam());
}

StyledText BattleListItem::reward() const {
  const auto& date = activity_->date;
  const auto icon = [](const std::string& number) {
    return LT("", number, {LTOption::NUMBER_ICON_ONLY, LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_LEFT});
  };
  // The first four types have a fixed icon. Free and team battles go on to the bonus of the event,
  // and any other type shows no reward.
  switch (date.battle_type) {
    case BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE:
      return icon(LTOption::NUMBER_DIAMOND);
    case BATTLE_TYPE::FREE_FAK_FUND_TYPE:
      return icon(LTOption::NUMBER_FUND);
    case BATTLE_TYPE::LEGION_ENCOUNTER_TYPE:
      return icon(LTOption::NUMBER_SCORE);
    case BATTLE_TYPE::LEGION_VS_LEGION_TYPE:
      return icon(LTOption::NUMBER_LEGION_VS_LEGION);
    case BATTLE_TYPE::FREE_MULTI_PLAY_TYPE:
    case BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE:
      break;
    default:
      return {};
  }
  // Rates are in percent, so 100 means no bonus.
  constexpr uint32_t usual = 100;
  const auto number = Rewards::getImageNumberTypeForRewardType(date.bonus_type);
  if (number.empty() || (date.fall_rate == usual && date.bonus_rate == usual)) return {};
  // A changed fall_rate goes before bonus_rate: the text then says only that there is more,
  // without a factor.
  if (date.fall_rate != usual) {
    return joined({LT(LTString("MORE"), LTOption::T24, LTOption::COLOR_LIGHTKHAKI), icon(number)});
  }
  // A bonus_rate of 150 is shown as "x1.5" after the icon.
  auto times = joined({icon(number), LT(fmt::format("x{}", date.bonus_rate / 100.0), LTOption::T24,
                                        {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_EN})});
  times.align = "left";
  return times;
}

std::string BattleListItem::timeLeft() const {
  // Held at zero, so that the moment between the end of the time and the change of state shows no
  // negative time.
  return GameTexts::getShowTimeString(static_cast<double>(std::max<int64_t>(0, activity_->time())));
}

std::string BattleListItem::title() const {
  if (activity_) return LTString("BATTLE_FAK_END") + timeLeft();
  return kind_ == DEATH_MATCH ? LTString("MAP_RANDOM") : BattleMaps::name(map_);
}

void BattleListItem::updateEvent() {
  // The time is in milliseconds; 61500 becomes 61, so the value given here changes once a second
  // and the texts need no rebuilding in each frame.
  if (callbackPerSecond("time", std::floor(static_cast<double>(activity_->time()) / 1000))) {
    const auto left = timeLeft();
    button()
        .at<UIText>("event_text")
        .setText(joined({LT(LTString("BATTLE_FAK_BEGIN"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI),
                         LT(left, LTOption::T22, LTOption::COLOR_WHITE)}));
    button()
        .at<UIText>("countdown_text")
        .setText(LT(LTString("BATTLE_FAK_END") + left, LTOption::T20, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
    // The panel covers the poster and repeats its time, so it is renewed along with it.
    if (screen_.hasTeam(*this)) screen_.team().showTitle(title());
  }
  // A downloading or locked row looks the same in every state of the event. When it opens up,
  // showEvent stores the state of that moment.
  if (download_ || !isOpen() || activity_->eventState() == shownState_) return;
  initViews();
  screen_.refreshEquipTechView();
}

// ---- The frame

void BattleListItem::updateDownload() {
  if (download_) {
    download_->updateDownLoadingText();
    // initViews destroys download_, so nothing may use the item after this.
    if (download_->isDownloadingComplete()) initViews();
  } else if (kind_ != DEATH_MATCH && BattleMaps::isDownloadingMap(mapId(), unlockLevel())) {
    // The download began after the row was built, so the row changes its look now.
    initViews();
  }
}

void BattleListItem::update(double seconds) {
  UIScrollBarSprite::update(seconds);
  // Events go first: a change of state may rebuild the row, and updateDownload then works with the
  // download_ that this has left.
  if (activity_) updateEvent();
  updateDownload();
}

}  // namespace karvo
