/*
 * Fills the profile page of one player. build() notes whose page it is and sets labels and places,
 * load() asks for the record, and setNum() hands its fields to the setters, which write into views
 * below "content". refresh() repeats a request that brought another player's record and keeps the
 * season countdown current. On the player's own page, signals from PlayerAccount later call the
 * setters for name and country again. The setters and setNum() read data_ without a test, so they
 * may run only once load() has stored it; the tap handlers that need it test it themselves.
 */
#include "screens/social/Statistics2DUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourcePaths.h"
#include "lobby/GameTables.h"
#include "lobby/TypedText.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "net/packet/Player.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {

constexpr double dimmed = 0.3;  // what has not been won
// A screen of lowestScreen or less keeps the heights of the layout; spread() shares out what
// exceeds it.
constexpr double lowestScreen = 640, rowHeight = 50;
// For texts
constexpr double nameRoom = 206, editRoom = 84, clanRoom = 290, rankRoom = 136, leagueRoom = 182, cupRoom = 70,
                 titleRoom = 276;

// The figures, row by row.
struct Figure {
  // The stem of three views: "war" stands for war_icon, war_title and war_text.
  const char* name;
  const char* title;
  // The entries capture nothing, so they convert to plain function pointers and the table can be
  // constexpr.
  std::string (*text)(const XMO_State_Data& data);
};
// The order decides the place: entries 0 and 1 are moved as row 0, entries 2 and 3 as row 1.
// spread() divides by four rows, so a ninth entry needs a change there too.
constexpr Figure figures[] = {
    {"war", "STATS_TOTAL_WAR", [](const auto& data) { return std::to_string(data.total_war_count); }},
    {"kills", "STATS_KILLS", [](const auto& data) { return std::to_string(data.total_killed); }},
    {"destroyavg", "STATS_DESTROY_AVG",
     [](const auto& data) {
       // Without shots it is 0% instead of a division by zero. The cast widens the product, which
       // would leave 32 bits at a score_count of 50,000,000. The division rounds down: 2 of 3
       // gives 66%.
       return fmt::format("{}%", data.fire_count ? uint64_t{data.score_count} * 100 / data.fire_count : 0);
     }},
    {"miles", "STATS_MILES",
     [](const auto& data) {
       // A run_distance of 12,345 becomes 12.3, with the translated unit right behind it.
       return fmt::format("{:.1f}{}", data.run_distance / 1000.0, LTString("STATS_MILES_UNIT"));
     }},
    {"deaths", "STATS_DEATHS", [](const auto& data) { return std::to_string(data.total_dead); }},
    {"oneshot", "STATS_ONE_SHOT", [](const auto& data) { return std::to_string(data.one_shot_killed); }},
    {"assists", "STATS_ASSIST", [](const auto& data) { return std::to_string(data.help_killed); }},
    {"roundsfired", "STATS_ROUNDS", [](const auto& data) { return std::to_string(data.fire_count); }},
};

// The relative path serves twice: as the key of the image and, behind RES_PATH, as the place to
// load it from.
void loadIcon(UIImage2D& image, const std::string& file) {
  image.loadImage(file, std::string(ResourcePaths::RES_PATH) + file, {}, true);
}

// The advisor asks for the new text.
void askFor(uint32_t mode, const char* key) {
  // The key goes in both as it is and as translated, styled text, while the mode says what is to
  // be changed. Nothing is returned here; a new name reaches the page through the signal that
  // setNum() connects.
  auto* views = UIViewManager::instance();
  views->createThisDialog(views->createAvatar(
      {.valueKey = key,
       .value = std::make_shared<StyledText>(LT(LTString(key), LTOption::T28, LTOption::COLOR_LIGHTKHAKI)),
       .mode = mode}));
}

}  // namespace

const Handlers& Statistics2DUIBase::handlers() const {
  using S = Statistics2DUIBase;
  // Built at the first call and shared by all pages of this class, which works because it holds
  // pointers to members and no object.
  static const Handlers table{{"onEditClicked", &S::onEditClicked},
                              {"onEditSignatureClicked", &S::onEditSignatureClicked},
                              {"onRankDetailClicked", &S::onRankDetailClicked},
                              {"onLegionDetailClicked", &S::onLegionDetailClicked}};
  return table;
}

