#pragma once

#include <memory>
#include <string>
#include <vector>

namespace karvo {

class UISprite;

// Short news that float over a screen: the newest stands lowest, and all fade out after a while.
class BattleMessages {
 public:
  void add(UISprite& screen, const std::string& text);
  void update(double seconds);
  void clear();

 private:
  struct Message {
    double secondsLeft;
    std::shared_ptr<UISprite> view;
  };
  void removeOldest();

  std::vector<Message> messages_;  // the oldest first
};

}  // namespace karvo
