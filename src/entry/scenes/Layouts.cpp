/*
 * Shows one XML layout at a time from assets/layout, without the code of its screen, and lets the
 * arrow keys step through the rest. start lists the layouts and registers the atlases; update
 * waits for texts and resources, then calls show, which builds a new root for each layout. Before
 * each build, show reorders the window's shared list of atlases and lends pictures under the names
 * the layout asks for.
 */
#include <algorithm>

#include "base/EngineSettings.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "entry/Scenes.h"
#include "media/Input.h"
#include "media/display/Picture.h"
#include "system/Files.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/input/InputController.h"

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
    for (auto& file : files->list(Folder::Application, "assets/ui")) {
      if (!file.ends_with(".json")) continue;
      auto stem = file.substr(0, file.size() - 5);
      // An atlas is a description with a picture of the same stem; if both kinds of picture exist,
      // the .png is taken.
      const bool isPicture = files->exists(Folder::Application, stem + ".png");
      if (!isPicture && !files->exists(Folder::Application, stem + ".atf")) continue;  // texts or styles
      const uint32_t layer = stem.ends_with("background") ? RenderLayer::SPRITE2D_BACKGROUND_LAYER
                             : stem.ends_with("icon")     ? RenderLayer::SPRITE2D_TOP_LAYER
                             : stem.ends_with("rank")     ? RenderLayer::SPRITE2D_TEXT_LAYER
                                                          : RenderLayer::SPRITE2D_FOREGROUND_LAYER;
      auto& window = *UIWindow::instance();
      window.addAtlasTextureRes(file, stem + (isPicture ? ".png" : ".atf"), 0, layer);
      // Relies on the call above having appended its atlas to the window's list.
      atlases_.emplace_back(std::filesystem::path(stem).filename(), window.atlasTextureResourceVector.back());
    }
    const std::string wanted = argument.empty() ? "main" : argument;
    // The search fails as well if the folder held no layout, so index_ points at a name whenever
    // start returns.
    auto found = std::find(names_.begin(), names_.end(), wanted);
    if (found == names_.end()) throw std::invalid_argument("There is no layout " + wanted);
    index_ = static_cast<size_t>(found - names_.begin());
    GraphicsController::instance()->viewport()->setBackgroundColor(0x4A5046FF);
  }

  void update(double) override {
    // Frames are only found once the atlases' descriptions have arrived.
    if (!hasTexts_ || !LTOption::style(LTOption::T26) || !ResourceLibrary::instance()->isCompleted()) return;
    if (!root_) return show();
    auto* input = InputController::instance();
    const int step = input->isKeyPressed(Key::Right) - input->isKeyPressed(Key::Left);
    if (step == 0) return;
    // A step of -1 becomes a huge unsigned number, but the sum wraps back: from index 0 of 5 names
    // it leads to 4, so the list goes round.
    index_ = (index_ + names_.size() + static_cast<size_t>(step)) % names_.size();
    show();
  }

 private:
  void show() {
    if (names_.empty()) return;
    if (root_) root_->removeFromParent(true);
    // Several atlases have a "background.png": the one whose name begins like the layout's, or ends it, comes first.
    const auto& name = names_[index_];
    // greater puts true before false, and the stable sort otherwise keeps the order. An atlas
    // counts by its name up to the first underscore: hud_icon leads for a layout hud_main.
    std::ranges::stable_sort(atlases_, std::greater(), [&](auto& atlas) {
      const auto screen = atlas.first.substr(0, atlas.first.find('_'));
      return name.starts_with(screen) || name.ends_with(screen);
    });
    auto& shared = UIWindow::instance()->atlasTextureResourceVector;
    shared.clear();
    for (auto& atlas : atlases_) shared.push_back(atlas.second);
    // A root that owns no handlers, so that the layout may name any.
    root_ = make<UIViewContainer>();
    auto layout = XMLResourcesBase::getXMLByName(name);
    // The pictures go into the root before the layout is loaded, so that they are there when its
    // elements are built.
    lendPictures(*layout);
    UIViewFactory::instace().loadFromXml(*root_, layout);
    if (root_->name().empty()) root_->setName(name);
    UIWindow::instance()->addChild(root_);
  }

  // A screen lends pictures under names of its own; here each is the file whose name is most like it.
  void lendPictures(const XmlNode& element) {
    const auto& wanted = element.get("filename");
    if (element.get("type") == "image2d" && !wanted.empty() && !root_->hasResource(wanted)) {
      auto* files = Files::instance();
      std::string best;
      size_t likeness = 0;
      for (auto& file : files->list(Folder::Application, "assets/baseui")) {
        const auto name = plain(std::filesystem::path(file).stem()), other = plain(wanted);
        // The longest file name that begins or ends the wanted one wins, underscores aside: for
        // btn_fire_red, btn_fire with 7 letters beats btn with 3. On equal length the first stays,
        // and empty names never pass.
        if (name.size() <= likeness || !(other.starts_with(name) || other.ends_with(name))) continue;
        likeness = name.size();
        best = file;
      }
      // Without a match the name stays unknown and the layout is loaded all the same.
      if (!best.empty()) {
        root_->addResource(wanted, decodePicture(*files->read(Folder::Application, best)));
      }
    }
    for (auto& child : element.children) lendPictures(*child);
  }
  static std::string plain(std::string name) {
    std::erase(name, '_');
    return name;
  }

  std::vector<std::string> names_;
  std::vector<std::pair<std::string, std::shared_ptr<AtlasTextureResource>>> atlases_;
  size_t index_ = 0;
  bool hasTexts_ = false;
  std::shared_ptr<UIViewContainer> root_;
};

}  // namespace

std::unique_ptr<DemoScene> layoutsScene() { return std::make_unique<LayoutsScene>(); }

}  // namespace karvo
