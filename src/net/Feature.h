#pragma once

#include <string>

namespace karvo {

// How the device names itself to the lobby server, and what network it is on.
struct Feature {
  static constexpr const char* NETWORK_WIFI = "ReachableViaWiFi";
  static constexpr const char* NETWORK_WWAN = "ReachableViaWWAN";
  static constexpr const char* NETWORK_UNKNOWN = "NotReachable";

  // The hardware address, or an id that the device made up and keeps. It logs the player in: never log it.
  static std::string getMacAddress(bool withSeparators = false);
  static std::string getMacAddressFromLocalCookie();
  // The head and digits, 12 characters in all.
  static std::string getRandomMacAddr(const std::string& head = "0F0F");
  // The address of the first network interface that has one.
  static std::string getMacAddressByAir();
  static std::string getUUID4Vendor();
  static std::string getAccountNumber();
  static std::string getCurrentNetworkType();
  static bool isNetworkWifi();
};

}  // namespace karvo
