/*
 * Fills one player's row on the score board and keeps it current at little cost. startLoading
 * builds the views and writes the first values; after that the board calls setText and setRank
 * again and again. Both compare with what was last drawn and touch a text only when its value
 * differs. The row holds a reference to its player, so it must be removed before the player is
 * destroyed.
 */
#include "screens/hud/PlayerScoreObjectBase.h"

#include <fmt/format.h>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/account/PlayerAccount.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

constexpr double avatarSide = 31;  // of a picture that is no flag

}  // namespace

PlayerScoreObjectBase::PlayerScoreObjectBase(Player& player, int battleType, Atlases pictures)
    : player_(player),
      battleType_(battleType),
      color_(player.isOwner ? LTOption::COLOR_WHITE : LTOption::COLOR_LIGHTKHAKI) {
  // The pictures have to be in place before startLoading, which takes frames from them by name.
  atlasTextureResourceVector = std::move(pictures);
}

void PlayerScoreObjectBase::startLoading() {
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::SCORELIST));
  if (player_.isOwner) at<UIImage>("line").setFrame("Line_HL.png");
  at<UIText>("name_text")
      .setText(
          LT(LTPlain(LTName(player_.nickname)), LTOption::T22, {color_, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));
  const auto emblem = fmt::format("Rank_{}.png", player_.rankLevel);
  auto& rank = at<UIImage>("rank");
  // A rank without a picture in the atlas hides the emblem.
  rank.getAtlasTextureResource(emblem) ? rank.setFrame(emblem) : rank.setVisible(false);

  const auto& reached = player_.statisticObject();
  const bool isHunt =
      battleType_ == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || battleType_ == BATTLE_TYPE::FREE_FAK_FUND_TYPE;
  // In a hunt the found goods count, so these three columns give way to found_text.
  for (const char* view : {"killed_text", "died_text", "score_text"}) at(view).setVisible(!isHunt);
  // The last argument forces the first write. The drawn values start at 0, so a player with 0
  // kills would otherwise look unchanged and the field would not be filled.
  write("killed_text", drawn_.killedCnt, reached.killedCnt(), true);
  write("died_text", drawn_.deadCnt, reached.deadCnt(), true);
  write("score_text", drawn_.score, reached.score(), true);
  showPicture();
}

// A friend's own picture, or the flag.
void PlayerScoreObjectBase::showPicture() {
  const auto head = PlayerAccount::instance().headImageData(player_.countryCode, player_.role_id, player_.role_id == 0);
  auto& flag = at<UIImage2D>("country_flag");
  flag.facebookIconWidth = flag.facebookIconheight = avatarSide;
  // Centres the square picture on the flag: a flag 45 wide shifts it by (45 - 31) / 2 = 7.
  flag.facebookIconX = flag.alignPointX() + (flag.width() - avatarSide) / 2;
  flag.loadImage(head.key, head.url, head.rurl, true);
}

void PlayerScoreObjectBase::write(const char* view, int32_t& drawn, int32_t value, bool isNew) {
  if (drawn == value && !isNew) return;
  drawn = value;
  at<UIText>(view).setText(LT(std::to_string(value), LTOption::T24, color_));
}

void PlayerScoreObjectBase::showFound(int32_t& drawn, int32_t value, bool isCarried, const char* style) {
  if (drawn == value) return;
  drawn = value;
  // Fund and diamonds share found_text, so only the kind this battle is about may write there. The
  // other returns before it can overwrite or hide the figure.
  if (!isCarried) return;
  at<UIText>("found_text").setText(LT(value, style, LTOption::ALIGN_CENTER));
  // A count that falls back to 0 takes the figure away instead of showing a zero.
  at("found_text").setVisible(value != 0);
}

void PlayerScoreObjectBase::setText() {
  const auto& reached = player_.statisticObject();
  write("killed_text", drawn_.killedCnt, reached.killedCnt());
  write("died_text", drawn_.deadCnt, reached.deadCnt());
  write("score_text", drawn_.score, reached.score());
  showFound(drawn_.pickedFund, reached.picked_fund(), battleType_ == BATTLE_TYPE::FREE_FAK_FUND_TYPE,
            LTOption::NUMBER_FUND);
  showFound(drawn_.pickedDiamond, reached.picked_diamond(), battleType_ == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE,
            LTOption::NUMBER_DIAMOND);
}

void PlayerScoreObjectBase::setRank(int rank, std::optional<double> y) {
  setVisible(y.has_value());
  if (!y) return;
  // The position is set on each call, even with an unchanged rank, because a row can move to
  // another slot and keep its number.
  setAlignPointY(getAdaptY(*y));
  // rank_ starts at 0 and the board counts from 1, so the first visible call always writes the
  // number.
  if (rank == std::exchange(rank_, rank)) return;
  at<UIText>("rank_text").setText(LT(std::to_string(rank), LTOption::T24, color_));
}

void PlayerScoreObjectBase::handleRevenge(int playerId) {
  // Called for all rows with the same id, this marks the matching one and clears the mark on the
  // others.
  at("revenge").setVisible(static_cast<int>(player_.id) == playerId);
}

}  // namespace karvo
