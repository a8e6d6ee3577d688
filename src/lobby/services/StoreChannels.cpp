/*
 * Holds a fixed table that describes the service of each supported store, and finds a row by its
 * number. The number is the position in the table, so a row put in between or moved renumbers
 * those behind it. storeChannel() hands out a pointer into the table: the caller does not own it,
 * and it stays valid for the run. Most rows build their traits on the shared bits below and add
 * their own.
 */
#include "lobby/services/StoreChannels.h"

namespace karvo {

namespace {

using C = StoreChannel;

// A row that lacks either of these two bits must spell out its traits, as the Xiaomi row does,
// which has LOGOUT_EVENT but no FLOAT.
constexpr uint32_t usual = C::LOGOUT_EVENT | C::FLOAT;
// Must stay above the table: objects of one source file are initialised in the order of their
// definition, and the rows copy this vector while the table is built.
const std::vector<Value> usualStart{0, "AnZhi", "Brassmark"};

// In the order of PLATFORM_SDK_TYPE.
const StoreChannel channels[] = {
    {"com.vantor360.ane.Vantor360Extension",
     "Vantor",
     "VANTOR360",
     "Logout",
     C::SWITCHES | C::SWITCH_WAITS | C::SWITCH_EVENT | C::TOP | C::EXIT_EVENT | C::QUIET_LOGIN | C::STAYS |
         C::ADDICTION,
     300,
     {}},
    {"com.baidu.ane.BaiduExtension", "Baidu", "BAIDU", "BaiduLogout",
     usual | C::SWITCHES | C::SWITCH_EVENT | C::WAITS_FOR_LOGIN, 600, usualStart},
    {"com.vantorxiaomi.ane.XiaomiExtension",
     "Xiaomi",
     "XIAOMI",
     "XiaomiLogOut",
     C::LOGOUT_EVENT | C::TOP | C::QUIET_LOGIN | C::STAYS | C::LIFE,
     300,
     {true, "anzhi", "Morvath"}},
    {"com.vantorwdj.ane.WdjExtension", "Wdj", "WDJ", "WdjLogout", usual | C::TOP, 600, usualStart},
    {"com.vantoranzhi.ane.AnzhiExtension",
     "Anzhi",
     "ANZHI",
     "AnzhiLogout",
     usual | C::TOP,
     600,
     {0, "AnZhi", "卡沃坦克"}},
    {"com.vantoruc.ane.UcExtension", "Uc", "UC", "UcLogout", usual | C::NEWER, 600, usualStart},
    {"com.vantoroppo.ane.OppoExtension", "Oppo", "OPPO", "OppoLogout", usual | C::SWITCHES | C::SWITCH_EVENT | C::TOP,
     600, usualStart},
    {"com.vantor.ane.VantorExtension", "Vantor", "VANTOR", "VantorLogOut", C::FLOAT | C::QUIET_LOGIN, 600, {}},
    {"com.vantorvivo.ane.VivoExtension", "Vivo", "VIVO", "VivoLogout",
     usual | C::SWITCHES | C::SWITCH_WAITS | C::TOP | C::NEWER, 200, usualStart},
    {"com.vantordang.ane.DangExtension", "Dang", "DANG", "DangLogout", usual | C::NEWER, 600, usualStart},
    {"com.vantorjinli.ane.JinliExtension", "Jinli", "JINLI", "JinliLogout", usual | C::TOP | C::NEWER, 300, usualStart},
    {"com.vantorsogou.ane.SogouExtension", "Sogou", "SOGOU", "SogouLogout", usual | C::NEWER, 600, usualStart},
    {"com.vantorhuawei.ane.HuaweiExtension", "Huawei", "HUAWEI", "HuaweiLogout", usual | C::NEWER, 600, usualStart},
    {"com.vantorlenovo.ane.LenovoExtension", "Lenovo", "LENOVO", "LenovoLogout",
     usual | C::TOP | C::EXIT_EVENT | C::NEWER, 300, usualStart},
    {"com.vantorcoolpad.ane.CoolpadExtension", "Coolpad", "COOLPAD", "CoolpadLogout",
     usual | C::SWITCHES | C::SWITCH_WAITS | C::SWITCH_EVENT | C::TOP | C::LIFE | C::NEWER, 300, usualStart},
    {"com.vantorma4399.ane.Ma4399Extension", "Ma4399", "MA4399", "Ma4399Logout", usual | C::NEWER, 600, usualStart},
};

}  // namespace

// Number 1 gives the first row and 16 the last; 0 and 17 give null. The lower bound is tested
// first because 0 - 1 would wrap around in an unsigned number.
const StoreChannel* storeChannel(uint32_t number) {
  return number >= 1 && number <= std::size(channels) ? &channels[number - 1] : nullptr;
}

}  // namespace karvo
