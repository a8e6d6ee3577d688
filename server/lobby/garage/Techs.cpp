// Technologies: research, and what a tank carries of them.

#include "server/lobby/garage/Techs.h"

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "net/packet/Player.h"
#include "server/lobby/Player.h"
#include "system/Random.h"

namespace karvo {

namespace {

constexpr char unknown[] = "SERVER_ERROR_UNKNOWN";
constexpr char shortage[] = "SERVER_ERROR_NOT_ENOUGH_OF_MONEY";

// Fractions of a frame are cut off: at 30 frames a second, 1550 milliseconds would be 46.5 and
// give 46.
int32_t framesOf(double milliseconds) {
  return static_cast<int32_t>(milliseconds * Configuration::FRAMES_PER_SECOND / 1000);
}

StoredTech* findTech(StoredPlayer& player, uint32_t type) {
  const auto found =
      std::find_if(player.techs.begin(), player.techs.end(), [&](const auto& t) { return t.type == type; });
  return found == player.techs.end() ? nullptr : &*found;
}

// While state is 0, level is the one being researched, so the player still has the one below:
// level 3 under way counts as 2, a first research as 0. An unknown technology counts as 0, too.
uint32_t obtainedLevel(const StoredTech* tech) { return !tech ? 0 : tech->state ? tech->level : tech->level - 1; }

// Takes one kind of resource, by its REWARD_TYPE, and tells what is left of it.
std::string take(StoredPlayer& player, uint32_t type, uint32_t id, uint32_t number, XMO_Resources_Change& change) {
  // The change is filled in before it is known whether the player can pay, so callers may use it
  // only when the result is empty.
  change.type = type;
  change.id = id;
  change.number = -static_cast<int32_t>(number);
  if (type == REWARD_TYPE::PLAN) {
    for (auto& plan : player.tech_part_list) {
      // An entry with too few parts is passed over like one of another type, and the search ends
      // in the refusal below.
      if (plan.tech_type != id || plan.cur_number < number) continue;
      change.cur_number = plan.cur_number -= number;
      return {};
    }
    return "SERVER_ERROR_TECH_UPGRADE_PART_NOT_ENOUGH";
  }
  // Everything that is neither a plan nor a fund is paid in money.
  const bool isFund = type == REWARD_TYPE::FUND;
  if (!pay(player, isFund ? Price{.fund = number} : Price{.money = number})) return shortage;
  change.cur_number = isFund ? player.fund : player.money;
  return {};
}

std::string onUpgrade(Call& call, const XMO_Tech_Upgrade& ask, XMO_Tech_Upgrade_Succeed& reply) {
  auto& [lobby, peer, player] = call;
  const auto tech = lobby.content.table("tech").find("id", ask.type);
  const auto row = lobby.content.table("tech_upgrade").find({{"tech_type", ask.type}, {"level", ask.level}});
  auto* known = findTech(player, ask.type);
  // Levels are taken one by one. The last test is needed beside the first: with level 3 under way
  // the obtained level is 2, so asking for 3 again would pass as the next one.
  if (!tech || !row || ask.level != obtainedLevel(known) + 1 || (known && !known->state)) return unknown;
  if (rankOf(lobby, player) < tech.whole("unlock_rank_level")) return "SERVER_ERROR_RANK_TOO_LOW";
  // A row with is_lock set takes no research: the level is obtained at once, and running research
  // elsewhere does not stand in its way.
  const bool isResearch = !row["is_lock"].truth();
  // Research whose time is up but which has not been collected leaves the place free for another.
  const bool isBusy = std::any_of(player.techs.begin(), player.techs.end(), [&](const auto& other) {
    return !other.state && workLeft(lobby, player, Work::Research, other) > 0;
  });
  if (isResearch && isBusy) return "SERVER_ERROR_TECH_UPGRADE_CDING";
  XMO_Resources_Change change;
  if (auto refusal = take(player, row.whole("cost_type"), ask.type, row.whole("cost_value"), change);
      !refusal.empty()) {
    return refusal;
  }
  reply.resources_change_list.push_back(change);
  // A new entry is made only after payment, so a refused request leaves no trace among the
  // player's technologies.
  if (!known) known = &player.techs.emplace_back(StoredTech{.type = ask.type});
  known->level = ask.level;
  known->state = !isResearch;
  startJob(lobby, *known, row.whole("building_time_seconds"));
  return {};
}

// Finished at once for diamonds, or because its time is up.
template <class Ask, class Answer>
std::string finish(Call& call, const Ask& ask, Answer& reply, bool mayPay) {
  auto& [lobby, peer, player] = call;
  auto* tech = findTech(player, ask.type);
  // The level must match as well, so a late or repeated request cannot finish a different level
  // from the one it was meant for.
  if (!tech || tech->state || tech->level != ask.level) return unknown;
  const uint32_t left = workLeft(lobby, player, Work::Research, *tech);
  // mayPay is what sets the two requests apart: Obtain has to wait until the time is up, Deliver
  // may pay for the rest. Once nothing is left, both cost 0.
  if (left > 0 && !mayPay) return "SERVER_ERROR_TECH_UPGRADE_CDING";
  const int price = left ? lobby.content.economy.techDiamonds(static_cast<int>(left), usedTank(player).model_id) : 0;
  if (!pay(player, {.money = static_cast<uint32_t>(price)})) return shortage;
  tech->state = 1;
  // Only for answers that have such a field; the others compile without this step.
  if constexpr (requires { reply.resource_value; }) reply.resource_value = player.money;
  return {};
}

// A tank has places for technologies that work by themselves and for others that are fired.
bool hasPlace(const Lobby& lobby, const StoredTank& tank, uint32_t type, uint32_t instead = 0) {
  constexpr uint32_t active = 2;
  const auto& techs = lobby.content.table("tech");
  const auto mode = techs.find("id", type).whole("trigger_mode");
  const auto used = std::count_if(tank.techs.begin(), tank.techs.end(), [&](const auto& carried) {
    return carried.type != instead && techs.find("id", carried.type).whole("trigger_mode") == mode;
  });
  const auto row = lobby.content.economy.tankRow(tank.model_id);
  return static_cast<uint32_t>(used) < row.whole(mode == active ? "active_tech_num" : "unactive_tech_num");
}

std::string carry(Call& call, uint32_t type, uint32_t instead = 0) {
  auto& tank = usedTank(call.player);
  const auto carries = [&](uint32_t tech) {
    return std::any_of(tank.techs.begin(), tank.techs.end(), [&](const auto& carried) { return carried.type == tech; });
  };
  // At least level 1 has to be finished. A technology whose level 2 is being researched can be
  // carried; one still at its first research cannot.
  if (obtainedLevel(findTech(call.player, type)) == 0 || carries(type)) return unknown;
  if ((instead && !carries(instead)) || !hasPlace(call.lobby, tank, type, instead)) return unknown;
  uint32_t last = 0;
  // One above the highest index rather than the count, since unloading leaves gaps: with 1 and 3
  // carried the new one gets 4, where the count would give 3 again.
  for (const auto& carried : tank.techs) last = std::max(last, carried.index);
  // Removed only after all checks have passed, so a refused exchange leaves the tank as it was.
  if (instead) std::erase_if(tank.techs, [&](const auto& carried) { return carried.type == instead; });
  tank.techs.push_back({.index = last + 1, .type = type});
  return {};
}

std::string onInfo(Call& call, const XMO_Get_Tech_Info&, XMO_Tech_Info& info) {
  auto& [lobby, peer, player] = call;
  copyMembers(player, info);
  for (size_t i = 0; i < info.techs.size(); ++i) {
    // Relies on the copied technologies standing in the same order as the player's own.
    info.techs[i].left_time = info.techs[i].state ? 0 : workLeft(lobby, player, Work::Research, player.techs[i]);
  }
  for (const auto& tank : player.tanks) {
    if (!tank.techs.empty()) info.tank_techs.push_back({.tank_model_id = tank.model_id, .techs = tank.techs});
  }
  return {};
}

}  // namespace

CarriedTech techInBattle(const Content& content, uint32_t type, uint32_t level) {
  const auto row = content.table("tech").find("id", type);
  const auto step = content.table("tech_upgrade").find({{"tech_type", type}, {"level", level}});
  // Callers recognise this empty result by its type, Tech::None, and leave it out or refuse.
  if (!row || !step) return {};
  CarriedTech tech;
  tech.type = static_cast<Tech>(type);
  tech.level = level;
  tech.isActive = row.whole("trigger_mode") == TECH_SKILL_TYPE::TECH_TYPE_SKILL_ACTIVE;
  // The first delay belongs to the technology as a whole, while the values read from step depend
  // on its level.
  tech.firstFrames = framesOf(row["start_number"].number());
  tech.coolDownFrames = framesOf(step["tech_cd"].number());
  tech.frames = framesOf(step["duration_time"].number());
  tech.value = step["value_number"].number();
  tech.range = step["range"].number();
  tech.probability = static_cast<int>(step.whole("trigger_probability"));
  return tech;
}

std::vector<CarriedTech> techsInBattle(const Content& content, const StoredPlayer& player, const StoredTank& tank) {
  // A copy, so sorting by index does not disturb the order stored with the tank.
  auto carried = tank.techs;
  std::sort(carried.begin(), carried.end(), [](const auto& a, const auto& b) { return a.index < b.index; });
  std::vector<CarriedTech> techs;
  for (const auto& one : carried) {
    const auto known =
        std::find_if(player.techs.begin(), player.techs.end(), [&](const auto& tech) { return tech.type == one.type; });
    // The level comes from the player's research, not from the tank, so a finished level counts in
    // the next battle without loading the technology again.
    const auto tech = techInBattle(content, one.type, obtainedLevel(known == player.techs.end() ? nullptr : &*known));
    if (tech.type != Tech::None) techs.push_back(tech);
  }
  return techs;
}

std::vector<CarriedTech> techsOfRobot(const Content& content, uint32_t rank, Random& random) {
  // Sorted by whether they are active: 0 for those that work by themselves, 1 for those that are
  // fired. A robot gets at most one of each.
  std::vector<uint32_t> types[2];
  for (const auto& row : content.table("tech")) {
    const bool isActive = row.whole("trigger_mode") == TECH_SKILL_TYPE::TECH_TYPE_SKILL_ACTIVE;
    if (row.whole("unlock_rank_level") <= rank) types[isActive].push_back(row.whole("id"));
  }
  std::vector<CarriedTech> techs;
  for (const auto& kind : types) {
    // Without this, random would be asked for a number below 0 entries.
    if (kind.empty()) continue;
    const uint32_t type = kind[static_cast<size_t>(random.below(static_cast<int>(kind.size())))];
    const auto levels = static_cast<uint32_t>(content.table("tech_upgrade").count("tech_type", type));
    // The rank serves as the level, up to the last there is: rank 12 with 5 levels gives 5. This
    // takes levels to be numbered from 1 without gaps.
    techs.push_back(techInBattle(content, type, std::min(rank, levels)));
  }
  return techs;
}

// Gives a technology without price, time or rank check, and loads it onto the tank in use. An
// existing level is overwritten, even by a lower one.
bool putTech(const Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t level) {
  const auto wanted = techInBattle(lobby.content, type, level);
  if (wanted.type == Tech::None) return false;
  auto* known = findTech(player, type);
  if (!known) known = &player.techs.emplace_back(StoredTech{.type = type});
  known->level = level;
  known->state = TECH_STATE::TECH_UPGRADE_OBTAINED;
  auto& techs = usedTank(player).techs;
  if (std::any_of(techs.begin(), techs.end(), [&](const auto& carried) { return carried.type == type; })) return true;
  if (!hasPlace(lobby, usedTank(player), type)) {
    // With no place free, the first carried one of the same kind makes room. Level 1 is enough for
    // the comparison, as isActive does not depend on the level.
    const auto old = std::find_if(techs.begin(), techs.end(), [&](const auto& carried) {
      return techInBattle(lobby.content, carried.type, 1).isActive == wanted.isActive;
    });
    // The technology stays learned even so; false tells only that it is not carried.
    if (old == techs.end()) return false;
    techs.erase(old);
  }
  uint32_t last = 0;
  for (const auto& carried : techs) last = std::max(last, carried.index);
  techs.push_back({.index = last + 1, .type = type});
  return true;
}

void addTechRules(Lobby& lobby) {
  lobby.answer<XMO_Get_Tech_Info, XMO_Tech_Info>(onInfo);
  lobby.answer<XMO_Tech_Upgrade, XMO_Tech_Upgrade_Succeed>(onUpgrade);
  lobby.answer<XMO_Tech_Deliver, XMO_Tech_Deliver_Succeed>(
      [](Call& call, const auto& ask, auto& reply) { return finish(call, ask, reply, true); });
  lobby.answer<XMO_Tech_Obtain, XMO_Tech_Obtain_Succeed>(
      [](Call& call, const auto& ask, auto& reply) { return finish(call, ask, reply, false); });
  lobby.answer<XMO_Tech_Equip, XMO_Tech_Equip_Succeed>(
      [](Call& call, const auto& ask, auto&) { return carry(call, ask.type); });
  // The new type takes the place of the old one; a from_type of 0 makes carry treat it as plain
  // loading.
  lobby.answer<XMO_Tech_Exchange, XMO_Tech_Exchange_Succeed>(
      [](Call& call, const auto& ask, auto&) { return carry(call, ask.to_type, ask.from_type); });
  lobby.answer<XMO_Tech_Unload, XMO_Tech_Unload_Succeed>([](Call& call, const auto& ask, auto&) {
    auto& techs = usedTank(call.player).techs;
    const bool wasThere = std::erase_if(techs, [&](const auto& carried) { return carried.type == ask.type; }) > 0;
    return std::string(wasThere ? "" : unknown);
  });
}

}  // namespace karvo
