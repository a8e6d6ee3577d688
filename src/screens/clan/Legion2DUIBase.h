#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "lobby/battles/BattleRecords.h"
#include "lobby/clan/Corps.h"
#include "lobby/requests/GameDataManager.h"
#include "screens/clan/Legion2DListUIBase.h"
#include "ui/UISprite.h"

namespace karvo {

class LegionUIBase;
class UILongList2D;
struct ClanPage;

// One page of the clan screen: it loads its pictures, builds its layout, hangs itself into the screen and then asks for
// what it shows. Each family of pages derives from this class; which one shows a mode, and from which layout, stands in
// ClanPages.cpp.
class Legion2DUIBase : public UISprite {
 public:
  enum Mode : uint32_t {
    CREAT_MODE = 1,
    SEARCH_LEGION_MODE = 2,
    STATISTICS_MODE = 4,
    DETAILS_MODE = 5,
    MYLEGION_MODE = 6,
    EDIT_LEGION_MODE = 7,
    GLOBAL_LEGION_MODE = 8,
    GLOBAL_PERSON_MODE = 9,
    SEASON_LEGION_MODE = 10,
    SEASON_PERSON_MODE = 11,
    SEARCH_PERSON_MODE = 14,
    SEASON_MY_PERSON_MODE = 15,  // the player's own league
    SEASON_LEGION_VS_LEGION_MODE = 16,
    LEGION_VS_LEGION_MYLEGION_MODE = 17,
    LEGIONZ_VS_LEGION_DETAILS_MODE = 18,
  };

  // The way back may name a page to show again: then its list stands where it stood.
  Legion2DUIBase(LegionUIBase& controller, Mode mode) : controller_(controller), mode_(mode) {}
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  void resized(double width, double height) override;
  void dispose() override;

  Mode mode() const { return mode_; }
  const ClanPage& row() const;  // of the table of pages
  LegionUIBase& parentView() const { return controller_; }
  UILongList2D* scrollbar() const;  // null on pages without a list

  // Whether the way back leads here again.
  bool saveWhenDispose = true;
  std::optional<PrevLegion2DStatus> restored;  // set by the screen; gone once the list stands in its place
  // The "back" and "cancel" of the pages.
  void returnLastLegion2D();

  // The buttons beside a member's name; only the own clan's page has any.
  virtual void showEdit(UIButton2D& /*button*/, const XMO_Army_Info_members_info& /*own*/,
                        const XMO_Army_Info_members_info& /*member*/) {}

  // The browser's page is smaller.
  struct Look {
    const char* text;
    const char* number;
    const char* flag;  // the size of a clan's shield
  };
  static const Look& look();

  // Keys of texts.
  static const char* getDutyString(const XMO_Army_Info_members_info& member);
  static const char* getLegionTypeString(uint32_t joinMode);  // 1 closed, 2 on request, 3 and all others open

 protected:
  // ---- What a family fills in, in this order
  // Files of assets/baseui/legion/, without ".png", beside those that the screen lends to all pages.
  virtual std::span<const char* const> pictures() const { return {}; }
  // The layout is built: texts that do not depend on data.
  virtual void build() {}
  // The page is in its place: ask for its data, or take what is there when `restored` says so.
  virtual void load() {}
  // Each frame, once it is in its place.
  virtual void refresh() {}

  // ---- What it may use
  // The way to ask the server: the waiting view covers the screen until the reply is there. Of the two only one runs,
  // and only while this page lives; the reason of a refusal is told by itself.
  using Then = std::function<void(const op::Reply&)>;
  void ask(GameDataManager::Kind kind, Value::List arguments, Then then = {}, Then refused = {});

  // The page's list, all rows of the kind that the table of pages names. Entries are asked for as they come into sight.
  // The list finds the player's own one by itself, and the row "mylist" below it shows while that is out of sight.
  void showRows(size_t count, std::function<ClanEntry(size_t)> entry);
  void standAt(double position);  // of the list's scroller, as far as it goes

  // News of the own clan, until the page goes or another one listens. Each may be empty.
  using News = std::function<void(Corps::Event)>;
  void follow(News ofClan, News ofMembers = {});
  // For `follow`: whoever has just become a member is led to the clan's own page.
  static void enterParentCreatLater(Corps::Event event);

  // The advisor on joining a first clan, for those who never did.
  void showFirstJoinArmyAvatar(const char* key);

 private:
  void buildLayout();
  void initList();
  void placeList();
  double listHeight() const;
  std::string currentKey() const;
  void save();
  bool isOwn(const ClanEntry& entry) const;
  void updateMyList();
  void updateShadow();

  LegionUIBase& controller_;
  Mode mode_;
  std::string key_;  // by which the way back finds it
  bool isBuilt_ = false;
  std::optional<size_t> ownEntry_;  // its place in the list
  bool isPinned_ = true;            // the row "mylist" shows
};

}  // namespace karvo
