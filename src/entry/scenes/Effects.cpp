/*
 * Plays a chosen effect on a battlefield, alone, several times, as a strip of its life or as a
 * whole battle, and logs what it costs. start() splits the argument and reload() builds the field.
 * Each update() handles keys, lets the field load or run, shows the effect on the first frame that
 * is ready and then counts. Changing the effect or the field clears isShown_ and time_, which
 * makes the next ready frame begin afresh.
 */
#include <glm/ext/matrix_transform.hpp>
#include <limits>
#include <sstream>

#include "base/Log.h"
#include "engine/particles/ParticleCensus.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "entry/Scenes.h"
#include "entry/scenes/Battlefield.h"
#include "entry/states/StateController.h"
#include "media/Input.h"
#include "ui/input/InputController.h"
#include "world/effects/EntityDisplayManager.h"

namespace karvo {

namespace {

// What effects look like in a battle, and what they cost: see Scenes.def. Left and right show the others, G takes the
// other particle system, R reads all files again.
class EffectsScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    // Three words between commas, the name, the count and the map, as in "firing,strip,frostport".
    // Those left out stay empty and fall back to a default.
    std::istringstream words(argument);
    std::getline(words, name_, ',');
    std::getline(words, count_, ',');
    std::getline(words, map_, ',');
    if (name_.empty()) name_ = "exploding";
    if (map_.empty()) map_ = "sandstone";
    for (const auto& list : {EntityDisplayManager::PARTICLE_LIST(), EntityDisplayManager::CPU_PARTICLE_LIST()}) {
      for (const auto& row : list) names_.emplace_back(row.name);
    }
    reload();
  }

  void update(double seconds) override {
    auto* input = InputController::instance();
    const int key = input->isKeyPressed(Key::Right)  ? Key::Right
                    : input->isKeyPressed(Key::Left) ? Key::Left
                    : input->isKeyPressed('G')       ? 'G'
                    : input->isKeyPressed('R')       ? 'R'
                                                     : 0;
    // Acts only when the key changes, so holding one down steps once. Letting go gives 0, which
    // press() ignores.
    if (key != std::exchange(lastKey_, key)) press(key);
    // Once a strip has reached its moment the field is no longer updated, which freezes the
    // picture. While the field loads, nothing is shown or counted.
    if (time_ >= standsStillAt_ || !field_->update(seconds)) return;
    if (!isShown_) show();
    count(seconds);
  }

 private:
  void press(int key) {
    auto& resources = *ResourceController::instance();
    // Switched before the reload, so that the new field loads under the new setting.
    if (key == 'G') resources.setLawPerformanceEffect(!resources.isLawPerformanceEffect());
    if (key == 'G' || key == 'R') reload();
    if (key != Key::Left && key != Key::Right) return;
    const auto now = static_cast<size_t>(std::find(names_.begin(), names_.end(), name_) - names_.begin());
    // Going left adds the size less one instead of subtracting, as the index is unsigned: from 0
    // among 30 names one gets to 29.
    name_ = names_[(now + (key == Key::Right ? 1 : names_.size() - 1)) % names_.size()];
    field_->stopAll();
    isShown_ = false;
    time_ = 0;
  }

  void reload() {
    // The old field must be gone before the new one is built. Its destructor empties the shared
    // pools and the cache, and would otherwise take away what the new one has just loaded.
    field_ = nullptr;
    field_ = std::make_unique<Battlefield>(StateController::instance()->scene(), map_, name_ == "battle" ? 16 : 1);
    isShown_ = false;
    time_ = 0;
  }

  void show() {
    isShown_ = true;
    most_ = {};
    standsStillAt_ = std::numeric_limits<double>::infinity();
    // Looping effects are measured over five seconds, others over their own duration.
    length_ = 5;
    if (name_ == "battle") return field_->playHeavySecond();
    const auto* effect = Battlefield::effect(name_);
    if (!effect) return;
    if (!effect->loop()) length_ = effect->duration();
    logInfo("{}: {:.2f} seconds{}", name_, effect->duration(), effect->loop() ? ", then on" : "");
    if (count_ == "strip") return showStrip(effect->loop() ? std::min(3.0, effect->duration()) : effect->duration());
    // Whatever is not a number counts as one.
    const int count = std::max(1, std::atoi(count_.c_str()));
    field_->followTank(count == 1);
    for (int i = 0; i < count; ++i) {
      // Rows of five, 5 apart sideways and 8 in depth, except that the first stays in place:
      // number 7 is at 0 and 8.
      const glm::vec3 aside(i == 0 ? 0 : i % 5 * 5 - 10, 0, i / 5 * 8);
      field_->play(name_,
                   glm::translate(glm::mat4(1), glm::mat3(field_->placeOf("", 0)) * aside) * field_->placeOf(name_, 0));
    }
  }

  // Twenty before the sky, each a twentieth of its life further than the one before it. Then time stands still.
  void showStrip(double duration) {
    constexpr int kColumns = 5, kCount = 20;
    const glm::vec3 middle(0, 80, 0);
    const float width = widthOf(name_), height = width * 0.7f;
    // The distance grows with the width of a cell, so small and large effects fill the same part
    // of the view.
    field_->look(middle + glm::vec3(0, 0.1f, -1) * (width * 5.4f), middle);
    for (int i = 0; i < kCount; ++i) {
      const glm::vec3 cell((static_cast<float>(i % kColumns) - 2) * width,
                           (1.1f - static_cast<float>(i / kColumns)) * height, 0);
      // The last cell starts at once, the first after 19 twentieths of the duration.
      field_->play(name_, glm::translate(glm::mat4(1), middle + cell), duration * (kCount - 1 - i) / kCount);
    }
    // Half a step before the end: the first cell is then at 2.5 percent of its life and the last
    // at 97.5, before it would begin anew.
    standsStillAt_ = duration * (kCount - 0.5) / kCount;
  }
  static float widthOf(const std::string& effect) {
    if (effect == "skill_boom") return 18;
    if (effect == "accelerate") return 24;
    return effect == "exploding" || effect == "burning" || effect == "radar_jamming" ? 12 : 8;
  }

  // Logs what the effect needs at most, once it has been seen whole.
  void count(double seconds) {
    const auto now = countParticles(*field_->world(), *field_->camera());
    // Each peak is kept by itself, so the three may come from different frames.
    most_ = {std::max(most_.emitters, now.emitters), std::max(most_.particles, now.particles),
             std::max(most_.screens, now.screens)};
    const double before = std::exchange(time_, time_ + seconds);
    // Passes only in the frame that crosses the length, so there is one line in the log for each
    // showing.
    if (before >= length_ || time_ < length_) return;
    logInfo("{}: {} emitters, {} particles, {:.2f} screens", name_, most_.emitters, most_.particles, most_.screens);
  }

  std::string name_, count_, map_;
  std::vector<std::string> names_;
  std::unique_ptr<Battlefield> field_;
  bool isShown_ = false;
  int lastKey_ = 0;
  ParticleCensus most_;
  double time_ = 0;
  double length_ = 0;  // of what is counted
  double standsStillAt_ = std::numeric_limits<double>::infinity();
};

}  // namespace

std::unique_ptr<DemoScene> effectsScene() { return std::make_unique<EffectsScene>(); }

}  // namespace karvo
