/*
 * Checks which player names hasUnseenSigns() accepts: letters of many scripts pass, blank or
 * invisible characters don't.
 */
#include <gtest/gtest.h>

#include "rules/Names.h"

namespace karvo {
namespace {

TEST(Names, HideNothing) {
  // The combining accent and the wide space between the Japanese names show, so both pass.
  for (const char* name : {"Ada", "Ça va", "Æther ß", "Да·Нет", "Işık Ğ", "坦克", "山田　太郎", "アーマー", "탱크 왕",
                           "e\u0301a", "O’Neil", "♥ Tank", "😀"}) {
    EXPECT_FALSE(hasUnseenSigns(name)) << name;
  }
  // The last entry is a lone byte that is not valid UTF-8.
  for (const char* sign : {"\n",     "\x7F",   "\u0085", "\u00A0", "\u00AD", "\u034F",     "\u061C",     "\u115F",
                           "\u1160", "\u17B4", "\u180E", "\u2003", "\u200B", "\u200C",     "\u200D",     "\u200E",
                           "\u200F", "\u2028", "\u202E", "\u202F", "\u2060", "\u2066",     "\u2069",     "\u2800",
                           "\u3164", "\uFE0F", "\uFEFF", "\uFFA0", "\uFFFC", "\U000E0041", "\U000E0100", "\xFF"}) {
    // PrintToString escapes the sign, which a failure message would otherwise not show.
    EXPECT_TRUE(hasUnseenSigns(std::string("Ada") + sign + "b")) << testing::PrintToString(sign);
  }
}

}  // namespace
}  // namespace karvo
