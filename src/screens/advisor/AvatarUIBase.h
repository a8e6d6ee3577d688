#pragma once

#include <cstdint>
#include <string>

#include "screens/frame/LobbyPopUp.h"
#include "ui/UIViewManager.h"

namespace karvo {

class UIInputText;

// The advisor. She says something, and a tap anywhere goes on; or she asks for a name or a text and sends the answer.
// UIViewManager's createAvatar makes one for createThisDialog.
class AvatarUIBase : public LobbyPopUp {
 public:
  enum Mode : uint32_t {
    NORMAL_MODE = 1,
    NAMED_MODE,          // a new player's name and country
    CHANGE_PLAYER_MODE,  // both, later
    CHANGE_LEGION_MODE,
    CHANGE_LEGION_ANNOUNCEMENT_MODE,
    CHANGE_PLAYER_SIGNATURE_MODE,
  };
  enum Style : uint32_t { NORMAL_STYLE = 1, NO_BACKGROUND_STYLE = 2 };

  // Throws std::invalid_argument for an unknown mode.
  explicit AvatarUIBase(AvatarArguments arguments);

  const std::string& valueKey() const { return given_.valueKey; }
  uint32_t mod() const { return given_.mode; }
  const std::string& nickname() const { return given_.nickname; }
  const std::string& country() const { return given_.country; }
  std::string tapContext() const override { return ",AvatarCentent:" + given_.valueKey; }

  void onCountryClicked();
  void onNextClicked() { confirm(); }
  void onOkClicked() { confirm(); }
  void onCancelClicked() { leave(); }

  const Handlers& handlers() const override;
  void onKeyboardBack() override;
  void onHitOut() override;
  void closeUI() override;
  void update(double seconds) override;

 private:
  struct Row;
  static const Row& row(uint32_t mode);

  void fill() override;
  void fillInput();
  std::string suggestedName() const;
  void checkInput();
  void confirm();
  void succeeded();
  void leave() { PopUI::closeUI(); }
  bool mustAnswer() const;  // there is no way out but a name

  const Row& row_;
  AvatarArguments given_;
  UIInputText* input_ = nullptr;  // once there is one
  Handle submitted_;
  uint32_t shownResult_ = 0;  // of the check that the error line tells
};

}  // namespace karvo
