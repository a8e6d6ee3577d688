/*
 * Checks how messages become bytes and come back, from single fields up to a stream of frames. The
 * first tests walk the registered records and handle them through their field tables, so a newly
 * registered message is covered without new code. The later ones take a few real messages and
 * compare exact bytes, JSON text or error texts. Two wire forms are tested: JSON, whose member
 * names may be replaced by aliases, and a binary layout that only some kinds have.
 */
#include <gtest/gtest.h>

#include <limits>
#include <map>
#include <random>
#include <set>

#include "net/DataType.h"
#include "net/Frame.h"
#include "net/MessageTrace.h"
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Json.h"

namespace karvo {
namespace {

// Fills a record with values that its wire form can hold.
class Filler {
 public:
  // The record must be an object of the given kind, because the field table alone decides how its
  // memory is cast. The masks matter since u8 and u16 members are held in 32 bits too: 256 in a u8
  // field could not come back from one byte. Lists call fill again for each element.
  void fill(const Record& kind, void* record) {
    for (const auto& field : kind.fields) {
      void* at = field.in(record);
      switch (field.kind) {
        case FieldKind::u8:
          *static_cast<uint32_t*>(at) = random_() & 255;
          break;
        case FieldKind::u16:
          *static_cast<uint32_t*>(at) = random_() & 65535;
          break;
        case FieldKind::u32:
        case FieldKind::i32:
          *static_cast<uint32_t*>(at) = random_();
          break;
        // The member is a double but the wire has 32 bits, so rounding to float first lets the
        // value return exactly. Dividing by 1024 keeps it finite, within about two million either
        // way.
        case FieldKind::f32:
          *static_cast<double*>(at) = static_cast<float>(static_cast<int32_t>(random_()) / 1024.0);
          break;
        case FieldKind::text:
          *static_cast<std::string*>(at) = text();
          break;
        case FieldKind::text_or_null:
          if (random_() % 2) *static_cast<std::optional<std::string>*>(at) = text();
          break;
        case FieldKind::list_or_null:
          // Half of the time the list stays as make() left it. Otherwise the case below fills it,
          // and as that may choose a length of 0, a list that is present but empty occurs too.
          if (random_() % 2) break;
          [[fallthrough]];
        case FieldKind::list:
        case FieldKind::list16: {
          const auto items = field.list->resize(at, random_() % 4);
          for (size_t i = 0; i < items.count; ++i) fill(*field.element, items.first + i * field.list->stride);
        }
      }
    }
  }

