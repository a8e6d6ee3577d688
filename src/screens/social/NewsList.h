#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "media/text/RichText.h"

namespace karvo {

// A line of a chat channel, as the chat screen draws it.
class NewsRow {
 public:
  virtual ~NewsRow() = default;
  virtual RichItemPtr item() const = 0;
  virtual void showDividingLine(bool isShown) = 0;  // when it was sent
  virtual void showTitle(bool) {}                   // who sent it; challenges have none
  virtual void showFlag(bool) {}                    // the picture in the title
  virtual void showAnswers(bool) {}                 // to a request to join
};

// The rows of a channel, for the chat screen. Neighbours within eight minutes share the time below the oldest of them,
// and those of one sender also the name above the newest.
class NewsList {
 public:
  static constexpr int64_t MERGER_TIME = 480'000;

  // What a line is to its neighbours.
  struct Line {
    size_t kind = 0;  // numbers count within a kind
    int32_t id = 0;
    std::optional<int64_t> time = {};  // in milliseconds since 1970
    uint32_t sender = 0;               // whose lines may share a name; 0: nobody's
  };
  struct Row {
    Line line;
    std::unique_ptr<NewsRow> view;
    bool hasTitle = false;
    bool hasDividingLine = false;
  };

  const std::vector<Row>& rows() const { return rows_; }       // the oldest first
  const RichListPtr& listElement() const { return element_; }  // the newest at the top
  bool hasChanged = false;  // the text must be laid out again; whoever does it clears this

  // An older line than all others goes below them.
  void add(const Line& line, std::unique_ptr<NewsRow> view, bool isOldest = false);
  // In its place; with what the old row showed of name and time, or with the name alone.
  void replace(const Line& line, std::unique_ptr<NewsRow> view, bool keepsLook);
  void remove(size_t kind, int32_t id);
  void clear();
  // The pictures go with the cache, and are loaded again after it.
  void addAllFlags();
  void removeAllFlags();
  void showAnswers(bool isShown);  // in the rows of all requests to join

 private:
  std::vector<Row>::iterator find(size_t kind, int32_t id);

  std::vector<Row> rows_;
  RichListPtr element_ = std::make_shared<RichList>();
};

}  // namespace karvo
