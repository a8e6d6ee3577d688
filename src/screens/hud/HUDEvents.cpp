// What the battle tells its HUD: kills and hits in words and sounds, and the skills of the own tank.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "engine/sound/SoundController.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "screens/hud/GameplayCasement.h"
#include "screens/hud/HUDBase.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage.h"
#include "ui/display/UITextFade.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/UIButton.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

namespace {

// By the number of tanks without a death of one's own between; 0 is the battle's first.
struct Streak {
  const char* text;
  const char* sound;
};
// The index is the streak itself. Entry 1 has no text, so a single tank is not announced as a
// streak, and the eleventh entry, index 10, also serves every higher streak.
constexpr Streak streaks[] = {{"HUD_First_blood", "FirstBlood"},
                              {nullptr, nullptr},
                              {"HUD_Double_Kill", "DoubleKill"},
                              {"HUD_Triple_kil", "TripleKill"},
                              {"HUD_Ultra_Kill", "UltraKill"},
                              {"HUD_Rampage", "Rampage"},
                              {"HUD_Unstoppable", "Unstoppable"},
                              {"HUD_Wicked_Sick", "WhickedSick"},
                              {"HUD_Monster_Kill", "MegaKill"},
                              {"HUD_GodLike", "GodLike"},
                              {"HUD_OWNAGE", "Ownage"}};

constexpr double hitDistance = 150;  // of the arc from the middle of the screen

}  // namespace

// The HUDs of certain battles call this first and then add their own signals. Without a
// NotifyCenter the battle's news is left out, but keyboard and wheel still work.
void HUDBase::initEventListener() {
  if (auto* events = NotifyCenter::instance()) {
    // The signal's value is not used; updateTimeText works the time out itself, and being virtual
    // it reaches the version of the battle's own HUD.
    hear(events->gameTime, [this](double) { updateTimeText(); });
    hear(events->specialEvent, [this](Player* player, uint32_t type, uint32_t streak, uint32_t ways, uint32_t) {
      if (player) handleSpecialEvent(*player, type, streak, ways);
    });
    hear(events->beAttacked, [this](Player* attacker) {
      if (attacker) showBeAttacked(*attacker);
    });
    hear(events->playerKilled, [this](Player* victim, Player* killer) {
      if (victim && killer) handlePlayerKilled(*victim, *killer);
    });
  }
  addEventListener(UIEventType::KEYBOARD, this, &HUDBase::onBack);
  addEventListener(UIEventType::MOUSE_WHEEL, this, &HUDBase::onWheel);
}

// -- words ------------------------------------------------------------------------------------------------------

void HUDBase::showTipsText(const StyledText& text) {
  if (showsTips_) at<UITextContainer>("special_text").addText(text);
}

void HUDBase::showLock(const std::string& key) {
  at<UITextContainer>("special_text")
      .addText(LT(LTString(key), LTOption::T40, {LTOption::COLOR_RED, LTOption::ALIGN_CENTER}));
}

// Picks at most one line of text. The type sets the colour and a first candidate, the ways may
// replace the short word in more, and a streak's text goes before that word. An own third kill by
// head shot, if streaks of 3 are told, shows HUD_Triple_kil and not HUD_HEADSHOT; a streak of 1
// has no text, so there HUD_HEADSHOT appears.
void HUDBase::handleSpecialEvent(const Player& player, uint32_t type, uint32_t streak, uint32_t ways) {
  LTOptions options;
  const Streak* news = nullptr;
  std::string subject;
  const char* more = nullptr;
  if (type == SPECIAL_EVENT_TYPE::KILLED_EVENT) {
    options = {LTOption::COLOR_RED, LTOption::ALIGN_CENTER};
    if (!player.isOwner) options.names.emplace_back(LTOption::FONT_MIX);
    subject = player.isOwner ? LTString("HUD_YOU") : LTPlain(LTName(player.nickname));
    // A streak of 0, the battle's first kill, is told whatever the setting says; others must reach
    // special_event_start_count.
    const bool isTold = streak == 0 || streak >= GameSettings::whole("special_event_start_count");
    // Capped at the last entry: a streak of 14 gives min(14, 10) = 10, HUD_OWNAGE.
    if (isTold) news = &streaks[std::min<size_t>(streak, std::size(streaks) - 1)];
  } else if (type == SPECIAL_EVENT_TYPE::ASSIST_EVENT) {
    options = {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER};
    // An assist by another player leaves more null, and so shows nothing.
    if (player.isOwner) more = "HUD_ASSIST";
  } else {
    return ZQUtility::Assert(false, "[HUD][handleSpecialEvent] unknown event type!");
  }

  // ways is a set of bits. With both set, revenge wins over the head shot, and either one replaces
  // HUD_ASSIST.
  if (player.isOwner && (ways & KILL_WAY_TYPE::REVENGE)) {
    more = "HUD_REVENGE";
    // Goes out even if a streak's text is shown instead of HUD_REVENGE. The same notice carries
    // the killer's id in handlePlayerKilled; -1 stands here in its place.
    NotifyCenter::instance()->notifyRevengeEvent(-1);
  } else if (player.isOwner && (ways & KILL_WAY_TYPE::HEAD_SHOT)) {
    more = "HUD_HEADSHOT";
  }

  if (news && news->text) {
    showTipsText(LT(subject + LTString("HUD_GOT") + LTString(news->text), LTOption::T40, options));
    setSpecialEventSound(news->sound, player);
  } else if (more) {
    showTipsText(LT(LTString(more), LTOption::T40, options));
  }
}

