#include <algorithm>

#include "consttype/EngineSettings.h"
#include "engine/ResourceLibrary.h"
#include "entry/Scenes.h"
#include "framework/input/InputController.h"
#include "framework/ui/UIViewFactory.h"
#include "framework/ui/UIWindow.h"
#include "framework/ui/XMLResourcesBase.h"
#include "game/resource/LTOption.h"
#include "runtime/media/Input.h"
#include "runtime/media/display/Picture.h"
#include "runtime/system/Files.h"

namespace karvo {

namespace {

// One layout as it stands in its file, without its screen's code: `--scene layouts main`. The arrow keys show the
// others.
class LayoutsScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    LTOption::init();
    LTOption::initLanguage();
    LTOption::setLanguage([this] { hasTexts_ = true; });
    auto* files = Files::instance();
    for (auto& file : files->list(Folder::Application, "assets/layout")) {
      if (file.ends_with(".xml")) names_.push_back(std::filesystem::path(file).stem());
    }
    // Several atlases have a "background.png": the one that is named after the layout comes first.
    auto atlases = files->list(Folder::Application, "assets/ui/MainUI");
    std::stable_partition(atlases.begin(), atlases.end(),
                          [&](auto& file) { return file.find("/" + argument + "_") != std::string::npos; });
    for (auto& file : atlases) {
      if (!file.ends_with(".json")) continue;
      auto stem = file.substr(0, file.size() - 5);
      const bool isPicture = files->exists(Folder::Application, stem + ".png");
      const uint32_t layer = stem.ends_with("background") ? RenderLayer::SPRITE2D_BACKGROUND_LAYER
                             : stem.ends_with("icon")     ? RenderLayer::SPRITE2D_TOP_LAYER
                             : stem.ends_with("rank")     ? RenderLayer::SPRITE2D_TEXT_LAYER
                                                          : RenderLayer::SPRITE2D_FOREGROUND_LAYER;
      UIWindow::instance()->addAtlasTextureRes(file, stem + (isPicture ? ".png" : ".atf"), 0, layer);
    }
    auto found = std::find(names_.begin(), names_.end(), argument);
    if (!argument.empty() && found == names_.end()) throw std::invalid_argument("There is no layout " + argument);
    index_ = argument.empty() ? 0 : static_cast<size_t>(found - names_.begin());
  }

  void update(double) override {
    // Frames are only found once the atlases' descriptions have arrived.
    if (!hasTexts_ || !LTOption::style(LTOption::T26) || !ResourceLibrary::instance()->isCompleted()) return;
    if (!root_) return show();
    auto* input = InputController::instance();
    const int step = input->isKeyPressed(Key::Right) - input->isKeyPressed(Key::Left);
    if (step == 0) return;
    index_ = (index_ + names_.size() + static_cast<size_t>(step)) % names_.size();
    show();
  }

 private:
  void show() {
    if (names_.empty()) return;
    if (root_) root_->removeFromParent(true);
    // A root that owns no handlers, so that the layout may name any.
    root_ = make<UIViewContainer>();
    lendPictures(*XMLResourcesBase::getXMLByName(names_[index_]));
    UIViewFactory::instace().loadFromXml(*root_, XMLResourcesBase::getXMLByName(names_[index_]));
    if (root_->name().empty()) root_->setName(names_[index_]);
    UIWindow::instance()->addChild(root_);
  }

  // A screen lends the pictures of its folder; here each is looked for by its name.
  void lendPictures(const XmlNode& element) {
    if (element.get("type") == "image2d") {
      for (auto& file : Files::instance()->list(Folder::Application, "assets/baseui")) {
        if (!file.ends_with("/" + element.get("filename") + ".png")) continue;
        root_->addResource(element.get("filename"), decodePicture(*Files::instance()->read(Folder::Application, file)));
      }
    }
    for (auto& child : element.children) lendPictures(*child);
  }

  std::vector<std::string> names_;
  size_t index_ = 0;
  bool hasTexts_ = false;
  std::shared_ptr<UIViewContainer> root_;
};

}  // namespace

std::unique_ptr<DemoScene> layoutsScene() { return std::make_unique<LayoutsScene>(); }

}  // namespace karvo
