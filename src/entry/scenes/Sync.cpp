/*
 * Runs the synchronisation of the game's files, then loads the static tables, and shows the
 * progress as a line of text and a bar. The tables wait until the synchronisation has completed,
 * because they are read from what it has brought up to date. With both done, update shows the
 * outcome, and a headless stage exits with 0 or 1.
 */
#include <utility>

#include "engine/resource/StaticDataMapping.h"
#include "engine/resource/SynchroRemoteData.h"
#include "entry/Scenes.h"
#include "entry/scenes/Sheet.h"
#include "media/Stage.h"
#include "media/text/DisplayText.h"

namespace karvo {

namespace {

// What the game does before it shows anything: brings its files up to date, then reads the tables.
// Without a window it ends with the result.
class SyncScene : public DemoScene {
 public:
  void start(const std::string&) override {
    sheet_.label("Synchronisation with the update server", 40, 24);
    label_->setPosition(0, 300);
    sheet_.add(label_);
    sheet_.add(bar_);
    sync_.startSynchronization();
  }

  void update(double) override {
    uint32_t total = sync_.totalTaskCount();
    // Tasks still open are taken from the total: 12 in total and 9 open make "3 / 12" and a
    // quarter of the bar. A total of 0 is handled apart below, which avoids a division by 0.
    uint32_t done = total - sync_.currentTaskCount();
    if (!sync_.isCompleted()) {
      show(total == 0 ? "…" : fmt::format("{} {} / {}", sync_.downloadLocalString(), done, total));
      draw(total == 0 ? 0 : static_cast<double>(done) / total);
      return;
    }
    auto& tables = *StaticDataMapping::instance();
    // The loading starts once; later updates just ask whether it has finished.
    if (!std::exchange(hasTables_, true)) tables.loadAll();
    if (!tables.isComplete()) return;
    // A completed synchronisation may still have failed, and an empty tank table counts as a
    // failure too.
    bool isGood = sync_.isSucceed() && !tables.getDataMapping("tank_model")->empty();
    show(isGood ? "Ready" : "The game cannot start");
    draw(isGood ? 1 : 0);
    if (Stage::instance()->isHeadless()) Stage::instance()->exit(isGood ? 0 : 1);
  }

 private:
  void show(const std::string& text) {
    // update calls this in every frame; the text is composed again only when it has changed.
    if (std::exchange(shown_, text) == text) return;
    TextContent content(text, {"", 22, 0xD0CABD});
    content.align = "center";
    label_->setText(std::move(content), 1280);
  }

  void draw(double share) {
    bar_->clear();
    bar_->setLine(1, 0xD0CABD);
    bar_->setFill(0x23282B);
    bar_->rectangle(340, 350, 600, 16);
    bar_->setNoLine();
    bar_->setFill(0xFFC000);
    // Two units inside the frame on each side: a share of 1 fills 596 of its 600.
    bar_->rectangle(342, 352, 596 * share, 12);
  }

  SynchroRemoteData& sync_ = *SynchroRemoteData::instance();
  Sheet sheet_;
  std::shared_ptr<DisplayText> label_ = std::make_shared<DisplayText>();
  std::shared_ptr<DisplayShape> bar_ = std::make_shared<DisplayShape>();
  std::string shown_;
  bool hasTables_ = false;
};

}  // namespace

std::unique_ptr<DemoScene> syncScene() { return std::make_unique<SyncScene>(); }

}  // namespace karvo
