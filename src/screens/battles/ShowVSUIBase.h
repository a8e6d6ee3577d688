#pragma once

#include <memory>
#include <string>
#include <vector>

#include "net/packet/Forward.h"
#include "ui/UISprite.h"

namespace karvo {

// Two clans face each other while their battle loads. It stands beside the loading screen, which takes it along.
class ShowVSUIBase : public UISprite {
 public:
  static std::vector<std::string> resourcesURL();
  static void preloadResource();

  explicit ShowVSUIBase(std::shared_ptr<const XMO_Legion_Arena_Fight_Info> fight);
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void dispose() override;

 private:
  void showClan(const std::string& side, const std::string& name, uint32_t flag);
  template <class Member>
  void showMember(const std::string& side, size_t slot, const Member& member);
  void showVsAnimation();

  std::shared_ptr<const XMO_Legion_Arena_Fight_Info> fight_;
};

}  // namespace karvo