// A second one within the second stays silent.
void HUDBase::setSpecialEventSound(const char* sound, const Player& player) {
  if (!GameSettings::special_event_sound_enable() || !player.isOwner || streakSound_) return;
  // The handle doubles as the mark that a sound is waiting. The pointer in sound may be kept for
  // the second, since it points to a literal from the constant table streaks.
  streakSound_ = UIWindow::instance()->juggler().delayCall(
      [this, sound] {
        // Emptied before playing, so that the next streak can be heard; a handle left set would
        // silence all later ones.
        streakSound_ = {};
        if (auto* sounds = SoundController::instance()) sounds->play(sound);
      },
      1);
}

// Only the end of the own tank matters here: it announces the killer's id, so that listeners know
// on whom revenge can be taken.
void HUDBase::handlePlayerKilled(const Player& victim, const Player& killer) {
  if (victim.isOwner) NotifyCenter::instance()->notifyRevengeEvent(static_cast<int>(killer.id));
}

void HUDBase::playReload() {
  const auto* player = world_ ? world_->localPlayer() : nullptr;
  auto* sounds = SoundController::instance();
  if (sounds && player && player->isAlive()) sounds->play(SoundController::TANK_RELOAD_DEF);
}

// -- hits ---------------------------------------------------------------------------------------------------------

// An arc around the middle of the screen, on the side from which the shell came.
void HUDBase::showBeAttacked(const Player& attacker) {
  const auto place = attacker.displayPosition();
  // The place on the ground has x and y; in space its y becomes the third coordinate and the gun's
  // height the second.
  const auto point = world_->getScreenPosition({place.x, attacker.displayObject().gunHeight(), place.y});
  // A point that cannot be projected would make the angle below not a number.
  if (!std::isfinite(point.x) || !std::isfinite(point.y)) return;
  // Behind the camera a projected point comes out mirrored, so both directions are reversed.
  const double behind = point.z < 0 ? -1 : 1;
  // The height is taken from the view's lower edge, not from its middle. An attacker straight
  // ahead with right = 0 and up = 300 gives pi/2 + pi/2, half a turn; one straight behind with up
  // = -300 gives -pi/2 + pi/2 = 0, so the arc stays below the middle.
  const double right = behind * (point.x - absCenterX()), up = behind * (absY() + height() - point.y);
  auto& arc = at<UIImage>("hitted_1");
  // All hits share this one arc. A new hit takes it over: it is placed afresh, turned and its
  // animations restarted.
  arc.setAlignPointPosition({0, getAdaptY(hitDistance)});
  arc.setVisible(true);
  arc.rotateBy(std::atan2(up, right) + std::numbers::pi / 2, absCenterX(), absCenterY());
  arc.restartAnimations();
}

void HUDBase::onWheel(UIMouseWheelEvent& event) {
  constexpr double zoom = 1.05;  // a step; a notch has three
  // As a power, steps multiply and opposite ones cancel: a delta of 3 zooms by about 1.158, and -3
  // by about 0.864, back to where it was.
  if (const auto* wheel = event.getMouseWheel(this)) casement_->zoom(std::pow(zoom, wheel->delta));
}

// -- skills --------------------------------------------------------------------------------------------------------

void HUDBase::fisrtTimeUpdate() {
  auto* overlay = child("controller");
  auto* player = world_->localPlayer();
  if (!overlay || !player) return;
  for (const auto& skill : world_->localPlayerSkills) {
    const auto step = GameTables::TECH_UPGRADE().find({{"tech_type", skill.skill_type}, {"level", skill.skill_level}});
    const auto tech = GameTables::TECH_TYPE().find("id", skill.skill_type);
    const auto number = skill.skill_number;
    auto* button = overlay->child<UIButton>(fmt::format("skill{}_button", number));
    // number - 1 is an index into the three places of skillsCd_, so 0 or 4 must not get past here.
    // A skill without table rows or a button is skipped, and the others still get theirs.
    if (number < 1 || number > skillsCd_.size() || !step || !tech || !button) continue;
    const auto picture = tech["resource_name"].text();
    button->setVisible(true);
    button->at<UIImage>("default").setFrame(fmt::format("Skill_{}.png", picture));
    button->at<UIImage>("pressed").setFrame(fmt::format("Skill_{}_Pressed.png", picture));
    // The first time it may take longer.
    const double start = tech["start_number"].number();
    // The start value stands in skillsCd_ only during the call to the joystick, so a reader of
    // skills_cd() sees it there and the regular cooldown of the skill's level afterwards. Swapping
    // these lines would lose the special first wait.
    skillsCd_[number - 1] = start;
    player->joystick()->skill(static_cast<int>(number), start == 0);
    skillsCd_[number - 1] = step["tech_cd"].number();
  }
}

void HUDBase::castSkillFailed(uint32_t skillNumber) {
  const auto* picture = child<UIImage>(fmt::format("controller/skill{}_button/default", skillNumber));
  if (!picture) return;
  // The skill is known only by the picture that fisrtTimeUpdate gave its button, so a changed file
  // name there must be changed here too.
  const bool isRepair = picture->filename == "Skill_Repair_Package.png";
  showTipsText(LT(LTString(isRepair ? "SKILL_REPAIR_PACKAGE_FAILED_TEXT" : "SKILL_FAILED_TEXT"), LTOption::T40,
                  {LTOption::COLOR_RED, LTOption::ALIGN_CENTER}));
}

}  // namespace karvo
