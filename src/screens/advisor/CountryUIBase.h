#pragma once

#include <cstdint>
#include <string>

#include "screens/frame/ChoicePopUp.h"

namespace karvo {

// Chooses a country in two steps, each a pop-up of its own: a part of the world, then one of its countries. Both ways
// out lead back to the advisor, who asked for it.
class CountryUIBase : public ChoicePopUp {
 public:
  struct Choice {
    uint32_t zone = 0;          // whose countries are listed
    std::string country = {};   // that the advisor had: comes back when the player cancels
    std::string nickname = {};  // typed there so far
    uint32_t advisorMode = 0;
    bool isZone = false;  // the first step
  };
  explicit CountryUIBase(Choice choice);

  const std::string& countryname() const { return choice_.country; }
  void onButtonClicked(UIButton2D* row);
  void onNationalityButtonClicked(UIButton2D* row);
  void onConfirmClicked();

  const Handlers& handlers() const override;
  void closeUI() override;  // a step back

 private:
  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;
  // The other step, or the advisor.
  void go(Choice next);
  void askAgain(const std::string& country, const char* style);

  Choice choice_;
};

}  // namespace karvo
