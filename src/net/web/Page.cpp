/*
 * Connects the game with the web page that hosts it. callPage is the way out to the page: it
 * fetches the address, from which the player's parameters are parsed once, and shows what the
 * lobby sends about users of the platform. GameServerMessager hooks onMessage to a connection, and
 * onMessage turns the messages it knows into page calls. QQCache stands apart and keeps users,
 * role links and pictures in maps by id.
 */
#include "net/web/Page.h"

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Handle.h"
#include "base/ZQUtility.h"
#include "net/Connection.h"
#include "net/packet/Codec.h"
#include "net/packet/Social.h"
#include "system/Extensions.h"

namespace karvo {

namespace {

// This error number makes the page ask for a new login instead of showing the record.
constexpr int32_t errorLoginAgain = 1002;

// The hook on the lobby session.
struct PageListener {
  Handle handle;
};

int hexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  // A value below 0 tells the caller that this is no hex digit.
  return -1;
}

// Percent escapes, except those of characters that have a meaning in an address.
std::string decodeURI(std::string_view text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); ++i) {
    // Both digits must lie inside the text; otherwise high is -1, low follows it, and the percent
    // sign is copied like any other character.
    const int high = text[i] == '%' && i + 2 < text.size() ? hexDigit(text[i + 1]) : -1;
    const int low = high >= 0 ? hexDigit(text[i + 2]) : -1;
    const char byte = static_cast<char>(high << 4 | low);
    // A kept escape passes through one character at a time: "%41%2F" becomes "A%2F", because 41 is
    // a plain letter but 2F is the slash.
    if (low < 0 || std::string_view(";/?:@&=+$,#").find(byte) != std::string_view::npos) {
      decoded += text[i];
      continue;
    }
    decoded += byte;
    i += 2;
  }
  return decoded;
}

// The piece of that index between separators; nothing where there are fewer.
std::optional<std::string_view> piece(std::string_view text, char separator, int index) {
  // Each round drops one piece and its separator. With "a&b&c", index 2 leaves "c", while index 3
  // finds no third separator and gives nothing.
  while (index-- > 0) {
    const auto end = text.find(separator);
    if (end == std::string_view::npos) return std::nullopt;
    text.remove_prefix(end + 1);
  }
  return text.substr(0, text.find(separator));
}

// A line for each plain field of a record, as the page shows them.
std::string lines(const Record& kind, const void* record) {
  std::string text;
  for (const auto& field : kind.fields) {
    // Lists have no single line; onMessage writes out the elements itself.
    if (field.list) continue;
    const std::string_view name = field.name;
    auto value = fieldValue(field, record);
    // These members travel as numbers but are shown as true or false.
    const bool isFlag = name == "qq_online_stat" || (name.starts_with("is_yellow_") && name.ends_with("vip"));
    if (isFlag) value = value.truth() ? "true" : "false";
    if (name == "list_type") {
      // 1 is shown as the friends list, 2 as the legion list and any other number as the ordinary
      // list.
      value = value.same(1) ? "好友列表" : value.same(2) ? "军团列表" : "普通列表";
    }
    text += fmt::format("{:<18} = {}\n", name, value.text());
  }
  return text;
}

// Messages of other kinds fall through both casts and are ignored.
void onMessage(Connection&, const MessagePtr& message) {
  if (const auto user = as<XMO_QQ_UserInfo>(message)) {
    if (user->error_number == errorLoginAgain) {
      callPage("fusion2.dialog.relogin");
    } else {
      callPage("alert", {"\n" + lines(user->kind(), recordOf(*user))});
    }
  } else if (const auto users = as<XMO_QQ_MultiInfo>(message)) {
    auto text = lines(users->kind(), recordOf(*users));
    for (const auto& info : users->list) {
      // An element is no message and has no kind(), so its static table is passed, and its own
      // address is where the offsets start.
      text += std::string(49, '-') + "\n" + lines(XMO_QQ_MultiInfo_list_qq_info::record, &info);
    }
    callPage("alert", {text});
  }
}

}  // namespace

