// Who is who: login, devices, accounts, and the role that they lead to.

#include "base/ConstTypes.h"
#include "base/GameSteps.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "server/lobby/Player.h"
#include "server/lobby/account/Passwords.h"
#include "server/lobby/progress/Progress.h"
#include "system/Json.h"

namespace karvo {

namespace {

// In bytes. Holds for account names, nicknames and device names alike, and is checked before they
// are stored.
constexpr size_t longestAccount = 128;
// Every hint that leads to screens of the tutorial counts as seen.
constexpr uint32_t tutorialFlags = 32 | 128 | 1024;

// Adds a role with what a beginner owns, tied to no account or device yet; logIn does that. The
// reference is good only until the next player is added.
StoredPlayer& makePlayer(Lobby& lobby, const XMO_Login& login) {
  auto& player = lobby.world.addPlayer();
  player.nickname = "SERVER_ROOKIE";
  player.nationality = "IF";
  player.new_status = lobby.isPastTutorial ? GAMESTEP::FINISHED : GAMESTEP::START;
  player.role_flags = lobby.isPastTutorial ? tutorialFlags : 0;
  player.language = login.device_language;
  player.money = 50;
  player.fund = 3000;
  player.energy = energyMax(player);
  player.energy_since = player.created_at = lobby.now();
  addTank(lobby, player, lobby.content.table("tank_model")[0].whole("model_id"), 0);
  for (const auto& tech : lobby.content.table("tech")) {
    // Techs marked as free are owned from the start, at level 1.
    if (tech["is_free"].truth()) player.techs.push_back({.type = tech.whole("id"), .level = 1, .state = 1});
  }
  return player;
}

// Roles without an account have an empty name, so an empty one must find nobody rather than the
// first of them. The pointer leads into world.players and does not outlast adding a player.
StoredPlayer* findAccount(HostWorld& world, const std::string& name) {
  if (name.empty()) return nullptr;
  const auto found =
      std::find_if(world.players.begin(), world.players.end(), [&](const auto& p) { return p.account_name == name; });
  return found == world.players.end() ? nullptr : &*found;
}

// Null for a device that has not been noted. The pointer leads into world.devices, so do not keep
// it while devices are added.
StoredDevice* findDevice(HostWorld& world, const std::string& id) {
  const auto found =
      std::find_if(world.devices.begin(), world.devices.end(), [&](const auto& d) { return d.device == id; });
  return found == world.devices.end() ? nullptr : &*found;
}

// What a store channel calls the player comes before what the device calls itself.
std::string deviceOf(const XMO_Login& login) {
  const auto channel = parseJson(login.account_info);
  const auto id = channel ? (*channel)["open_id"].text() : std::string();
  // The type in front keeps equal ids of different channels apart: type 3 with open_id "abc" gives
  // "3:abc". Without a type or an id the device's own names follow, and the result can be empty.
  if (login.account_type != 0 && !id.empty()) return fmt::format("{}:{}", login.account_type, id);
  return login.device_id.empty() ? login.mac_address : login.device_id;
}

// The role that the login leads to, made on its first; null for a wrong password or nobody at all.
StoredPlayer* logIn(Lobby& lobby, const XMO_Login& login) {
  // An account name decides alone and the device is not noted. Only a login without one goes by
  // device. Either way an unknown name or device gets a new role.
  auto& world = lobby.world;
  const auto device = deviceOf(login);
  if (login.account_name.size() > longestAccount || device.size() > longestAccount) return nullptr;
  if (!login.account_name.empty()) {
    if (auto* known = findAccount(world, login.account_name)) {
      return isPassword(login.account_pass, known->password) ? known : nullptr;
    }
    // Hashed before the role is made, so that a password that cannot be hashed leaves no role
    // behind.
    auto password = hashPassword(login.account_pass);
    if (!password) return nullptr;
    auto& player = makePlayer(lobby, login);
    player.account_name = login.account_name;
    player.password = std::move(*password);
    return &player;
  }
  // Otherwise all clients that name no device would share one role.
  if (device.empty()) return nullptr;
  // The role last chosen with onSwitchRole, which need not be the one made for this device.
  if (const auto* known = findDevice(world, device)) return world.player(known->role_id);
  auto& player = makePlayer(lobby, login);
  // The current role and the device's own are the same at first. onSwitchRole later changes only
  // the current one.
  world.devices.push_back({device, player.role_id, player.role_id});
  return &player;
}

// Shared by onLogin and onSwitchRole. The peer is bound to the role first, since everything after
// it is addressed to the player.
void welcome(Lobby& lobby, Peer& peer, StoredPlayer& player, const std::string& channelInfo = {}) {
  lobby.enter(peer, player.role_id);
  XMO_Login_Succeed succeed;
  copyMembers(player, succeed);
  // A store's own account, as the store told the client.
  if (const auto channel = parseJson(channelInfo)) {
    succeed.account_id_360 = succeed.account_name_360 = (*channel)["open_id"].text();
    succeed.access_token_360 = (*channel)["session_id"].text();
  }
  succeed.flags = player.role_flags;
  lobby.send(player, succeed);
  sendBoards(lobby, player);
  // From the second login on, the message for new users is left out.
  if (player.login_times > 1) return;
  XMO_New_User news;
  news.role_id = player.role_id;
  lobby.send(player, news);
}

// What is new, first for the version that logs in.
void tellNews(Lobby& lobby, StoredPlayer& player, const std::string& clientVersion) {
  // Cut before it is stored and compared; otherwise a longer version would differ from its stored
  // form at each login.
  const auto version = clientVersion.substr(0, 16);
  XMO_Update_Info news;
  news.infos = {{version, "UPDATE_NOTE_1"}, {"1.1.0", "UPDATE_NOTE_2"}, {"1.0.0", "UPDATE_NOTE_3"}};
  lobby.send(player, news);
  // Stores the new version and yields the previous one. From "1.0.0" to "1.1.0" the hint follows;
  // on a first login or with the same version it does not.
  const auto last = std::exchange(player.client_version, version);
  if (last.empty() || last == version) return;
  XMO_Guide_Update_Info hint;
  lobby.send(player, hint);
}

// A role of a telephone goes with it, unless it belongs to an account of the telephone's game service.
void warnOfLoss(Lobby& lobby, StoredPlayer& player, const XMO_Login& login) {
  constexpr uint32_t loginsOfAFriend = 5;
  const bool isTelephone = login.account_type == 0 && !login.app_id.empty() && login.app_id != "UNKNOWN";
  // Tests for exactly the fifth login, so the sixth brings no further warning.
  if (!isTelephone || !player.account_name.empty() || player.login_times != loginsOfAFriend) return;
  XMO_Notify_Gc_Bind warning;
  lobby.send(player, warning);
}

void onLogin(Call& call, const XMO_Login& login) {
  auto& lobby = call.lobby;
  // Clears the flag while reading it, so only one login is sent away. The client is pointed to
  // this lobby's own port, and its next login must get through or it would go round in circles.
  if (std::exchange(lobby.redirectsNextLogin, false)) {
    XMO_Login_Info elsewhere;
    elsewhere.login_ip = "127.0.0.1";
    elsewhere.login_port = static_cast<uint32_t>(lobby.peers.port());
    call.peer.send(elsewhere);
    return;
  }
  auto* player = logIn(lobby, login);
  if (!player) {
    lobby.refuse(call.peer, login, "SERVER_ERROR_LOGIN_FAILED");
    return;
  }
  player->zone_minutes = login.time_zone_minutes;
  // onSwitchRole and onAccountInfo find the device by this name later, so it must be the one that
  // logIn used.
  call.peer.device = deviceOf(login);
  welcome(lobby, call.peer, *player, login.account_type ? login.account_info : std::string());
  tellNews(lobby, *player, login.client_version);
  warnOfLoss(lobby, *player, login);
}

// Without an account the device's own role is meant. An account with a password needs a login.
void onSwitchRole(Call& call, const XMO_Switch_Role& ask) {
  auto& world = call.lobby.world;
  // Null after a login by account on a device that was never noted. The request is then refused,
  // as there is nowhere to keep the choice.
  auto* device = findDevice(world, call.peer.device);
  const auto name = ask.account_name.value_or("");
  auto* wanted = name.empty() ? world.player(device ? device->own_role : 0) : findAccount(world, name);
  if (!device || !wanted || !wanted->password.empty()) {
    call.lobby.refuse(call.peer, ask, "SERVER_ERROR_LOGIN_FAILED");
    return;
  }
  // Later logins of this device without an account name lead here too. If role 12 is its own and
  // 30 is wanted, role_id becomes 30 and own_role stays 12, so a switch without a name leads back.
  device->role_id = wanted->role_id;
  welcome(call.lobby, call.peer, *wanted);
}

std::string onRegister(Call& call, const XMO_Register& ask, XMO_Register_Succeed&) {
  const size_t longest = std::max(ask.account_name.size(), ask.account_nickname.size());
  if (ask.account_name.empty() || longest > longestAccount) return "SERVER_ERROR_UNKNOWN";
  const auto* owner = findAccount(call.lobby.world, ask.account_name);
  // A player may register his own name again, which replaces his password and nickname.
  if (owner && owner != &call.player) return "SERVER_ERROR_GC_ALREADY_BIND";
  auto password = hashPassword(ask.account_password);
  // Nothing has been written up to here, so a failure leaves the old account whole. An empty
  // password is no failure; it is stored as empty.
  if (!password) return "SERVER_ERROR_UNKNOWN";
  call.player.account_name = ask.account_name;
  call.player.account_nickname = ask.account_nickname;
  call.player.password = std::move(*password);
  return {};
}

std::string onAccountInfo(Call& call, const XMO_IOS_AccountGetInfo& ask, XMO_IOS_Account_Info& info) {
  auto& world = call.lobby.world;
  const auto* device = findDevice(world, call.peer.device);
  // Without an id the device's own role is meant, or the player himself if the device is not
  // known.
  const auto* role = ask.GameCenterID.empty() ? world.player(device ? device->own_role : call.player.role_id)
                                              : findAccount(world, ask.GameCenterID);
  // Not an error: the reply goes out without details.
  if (!role) return {};
  copyMembers(*role, info);
  info.GameCenterID = role->account_name;
  info.gc_nickname = role->account_nickname;
  info.level = levelOf(call.lobby, *role);
  info.rank_level = rankOf(call.lobby, *role);
  info.rank_name = call.lobby.content.rankName(info.rank_level);
  return {};
}

}  // namespace

void addAccountRules(Lobby& lobby) {
  lobby.take<XMO_Login>(onLogin);
  lobby.take<XMO_Switch_Role>(onSwitchRole);
  lobby.answer<XMO_Register, XMO_Register_Succeed>(onRegister);
  lobby.answer<XMO_IOS_AccountGetInfo, XMO_IOS_Account_Info>(onAccountInfo);
  lobby.answer<XMO_Gc_Check, XMO_Gc_Check_Succeed>(
      [](Call& call, const XMO_Gc_Check& ask, XMO_Gc_Check_Succeed& reply) {
        // 1 if the account is taken, 0 if not.
        reply.gc_count = findAccount(call.lobby.world, ask.gc_account) != nullptr;
        return std::string();
      });
  lobby.answer<XMO_Gc_Clean, XMO_Gc_Clean_Succeed>([](Call& call, const XMO_Gc_Clean& ask, XMO_Gc_Clean_Succeed&) {
    auto* owner = findAccount(call.lobby.world, ask.gc_account);
    // An account that nobody has counts as cleaned.
    if (!owner) return std::string();
    // The game service vouches for its own accounts, not for one with a password.
    if (owner != &call.player && !owner->password.empty()) return std::string("SERVER_ERROR_UNKNOWN");
    // Only the tie to the account goes; the role and its progress stay. The name is free for
    // others from now on.
    owner->account_name.clear();
    owner->account_nickname.clear();
    owner->password.clear();
    return std::string();
  });
  lobby.take<XMO_Set_Gc_Nickname>([](Call& call, const XMO_Set_Gc_Nickname& ask) {
    // A nickname that is too long is dropped without an answer, and the old one stays.
    if (ask.gc_nickname.size() <= longestAccount) call.player.account_nickname = ask.gc_nickname;
  });
  lobby.take<XMO_Set_Language>([](Call& call, const XMO_Set_Language& ask) {
    if (ask.lang.size() < 10) call.player.language = ask.lang;
  });
}

}  // namespace karvo
