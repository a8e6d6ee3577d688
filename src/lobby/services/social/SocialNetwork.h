#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/Value.h"

namespace karvo {

struct Image;

// What a device brings for its social network. Whoever has one gives it to the application before the game starts;
// a desktop has none. Each callback comes once at most, on a later frame.
class SocialNetwork {
 public:
  static SocialNetwork* instance() { return Application::find<SocialNetwork>(); }
  virtual ~SocialNetwork() = default;

  using Answer = std::function<void(const Value& answer)>;  // none where it failed

  virtual void start(const std::string& appID) = 0;
  virtual bool isLoggedIn() const = 0;
  virtual void logIn(const std::vector<std::string>& readPermissions, std::function<void()> done) = 0;
  virtual void askForPublishing(const std::vector<std::string>& permissions) = 0;
  virtual void logOut() = 0;  // and forgets its token
  // The network's own: "feed" or "apprequests". The answer has "cancel" where the player thought better of it.
  virtual void dialog(const std::string& method, const Value& parameters, Answer answer) = 0;
  // "me", "me/friends", "me/likes/PAGE" or, with "POST", "me/photos".
  virtual void graph(const std::string& path, const Value& parameters, const std::string& method, Answer answer) = 0;
  virtual bool savePhoto(const std::string& name, const Image& picture) = 0;
  virtual void track(const std::string& user, const std::string& type, const std::string& name) = 0;
  virtual void pause() = 0;  // the application ends
};

// What the network calls the game, and where it keeps what anybody may see. An edition's build sets its own.
struct SocialNames {
  std::string appID = "381902517263940";
  std::string pageID = "402716938150274";
  std::string page = "https://social.example.com/karvo";
  std::string graphHost = "https://graph.example.com";
};
inline SocialNames& socialNames() { return Application::current()->ensure<SocialNames>(); }

}  // namespace karvo