// A missing page and a call that throws a standard exception look alike to the caller: both give
// nothing.
std::optional<Value> callPage(const std::string& function, const std::vector<Value>& arguments) {
  const auto page = Extensions::create("page");
  if (!page) return std::nullopt;
  try {
    return page->call(function, arguments);
  } catch (const std::exception&) {
    return std::nullopt;
  }
}

ZOZevoduva& ZOZevoduva::instance() {
  // The address is parsed only when the service is created; later calls return the one that
  // exists.
  if (auto* existing = Application::find<ZOZevoduva>()) return *existing;
  auto& service = Application::current()->create<ZOZevoduva>();
  service.isSupport = configuration().isZOZevoduva;
  // Without support the page is never asked, and the texts from the address stay empty.
  if (!service.isSupport) return service;
  if (const auto address = callPage("eval", {"document.URL"})) service.parse(address->text());
  return service;
}

void ZOZevoduva::parse(const std::string& address) {
  currentURL = address;
  // An address without a question mark changes currentURL only.
  const auto query = piece(address, '?', 1);
  if (!query) return;
  const std::pair<std::string_view, std::string*> wanted[] = {
      {"openid", &openid}, {"openkey", &openkey}, {"pf", &platform}, {"pfkey", &platformkey}};
  // Walks the pairs until piece() finds no more. From "?OpenID=a%20b&pf=x" it sets openid to "a b"
  // and platform to "x": names are decoded and put in lower case before they are compared, values
  // are only decoded. A pair without "=" is skipped, and of two with one name the last wins.
  for (int i = 0;; ++i) {
    const auto pair = piece(*query, '&', i);
    if (!pair) return;
    const auto value = piece(*pair, '=', 1);
    if (!value) continue;
    const auto name = ZQUtility::lowerCase(decodeURI(*piece(*pair, '=', 0)));
    for (const auto& [key, target] : wanted) {
      if (name == key) *target = decodeURI(*value);
    }
  }
}

QQCache& QQCache::instance() { return Application::current()->ensure<QQCache>(); }

// A user without an open id has no key and is dropped. Otherwise the new record replaces the old
// one, and the role is linked to the id as well.
void QQCache::saveQQInfo(const QQInfo& info) {
  if (info.open_id.empty()) return;
  infos_[info.open_id] = info;
  saveOpenID(info.role_id, info.open_id);
}

std::optional<QQInfo> QQCache::findQQInfo(const std::string& openID) const {
  const auto found = infos_.find(openID);
  return found == infos_.end() ? std::nullopt : std::optional(found->second);
}

void QQCache::saveOpenID(uint32_t roleID, const std::string& openID) {
  // Since no empty id is stored, an empty result of loadOpenID means that the role is unknown.
  if (roleID > 0 && !openID.empty()) openIDs_[roleID] = openID;
}

std::string QQCache::loadOpenID(uint32_t roleID) const {
  const auto found = openIDs_.find(roleID);
  return found == openIDs_.end() ? std::string() : found->second;
}

void QQCache::saveFigure(const std::string& openID, Bytes picture) {
  if (!openID.empty()) figures_[openID] = std::move(picture);
}

// The pointer leads into the cache: saving another picture under the same id changes what it
// shows.
const Bytes* QQCache::loadFigure(const std::string& openID) const {
  const auto found = figures_.find(openID);
  return found == figures_.end() ? nullptr : &found->second;
}

void GameServerMessager::initiate(Connection& connection) {
  // The handle is kept in the application, so that terminate can find and reset it; a second call
  // replaces the handle of the first.
  Application::current()->ensure<PageListener>().handle = connection.signalMessageArrival.add(onMessage);
}

void GameServerMessager::terminate() {
  if (auto* listener = Application::find<PageListener>()) listener->handle.reset();
}

}  // namespace karvo
