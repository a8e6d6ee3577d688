/*
 * Tries out typing and sound, each in a scene of its own. The first puts three text fields on a
 * sheet, one free, one restricted and one for a password, and then leaves them to themselves. The
 * second starts a sound once and in every frame moves it between the ears and redraws its levels
 * and its progress.
 */
#include "entry/Scenes.h"
#include "entry/scenes/Sheet.h"
#include "media/sound/Sound.h"
#include "media/text/DisplayText.h"
#include "media/text/TextField.h"

namespace karvo {

namespace {

class InputScene : public DemoScene {
 public:
  void start(const std::string&) override {
    sheet_.label("Anything", 340, 130);
    sheet_.label("A name: capital letters and digits, at most 12", 340, 260);
    sheet_.label("A password", 340, 390);
    field(160);
    auto name = field(290);
    name->restrict = "A-Z0-9";
    name->maxChars = 12;
    field(420)->setPassword(true);
    // Works only after field() has been called, as that fills the list.
    fields_.front()->focus();
  }

 private:
  // Draws a frame and lays the field into it, 12 narrower on either side: 352 to 928 within 340 to
  // 940. Returns the field so that the caller can add its restrictions.
  std::shared_ptr<TextField> field(double y) {
    auto frame = std::make_shared<DisplayShape>();
    frame->setFill(0x14181A);
    frame->setLine(1, 0xD0CABD, 0.6);
    frame->roundRectangle(340, y, 600, 56, 12, 12);
    sheet_.add(frame);
    auto field = std::make_shared<TextField>();
    field->setFormat({"", 30, 0xEAE8D6});
    field->setSize(576, 56);
    field->setPosition(352, y);
    sheet_.add(field);
    fields_.push_back(field);
    return field;
  }

  Sheet sheet_;
  std::vector<std::shared_ptr<TextField>> fields_;
};

// Plays an MP3 of the application folder, again and again, from the left to the right.
class SoundScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    name_ = argument.empty() ? "assets/sound/main_ui_sound/main_bgm.mp3" : argument;
    sheet_.label(name_, 140, 180);
    sound_ = SoundMixer::instance().load(name_);
    // The largest 32-bit number of repeats, which is as good as endless.
    channel_ = sound_->play(0, 2147483647);
    bars_ = std::make_shared<DisplayShape>();
    sheet_.add(bars_);
    time_ = std::make_shared<DisplayText>();
    time_->setPosition(140, 420);
    sheet_.add(time_);
  }
  void update(double seconds) override {
    // Without a channel there is nothing to pan or to measure, so bars and text stay empty.
    if (!channel_) return;
    SoundTransform transform;
    // The sine swings between -1 and 1, so one way from left to right and back takes about 6.3
    // seconds.
    transform.setPan(std::sin(age_ += seconds));
    channel_->setTransform(transform);
    // Paints the dark track in full and then the share on top: a width of 0.5 covers 500 of its
    // 1000.
    auto bar = [&](double y, double width, uint32_t color) {
      bars_->setFill(0x14181A);
      bars_->rectangle(140, y, 1000, 40);
      bars_->setFill(color);
      bars_->rectangle(140, y, 1000 * width, 40);
    };
    // Without this the shapes of all earlier frames would pile up.
    bars_->clear();
    bar(230, channel_->leftPeak(), 0xFFC000);
    bar(280, channel_->rightPeak(), 0xFFC000);
    // The length can be 0, which must not become a divisor; the bar is empty then.
    bar(350, sound_->length() > 0 ? channel_->position() / sound_->length() : 0, 0x6B6748);
    // Position and length are in milliseconds, the text shows seconds.
    std::string text = sound_->hasFailed()
                           ? "There is no such sound."
                           : fmt::format("{:.1f} of {:.1f} s", channel_->position() / 1000, sound_->length() / 1000);
    time_->setText(TextContent(text, {"", 30, 0xEAE8D6}));
  }

 private:
  Sheet sheet_;
  std::string name_;
  std::shared_ptr<Sound> sound_;
  std::shared_ptr<SoundChannel> channel_;
  std::shared_ptr<DisplayShape> bars_;
  std::shared_ptr<DisplayText> time_;
  double age_ = 0;
};

}  // namespace

std::unique_ptr<DemoScene> inputScene() { return std::make_unique<InputScene>(); }
std::unique_ptr<DemoScene> soundScene() { return std::make_unique<SoundScene>(); }

}  // namespace karvo