std::span<const char* const> Statistics2DUIBase::pictures() const {
  // Static, since the returned span only points at the array and must outlive the call.
  static constexpr const char* names[] = {
      "Profile_Top", "Profile_Figures", "Profile_Tank", "Profile_Line", "Profile_Signature", "Profile_Own_Signature",
      "Profile_Own_Signature_Pressed", "Profile_Pencil", "Profile_Score", "Profile_Edit", "Profile_Edit_Pressed",
      "Profile_Details", "Profile_Details_Pressed",
      // What he has done
      "Profile_war", "Profile_kills", "Profile_destroyavg", "Profile_miles", "Profile_deaths", "Profile_oneshot",
      "Profile_assists", "Profile_roundsfired"};
  return names;
}

// Depends on role_id_, which build() sets; before that it compares with 0.
bool Statistics2DUIBase::isOwn() const { return role_id_ == RoleManager::currentRoleID(); }

// The path is relative to "content/", unlike the ones given to at(), which need the prefix.
void Statistics2DUIBase::write(const std::string& view, const StyledText& text) {
  at<UIText>("content/" + view).setText(text);
}

// From the left, and in smaller letters where it is long.
void Statistics2DUIBase::writeLine(const std::string& view, const std::string& text, double room, LTOptions options) {
  // The options came by value, so the caller's own are not changed.
  options.names.emplace_back(LTOption::ALIGN_LEFT);
  // The candidates run from the largest letters to the smallest, and the room is the width they
  // have to fit.
  writeFitting(at<UIText>("content/" + view), room,
               {LT(text, LTOption::T22, options), LT(text, LTOption::T18, options), LT(text, LTOption::T16, options)});
}

void Statistics2DUIBase::build() {
  // Copied, because state_id is shared and may name somebody else by the time the answer comes.
  // load() and isOwn() compare with this copy.
  role_id_ = Rankings::instance().state_id;
  // Moves are relative, so this may happen only once for a layout. Entries 0 and 1 stay where they
  // are, 2 and 3 go down by 50, 6 and 7 by 150.
  for (size_t i = 0; i < std::size(figures); ++i) moveFigure(i, static_cast<double>(i / 2) * rowHeight);
  spread();
  for (const auto& figure : figures) {
    writeLine(fmt::format("{}_title", figure.name), LTString(figure.title), titleRoom, LTOption::COLOR_LIGHTKHAKI);
  }
  auto& edit = at("content/top/edit_button");
  // Other players' pages lose this button altogether, while the signature below stays visible
  // there and merely cannot be tapped.
  edit.setVisible(isOwn());
  const std::string text = LTString("STATS_EDIT");
  const LTOptions look = LTOption::COLOR_LIGHTKHAKI;
  writeFitting(edit.at<UIText>("text"), editRoom, {LT(text, LTOption::T20, look), LT(text, LTOption::T16, look)});
  auto& signature = at<UIButton2D>("content/top/signature_button");
  signature.setEnabled(isOwn());
  signature.at("pencil").setVisible(isOwn());
  // These two may take several lines, so they are filled with write() and not with writeLine(),
  // which shrinks a text to its room.
  at<UIText>("content/top/signature").setWordWrap(true);
  at<UIText>("content/top/legion_tips_text").setWordWrap(true);
}

// Half of what a high screen has to spare goes to each panel.
void Statistics2DUIBase::spread() {
  auto& content = at("content");
  // A screen 768 high has 128 to spare, 64 for each panel. On a lower one than 640 the result is 0
  // and nothing shrinks.
  const double spare = std::max(0.0, UIWindow::instance()->defaultScreenResolution().y - lowestScreen) / 2;
  // Only the difference to the last call is applied, so it can run after every change of size.
  // From 768 to 800 the spare goes from 64 to 80 and the views move by 16; on the way back the
  // difference is negative.
  const double more = spare - std::exchange(spare_, spare);
  const auto move = [&](const char* view, double by) { content.at(view).setY(content.at(view).y() + by); };
  for (const char* panel : {"top_background", "bottom_background", "middle_line"}) {
    auto& image = content.at<UIImage2D>(panel);
    // Before setHeight(), because both sums start from the current height and would otherwise add
    // the growth twice.
    image.setXmlHeight(image.height() + more);
    image.setHeight(image.height() + more);
  }
  // Half the growth keeps them in the middle of the taller upper panel.
  for (const char* view : {"top", "tank_stand", "tank_photo", "tank_photo_name_text"}) move(view, more / 2);
  // What lies below the upper panel goes down by all that it grew.
  for (const char* view : {"bottom_background", "middle_line"}) move(view, more);
  // The figures go down with their panel, and its own growth is split among four rows, each in the
  // middle of its share. With 64 more, the first row moves by 64 + 8 = 72 and the last by 64 + 56
  // = 120.
  for (size_t i = 0; i < std::size(figures); ++i) moveFigure(i, more + (static_cast<double>(i / 2) + 0.5) * more / 4);
}

