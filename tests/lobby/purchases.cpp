/*
 * Pins down when a purchase may be repeated: a success blocks further ones for half a second, a
 * refusal blocks nothing. Each test buys through buy(), answers in the server's place, then reads
 * the callbacks from takeLog() and the outgoing messages from sent(). Both empty what they return,
 * so a bare sent() just discards old messages before the next check.
 */
#include "lobby/shop/Purchase.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using D = GameDataManager;

class Purchases : public Lobby {
 public:
  Purchases() { enterLobby(); }
  void buy(D::Kind kind) { purchase(kind, note("bought"), note("refused"), {2, 1}); }
};

TEST_F(Purchases, TheSecondHalfOfADoubleTapBuysNothing) {
  struct Case {
    D::Kind kind;
    void (Lobby::*succeed)(const std::string&);
  };
  // Each is what the button of the one before offers next, or may offer.
  const Case cases[] = {{D::BUY_VIP_TYPE, &Lobby::reply<XMO_Buy_Vip_Succeed>},
                        {D::TANK_BUY_TYPE, &Lobby::reply<XMO_Tank_Buy_Succeed>},
                        {D::BUY_TANK_HAUL_TYPE, &Lobby::reply<XMO_Tank_Haul_Succeed>},
                        {D::UPGRADE_BUY_TYPE, &Lobby::reply<XMO_Upgrade_Buy_Succeed>},
                        {D::TECH_UPGRADE_TYPE, &Lobby::reply<XMO_Tech_Upgrade_Succeed>},
                        {D::TECH_DELIVER_TYPE, &Lobby::reply<XMO_Tech_Deliver_Succeed>},
                        {D::TECH_OBTAIN_TYPE, &Lobby::reply<XMO_Tech_Obtain_Succeed>},
                        {D::PATTERN_BUY_TYPE, &Lobby::reply<XMO_Pattern_Buy_Succeed>},
                        {D::DECAL_BUY_TYPE, &Lobby::reply<XMO_Decal_Buy_Succeed>},
                        {D::ENERGY_BUY_TYPE, &Lobby::reply<XMO_Energy_Buy_Succeed>}};
  for (size_t i = 0; i < std::size(cases); ++i) {
    const auto kind = cases[i].kind;
    SCOPED_TRACE(D::nameOf(kind));
    buy(kind);  // the very first one, too, and each half a second after the last
    EXPECT_TRUE(D::instance().isInFlight(kind));
    (this->*cases[i].succeed)("{}");
    EXPECT_THAT(takeLog(), ElementsAre(testing::StartsWith("bought")));
    sent();
    // The same kind is tried 240 ms after the success and the next kind at 480 ms; the last row
    // wraps round to the first. Both are refused without a server key.
    for (const auto next : {kind, cases[(i + 1) % std::size(cases)].kind}) {
      pass(240);
      sent();
      buy(next);
      EXPECT_THAT(takeLog(), ElementsAre("refused"));
      EXPECT_THAT(sent(), IsEmpty());
    }
    // 240 + 240 + 20 = 500 ms since the success, so the next round's purchase goes through. The
    // refused attempts in between must not restart the wait.
    pass(20);
  }
}

// No time passes between the refusal and the second purchase.
TEST_F(Purchases, WhoWasRefusedMayTryAgainAtOnce) {
  buy(D::TANK_BUY_TYPE);
  reply<XMO_Tank_Buy_Failed>(R"({"failed_description": "SERVER_ERROR_NOT_ENOUGH_OF_MONEY"})");
  EXPECT_THAT(takeLog(), ElementsAre("refused: SERVER_ERROR_NOT_ENOUGH_OF_MONEY"));
  buy(D::TANK_BUY_TYPE);
  EXPECT_TRUE(D::instance().isInFlight(D::TANK_BUY_TYPE));
}

}  // namespace
}  // namespace karvo
