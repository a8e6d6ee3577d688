#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "lobby/HighLights.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class Clip;
class DisplayGroup;
class UIImage2D;
class UIText;
struct RewardKind;

// A reward flashes in the middle of the screen: its picture before a light, and how much it is, or what. The top bar
// takes the new value in that moment.
class HighLightBase : public UIViewContainer2D, public HighLight {
 public:
  // The kind of HighLights::createHighLight.
  HighLightBase(const RewardKind& kind, std::string flash, double number, uint32_t modelId, uint32_t serial,
                HighLights::Callback callback);
  ~HighLightBase() override;
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  UIView* hitTest(Point2D) override { return nullptr; }  // the player goes on below it
  void resized(double width, double height) override;

  bool isLoaded() const override { return isLoadResourcesCompleted(); }
  bool isShown() const override { return isShown_; }
  void show() override;
  void remove() override;

  // What HighLights makes them with; null for a kind that is none.
  static std::shared_ptr<HighLight> createHighLight(const std::string& flash, double number, uint32_t modelId,
                                                    uint32_t serial, HighLights::Callback callback);

 private:
  void write();
  void place();
  void apply() const;

  const RewardKind& kind_;
  std::string flash_;
  double number_;
  uint32_t modelId_, serial_;
  HighLights::Callback callback_;
  std::shared_ptr<DisplayGroup> shade_;
  std::shared_ptr<Clip> light_;
  std::shared_ptr<UIImage2D> icon_;
  std::shared_ptr<UIText> text_;
  bool isShown_ = false;
};

}  // namespace karvo