 private:
  // Joins up to three parts that an encoder could get wrong: quotes, control characters, UTF-8 of
  // two to four bytes, and the texts 42 and null, which must not return as a number or a null.
  std::string text() {
    static constexpr const char* parts[] = {"", "a", "\"\\/", "\t\x01\n", "é", "坦克", "🛡", "42", "null"};
    std::string result;
    for (uint32_t i = random_() % 4; i > 0; --i) result += parts[random_() % std::size(parts)];
    return result;
  }
  // The fixed seed draws the same values in each run, so a difference can be reproduced.
  std::mt19937 random_{7};
};

std::vector<const Record*> messages() {
  std::vector<const Record*> result;
  for (const auto* record : allRecords()) {
    if (record->id > 0) result.push_back(record);
  }
  return result;
}

// Sends 50 filled messages of each kind under three flag sets, or five if it has a binary layout.
// Message and copy are compared as JSON text, which reaches into nested lists. A frame that cannot
// be written or read ends the test at once, while differing contents are only counted, so the
// printed total shows how widespread they are.
TEST(Records, EveryKindSurvivesTheWire) {
  Filler filler;
  size_t count = 0;
  size_t differences = 0;
  for (const auto* kind : messages()) {
    const bool isBinary = kind->hasBinaryLayout();
    for (int round = 0; round < 50; ++round, ++count) {
      const MessagePtr message(kind->make());
      filler.fill(*kind, recordOf(*message));
      const auto expected = writeJson(recordToValue(*kind, recordOf(*message)));
      for (const uint32_t flags : {0u, MESSAGE_FLAG_GATEWAY, MESSAGE_FLAG_NOT_DEFLATE, MESSAGE_FLAG_BINARY,
                                   MESSAGE_FLAG_BINARY | MESSAGE_FLAG_GATEWAY | MESSAGE_FLAG_NOT_DEFLATE}) {
        if ((flags & MESSAGE_FLAG_BINARY) && !isBinary) continue;
        Bytes frame;
        std::string problem;
        ASSERT_TRUE(writeFrame(*message, flags, frame, &problem)) << problem;
        const auto copy = readFrame(frame, &problem);
        ASSERT_TRUE(copy) << problem;
        ASSERT_EQ(&copy->kind(), kind);
        if (writeJson(recordToValue(*kind, recordOf(*copy))) != expected) ++differences;
      }
    }
  }
  std::printf("%zu kinds, %zu messages, %zu differences\n", messages().size(), count, differences);
  EXPECT_EQ(differences, 0u);
}

// The id shares its word with the flags, so one above the mask would run into their bits. Names
// must be unique among all records, ids only among those that are not 0.
TEST(Records, IdsAndNamesAreUniqueAndFitTheTypeWord) {
  std::set<uint32_t> ids;
  std::set<std::string_view> names;
  for (const auto* kind : allRecords()) {
    EXPECT_TRUE(names.insert(kind->name).second) << kind->name;
    if (kind->id == 0) continue;
    EXPECT_TRUE(ids.insert(kind->id).second) << kind->name;
    EXPECT_LE(kind->id, MESSAGE_CLASS_TYPE_MASK);
    EXPECT_NE(kind->id, MESSAGE_TYPE_VERIFY);
  }
}

// The battle servers fix these ids and the sizes of their empty bodies.
TEST(Records, BattleLayoutsKeepTheirIdsAndSizes) {
  // Gives the id and the body size of a default message, whose lists are still empty.
  // XMO_BC_PlayerUserCmds, for example, has two bytes of frame number and one of list count.
  const std::map<std::string_view, std::pair<uint32_t, size_t>> layouts{
      {"XMO_BC_Battlefield_JoinWar_Succeed", {118, 16}},
      {"XMO_BC_BattleSpecialEvent", {119, 24}},
      {"XMO_BC_DynamicGameInfo", {120, 28}},
      {"XMO_BC_DynamicPlayerInfo", {121, 99}},
      {"XMO_BC_FrameSync", {122, 8}},
      {"XMO_BC_Login_BattleServer", {123, 8}},
      {"XMO_BC_MineInfo", {124, 28}},
      {"XMO_BC_PlayerEffect", {125, 28}},
      {"XMO_BC_PlayerGettingShot", {127, 39}},
      {"XMO_BC_PlayerReborn", {129, 21}},
      {"XMO_BC_PlayerReward", {130, 16}},
      {"XMO_BC_PlayerStartGame", {131, 0}},
      {"XMO_BC_PlayerUserCmds", {132, 3}},
      {"XMO_BC_PropInfo", {133, 24}},
      {"XMO_BC_RebornPay", {134, 0}},
      {"XMO_BC_StaticPlayerInfo", {136, 86}},
      {"XMO_Ping", {177, 8}},
      {"XMO_Pong", {178, 4}},
      {"XMO_BC_PlayerItem", {218, 17}},
      {"XMO_BC_StaticGameInfoOver", {254, 0}},
      {"XMO_BC_Explosion", {258, 24}},
      {"XMO_BC_EntityEvent", {259, 20}},
      {"XMO_BC_PlayerMoveCorrect", {262, 40}},
      {"XMO_BC_PlayerMoveCorrectAck", {263, 4}},
      {"XMO_BC_PlayerDismiss", {264, 8}},
      {"XMO_BC_PlayerRebornAck", {269, 4}},
      {"XMO_BC_PlayerStatus", {275, 12}},
      {"XMO_BC_PathPoint", {279, 20}},
      {"XMO_BC_AIState", {280, 12}},
      {"XMO_BC_Disconnected", {335, 2}},
      {"XMO_BC_GameOver", {409, 4}},
      {"XMO_BC_Quit", {464, 0}},
      {"XMO_BC_StaticGameInfo_1_8_0", {486, 28}},
      {"XMO_BC_Freshman_Mission_Info", {521, 13}},
      {"XMO_BC_Freshman_Mission_Progress", {522, 8}},
      {"XMO_BC_Arrow_Info", {524, 16}},
      {"XMO_BC_SpecialEffect", {568, 21}},
      {"XMO_BC_CastSkillResponse", {569, 21}},
      {"XMO_BC_PlayerSkillInfo", {570, 6}},
      {"XMO_BC_TechTrigged", {611, 12}},
  };
  size_t found = 0;
  for (const auto* kind : messages()) {
    if (!kind->hasBinaryLayout()) continue;
    const auto layout = layouts.find(kind->name);
    // Stops here because the next line would otherwise read behind the end of the map. A binary
    // kind missing from the table fails here, and a listed one that loses its layout leaves found
    // too small at the end.
    ASSERT_NE(layout, layouts.end()) << kind->name;
    EXPECT_EQ(kind->id, layout->second.first) << kind->name;
    Bytes body;
    MessagePtr(kind->make())->packetData(body, true, false, false);
    EXPECT_EQ(body.size(), layout->second.second) << kind->name;
    ++found;
  }
  EXPECT_EQ(found, layouts.size());
}

// Gives the fields alone: with these arguments packetData leaves out size and type id, so a ping
// has 8 bytes where its frame has 12.
template <class T>
Bytes bodyOf(const T& message) {
  Bytes body;
  message.packetData(body, true, false, false);
  return body;
}

TEST(BinaryLayout, BytesAreAsTheServersExpect) {
  XMO_Ping ping;
  ping.session = ping.ping_id = 1;
  Bytes frame;
  ASSERT_TRUE(writeFrame(ping, MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE, frame));
  // The size is 12 for the whole frame. The type word 0xC0B1 holds id 177 (0xB1) in its low bits
  // and the two flags at the top. Numbers have their low byte first.
  EXPECT_EQ(frame, (Bytes{0x0C, 0, 0xB1, 0xC0, 1, 0, 0, 0, 1, 0, 0, 0}));

  XMO_BC_FrameSync sync;
  sync.lag = 2;
  sync.frame = 300;
  EXPECT_EQ(bodyOf(sync), (Bytes{2, 0, 0, 0, 0x2C, 1, 0, 0}));

  XMO_BC_PlayerUserCmds cmds;
  cmds.frame = 300;
  auto& entry = cmds.vector.emplace_back();
  entry.id = 7;
  entry.cmdType = 255;
  for (const uint32_t byte : {0u, 4u, 1u}) entry.cmdVec.emplace_back().cmdByte = byte;
  // 300 is 0x012C and takes two bytes here, but four in the frame sync above. Counts take one
  // byte: 1 before the entry, 3 before the command bytes 0, 4, 1.
  EXPECT_EQ(bodyOf(cmds), (Bytes{0x2C, 1, 1, 7, 0, 0xFF, 3, 0, 4, 1, 0}));

  XMO_BC_PlayerReward reward;
  reward.value = -5;
  EXPECT_EQ(textOf(bodyOf(reward)).substr(12), "\xFB\xFF\xFF\xFF");

  XMO_BC_StaticPlayerInfo player;
  player.techs.resize(300);
  const auto techs = bodyOf(player);
  // The empty body ends with the two-byte count of techs. With 300 elements of four bytes it grows
  // to 1286, and the count reads 0x2C | 1 << 8 = 300.
  EXPECT_EQ(techs.size(), 86u + 4 * 300);
  EXPECT_EQ(techs[84] | techs[85] << 8, 300);

  // A size counts itself and the type id, wherever in the buffer the message begins.
  Bytes buffer{9, 9};
  ping.packetData(buffer, true, true);
  EXPECT_EQ(buffer, (Bytes{9, 9, 12, 0, 0xB1, 0, 1, 0, 0, 0, 1, 0, 0, 0}));
  XMO_Ping copy;
  // The result is the position behind the message, 14, and not the 12 bytes that were read.
  EXPECT_EQ(copy.parseData(buffer, 2), buffer.size());
  EXPECT_EQ(copy.ping_id, 1u);
}

// A body that ends early is not refused; what lies behind the cut keeps its default. The full body
// has 91 + 3 * 16 + 8 = 147 bytes, of which 111 stay. The count still says 3, but only the two
// effects that were at least begun appear.
TEST(BinaryLayout, ACutBodyKeepsWhatWasRead) {
  XMO_BC_DynamicPlayerInfo info;
  info.frame = 5;
  info.effectTable.resize(3);
  info.effectTable[1].type = 4;
  info.base_alloy = 8;
  auto body = bodyOf(info);
  body.resize(91 + 16 + 4);  // behind the type of the second effect
  XMO_BC_DynamicPlayerInfo copy;
  copy.parseData(body, 0, false, false);
  EXPECT_EQ(copy.frame, 5u);
  ASSERT_EQ(copy.effectTable.size(), 2u);
  EXPECT_EQ(copy.effectTable[1].type, 4u);
  EXPECT_EQ(copy.base_alloy, 0u);
}

// Lines without a usable number are passed over. When a name occurs twice, the later id 9 wins for
// the name and gets the aliases, while the earlier id 7 still leads to the record. An id whose
// name has no record gives null.
TEST(DataType, ReadsTheTwoLists) {
  const DataType types(
      "# comment=1\r\nXMO_Ping=7\r\n\r\nXMO_Unknown=8\r\nXMO_Pong=x\r\nXMO_Pong\r\nXMO_Ping=9\r\n"
      "XMO_Tank_Buy=10\nXMO_Vip_Info=11\r\n",
      "XMO_Ping.session=s\r\nXMO_Ping.a.b=c\r\nXMO_Pong.ping_id=p\r\nnonsense\r\n");
  EXPECT_EQ(types.classTypeByName("XMO_Ping"), 9u);
  EXPECT_EQ(types.classType(7), &XMO_Ping::record);
  EXPECT_EQ(types.classType(8), nullptr);
  EXPECT_EQ(types.classTypeByName("XMO_Pong"), 0u);
  // A line feed alone ends no line.
  EXPECT_EQ(types.classTypeByName("XMO_Vip_Info"), 0u);
  const auto& names = types.memberNames(9);
  EXPECT_EQ(names.toAlias.at("session"), "s");
  // Only the first dot parts message and member, so this member is a.b.
  EXPECT_EQ(names.toMember.at("c"), "a.b");
  EXPECT_TRUE(types.memberNames(7).toAlias.empty());
}

TEST(DataType, TheEmbeddedListsNameEveryMessageAndMember) {
  EXPECT_TRUE(MSG_PROP().starts_with("# FILTER_WORD="));
  const auto& types = DataType::instance();
  for (const auto* kind : messages()) {
    EXPECT_EQ(types.classType(kind->id), kind);
    const auto& names = types.memberNames(kind->id);
    // Two members with the same alias would share one entry in toMember, so equal sizes show that
    // aliases are unique within a message.
    EXPECT_EQ(names.toAlias.size(), names.toMember.size()) << kind->name;
    for (const auto& field : kind->fields) EXPECT_TRUE(names.toAlias.contains(field.name)) << kind->name;
  }
}

// Reads into a default message, so members absent from the text keep their defaults. The text must
// be valid JSON, as the parse result is dereferenced directly.
template <class T>
T fromJson(std::string_view text, const MemberNames& names = {}) {
  T message;
  valueToRecord(*parseJson(text), T::record, recordOf(message), names);
  return message;
}

TEST(JsonBody, ListsTravelInColumnsAndAreReadInRowsToo) {
  XMO_Upgrade_Fit_Info info;
  EXPECT_EQ(writeJson(recordToValue(info.record, recordOf(info))), R"({"tank_id":0,"list":{}})");
  info.list.resize(2);
  info.list[0].type_id = 1;
  info.list[1].type_id = 2;
  const auto columns = R"({"tank_id":0,"list":{"type_id":[1,2],"fit_level":[0,0]}})";
  EXPECT_EQ(writeJson(recordToValue(info.record, recordOf(info))), columns);
  for (const auto* text : {columns, R"({"list":[{"type_id":1},{"type_id":2}]})"}) {
    const auto copy = fromJson<XMO_Upgrade_Fit_Info>(text);
    ASSERT_EQ(copy.list.size(), 2u) << text;
    EXPECT_EQ(copy.list[1].type_id, 2u) << text;
  }

  // Lists inside elements are columns as well, one object an element.
  XMO_Tech_Info techs;
  techs.tank_techs.resize(2);
  techs.tank_techs[1].techs.resize(1);
  techs.tank_techs[1].techs[0].index = 3;
  const auto text = writeJson(recordToValue(techs.record, recordOf(techs)));
  // The first tank has no techs but still needs its {}, which keeps the inner lists in step with
  // tank_model_id.
  EXPECT_EQ(text, R"({"techs":{},"tank_techs":{"tank_model_id":[0,0],"techs":[{},{"index":[3],"type":[0]}]}})");
  EXPECT_EQ(fromJson<XMO_Tech_Info>(text).tank_techs[1].techs.at(0).index, 3u);
}

TEST(JsonBody, ConvertsAndSkipsAsTheServersDo) {
  const auto level = [](const char* value) {
    return fromJson<XMO_Tech_Upgrade>(fmt::format(R"({{"level":{}}})", value)).level;
  };
  // Fractions are cut off and the rest wraps at 2^32: -1 gives 4294967295, and 4294967298 gives 2.
  // As a double, 1e300 is a multiple of 2^32 and gives 0.
  EXPECT_EQ(level("-1"), 4294967295u);
  EXPECT_EQ(level("3.7"), 3u);
  EXPECT_EQ(level("4294967298"), 2u);
  EXPECT_EQ(level("1e300"), 0u);
  EXPECT_EQ(level("\"12\""), 12u);
  EXPECT_EQ(level("\"tank\""), 0u);
  for (const auto* skipped : {"true", "null", "[1]", "{\"a\":[1]}"}) EXPECT_EQ(level(skipped), 0u) << skipped;
  EXPECT_EQ(fromJson<XMO_Tank_Buy>(R"({"keyword":1.5})").keyword, "1.5");

  // Rows take their number from the first column; cells that are missing or null count as nothing.
  const auto ragged =
      fromJson<XMO_Army_List>(R"({"armies":{"army_id":[1,2,3],"army_name":["a",null],"army_icon":[4,true,6,7]}})");
  // The fourth icon, 7, has no row and is dropped. Skipping true does not move the cells behind
  // it, so the last row still gets 6.
  ASSERT_EQ(ragged.armies.size(), 3u);
  EXPECT_EQ(ragged.armies[0].army_name, "a");
  EXPECT_EQ(ragged.armies[2].army_name, "");
  EXPECT_EQ(ragged.armies[1].army_icon, 0u);
  EXPECT_EQ(ragged.armies[2].army_icon, 6u);

  // A key without an alias is unknown at the top, and the member's own name in a column.
  MemberNames names;
  names.toMember = {{"0", "list"}, {"1", "type_id"}};
  const auto mixed = fromJson<XMO_Upgrade_Fit_Info>(R"({"tank_id":5,"0":{"1":[1],"fit_level":[9]}})", names);
  EXPECT_EQ(mixed.tank_id, 0u);
  ASSERT_EQ(mixed.list.size(), 1u);
  EXPECT_EQ(mixed.list[0].fit_level, 9u);
}

TEST(JsonBody, TwoMembersMayBeNull) {
  XMO_Switch_Role role;
  EXPECT_NE(writeJson(recordToValue(role.record, recordOf(role))).find(R"("account_name":null)"), std::string::npos);
  XMO_Join_Battlefield_Death_Match join;
  EXPECT_EQ(writeJson(recordToValue(join.record, recordOf(join))), R"({"avai_map_list":null})");
  // An empty list is not the same as none: emplace() turns null into {}.
  join.avai_map_list.emplace();
  EXPECT_EQ(writeJson(recordToValue(join.record, recordOf(join))), R"({"avai_map_list":{}})");
}

TEST(Frames, RefuseWhatIsTooLargeBrokenOrUnknown) {
  XMO_Client_Config config;
  Bytes frame;
  std::string problem;
  const auto empty =
      writeJson(recordToValue(config.record, recordOf(config), DataType::instance().memberNames(config.record.id)));
  // The empty text is measured with the aliases that writeFrame uses, so the padding brings it to
  // exactly 65525 characters, the longest accepted. The letter needs no escape and adds one each.
  config.client_config.assign(65525 - empty.size(), 'a');
  EXPECT_TRUE(writeFrame(config, 0, frame));
  config.client_config += 'a';
  EXPECT_FALSE(writeFrame(config, 0, frame, &problem));
  EXPECT_EQ(problem, "XMO_SendMessage Warning: DataType=XMO_Client_Config, jsonLength=65526");
  // Fewer characters, but too many bytes.
  config.client_config.clear();
  // Each of these characters takes three bytes in UTF-8, so 30000 of them make 90000 bytes.
  for (int i = 0; i < 30000; ++i) config.client_config += "坦";
  EXPECT_FALSE(writeFrame(config, 0, frame, &problem));

  const auto read = [&](const Bytes& bytes) {
    problem.clear();
    return readFrame(bytes, &problem);
  };
  EXPECT_FALSE(read({4, 0, 0xFF, 0xFF}));
  // The mask strips the flag bits from 0xFFFF, which leaves 8191.
  EXPECT_EQ(problem, "Unknown XMO message type: 8191");
  // The frames below are built by hand: size, type word and, where 0x80 marks the body as not
  // deflated, a two-byte text length before the text.
  const uint8_t vip = XMO_Vip_Info::record.id & 255;
  const uint8_t high = XMO_Vip_Info::record.id >> 8;
  EXPECT_FALSE(read({7, 0, vip, high, 0xFF, 0xFF, 0xFF}));                             // does not inflate
  EXPECT_FALSE(read({8, 0, vip, static_cast<uint8_t>(high | 0x80), 9, 0, '{', '}'}));  // text cut short
  EXPECT_FALSE(read({7, 0, vip, static_cast<uint8_t>(high | 0x80), 1, 0, '5'}));       // no object
  EXPECT_TRUE(read({8, 0, vip, static_cast<uint8_t>(high | 0x80), 2, 0, '{', '}'})) << problem;
}

TEST(Frames, ImpossibleNumbersNeverReachTheBattle) {
  // Writing must succeed, so it is readFrame that has to refuse the number.
  const auto arrives = [](const XMO_Interface& message) {
    Bytes frame;
    EXPECT_TRUE(writeFrame(message, MESSAGE_FLAG_BINARY, frame));
    return readFrame(frame) != nullptr;
  };
  XMO_BC_PlayerMoveCorrect correction;
  EXPECT_TRUE(arrives(correction));
  correction.pos_x = std::numeric_limits<double>::infinity();
  EXPECT_FALSE(arrives(correction));
  XMO_BC_PlayerUserCmds cmds;
  // The value sits in a list inside a list, so the check has to reach nested records.
  cmds.vector.emplace_back().moveVec.emplace_back().ang = std::numeric_limits<double>::quiet_NaN();
  EXPECT_FALSE(arrives(cmds));
}

// Joins 20 frames, text for even ids and binary for odd ones, and feeds them in pieces. A piece of
// one byte ends inside the size, while a large one can hold several frames, hence the loop that
// calls next() until it gives an empty frame. The running number shows that none is lost, doubled
// or reordered.
TEST(Frames, AStreamIsCutWhereverItArrives) {
  Bytes stream;
  for (uint32_t id = 0; id < 20; ++id) {
    XMO_Pong pong;
    pong.ping_id = id;
    Bytes frame;
    ASSERT_TRUE(writeFrame(pong, id % 2 ? MESSAGE_FLAG_BINARY : 0, frame));
    stream.insert(stream.end(), frame.begin(), frame.end());
  }
  for (const size_t piece : {1u, 3u, 7u, 1000u}) {
    FrameBuffer buffer;
    uint32_t next = 0;
    for (size_t at = 0; at < stream.size(); at += piece) {
      buffer.add(std::span(stream).subspan(at, std::min(piece, stream.size() - at)));
      for (auto frame = buffer.next(); !frame.empty(); frame = buffer.next()) {
        const auto pong = as<XMO_Pong>(readFrame(frame));
        ASSERT_TRUE(pong);
        EXPECT_EQ(pong->ping_id, next++);
      }
    }
    EXPECT_EQ(next, 20u);
    EXPECT_FALSE(buffer.isBroken());
  }
  FrameBuffer broken;
  // A size counts itself and the type word, so no frame can be shorter than 4.
  broken.add(Bytes{3, 0, 0, 0});
  EXPECT_TRUE(broken.isBroken());
  EXPECT_TRUE(broken.next().empty());
}

TEST(MessageTrace, ShowsFieldsButNoSecrets) {
  XMO_Login login;
  login.account_name = "ann";
  login.device_language = "de";
  login.account_pass = "hunter2";
  login.mac_address = "0F0F12345678";
  // The searches cover the whole line, so a shown member with ann in its name, such as channel,
  // would fail them too.
  const auto line = describeMessage(login);
  EXPECT_NE(line.find(R"("device_language":"de")"), std::string::npos);
  EXPECT_EQ(line.find("ann"), std::string::npos);
  EXPECT_EQ(line.find("hunter2"), std::string::npos);
  EXPECT_EQ(line.find("0F0F"), std::string::npos);
  XMO_Upgrade_Fit_Info info;
  info.list.resize(1);
  // The trace shows a list as rows, unlike the columns that travel in a frame.
  EXPECT_EQ(describeMessage(info), R"(XMO_Upgrade_Fit_Info {"tank_id":0,"list":[{"type_id":0,"fit_level":0}]})");
}

}  // namespace
}  // namespace karvo
