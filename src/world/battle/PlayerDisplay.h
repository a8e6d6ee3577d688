#pragma once

#include <cstdint>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>
#include <string>

namespace karvo {

// Everything that is seen of one player: tank, wreck, shots, marks and the icon over it. This one shows nothing. It is
// made with its player, who owns it. Places are points of the scene; handing one over says nothing about its height.
class PlayerDisplay {
 public:
  virtual ~PlayerDisplay() = default;

  virtual void addToScene() {}       // the player takes part
  virtual void removeFromScene() {}  // and no longer does
  // Off the field, which it is at first: neither tank nor wreck.
  virtual void setDissmissed(bool /*isDissmissed*/) {}
  virtual void setAlive(bool /*isAlive*/) {}  // the player's own flag still has the old value
  virtual void setBurning(bool /*isBurning*/) {}
  virtual void setTankVisible(bool /*isVisible*/) {}  // the local player's own hides while it looks through the scope
  // Once a frame, unless it is off the field. The local player's moves the camera too.
  virtual void update(double /*seconds*/) {}

  virtual void fire() {}
  virtual void explosion(const glm::vec3& /*impact*/) {}  // of a shell that this player fired
  // In the tank's own frame, as the server names it.
  virtual void tankShake(double /*x*/, double /*y*/) {}
  virtual void onHealthChanged(double /*unclamped*/, uint32_t /*defaultHP*/) {}
  virtual void applyEffect(int /*SPECIAL_EFFECT_TYPE*/) {}
  virtual void unapplyEffect(int /*SPECIAL_EFFECT_TYPE*/) {}
  // Of HEAD_ICON_TYPE; a value of 0 removes it.
  virtual void handle3DHeadIconChanged(int /*value*/, int /*mode*/) {}

  // What others ask.
  virtual bool isShown() const { return false; }
  virtual double radius() const { return 5; }     // for culling
  virtual double gunHeight() const { return 1; }  // where shells fly
  virtual bool specEff_critical_strike() const { return false; }
  virtual bool specEff_repair_package() const { return false; }
  virtual bool specEff_electromagnetic() const { return false; }         // a shield stands around it
  virtual bool specEff_radar_jamming_receiver() const { return false; }  // its radar is jammed
  virtual const glm::mat4* turretPlace() const { return nullptr; }       // of its model, once there is one

  // The icon over a tank; the local player has none.
  virtual void setIconVisible(bool /*isVisible*/) {}
  virtual double updatePlayIcon() { return 0; }  // places it; gives its depth in the picture
  virtual void setIconLayer(uint32_t /*layer*/) {}
  virtual double iconAlpha() const { return 1; }
  virtual void dissolveIcon(bool /*isDissolving*/) {}  // from now on, from full; or it is back at once
  virtual void setRobotManaged() {}
  virtual void setTargetHealth(double /*share*/) {}  // what a repair will reach
  virtual void updateAIStateInfo(const std::string& /*text*/) {}
};

}  // namespace karvo
