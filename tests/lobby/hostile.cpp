/*
 * Sends randomly filled messages into a running lobby, together with requests, passing time and
 * tapped dialogs. Nonsense can fill any record because it walks the description of its fields. The
 * test expects no particular result: it fails by crashing, hanging or not getting through a new
 * start.
 */
#include <random>

#include "lobby/NotificationManager.h"
#include "lobby/game/LobbySession.h"
#include "lobby/requests/GameDataManager.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

// Fills messages with what a broken or hostile server may send.
class Nonsense {
 public:
  void fill(const Record& kind, void* record, int depth = 0) {
    for (const auto& field : kind.fields) {
      // The description gives the address of the field, and each case has to cast it to the type
      // that the record really stores; an f32, for one, is held as a double.
      void* at = field.in(record);
      switch (field.kind) {
        case FieldKind::f32:
          *static_cast<double*>(at) = number();
          break;
        case FieldKind::text:
          *static_cast<std::string*>(at) = text();
          break;
        case FieldKind::text_or_null:
          *static_cast<std::optional<std::string>*>(at) = text();
          break;
        case FieldKind::list:
        case FieldKind::list16:
        case FieldKind::list_or_null: {
          // A list gets 0 to 4 items, but none from depth 3 on, so that a record which contains
          // its own kind comes to an end.
          const auto items = field.list->resize(at, depth < 3 ? below(5) : 0);
          for (size_t i = 0; i < items.count; ++i) {
            fill(*field.element, items.first + i * field.list->stride, depth + 1);
          }
          break;
        }
        default:
          *static_cast<uint32_t*>(at) = number();
          break;
      }
    }
  }
  // The limit must not be 0, as it is the divisor.
  uint32_t below(uint32_t limit) { return static_cast<uint32_t>(random_()) % limit; }

 private:
  uint32_t number() {
    // 0 and 1 stand here twice and so come up twice as often as the others.
    constexpr uint32_t odd[] = {0, 0, 1, 1, 2, 3, 5, 7, 9, 19, 101, 301, 86400, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
    return odd[below(std::size(odd))];
  }
  std::string text() {
    constexpr const char* odd[] = {"",      "7",       "SERVER_ERROR_X", "2030-01-01 00:00:00",
                                   "1,2,3", "#{name}", "../../x",        "\xFF"};
    return odd[below(std::size(odd))];
  }
  // The fixed seed gives the same sequence in each run, so a failure can be repeated.
  std::mt19937 random_{11};
};

// Every message, at any moment, with a player who taps through whatever appears.
TEST_F(Lobby, NoServerBringsItDown) {
  Nonsense nonsense;
  std::vector<const Record*> kinds;
  for (const auto* kind : allRecords()) {
    if (kind->make && kind->id > 1000) kinds.push_back(kind);
  }
  for (int round = 0; round < 40; ++round) {
    NotificationManager::createInstance();
    enterLobby();
    // A message may end the connection; the round is over then, as nothing more would arrive.
    for (int i = 0; i < 400 && lobby->isOnline(); ++i) {
      const auto& kind = *kinds[nonsense.below(static_cast<uint32_t>(kinds.size()))];
      const std::unique_ptr<XMO_Interface> message(kind.make());
      nonsense.fill(kind, recordOf(*message));
      if (nonsense.below(3) == 0) {
        const auto request = static_cast<GameDataManager::Kind>(nonsense.below(GameDataManager::KIND_COUNT));
        GameDataManager::requestData(request, true, {}, {}, {nonsense.below(9), nonsense.below(9), nonsense.below(9)});
      }
      peer->send(*message);
      if (i % 4 == 0) {
        // Dialogs are answered with a chance of three in four at each turn, so some stay open
        // while further messages come in.
        pass(i % 16 == 0 ? 1000 : 33);
        NotificationManager::instance()->update(0.03, Notification::PRIORITY_LOW);
        while (!presenter->dialogs.empty() && nonsense.below(4) > 0) presenter->answer(nonsense.below(2) == 0);
      }
    }
    presenter->dialogs.clear();
    // Whatever it led to, a new start works.
    LobbySession::back2RootNew();
    start();
  }
}

}  // namespace
}  // namespace karvo
