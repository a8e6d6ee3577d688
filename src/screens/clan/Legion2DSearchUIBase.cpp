/*
 * Looks up clans or players by a name key, with mode() deciding which of the two. load() either
 * keeps the lists that ClanRecords still holds or asks the server, and both ways end in
 * setSearchModeValue(), which picks the list to draw. The key lives in ClanRecords rather than in
 * the page, and beside it stands, for each kind, the key that the kept list was found with. A new
 * search leaves this page's list as it is and hands the key to the parent view.
 */
#include "screens/clan/Legion2DSearchUIBase.h"

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/clan/ClanRecords.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"

namespace karvo {

namespace {

constexpr double letters = 26, titleRoom = 270;
constexpr size_t mostCharacters = 16;

// The count is in milliseconds and the setting in seconds: with a setting of 5, a count of 4999
// still blocks and 5000 no longer does.
bool isBlocked(int64_t since, const char* setting) { return since < int64_t{GameSettings::whole(setting)} * 1000; }

}  // namespace

const Handlers& Legion2DSearchUIBase::handlers() const {
  static const Handlers table{{"onSearchClicked", &Legion2DSearchUIBase::onSearchClicked}};
  return table;
}

void Legion2DSearchUIBase::build() {
  auto& input = at<UIInputText>("search_text");
  input.setDefaultTextFormat({"", letters, 0xFFFFFF});
  input.textField().restrict = GameTexts::INPUT_LIMIT;
  input.textField().maxChars = mostCharacters;
  input.textField().setText(ClanRecords::instance().search_key);
  submitted_ = input.textField().signalSubmit.add(this, &Legion2DSearchUIBase::onSubmit);
  writeShrunk(at<UIText>("search_title"), titleRoom,
              LT(LTString("ARMY_SEARCH_LEGION"), LTOption::T35, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  at<UIText>("nothing").setText(LT(LTString("ARMY_SEARCH_NOTHING"), LTOption::T26, LTOption::COLOR_GRAY));
  at<UIText>("search/text").setText(LT(LTString("ARMY_SEARCH_SEARCH"), LTOption::T22, LTOption::COLOR_WHITE));
}

void Legion2DSearchUIBase::load() {
  auto& records = ClanRecords::instance();
  follow(enterParentCreatLater);
  // The mode is tested first, so a search for players does not use up the advisor's one
  // appearance; the exchange marks it as shown.
  if (mode() == SEARCH_LEGION_MODE && !std::exchange(records.search_first_army, true)) {
    showFirstJoinArmyAvatar("AVATAR_FIRST_ARMY_3");
  }
  const std::string key = records.search_key;
  const bool isOfClans = mode() == SEARCH_LEGION_MODE;
  std::string& found = isOfClans ? records.found_clans_key : records.found_players_key;
  // The way back shows what is there, unless something else was searched for since. What is recommended stays.
  if (restored && (found == key || (isOfClans && key.empty()))) return setSearchModeValue();
  // The key is noted when the reply is there, not when the request goes out: after a refusal the
  // records still name the old key, and the way back asks again. `found` refers into ClanRecords,
  // while `key` is a copy, so a later change of search_key cannot mislabel the list.
  const auto show = [this, &found, key](const op::Reply&) {
    found = key;
    setSearchModeValue();
  };
  if (isOfClans) {
    ask(key.empty() ? GameDataManager::ARMY_LIST_TYPE : GameDataManager::ARMY_SEARCH_TYPE, {key}, show);
  } else if (key.empty()) {
    // Without a key there is no request for players: an empty list takes the place of the last
    // result.
    records.search_player_list = std::make_shared<XMO_Player_List>();
    show({});
  } else {
    ask(GameDataManager::PLAYER_LIST_TYPE, {key}, show);
  }
}

void Legion2DSearchUIBase::setSearchModeValue() {
  const auto& records = ClanRecords::instance();
  if (mode() == SEARCH_PERSON_MODE) return showPlayers(records.search_player_list);
  showClans(records.search_key.empty() && records.army_list ? records.army_list : records.search_army_list);
}

void Legion2DSearchUIBase::showClans(const Shared<XMO_Army_List>& found) {
  // The text needs a list that is there and empty; without a list it stays hidden and the rows are
  // left alone.
  at("nothing").setVisible(found && found->armies.empty());
  if (!found) return;
  showRows(found->armies.size(), [found](size_t i) { return entryOf(found->armies[i]); });
}

void Legion2DSearchUIBase::showPlayers(const Shared<XMO_Player_List>& found) {
  if (!found) return;
  // Sorts the shared list of the records itself, highest exploit first; equal ones keep the order
  // they had.
  std::ranges::stable_sort(found->rank, std::greater(), [](const auto& one) { return one.exploit; });
  showRows(found->rank.size(), [found](size_t i) { return entryOf(found->rank[i]); });
}

// A search takes a while until the next one is possible.
void Legion2DSearchUIBase::refresh() {
  const auto& times = ChatTimes::instance();
  const bool waits = mode() == SEARCH_LEGION_MODE
                         ? isBlocked(times.legion_search_block_now, "legion_search_block_seconds")
                         : isBlocked(times.person_search_block_now, "person_search_block_seconds");
  auto& button = at<UIButton2D>("search");
  // Runs each frame, so the button is touched just when its state has to change.
  if (button.isDisabled() != waits) button.setEnabled(!waits);
}

void Legion2DSearchUIBase::onSubmit() {
  // Submitting from the text field obeys the same wait as the button.
  if (!at<UIButton2D>("search").isDisabled()) onSearchClicked();
}

void Legion2DSearchUIBase::onSearchClicked() {
  const std::string key = at<UIInputText>("search_text").textField().text();
  if (GameTexts::checkSearchLegal(key) != GameTexts::KEYWORD_LEGAL) {
    Presenter::instance().createDialog({.content = "ARMY_SEARCH_KEYWORD_LONG"});
    return;
  }
  // The page that is left by a new search is not put on the way back.
  saveWhenDispose = false;
  ChatTimes::instance().legion_search_block_now = 0;
  parentView().enterSearchLegionMode(key);
}

}  // namespace karvo