// Adds to the present position, so calls accumulate: build() places the rows with it and spread()
// shifts them further.
void Statistics2DUIBase::moveFigure(size_t index, double by) {
  for (const char* part : {"_icon", "_title", "_text"}) {
    auto& view = at(fmt::format("content/{}{}", figures[index].name, part));
    view.setY(view.y() + by);
  }
}

void Statistics2DUIBase::resized(double width, double height) {
  Legion2DUIBase::resized(width, height);
  // Needs no arguments, as it reads the resolution from the window and remembers what it has
  // already shared out.
  spread();
}

void Statistics2DUIBase::load() {
  // The answer is read from Rankings, which holds one record for whoever was asked about last, and
  // not from the reply.
  ask(GameDataManager::STATE_REQUEST_TYPE, {false}, [this](const op::Reply&) {
    const auto& data = Rankings::instance().stateData;
    if (!data) return;
    // Only the first wrong answer leads to another request, which refresh() sends. After that the
    // record is shown whoever it belongs to, so the page cannot go on asking forever.
    if (data->role_id != role_id_ && asking_ == Asking::First) {
      asking_ = Asking::Again;  // that was still the answer for the page before
      return;
    }
    // Stored first, since setNum() and the setters read it.
    data_ = data;
    setNum();
  });
}

// ---- The data

void Statistics2DUIBase::setNum() {
  setNickName(data_->nickname);
  setCountry(data_->nationality);
  setSignature(data_->sign_info);
  setSeasonIcon();
  setRankText(data_->rank_level);
  write("top/lvl", LT(LTString("TOP_LVL") + std::to_string(data_->level), LTOption::T20,
                      {LTOption::COLOR_GRAY, LTOption::ALIGN_LEFT}));
  write("top/rank_num_text", LT(data_->exploit, LTOption::NUMBER_SCORE, LTOption::NUMBER_ICON_NONE));
  setLegion();
  setPersonalLeague();
  setTank();
  for (const auto& figure : figures) {
    const std::string view = fmt::format("{}_text", figure.name);
    at("content/" + view).setVisible(true);
    write(view, LT(figure.text(*data_), LTOption::T24, {LTOption::COLOR_WHITE, LTOption::ALIGN_RIGHT}));
  }
  // Other players' pages need no signals: their name and country cannot be edited from here.
  if (!isOwn()) return;
  // The player may change them here.
  auto& account = PlayerAccount::instance();
  // The signals carry no value, so the new one is read from the player. The lambdas hold this
  // page, and their handles are kept as its members.
  name_ = account.signalName.add([this] { setNickName(PlayerAccount::player()->nickname); });
  country_ = account.signalNationality.add([this] { setCountry(PlayerAccount::player()->nationality); });
}

void Statistics2DUIBase::setNickName(const std::string& name) {
  // The record is kept in step with the page, as this also runs after the player has changed the
  // name.
  data_->nickname = name;
  writeLine("top/name_text", typedText(LTName(name)), nameRoom, {LTOption::FONT_MIX, LTOption::COLOR_WHITE});
}

void Statistics2DUIBase::setCountry(const std::string& country) {
  data_->nationality = country;
  // Country and role together choose the picture, and the result brings its key and both places to
  // load it from.
  const auto head = PlayerAccount::instance().headImageData(country, role_id_);
  at<UIImage2D>("content/top/country_flag").loadImage(head.key, head.url, head.rurl, true);
}

void Statistics2DUIBase::setSignature(const std::string& text) {
  // An empty signature is replaced by a gray hint, which differs on the own page. The hint is a
  // translated text and skips typedText(), which is for what players wrote.
  const std::string tip = isOwn() ? "AVATAR_EDIT_PERSON_TIPS" : "STATS_NO_SIGNTURE";
  write("top/signature", LT(text.empty() ? LTString(tip) : typedText(text), LTOption::T16,
                            {LTOption::FONT_MIX, text.empty() ? LTOption::COLOR_GRAY : LTOption::COLOR_LIGHTKHAKI,
                             LTOption::ALIGN_LEFT}));
}

