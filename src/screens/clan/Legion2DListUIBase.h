#pragma once

#include <cstdint>
#include <string>

#include "ui/UIViewContainer.h"

namespace karvo {

class Legion2DUIBase;
class UIButton2D;
struct XMO_Army_Info_members_info;
struct XMO_Army_List_armies_info;
struct XMO_Legion_Vs_Legion_List_army_army_list;
struct XMO_Player_List_rank_rank_list;
struct XMO_Toplist_List_army_army_list;
struct XMO_Toplist_List_rank_rank_list;

// A clan or a player, whichever message told of it. Names are other players' texts, as they typed them.
struct ClanEntry {
  uint32_t id = 0;
  std::string name = {};
  uint32_t rank = 0;   // 0: its place in the list
  uint32_t value = 0;  // the score, or the cups of clan battles
  // Of a clan
  uint32_t icon = 0;
  uint32_t members = 0;
  uint32_t limit = 0;
  // Of a player
  std::string nationality = {};
  uint32_t rankLevel = 0;
  uint32_t onlineState = 0;  // 1 online, 2 in battle
  std::string duty = {};     // a text's key; empty outside clans
};
ClanEntry entryOf(const XMO_Army_List_armies_info& clan);
ClanEntry entryOf(const XMO_Toplist_List_army_army_list& clan);
ClanEntry entryOf(const XMO_Legion_Vs_Legion_List_army_army_list& clan);
ClanEntry entryOf(const XMO_Toplist_List_rank_rank_list& player);
ClanEntry entryOf(const XMO_Player_List_rank_rank_list& player);
ClanEntry entryOf(const XMO_Army_Info_members_info& member, bool showsCups = false);

// A row of the lists on the clan screen's pages. The list uses it again for other entries of the same kind.
class Legion2DListUIBase : public UIViewContainer2D {
 public:
  enum Mode : uint32_t {
    SEARCH_LEGION_MODE = 1,
    MEMBERS_MODE,
    LEGION_RANK_MODE,
    MEMBERS_RANK_MODE,
    LOAD_MORE_MODE,  // no page has it
    LEGION_VS_LEGION_MODE,
    LEGION_VS_LEGION_MODE_MEMBERS_MODE,
  };

  Legion2DListUIBase(Legion2DUIBase& page, Mode mode) : page_(page), mode_(mode) {}
  void startLoading() override;
  const Handlers& handlers() const override;

  void show(ClanEntry entry);
  const ClanEntry& data() const { return data_; }
  Mode mode() const { return mode_; }
  // Players act on members below them, and everybody on the own row.
  void setEditButtonShowHide();

  void onLegionClicked(UIButton2D* button);
  void onMemberClicked(UIButton2D* button);
  void showEdit(UIButton2D* button);

 private:
  struct Kind;
  const Kind& kind() const;
  bool acceptsTap(UIButton2D* button) const;
  void showClan();
  void showPlayer();

  Legion2DUIBase& page_;
  Mode mode_;
  ClanEntry data_;
};

}  // namespace karvo
