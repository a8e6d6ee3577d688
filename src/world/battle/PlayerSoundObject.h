#pragma once

#include <glm/vec2.hpp>
#include <string>

namespace karvo {

class Player;

// What is heard of one tank, each with loops of its own.
class PlayerSoundObject {
 public:
  explicit PlayerSoundObject(Player& player) : player_(player) {}
  ~PlayerSoundObject();

  void update();
  void stopAll();

  void fire() const;
  void explosion(glm::dvec2 place) const;
  void N2O() const;

  // The technologies.
  void playSkillFire(bool isOn);  // a loop
  void playHunterMark() const;
  void playRepairPackage() const;
  void playElectromagnetic() const;
  void playRadarJamming() const;

 private:
  std::string name(const char* key) const;  // this tank's own loop
  bool playHere(const std::string& name, double volume = 1) const;
  void playEngine();
  void stopEngine();
  void setBurning(bool isBurning);

  Player& player_;
  bool hasEngine_ = false;
  bool isBurning_ = false;
  bool hasSkillFire_ = false;
};

}  // namespace karvo
