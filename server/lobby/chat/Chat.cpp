/*
 * Sends chat lines to the players who are online and lets robots fill the silence. Three sources
 * meet in `say`: a player's message taken by the rule at the end, a line that other code gives to
 * a robot, and small talk by the clock. `tickChat` has to be called again and again, since it only
 * compares the lobby's time with `nextChat`, the one thing kept between its calls. Lines for a
 * clan go another way and become clan news.
 */
#include "server/lobby/chat/Chat.h"

#include "net/packet/Social.h"
#include "server/lobby/Player.h"
#include "server/lobby/clan/Clans.h"
#include "server/lobby/clan/Company.h"
#include "system/Random.h"

namespace karvo {

namespace {

// What robots say, and those of which country; without one it may be anybody.
struct Line {
  const char* text;
  const char* country = "";
};
constexpr Line smallTalk[] = {
    {"Anybody for Frostport? Two seats left."},
    {"Good battle, everybody. I still smell of smoke."},
    {"Who keeps parking a Mastodon in the market square?"},
    {"Three in a row! I should stop while I am ahead."},
    {"Is it worth it to save for the Rhino?"},
    {"Upgrade the tracks first. You will thank me later."},
    {"My engine needs another hour. Tea, then."},
    {"To the Lynx at the dry river: that was a fine shot."},
    {"Ironworks again? Fine, I know every chimney by now."},
    {"New here. How do I get more plans?"},
    {"Play with the laboratory unlocked, each battle brings some."},
    {"Our clan looks for two quiet people who aim first and talk later."},
    {"Never follow a Jackal around a corner."},
    {"Good night from the hangar."},
    {"Heute Abend jemand für Sandstein? Ich fahre den Keiler.", "DE"},
    {"Wer hat mir gerade den Turm verdreht? Schöner Treffer!", "DE"},
    {"Quelqu'un pour un match à mort ce soir ?", "FR"},
    {"Que batalha! Obrigado a todos.", "BR"},
    {"¿Alguien más se ha quedado sin energía?", "ES"},
    {"Dzisiaj tylko wygrane. No, prawie tylko.", "PL"},
    {"フロストポートに行く人いますか？", "JP"},
    {"ナイスショット！また一緒に戦いましょう。", "JP"},
    {"오늘 클랜전 같이 하실 분?", "KR"},
    {"방금 한 방에 끝났어요. 대단하네요!", "KR"},
    {"有人一起打钢铁厂吗？还差两个人。", "CN"},
    {"刚升到新军衔，谢谢各位！", "CN"},
    {"Кто-нибудь идёт в бой? Жду у моста.", "FI"},
};
constexpr uint32_t firstWords = 15;                         // seconds after somebody came
constexpr uint32_t shortestPause = 60, longestPause = 120;  // between two lines

// A random index for a list of that length, or 0 where there is no generator. The list must not be
// empty, as callers use the result as an index at once.
uint32_t below(size_t count) {
  auto* chance = Random::instance();
  return chance ? static_cast<uint32_t>(chance->below(static_cast<int>(count))) : 0;
}

// Whoever may say that and seems to be there.
const StoredPlayer* speakerOf(const Lobby& lobby, const Line& line) {
  std::vector<const StoredPlayer*> speakers;
  for (const auto& player : lobby.world.players) {
    const bool isFit = *line.country == 0 || player.nationality == line.country;
    if (player.is_robot && isFit && onlineStateOf(lobby, player) == 1) speakers.push_back(&player);
  }
  // The check for an empty list has to come first, because even index 0 would be out of range
  // there.
  return speakers.empty() ? nullptr : speakers[below(speakers.size())];
}

}  // namespace

void say(Lobby& lobby, const StoredPlayer& speaker, const std::string& text) {
  XMO_Chat_Message line;
  line.msg_type = 1;
  line.sender_id = speaker.role_id;
  line.sender_nickname = speaker.nickname;
  line.sender_level = levelOf(lobby, speaker);
  line.sender_rank = rankOf(lobby, speaker);
  line.sender_nationality = speaker.nationality;
  // Without a clan the two army fields keep their defaults.
  if (const auto* army = lobby.world.army(speaker.army_id)) {
    line.sender_army_id = army->army_id;
    line.sender_army_name = army->army_name;
  }
  line.msg_matter = text;
  line.msg_time = dateText(lobby.now());
  for (const uint32_t role : lobby.online()) lobby.find(role)->send(line);
}

bool letRobotSay(Lobby& lobby, uint32_t armyID, const std::string& text) {
  for (const auto& player : lobby.world.players) {
    // The first robot that fits wins, in the stored order. Unlike `speakerOf`, this does not ask
    // whether the robot seems to be online.
    if (!player.is_robot || (armyID && player.army_id != armyID)) continue;
    if (auto* army = lobby.world.army(armyID)) {
      postNews(lobby, *army, MSG_TYPE_CHITCHAT, player, text);
    } else {
      say(lobby, player, text);
    }
    return true;
  }
  return false;
}

void tickChat(Lobby& lobby) {
  const bool isHeard = lobby.isLively && !lobby.online().empty();
  // Zero marks that nobody listens, so the next player to come gets the short wait again.
  if (!isHeard) lobby.nextChat = 0;
  if (!isHeard || lobby.now() < lobby.nextChat) return;
  const bool isFirst = lobby.nextChat == 0;
  // If somebody comes at second 1000, this sets 1015 and says nothing yet. The line at 1015 then
  // sets the next one between 1075 and 1134. The time moves on even if no robot fits the line, and
  // that turn stays silent.
  lobby.nextChat = lobby.now() + (isFirst ? firstWords : shortestPause + below(longestPause - shortestPause));
  if (isFirst) return;
  const auto& line = smallTalk[below(std::size(smallTalk))];
  if (const auto* speaker = speakerOf(lobby, line)) say(lobby, *speaker, line.text);
}

void addChatRules(Lobby& lobby) {
  // Everybody hears it, the speaker too, under the name that the server knows.
  lobby.take<XMO_Chat_Message>([](Call& call, const XMO_Chat_Message& ask) {
    // The size counts bytes, not characters. What is empty or too long is dropped without an
    // answer.
    if (ask.msg_matter.empty() || ask.msg_matter.size() > longestChatLine) return;
    say(call.lobby, call.player, ask.msg_matter);
  });
}

}  // namespace karvo
