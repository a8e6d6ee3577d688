#include "base/Graveyard.h"

#include "base/Application.h"

namespace karvo {

namespace {
struct Graves {
  std::vector<std::shared_ptr<void>> buried;
};
}  // namespace

void Graveyard::bury(std::shared_ptr<void> object) {
  if (!object) return;
  auto* app = Application::current();
  if (!app) return;
  app->ensure<Graves>().buried.push_back(std::move(object));
}

void Graveyard::empty() {
  auto* graves = Application::find<Graves>();
  if (!graves) return;
  // A destructor may bury more; those wait for the next frame, except when nothing else is left.
  auto going = std::move(graves->buried);
  graves->buried.clear();
  going.clear();
}

}  // namespace karvo
