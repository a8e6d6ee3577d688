#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "ui/UISprite.h"

namespace karvo {

// Up to three effects that run on the own tank, in the order in which they began, each under a mask that grows while
// it runs out.
class BuffRow {
 public:
  explicit BuffRow(const UIView& hud) : hud_(hud) {}

  // Those of which a tank notices only that they began are not shown.
  void addbuff(int effect, double leftSeconds, double totalSeconds, double value);
  void removebuff(int effect);
  void update(double seconds);

 private:
  struct Buff {
    int effect = 0;
    double total = 0, left = 0;  // seconds
    int counter = 0;             // the whole seconds with which the mask was drawn
    std::string text;
  };
  void setbuff();
  void drawMask(size_t slot) const;

  const UIView& hud_;
  std::vector<Buff> buffs_;
};

// A technology that has just worked by itself.
class SkillBuff : public UISprite {
 public:
  explicit SkillBuff(UIView& hud) : hud_(hud) {}
  void startLoading() override;
  void update(double seconds) override;

  void setSkillType(uint32_t type);
  uint32_t type() const { return type_; }
  double time() const { return time_; }  // that it still shows
  bool isIdle() const { return isIdle_; }

 private:
  UIView& hud_;
  uint32_t type_ = 0;
  double time_ = 0;
  bool isIdle_ = true;
};

// Their row, the latest on the left.
class SkillBuffs {
 public:
  explicit SkillBuffs(UIView& hud) : hud_(hud) {}
  void setSkillBuff(uint32_t type);

 private:
  UIView& hud_;
  std::vector<std::shared_ptr<SkillBuff>> buffList_;
};

}  // namespace karvo
