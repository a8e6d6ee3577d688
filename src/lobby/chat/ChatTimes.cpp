/*
 * Remembers when each chat channel was last viewed and counts the time since the player last wrote
 * or searched. The view times are read from local storage at login, updated in memory by
 * sawMessages and written back by savelastViewMessages. The counters advance by the elapsed
 * milliseconds passed in.
 */
#include "lobby/chat/ChatTimes.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "base/Value.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameSettings.h"
#include "system/Clock.h"

namespace karvo {

namespace {
// NOT_SET means it was never done, so it must not start counting by itself. Once the limit is
// reached the counter rests: with 5 seconds, 4,990 plus 16 gives 5,006 and stays there.
void countUp(int64_t& counter, uint32_t limitSeconds, int64_t elapsed) {
  if (counter != NOT_SET && counter < int64_t{limitSeconds} * 1000) counter += elapsed;
}

}  // namespace

void ChatTimes::updateSearchBlcok(int64_t elapsed) {
  countUp(legion_search_block_now, GameSettings::whole("legion_search_block_seconds"), elapsed);
  countUp(person_search_block_now, GameSettings::whole("person_search_block_seconds"), elapsed);
}

void ChatTimes::updateChatUIBlock(int64_t elapsed) {
  countUp(global_block_now, GameSettings::global_block_seconds(), elapsed);
  countUp(legion_block_now, GameSettings::legion_block_seconds(), elapsed);
}

namespace {

// When each chat channel was last viewed: its modes on the chat screen, where it is kept, under which key.
struct Channel {
  uint32_t mode, otherMode;
  double ChatTimes::*time;
  const char* key;
};
// A channel with a single mode repeats it, so the comparisons need no special case.
constexpr Channel channels[] = {
    {2, 2, &ChatTimes::lastViewGlobeMessages, LocalData::LASTVIEW_GLOBE_MESSAGE},
    {3, 5, &ChatTimes::lastViewLegionMessages, LocalData::LASTVIEW_LEGION_MESSAGE},
    {4, 6, &ChatTimes::lastViewLegionEventMessages, LocalData::LASTVIEW_GAGE_MESSAGE},
};

}  // namespace

void ChatTimes::readLastViews() {
  for (const auto& channel : channels) {
    const auto stored = LocalData::loadString(channel.key);
    if (stored.empty()) {
      // Without a stored time the channel counts as viewed now, and this is saved for the next
      // run. A stored text that is no number becomes NaN instead.
      this->*channel.time = static_cast<double>(wallClockMilliseconds());
      LocalData::saveString(channel.key, numberText(this->*channel.time));
    } else {
      this->*channel.time = parseNumber(stored).value_or(std::numeric_limits<double>::quiet_NaN());
    }
  }
}

void ChatTimes::sawMessages(uint32_t chatMode, double time) {
  // Zero is what the channels return as newestTime when they are empty; it must not wipe out a
  // real view time.
  if (time == 0) return;
  for (const auto& channel : channels) {
    if (chatMode == channel.mode || chatMode == channel.otherMode) instance().*channel.time = time;
  }
}

void ChatTimes::savelastViewMessages(uint32_t chatMode, double time) {
  sawMessages(chatMode, time);
  for (const auto& channel : channels) {
    if (chatMode != channel.mode && chatMode != channel.otherMode) continue;
    // Saves the time that is held, not the argument, so a call with 0 writes the earlier time
    // again.
    LocalData::saveString(channel.key, numberText(instance().*channel.time));
  }
}

}  // namespace karvo
