/*
 * Loads the achievement screen, fills in its texts and runs its list. startLoading asks for the
 * pictures; when they have come, they are registered, the layout is built, and then the texts and
 * the list are set up. The list gets its rows through two callbacks, one that makes a row and one
 * that fills it from the shared Achievements entries. From then on a signal from Achievements
 * renews a single entry and the points.
 */
#include "screens/progress/AchievementUIBase.h"

#include "base/EngineSettings.h"
#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/Achievements.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/Screens.h"
#include "screens/progress/AchievementListUIBase.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

namespace {

constexpr char atlasJson[] = "assets/ui/MainUI/store_background.json";
constexpr char atlasTexture[] = "assets/ui/MainUI/store_background.atf";
constexpr const char* pictures[] = {
    "Achievement_Top_Background",      "Achievement_Icon_Small",          "Achievement_List_Bg",
    "Achievement_List_Progress_Bg",    "Achievement_List_Progress_Frame", "Achievement_List_Button",
    "Achievement_List_Button_Pressed", "Achievement_List_Current_Star",   "Achievement_List_Total_Star"};

constexpr double listWidth = 934, rowPitch = 95, firstRow = 3, bottomMargin = 12;

}  // namespace

void AchievementUIBase::startLoading() {
  std::vector<UIViewResource> resources{{"background", atlasJson}};
  for (const char* key : pictures) resources.push_back({key, std::string("assets/baseui/achievement/") + key + ".png"});
  loadResources(resources);
}

void AchievementUIBase::onloadResourcesCompleted() {
  // The atlas and the pictures are registered before loadFromXml, so that the views it builds can
  // find them by their keys.
  addAtlasTextureRes(getJSONResource("background"), atlasTexture, engineSettings().defaultSamplerFormat,
                     RenderLayer::SPRITE2D_BACKGROUND_LAYER);
  for (const char* key : pictures) addResource(key, getBitmapDataResource(key));
  UIViewFactory::instace().loadFromXml(*this, ScreenTable::layout(Screen::Achievement));
  write();
  initList();
  OnlyOne::onloadResourcesCompleted();
}

UILongList2D& AchievementUIBase::scrollbar() const { return at<UILongList2D>("content_group"); }

void AchievementUIBase::write() {
  auto& title = at<UIText>("achievement_title");
  title.setText(LT(LTString("ACHIEVEMENT_TITLE"), LTOption::T28, LTOption::COLOR_WHITE));
  centreTogether(width() / 2, 4, {&at("achievement_icon"), &title});
  at<UIText>("total_point")
      .setText(LT(LTString("ACHIEVEMENT_TOTAL_POINT") + ":", LTOption::T20, LTOption::COLOR_WHITE));
  showPoints();
}

// Runs again after each change of an entry. The pair is centred anew each time, since the value
// can get wider, as when 90 points become 100.
void AchievementUIBase::showPoints() {
  const auto& achievements = Achievements::instance();
  auto& value = at<UIText>("total_point_value");
  value.setText(
      LT(std::to_string(achievements.achievementPoint) + " / " + std::to_string(achievements.achievementTotalPoint),
         LTOption::T20, LTOption::COLOR_WHITE));
  centreTogether(width() / 2, 0, {&at("total_point"), &value});
}

void AchievementUIBase::initList() {
  auto& list = scrollbar();
  // The height that the list must leave free: what lies above it and the margin below.
  const double beside = list.getAntiAdaptY(list.y()) + bottomMargin;
  list.init(listWidth, list.followHeight(beside));
  // The number of rows is taken once here, while the show callback reads the entries anew each
  // time. Its check of the index keeps it within the entries if there are fewer by then. The cast
  // there holds because create makes no other type of row.
  list.setRows({.count = Achievements::instance().achievementViewInfos.size(),
                .pitch = rowPitch,
                .top = firstRow,
                .create = [this] { return make<AchievementListUIBase>(*this); },
                .show =
                    [](UIView& row, size_t entry) {
                      const auto& entries = Achievements::instance().achievementViewInfos;
                      if (entry < entries.size()) static_cast<AchievementListUIBase&>(row).initListView(entries[entry]);
                    }});
  // Comes after setRows, since there is no entry to move to before the rows are known.
  list.moveToEntry(targetScrollIndex_);
  // The callback uses this screen, so its handle is kept in a member of the same screen. The
  // signal names the entry that changed, and only that one is renewed.
  changed_ = Achievements::instance().signalEntry.add([this](const auto&, size_t index) {
    scrollbar().renew(index);
    showPoints();
  });
}

}  // namespace karvo
