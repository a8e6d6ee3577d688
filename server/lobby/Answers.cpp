/*
 * Turns a request down with a message that carries the key of the reason. makeRefusal looks for
 * the kind of message that belongs to the request, first in a fixed map and then by name, copies
 * the shared members into it and puts the key into its text field. Where no such kind or no such
 * field exists, a general notice carries the key instead. setMember writes a number by the name of
 * its field, and Lobby::send uses it too.
 */
#include "server/lobby/Answers.h"

#include <algorithm>
#include <unordered_map>

#include "net/packet/Clan.h"
#include "net/packet/Codec.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"

namespace karvo {

namespace {

// These do not follow from the request's name.
const Record* namedOtherwise(const Record& request) {
  // Keyed by the address of the record, so a lookup compares no names. Kinds added here need a
  // make, because they bypass the check in findRefusal and makeRefusal calls it at once.
  static const std::unordered_map<const Record*, const Record*> refusals{
      {&XMO_Switch_Role::record, &XMO_Login_Failed::record},
      {&XMO_Join_Battlefield::record, &XMO_Battlefield_Operate_Failed::record},
      {&XMO_Battlefield_GetList::record, &XMO_Battlefield_Operate_Failed::record},
      {&XMO_Battlefield_RenewList::record, &XMO_Battlefield_Operate_Failed::record},
      {&XMO_Team_Gage_Request_Join::record, &XMO_Team_Gage_Join_Failed::record},
      {&XMO_Facebook_CommitFriends::record, &XMO_Facebook_Friends_Err_S2c::record},
      {&XMO_Facebook_Friends_C2s::record, &XMO_Facebook_Friends_Err_S2c::record},
      {&XMO_Facebook_Friends_Obtain_C2s::record, &XMO_Facebook_Friends_Err_S2c::record},
  };
  const auto found = refusals.find(&request);
  return found == refusals.end() ? nullptr : found->second;
}

// Some names have underscores where their requests have none.
std::string withoutUnderscores(std::string_view name) {
  std::string plain(name);
  std::erase(plain, '_');
  return plain;
}

const Record* findRefusal(const Record& request) {
  if (const auto* other = namedOtherwise(request)) return other;
  const auto name = withoutUnderscores(request.name);
  // All kinds are searched for "Failed" before any for "Result": a request A_B gets AB_Failed even
  // if A_B_Result comes earlier in the list.
  for (const char* ending : {"Failed", "Result"}) {
    for (const auto* kind : allRecords()) {
      if (kind->make && withoutUnderscores(kind->name) == name + ending) return kind;
    }
  }
  return nullptr;
}

}  // namespace

bool setMember(XMO_Interface& message, std::string_view name, uint32_t value) {
  const auto* field = findField(message.kind(), name);
  // The cast below writes a uint32_t, so a field of another type has to be turned away here.
  if (!field || !isNumber(*field)) return false;
  *static_cast<uint32_t*>(field->in(recordOf(message))) = value;
  return true;
}

std::unique_ptr<XMO_Interface> makeRefusal(const XMO_Interface& request, const std::string& key) {
  if (const auto* kind = findRefusal(request.kind())) {
    std::unique_ptr<XMO_Interface> refusal(kind->make());
    copyMembers(request.kind(), recordOf(request), *kind, recordOf(*refusal));
    // The first of these names that the kind has takes the key. A kind with none of them is
    // dropped again, and the notice goes out in its place.
    for (const char* reason : {"failed_description", "err_str", "err_info", "error_str"}) {
      if (const auto* field = findField(*kind, reason)) {
        *static_cast<std::string*>(field->in(recordOf(*refusal))) = key;
        setMember(*refusal, "err_code", 1);
        return refusal;
      }
    }
  }
  auto notice = std::make_unique<XMO_Server_Notice>();
  notice->type_id = 1;
  notice->description = key;
  return notice;
}

}  // namespace karvo
