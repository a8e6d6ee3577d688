/*
 * Lets the player switch and set music and sounds, and choose between full and reduced effects.
 * The two loudnesses share their code: a Channel names the views and the SoundController calls,
 * and showChannel, switchChannel and takeSlider work on whichever is given. The state lives in
 * SoundController and ResourceController, not here; a handler changes it there, redraws from it
 * and saves it. Between handlers, update lets the drawn bars follow the sliders.
 */
#include "screens/options/SoundPage.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "engine/resource/ResourceController.h"
#include "engine/sound/SoundController.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIMask2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UISlider.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {"Row",
                                    "Sound_Bar",
                                    "Sound_Fill",
                                    "Bar_Button_Off",
                                    "Bar_Button_On",
                                    "Music_Off",
                                    "Music_On",
                                    "Sound_Off",
                                    "Sound_On",
                                    "Effect_On",
                                    "Effect_Off",
                                    "Effect_Bar_Button_On",
                                    "Effect_Bar_Button_Off"};

}  // namespace

// One of the two loudnesses. Despite their names, the switches are 1 for on.
struct SoundPage::Channel {
  // row is the stem of the view names: "music" leads to "music_button" and "music_slider".
  const char *row, *onPicture, *offPicture;
  // Getter and setter have the same name in SoundController; the type of each pointer picks the
  // overload.
  int (SoundController::*isOn)() const;
  void (SoundController::*setOn)(int);
  double (SoundController::*volume)() const;
  void (SoundController::*setVolume)(double);

  std::string button() const { return std::string(row) + "_button"; }
  std::string slider() const { return std::string(row) + "_slider"; }

  // switchChannel tells the channels apart by address, so pass these two and no copies.
  static const Channel music, sound;
};
const SoundPage::Channel SoundPage::Channel::music{
    "music",
    "Music_On",
    "Music_Off",
    &SoundController::MUSIC_MUTE,
    &SoundController::MUSIC_MUTE,
    &SoundController::MUSIC_VOLUME,
    &SoundController::MUSIC_VOLUME,
};
const SoundPage::Channel SoundPage::Channel::sound{
    "sound",
    "Sound_On",
    "Sound_Off",
    &SoundController::SOUND_MUTE,
    &SoundController::SOUND_MUTE,
    &SoundController::SOUND_VOLUME,
    &SoundController::SOUND_VOLUME,
};

SoundPage::SoundPage(OptionUIBase& optionView) : OptionViewItem(optionView, {"music_item", pictures}) {}

const Handlers& SoundPage::handlers() const {
  static const Handlers table{{"onMusicClicked", &SoundPage::onMusicClicked},
                              {"onSoundClicked", &SoundPage::onSoundClicked},
                              {"onEffectClicked", &SoundPage::onEffectClicked},
                              {"Music_SliderButtonReleased", &SoundPage::Music_SliderButtonReleased},
                              {"SoundSliderButtonReleased", &SoundPage::SoundSliderButtonReleased}};
  return table;
}

