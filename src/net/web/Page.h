#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/Value.h"
#include "net/packet/Record.h"
#include "system/ByteArray.h"

// The browser edition and the page around it. Anywhere else there is no page.
namespace karvo {

class Connection;

// Calls a function of the hosting page; nothing where there is no page or the call fails.
std::optional<Value> callPage(const std::string& function, const std::vector<Value>& arguments = {});

// What the page's address says about the player. Read once.
struct ZOZevoduva {
  bool isSupport = false;
  std::string currentURL;
  std::string openid;
  std::string openkey;  // logs the player in: never log it
  std::string platform;
  std::string platformkey;
  std::string APP_ID = "karvo-web";  // of this edition on the platform

  static ZOZevoduva& instance();
  // Reads the four parameters out of an address.
  void parse(const std::string& address);
};

// One user of the platform.
struct QQInfo {
  uint32_t role_id = 0;
  std::string open_id;
  std::string nickname;
  std::string gender;
  std::string country;
  std::string province;
  std::string city;
  std::string figureurl;
  int32_t is_yellow_vip = 0;
  int32_t is_yellow_year_vip = 0;
  uint32_t yellow_vip_level = 0;
  int32_t is_yellow_high_vip = 0;
  int32_t qq_online_stat = 0;
};

// What is known about users of the platform; kept for the whole run.
class QQCache {
 public:
  static QQCache& instance();

  void saveQQInfo(const QQInfo& info);
  std::optional<QQInfo> findQQInfo(const std::string& openID) const;
  void saveOpenID(uint32_t roleID, const std::string& openID);
  std::string loadOpenID(uint32_t roleID) const;
  void saveFigure(const std::string& openID, Bytes picture);
  const Bytes* loadFigure(const std::string& openID) const;

 private:
  std::unordered_map<std::string, QQInfo> infos_;
  std::unordered_map<uint32_t, std::string> openIDs_;
  std::unordered_map<std::string, Bytes> figures_;
};

// Shows what the lobby server tells about users of the platform.
struct GameServerMessager {
  static void initiate(Connection& connection);
  static void terminate();
};

}  // namespace karvo
