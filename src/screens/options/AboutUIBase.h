#pragma once

#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"
#include "screens/options/Credits.h"

namespace karvo {

// What the game is. Its layout may name buttons for the legal pages and the credits.
class AboutUIBase : public OnlyOne<AboutUIBase, LobbyScreen> {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;
  const Handlers& handlers() const override;

  void onEula_Clicked();
  void onPrivicyPolicy_Clicked();
  void onTermsOfService_Clicked();
  void onCredit_Clicked();

 private:
  LegalPages pages_;
};

}  // namespace karvo
