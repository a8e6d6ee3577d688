/*
 * Gathers what identifies the device, the account and the network, mostly from hooks; a hook that
 * is not set counts as an empty answer. The device id has three sources, tried in order: the hook,
 * an id kept in local storage if the configuration allows it, and random digits.
 */
#include "net/Feature.h"

#include <algorithm>
#include <filesystem>

#include "base/Configuration.h"
#include "base/ZQUtility.h"
#include "net/NetHooks.h"
#include "net/web/Page.h"
#include "system/Files.h"
#include "system/Random.h"

namespace karvo {

namespace {

constexpr size_t idLength = 12;

std::string ask(const std::function<std::string()>& question) { return question ? question() : std::string(); }

std::string withoutSeparators(std::string text) {
  std::erase_if(text, [](char c) { return c == '-' || c == ':'; });
  return text;
}

}  // namespace

std::string Feature::getMacAddress(bool withSeparators) {
  auto address = ask(NetHooks::instance().getMacAddress);
  if (address.empty() && configuration().useStaticMacAddress) address = getMacAddressFromLocalCookie();
  // Nothing stores this one, so each call makes up another; its head sets it apart from the ids
  // made for storage, which begin with 0F0F.
  if (address.empty()) address = getRandomMacAddr("EEEE");
  return withSeparators ? address : withoutSeparators(std::move(address));
}

std::string Feature::getMacAddressFromLocalCookie() {
  constexpr std::string_view cookie = "NET_FEATURE";
  auto stored = KeyValues::load(cookie);
  if (auto id = stored["mac_address"].text(); !id.empty()) return id;
  auto id = getRandomMacAddr();
  stored.set("mac_address", id);
  // Where nothing can be stored, the next start makes up another.
  KeyValues::save(cookie, stored);
  return id;
}

std::string Feature::getRandomMacAddr(const std::string& head) {
  // The default head of 4 characters gets 8 digits; a head of 12 or more comes back unchanged.
  // Without a random source the digits are all 0.
  auto id = head;
  auto* random = Random::instance();
  while (id.size() < idLength) id += static_cast<char>('0' + (random ? random->below(10) : 0));
  return id;
}

std::string Feature::getMacAddressByAir() {
  std::error_code error;
  std::vector<std::filesystem::path> interfaces;
  for (const auto& entry : std::filesystem::directory_iterator("/sys/class/net", error)) {
    interfaces.push_back(entry.path());
  }
  // A directory is listed in no set order; sorting keeps the choice the same from one start to the
  // next.
  std::sort(interfaces.begin(), interfaces.end());
  for (const auto& interface : interfaces) {
    const auto file = readFile(interface / "address", 4096);
    auto address = file ? std::string(textOf(*file)) : std::string();
    while (!address.empty() && std::isspace(static_cast<unsigned char>(address.back()))) address.pop_back();
    // Passes over an empty address and one of nothing but zeros and colons, as the loopback
    // interface reports.
    if (address.find_first_not_of("0:") != std::string::npos) return address;
  }
  return {};
}

std::string Feature::getUUID4Vendor() {
  return configuration().isIOSDevice ? ask(NetHooks::instance().getUUID4Vendor) : std::string();
}

std::string Feature::getAccountNumber() {
  if (configuration().isZOZevoduva) return ZOZevoduva::instance().openid;
  return ask(NetHooks::instance().getAccountNumber);
}

std::string Feature::getCurrentNetworkType() {
  const auto status = ask(NetHooks::instance().currentReachabilityStatus);
  return status.empty() ? NETWORK_UNKNOWN : status;
}

bool Feature::isNetworkWifi() {
  return ZQUtility::lowerCase(getCurrentNetworkType()) == ZQUtility::lowerCase(NETWORK_WIFI);
}

}  // namespace karvo
