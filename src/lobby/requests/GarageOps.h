#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

class Tank : public NetOp {
 public:
  explicit Tank(Connection* connection = nullptr, bool ignoreNetworkError = true);
  void getList(Callback succeed = {}, Callback failed = {}, const std::string& keyword = {});
  // The keyword is that of a running sale.
  void buyTank(uint32_t modelID, Callback succeed = {}, Callback failed = {}, const std::string& keyword = {});
  // Reports the tank's id.
  void setDefault(uint32_t modelID, Callback succeed = {}, Callback failed = {});
  void buyTankHaul(uint32_t modelID, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

// An operation that also keeps the last price list.
template <class Price>
class PricedOp : public NetOp {
 public:
  using NetOp::NetOp;
  bool hasPrice() const { return currentPrice_ != nullptr; }
  const std::shared_ptr<Price>& currentPrice() const { return currentPrice_; }

 protected:
  // The notice gets the next price, also of a request that is under way already.
  void requestPrice(const XMO_Interface& message, Callback notice);
  void onServerResponsed(const MessagePtr& message) override;
  void complete(Reply& reply) override {
    if (reply.text.empty()) lastErrorDescription_.clear();
  }

 private:
  std::shared_ptr<Price> currentPrice_;
  Callback notice_;
};

class Upgrade : public PricedOp<XMO_Upgrade_Price> {
 public:
  static constexpr uint32_t UPGRADE_TYPE_ALL = 0;
  static constexpr uint32_t UPGRADE_TYPE_TRACK = 1;
  static constexpr uint32_t UPGRADE_TYPE_ENGINE = 2;
  static constexpr uint32_t UPGRADE_TYPE_TURRET = 3;
  static constexpr uint32_t UPGRADE_TYPE_GUN_BARREL = 4;
  static constexpr uint32_t UPGRADE_TYPE_ARMOR_PLATE = 5;
  static constexpr uint32_t CURRENCY_FUND = 1;
  static constexpr uint32_t CURRENCY_MONEY = 2;

  explicit Upgrade(Connection* connection, bool ignoreNetworkError = true);
  // Tank 0 is the current one.
  void requestPrice(uint32_t tankID, uint32_t type, Callback notice = {});
  void buy(uint32_t tankID, uint32_t type, Callback succeed = {}, Callback failed = {},
           uint32_t currency = CURRENCY_FUND);
  void getTankSetupInfo(uint32_t tankID, Callback succeed = {}, Callback failed = {});
  void setupTankComponent(uint32_t tankID, uint32_t type, uint32_t level, uint32_t costMoney, uint32_t costFund,
                          Callback succeed = {}, Callback failed = {}, uint32_t currency = CURRENCY_FUND);

 protected:
  const Rules& rules() const override;
};

// What the two kinds of paint have in common. A refused purchase reports the model's id with the reason, a
// choice the id of the player's own pattern or decal.
class PaintOp : public NetOp {
 public:
  uint32_t model_id = 0;  // of the last purchase

 protected:
  using NetOp::NetOp;
  template <class Message>
  void buy(uint32_t modelID, Callback succeed, Callback failed, const std::string& keyword);
  template <class Message>
  void use(uint32_t modelID, Callback succeed, Callback failed);
};

class Pattern : public PaintOp {
 public:
  explicit Pattern(Connection* connection = nullptr, bool ignoreNetworkError = true);
  void buyPattern(uint32_t modelID, Callback succeed = {}, Callback failed = {}, const std::string& keyword = {});
  void setToUse(uint32_t modelID, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

class Decal : public PaintOp {
 public:
  static constexpr uint32_t DECAL_TYPE_ALL = 0;
  static constexpr uint32_t DECAL_TYPE_BODY = 1;

  explicit Decal(Connection* connection = nullptr, bool ignoreNetworkError = true);
  void buyDecal(uint32_t modelID, Callback succeed = {}, Callback failed = {}, const std::string& keyword = {});
  void setToUse(uint32_t modelID, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

class Tech : public NetOp {
 public:
  explicit Tech(Connection* connection, bool ignoreNetworkError = true);
  void requestTechInfo(Callback succeed = {}, Callback failed = {});
  void upgradeTech(uint32_t type, uint32_t level, Callback succeed = {}, Callback failed = {});
  void deliverTech(uint32_t type, uint32_t level, Callback succeed = {}, Callback failed = {});
  void obtainTech(uint32_t type, uint32_t level, Callback succeed = {}, Callback failed = {});
  void equipTech(uint32_t type, Callback succeed = {}, Callback failed = {});
  void unloadTech(uint32_t type, Callback succeed = {}, Callback failed = {});
  void changeTech(uint32_t lastType, uint32_t type, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;

 private:
  template <class Message>
  void ofType(uint32_t type, Callback succeed, Callback failed);
  template <class Message>
  void ofLevel(uint32_t type, uint32_t level, Callback succeed, Callback failed);
};

class Energy : public PricedOp<XMO_Energy_Price> {
 public:
  explicit Energy(Connection* connection, bool ignoreNetworkError = true);
  void requestPrice(Callback notice = {});
  void buy(uint32_t total, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
  void complete(Reply& reply) override { lastErrorDescription_ = reply.text; }
};

class Vip : public NetOp {
 public:
  explicit Vip(Connection* connection, Callback succeed = {}, Callback failed = {}, bool ignoreNetworkError = true);
  void buyVip(uint32_t vipID, Callback succeed = {}, Callback failed = {}, const std::string& keyword = {});

  // Asks for the VIP time on the lobby session. Whoever applies the answer calls `onVipInfo`, which
  // runs the callback. While an answer is awaited, further calls do nothing.
  static void getVipInfo(std::function<void()> callback = {});
  static bool isSendGetVipInfo();
  static void onVipInfo();
  // A purchase told the VIP time: no answer is awaited any more.
  static void clearSendGetVipInfo();

 protected:
  const Rules& rules() const override;
};

class GoldAndSilverTime : public NetOp {
 public:
  explicit GoldAndSilverTime(Connection* connection, bool ignoreNetworkError = true);
  void getGoldAndSilverTime();

 protected:
  const Rules& rules() const override;
};

}  // namespace karvo::op
