#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "base/Handle.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class FinishNow;
class TechInfo;
class UIButton;
class UIScrollBar;
class UIScrollBarButton;
class UIText;
struct StyledText;
struct TechEffectInfo;

// The laboratory: a strip of all technologies, and what can be done with the one in its middle.
class TechnologyUIBase : public OnlyOne<TechnologyUIBase, LobbyScreen> {
 public:
  TechnologyUIBase();
  ~TechnologyUIBase() override;
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void setdefault() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  UIScrollBar* scrollbar() const;  // null before the screen is built
  // The player's, or one made to show a lower level; null while there is none.
  const std::shared_ptr<TechInfo>& selectedInfo() const { return selectedInfo_; }
  size_t getInfosIndexByTypeID(uint32_t type) const;  // its place in the strip; 0 where it has none

  // The technology is selected, as the player has it now.
  void updateTechnologyUI(uint32_t type);
  // The marks of what the tank carries.
  void updateTechnologyUIByEquip();
  // The same as the first, and the strip goes there: at once, or seen by the player.
  void setButtonToCenter(uint32_t type);
  void throwButtonToCenter(uint32_t type);

  void onButton_Clicked(UIScrollBarButton* button);
  void onBuyButton_Clicked();
  void onLevelButton_Clicked(UIButton* button);
  void onPlanButtonClicked();
  void onEquipButton_Clicked();

 private:
  enum class Mark : uint8_t { None, Upgradable, Ready };
  struct Entry {
    UIScrollBarButton* button;
    uint32_t type;
    Mark mark;
  };

  void addButtons(const Xml& layout);
  void fillButtons();
  uint32_t firstType() const;
  void select(std::shared_ptr<TechInfo> tech);
  void showDetails();
  void showEffects();
  void showEffect(int line, const TechEffectInfo& now, const TechEffectInfo& next);
  void showPlans();
  void showAction();
  void showRequiredRank();
  void notice(const char* key, const char* size, const char* colour);
  StyledText price() const;
  void updateMarks();

  std::vector<Entry> entries_;
  std::shared_ptr<TechInfo> selectedInfo_;
  std::optional<uint32_t> shownState_;  // which the big button shows, of TECH_INFO_STATE
  std::unique_ptr<FinishNow> finishNow_;
  std::vector<Handle> hooks_;
};

}  // namespace karvo