void SoundPage::setDefault() {
  double widest = 0;
  // Each text must be set before it is measured; the widest one decides for all rows.
  for (const auto& [view, key] :
       {std::pair{"music_text", "OPTION_MUSIC"}, {"sound_text", "OPTION_SOUND"}, {"effect_text", "OPTION_EFFECT"}}) {
    auto& label = at<UIText>(view);
    label.setText(LT(LTString(key), LTOption::T24, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
    widest = std::max(widest, label.textWidth());
  }
  // The bars follow the labels, as far as there is room.
  const double farthest = at("music_slider").x();
  // With the music label at x 100 and the widest text 150, the bars go to 310. If the layout has
  // the slider further left, say at 280, they stay at 280.
  const double bars = std::min(at("music_text").x() + widest + 60, farthest);
  at("music_slider").setX(bars);
  at("sound_slider").setX(bars);
  at("effect_bar_button").setX(bars + 73);
  showChannel(Channel::music);
  showChannel(Channel::sound);
  ResourceController::instance()->setLawPerformanceEffect(configuration().isLowPerformanceDevice());
  showEffects();
}

void SoundPage::update(double seconds) {
  OptionViewItem::update(seconds);
  for (const auto* channel : {&Channel::music, &Channel::sound}) {
    auto& slider = at<UISlider2D>(channel->slider());
    auto& mask = slider.at<UIMask2D>("slider_bar/fill/mask");
    // The percent can change between the handlers, as during a drag, so it is compared at each
    // update and written to the mask when it differs.
    if (const double percent = slider.percent(); mask.value() != percent) mask.setValue(percent);
  }
}

void SoundPage::dispose() {
  // A page closed before its views were built, or disposed of twice, saves nothing.
  if (!disposed() && child("music_slider")) save();
  OptionViewItem::dispose();
}

void SoundPage::setButton(const std::string& button, const char* picture) {
  for (auto* image : at<UIButton2D>(button).defaultImages()) image->setFileName(picture);
}

void SoundPage::showChannel(const Channel& channel) {
  const auto* sounds = SoundController::instance();
  const bool isOn = sounds && std::invoke(channel.isOn, sounds) != 0;
  // Off is drawn as 0, but the controller keeps its volume: music at 0.4 shows 0 once switched off
  // and 0.4 again when switched on. Without a controller the channel counts as off.
  at<UISlider2D>(channel.slider()).setPercent(isOn ? std::invoke(channel.volume, sounds) : 0);
  setButton(channel.button(), isOn ? channel.onPicture : channel.offPicture);
}

void SoundPage::switchChannel(const Channel& channel) {
  auto* sounds = SoundController::instance();
  if (!sounds) return;
  const bool isOn = !std::invoke(channel.isOn, sounds);
  std::invoke(channel.setOn, sounds, isOn);
  showChannel(channel);
  // Switching music on also starts a track; for sounds, setting the switch is enough.
  if (isOn && &channel == &Channel::music) sounds->play(SoundController::MAIN_BGM_DEF);
  UIViewManager::instance()->playSound(at(channel.button()).soundname);
  save();
}

void SoundPage::takeSlider(const Channel& channel) {
  auto* sounds = SoundController::instance();
  if (!sounds) return;
  // Rounded to whole hundredths: 0.426 becomes 43 and is stored as 0.43, while 0.004 becomes 0,
  // which switches the channel off and leaves its volume alone.
  const double hundredths = std::round(at<UISlider2D>(channel.slider()).percent() * 100);
  // Silence keeps the last volume, for the switch.
  std::invoke(channel.setOn, sounds, hundredths > 0);
  if (hundredths > 0) std::invoke(channel.setVolume, sounds, hundredths / 100);
  // Drawn from the controller again, so the slider settles on the rounded value and the button
  // follows the switch.
  showChannel(channel);
  save();
}

void SoundPage::onMusicClicked() { switchChannel(Channel::music); }
void SoundPage::onSoundClicked() { switchChannel(Channel::sound); }
void SoundPage::Music_SliderButtonReleased() { takeSlider(Channel::music); }

void SoundPage::SoundSliderButtonReleased() {
  takeSlider(Channel::sound);
  UIViewManager::instance()->playSound(at("sound_slider/slider_button").soundname);
}

void SoundPage::onEffectClicked() {
  auto& resources = *ResourceController::instance();
  // The flag runs opposite to the button: true means reduced effects, which showEffects draws as
  // off.
  resources.setLawPerformanceEffect(!resources.isLawPerformanceEffect());
  showEffects();
  save();
}

void SoundPage::showEffects() {
  const bool isFull = !ResourceController::instance()->isLawPerformanceEffect();
  setButton("effect_button", isFull ? "Effect_On" : "Effect_Off");
  auto& bar = at<UIButton2D>("effect_bar_button");
  // Both states get the same picture, so a press does not bring back the one for the other
  // setting.
  for (const char* role : {"default", "pressed"}) {
    for (auto* image : bar.images(role)) image->setFileName(isFull ? "Effect_Bar_Button_On" : "Effect_Bar_Button_Off");
  }
}

// Writes everything, whichever value has changed, and each as text: a volume of 0.43 becomes
// "0.43". Without a SoundController the four sound values keep what was stored before, and just
// the effects are written.
void SoundPage::save() const {
  const auto keep = [](const char* key, const auto& value) { LocalData::saveString(key, fmt::format("{}", value)); };
  if (const auto* sounds = SoundController::instance()) {
    keep(LocalData::MUSIC_MUTE, sounds->MUSIC_MUTE());
    keep(LocalData::MUSIC_VOLUME, sounds->MUSIC_VOLUME());
    keep(LocalData::SOUND_MUTE, sounds->SOUND_MUTE());
    keep(LocalData::SOUND_VOLUME, sounds->SOUND_VOLUME());
  }
  keep(LocalData::LOW_PERFORMANCE_DEVICE, ResourceController::instance()->isLawPerformanceEffect());
}

}  // namespace karvo