void Statistics2DUIBase::setRankText(uint32_t rank) {
  // One number picks both picture and name: rank 7 loads Rank_7.png and reads the text RANK_7.
  loadIcon(at<UIImage2D>("content/top/rank_flag"), fmt::format("ui/rank/Rank_{}.png", rank));
  writeLine("top/rank_text", LTString("RANK_" + std::to_string(rank)), rankRoom, LTOption::COLOR_WHITE);
}

void Statistics2DUIBase::setLegion() {
  // Flag and hint go by the icon, but the button by army_id, because onLegionDetailClicked() needs
  // an id to open and does nothing for 0.
  const bool hasClan = data_->army_icon != 0;
  at("content/top/legiondetail_button").setVisible(data_->army_id != 0);
  at("content/top/legion_flag").setVisible(hasClan);
  at("content/top/legion_tips_text").setVisible(!hasClan);
  if (hasClan) at<UIImage2D>("content/top/legion_flag").loadLegionIcon(data_->army_icon, "30");
  writeLine("top/legion_text", typedText(data_->army_name), clanRoom,
            {LTOption::FONT_MIX, LTOption::COLOR_LIGHTYELLOW});
  // The own page tells what to do about it.
  if (hasClan) return;
  write("top/legion_tips_text", LT(LTString(isOwn() ? "WEEK_LEGION_NOT" : "STATS_NO_CLAN"), LTOption::T18,
                                   {LTOption::COLOR_GRAY, LTOption::ALIGN_LEFT}));
}

void Statistics2DUIBase::setPersonalLeague() {
  // Both numbers must be set. Otherwise the pictures for 5 and 5 are shown dimmed, the score is
  // hidden and the line with the league's name is not written.
  const bool isRanked = data_->main_group != 0 && data_->secondary_group != 0;
  const uint32_t league = isRanked ? data_->main_group : 5, step = isRanked ? data_->secondary_group : 5;
  auto& icon = at("content/top/personal_icon");
  loadIcon(icon.at<UIImage2D>("icon"), fmt::format("baseui/icon/PersonSeasonIcon_Small_{}.png", league));
  loadIcon(icon.at<UIImage2D>("num"), fmt::format("baseui/icon/PersonSeasonIcon_Number_Small_{}.png", step));
  icon.setAlpha(isRanked ? 1 : dimmed);
  at("content/top/score_text").setVisible(isRanked);
  write("top/score_text", LT(data_->season_exploit, LTOption::NUMBER_SCORE, LTOption::NUMBER_MODE_SMALL));
  if (!isRanked) return;
  // League 2 with step 3 reads ARMY_LEAGUE_2 and then the numeral for 3. Where there is no
  // numeral, the plain digits take its place.
  const std::string_view numeral = ZQUtility::getNumberToRomanNumber(step);
  writeLine("top/personal_text",
            fmt::format("{} {}", LTString("ARMY_LEAGUE_" + std::to_string(league)),
                        numeral.empty() ? std::to_string(step) : std::string(numeral)),
            leagueRoom, LTOption::COLOR_WHITE);
}

void Statistics2DUIBase::setTank() {
  // A model that the table does not know gives an empty row; photo and name are then hidden and
  // nothing is loaded.
  const DataRow tank = GameTables::TANK_MODEL().find("model_id", data_->tank_model);
  auto& photo = at<UIImage2D>("content/tank_photo");
  photo.setVisible(bool(tank));
  at("content/tank_photo_name_text").setVisible(bool(tank));
  if (!tank) return;
  const bool isSuper = tank["is_super_tank"].truth();
  // Only a super tank has another look, and gold goes before silver when both times are set. Model
  // 12 in gold loads TankPhoto_12_G.png.
  const char* look = isSuper && data_->gold_end_time ? "_G" : isSuper && data_->silver_end_time ? "_S" : "";
  loadIcon(photo, fmt::format("ui/icon/tank/TankPhoto_{}{}.png", data_->tank_model, look));
  std::string name = LTString(GameTables::getTankNameByModelId(data_->tank_model));
  // The name has a single line here, so a break inside it becomes a space.
  std::ranges::replace(name, '\n', ' ');
  write("tank_photo_name_text", LT(name, LTOption::T22, LTOption::COLOR_WHITE));
}

