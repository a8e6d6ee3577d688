#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/Application.h"
#include "lobby/clan/Corps.h"
#include "media/text/RichText.h"

namespace karvo {

struct AbuseInfo;

// A line of the clan channel, as the chat screen draws it.
class LegionNewsRow {
 public:
  virtual ~LegionNewsRow() = default;
  virtual RichItemPtr item() const = 0;
  virtual void showDividingLine(bool isShown) = 0;  // when it was sent
  virtual void showTitle(bool) {}                   // who sent it; challenges have none
  virtual void showFlag(bool) {}                    // the picture in the title of a clan message
  virtual void showAnswers(bool) {}                 // to a request to join
};

// The rows of the clan's news, while the chat screen shows them. Neighbours within eight minutes share the time
// above the oldest of them, and those of one sender also the name above the newest.
class ClanChannel {
 public:
  static constexpr int64_t MERGER_TIME = 480'000;

  static ClanChannel& instance() { return Application::current()->ensure<ClanChannel>(); }

  // Without the first there are no rows, without the other no reports.
  std::function<std::unique_ptr<LegionNewsRow>(const LegionNewsXMO&)> createRow;
  std::function<void(const AbuseInfo&)> sendReport;
  bool isInSight = false;         // the player reads the channel: nothing in it is new
  bool legionHasChanged = false;  // the text must be laid out again; whoever does it clears this

  struct LegionNews {
    LegionNewsXMO news;
    std::unique_ptr<LegionNewsRow> view;
    bool hasTitle = false;
    bool hasDividingLine = false;
  };
  const std::vector<LegionNews>& chat_legion_list() const { return rows_; }  // the oldest first
  const RichListPtr& listElement() const { return listElement_; }            // the newest at the top

  // The hooks of Corps for the time that the chat is open. An older entry than all others goes below them.
  void addLegionNews(const LegionNewsXMO& news, bool isOldest = false);
  void changeLegionNews(const LegionNewsXMO& news);
  void removeLegionNews(const LegionNewsXMO* news);  // null: all of them

  void addAllLegionNews();  // anew
  void removeLegionAllNews();
  void renewAllList();  // in another language
  // The pictures go with the cache, and are loaded again after it.
  void addAllFlags();
  void removeAllFlags();
  void showAnswers(bool isShown);  // in the rows of all requests to join

  // Reports these messages of Corps::backup_messages. They are not shown again in this run.
  void onGetRemoveList(const std::vector<int32_t>& reported);

 private:
  std::vector<LegionNews>::iterator find(const LegionNewsXMO& news);
  void noteView() const;
  void noteChange();

  std::vector<LegionNews> rows_;
  RichListPtr listElement_ = std::make_shared<RichList>();
};

}  // namespace karvo
