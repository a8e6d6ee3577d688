#pragma once

#include "screens/options/OptionViewItem.h"

namespace karvo {

// Music, sounds and how rich the effects are. What is changed counts at once, and is kept.
class SoundPage : public OptionViewItem {
 public:
  explicit SoundPage(OptionUIBase& optionView);
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  void onMusicClicked();
  void onSoundClicked();
  void onEffectClicked();
  void Music_SliderButtonReleased();
  void SoundSliderButtonReleased();

 private:
  struct Channel;

  void setDefault() override;
  void showChannel(const Channel& channel);
  void switchChannel(const Channel& channel);
  void takeSlider(const Channel& channel);
  void showEffects();
  void setButton(const std::string& button, const char* picture);
  void save() const;
};

}  // namespace karvo