// ---- Cups of past seasons, and when the next are dealt

void Statistics2DUIBase::setSeasonIcon() {
  // The stem of the icon's view, the number in the names of the texts, and how many cups were won.
  // Despite their names the last are counts: 3 is written as "X3".
  const std::tuple<const char*, const char*, int32_t> cups[] = {{"person", "1", data_->has_person_cup},
                                                                {"legion", "2", data_->has_legion_cup}};
  for (const auto& [kind, number, count] : cups) {
    auto& icon = at<UIImage2D>(fmt::format("content/top/{}_icon", kind));
    loadIcon(icon,
             *number == '1' ? "baseui/icon/PersonSeasonIcon_Small.png" : "baseui/icon/LegionSeasonIcon_Small.png");
    icon.setAlpha(count ? 1 : dimmed);
    const std::string cup = std::string("top/seasonicon_") + number;
    // Count and countdown show only with a cup, the note that there is none only without. The text
    // of the countdown is left to refresh(), as it changes with time.
    at("content/" + cup + "_text").setVisible(count != 0);
    at("content/" + cup + "_count_text").setVisible(count != 0);
    at("content/" + cup + "_no_count").setVisible(count == 0);
    write(cup + "_count_text", LT("X" + std::to_string(count), LTOption::NUMBER_FUND,
                                  {LTOption::NUMBER_ICON_NONE, LTOption::NUMBER_MODE_SMALL}));
    writeLine(cup + "_no_count", LTString("STATS_NOT_GET"), cupRoom, LTOption::COLOR_GRAY);
  }
}

void Statistics2DUIBase::refresh() {
  if (asking_ == Asking::Again) {
    // Set before asking, so that the callback takes the next answer as final. The id is written
    // again because another page may have replaced it since build().
    asking_ = Asking::Last;
    Rankings::instance().state_id = role_id_;
    load();
  }
  // The countdown stands beside cups that were won, so without data or cups there is nothing to
  // update.
  if (!data_ || (!data_->has_person_cup && !data_->has_legion_cup)) return;
  const std::string left = Rankings::instance().getSeasonEndTimeFormat();
  // Fitting a text means laying it out in up to three sizes, so it is done only when the wording
  // has changed.
  if (left == countdown_) return;
  countdown_ = left;
  if (data_->has_person_cup) writeLine("top/seasonicon_1_text", left, cupRoom, LTOption::COLOR_WHITE);
  if (data_->has_legion_cup) writeLine("top/seasonicon_2_text", left, cupRoom, LTOption::COLOR_WHITE);
}

// ---- Taps

void Statistics2DUIBase::onEditClicked() { askFor(AvatarUIBase::CHANGE_PLAYER_MODE, "AVATAR_CHANGE_NAME"); }

void Statistics2DUIBase::onEditSignatureClicked() {
  askFor(AvatarUIBase::CHANGE_PLAYER_SIGNATURE_MODE, "AVATAR_EDIT_PERSON_SIGNATURE");
}

void Statistics2DUIBase::onRankDetailClicked() {
  // Until the answer is there the rank is unknown, and a tap does nothing.
  if (data_) ExhibitionUIBase::instance()->enterRankIntroduceUI(data_->rank_level);
}

void Statistics2DUIBase::onLegionDetailClicked() {
  if (!data_ || data_->army_id == 0) return;
  // Whoever came from that clan's page goes back to it.
  const auto& pages = ExhibitionUIBase::instance()->prevModeList;
  const auto* last = pages.empty() ? nullptr : &pages.back();
  // The page of the player's own clan is recognised by its mode alone, a page of details only if
  // its key is this clan's id in digits, such as "42". Going back then avoids opening the same
  // page once more on top.
  const bool isFromThere =
      last && (last->legion2DUIMode == MYLEGION_MODE ||
               (last->legion2DUIMode == DETAILS_MODE && last->key == std::to_string(data_->army_id)));
  if (isFromThere) {
    // The player's own clan has its own page, entered without an id; other clans are opened by
    // theirs.
    returnLastLegion2D();
  } else if (data_->army_id == Corps::instance().id) {
    parentView().enterCreatMode();
  } else {
    parentView().enterDetailsMode(data_->army_id);
  }
}

}  // namespace karvo
