/*
 * Checks how the game picks a language, loads its texts and styles, and cuts a styled text into
 * runs of one font each. LanguageWorld ships small style sheets and string tables, then reads the
 * language list; a language set afterwards has its texts only after a turn, which speak includes.
 * The function describe and a bracket notation flatten the runs so that a whole result compares at
 * once. Sizes tell the sheets apart: 18 is ja, 16 is ko, and 20 is the base or en.
 */
#include "engine/resource/LT.h"
#include "engine/resource/StaticDataMapping.h"
#include "tests/engine/ContentWorld.h"

namespace karvo {

using testing::ElementsAre;

// Has to equal the family in base.json below, since describe tells Latin from other fonts by it.
constexpr char latin[] = "AlternateGothic2 BT CFF";

struct LanguageWorld : ContentWorld {
  explicit LanguageWorld(const char* device = "linux") : ContentWorld(device) {
    auto& player = app.ensure<LTPlayer>();
    // The name holds something like a placeholder, which shows later whether an inserted name is
    // read a second time.
    player.nickname = [] { return "Tank #{zarn}"; };
    player.roleId = [] { return 1234u; };
    ship("assets/ui/style/base.json", R"({
      "fontFamily":"AlternateGothic2 BT CFF","fontLookup":"embeddedCFF","fontWeight":"normal",
      "FONT_EN":{"fontFamily":"AlternateGothic2 BT CFF","fontLookup":"embeddedCFF","fontWeight":"normal"},
      "FONT_KO":{"fontFamily":"Apple SD Gothic Neo","fontLookup":"device","fontWeight":"bold"},
      "FONT_ZH_CN":{"fontFamily":"Heiti SC","fontLookup":"device","fontWeight":"bold"},
      "FONT_MIX":{"fontMix":true},
      "NUMBER_MODE_SMALL":{"mode":"small"},"NUMBER_ICON_ONLY":{"icon":"only"},
      "ALIGN_LEFT":{"align":"left"},
      "COLOR_LIGHTKHAKI":{"color":"D0CABD"},"COLOR_LIGHTYELLOW":{"color":"FFC000"},"COLOR_LIGHTBLUE":{"color":"75D3F5"},
      "number.diamond":{"type":"diamond","align":"left"},
      "T20":{"size":20,"align":"center"},"T20_R":{"size":20,"align":"right"},"COMMA_SPACING":3})");
    ship("assets/ui/style/en.json", R"({"T20":{"size":20,"align":"center"}})");
    ship("assets/ui/style/ja.json", R"({"fontFamily":"Hiragino Kaku Gothic ProN","fontLookup":"device",
      "fontWeight":"bold","T20":{"size":18,"align":"center"}})");
    ship("assets/ui/style/ko.json", R"({"T20":{"size":16,"align":"center"}})");
    // ru is listed but not supported, and tr does not occur at all; the tests need both kinds.
    ship("assets/data/language_list.db", R"({"name":"language_list","field":["code","is_support"],
      "data":[["en",1],["ja",1],["ko",1],["pt-br",1],["ru",0]]})");
    // The columns use an underscore where the code has a hyphen, so the pt-br text reads "hello
    // pt_br".
    for (const char* column : {"en", "ja", "ko", "pt_br"}) {
      ship(fmt::format("assets/data/string_{}.db", column),
           fmt::format(
               R"({{"name":"string_{0}","field":["keyword","{0}"],"data":[["HELLO","hello {0}"],["EMPTY",""]]}})",
               column));
    }
    LTOption::init();
    StaticDataMapping::instance()->syncLoadMapping("language_list");
    turn();
  }
  void speak(const std::string& code) {
    LTOption::setCurrentLanguageCode(code, true);
    LTOption::setLanguage();
    turn();
  }
};

// "text|font|size|color", and for numbers "type:mode:icon:digits".
std::vector<std::string> describe(const StyledText& text) {
  std::vector<std::string> runs;
  for (const auto& run : text.runs) {
    runs.push_back(run.isNumber() ? fmt::format("{}:{}:{}:{}", run.type, run.mode, run.icon, run.text)
                                  : fmt::format("{}|{}|{}|{:06X}", run.text,
                                                run.fontFamily == latin ? "latin" : "other", run.size, run.color));
  }
  runs.push_back(text.align);
  return runs;
}

TEST(Languages, ChoosesWhatTheGameOffers) {
  // pt finds pt-br by its first part, ru is unsupported, xx is unknown, and with nothing stored
  // the locale C names no language, which leaves en.
  const std::pair<const char*, const char*> cases[] = {
      {"pt", "pt-br"}, {"ja", "ja"}, {"ru", "en"}, {"xx", "en"}, {"", "en"}};
  for (auto [stored, chosen] : cases) {
    LanguageWorld world;
    ::setenv("LC_ALL", "C", 1);
    // The length 2 is given because the literal starts with a zero byte, where the string would
    // otherwise end.
    if (*stored) writeFile(world.folder / "storage/localdata/LANGUAGE_CODE", bytesOf(std::string("\0\2", 2) + stored));
    LTOption::initLanguage();
    EXPECT_EQ(LTOption::getCurrentLanguageCode(), chosen);
  }
}

TEST(Languages, OldTextsStayUntilTheNewOnesAreThere) {
  LanguageWorld world;
  // Before a language is set a keyword stands for itself, as it does later for a text that is
  // empty.
  EXPECT_EQ(LTString("HELLO"), "HELLO");
  world.speak("ja");
  EXPECT_EQ(LTString("HELLO"), "hello ja");
  EXPECT_EQ(LTSize("T20"), 18u);
  int calls = 0;
  LTOption::setCurrentLanguageCode("pt-br");
  LTOption::setLanguage([&] { ++calls; });
  EXPECT_EQ(LTString("HELLO"), "hello ja");
  world.turn();
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(LTString("HELLO"), "hello pt_br");
  EXPECT_EQ(LTSize("T20"), 20u);
  EXPECT_EQ(LTSize("T20_R"), 20u);  // the group's sheet lies over the base

  EXPECT_EQ(LTString(""), "");
  EXPECT_EQ(LTString("EMPTY"), "EMPTY");
  EXPECT_EQ(LTColor("COLOR_LIGHTKHAKI"), "#D0CABD");
  EXPECT_EQ(LTColor("NONE"), "#000000");
  EXPECT_EQ(LTSize("NONE"), 1u);
  EXPECT_EQ(getUrlForLanguage("a/b/c.png"), "a/b/pt-br/c.png");

  // A language without files leaves everything as it was.
  world.speak("tr");
  EXPECT_EQ(LTString("HELLO"), "hello pt_br");
}

TEST(Languages, ChangedAgainBeforeTheTextsCame) {
  LanguageWorld world;
  world.speak("en");
  int calls = 0;
  for (const char* code : {"ja", "ko"}) {
    LTOption::setCurrentLanguageCode(code);
    // Both requests are made before a turn, so the one for ja is overtaken: a single callback
    // runs, and it already sees ko.
    LTOption::setLanguage([&] {
      ++calls;
      EXPECT_EQ(LTString("HELLO"), "hello ko");
    });
  }
  world.turn();
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(LTSize("T20"), 16u);
}

TEST(StyledTexts, NumbersSignsAndPlaceholders) {
  LanguageWorld world;
  world.speak("ja");
  const char* khaki = LTOption::COLOR_LIGHTKHAKI;
  EXPECT_THAT(describe(LT("LEVEL 12", "T20", khaki)),
              ElementsAre("LEVEL|other|18|D0CABD", " 12|latin|18|D0CABD", "center"));
  // Later styles win: red replaces khaki, and left replaces the centre of T20.
  EXPECT_THAT(describe(LT("x", "T20", {khaki, LTOption::ALIGN_LEFT, "#FF0000"})),
              ElementsAre("x|other|18|FF0000", "left"));
  EXPECT_THAT(describe(LT(1000000, LTOption::NUMBER_DIAMOND, LTOption::NUMBER_MODE_SMALL)),
              ElementsAre("diamond:small::1,000,000", "left"));
  // The value's own style says left, yet the line keeps the centre of T20.
  EXPECT_THAT(describe(LT("win #{diamond}", "T20", {}, {{"diamond", 50, "number.diamond"}})),
              ElementsAre("win |other|18|000000", "diamond:::50", "center"));
  // An _icon name becomes a number run with just the icon, roleid comes from the player in its own
  // blue, and who, having no value, leaves its bare name.
  EXPECT_THAT(describe(LT("#{diamond_icon}#{roleid}#{who}", "T20", khaki)),
              ElementsAre("diamond::only:1", "1234|other|18|75D3F5", "who|latin|18|D0CABD", "center"));
  // A list of values swallows what it does not hold, plain numbers too.
  EXPECT_THAT(describe(LT("5 #{a}#{b}", "T20", {}, LTValues::list({{"a", "x"}}))),
              ElementsAre(" |other|18|000000", "x|other|18|000000", "center"));
  // With a style object and no values the text stays one run: digits are not set apart and the
  // placeholder stays as typed.
  Value object = Value::Object{{"size", 30}, {"align", "left"}, {"color", "0000FF"}};
  EXPECT_THAT(describe(LT("50 #{a}", object)), ElementsAre("50 #{a}|other|30|0000FF", "left"));
  EXPECT_THROW(LT("x", "T21"), std::invalid_argument);
}

TEST(StyledTexts, Tokens) {
  LanguageWorld world;
  world.speak("ja");
  // What stands between brackets is in the Latin font.
  const std::pair<const char*, const char*> cases[] = {
      {"12:05", "[12:05]"},
      {"at 1:02:03 h", "at[ 1:][02:03] h"},
      {"3.5", "[3.5]"},
      {"1 000 000", "[1 000][ 000]"},
      {"12h, 5days", "[12h],[ 5d]ays"},
      {"50% 10km", "[50%][ 10km]"},
      {"MAXIMUM max LVL.7!", "[MAX]IMUM max [LVL.][7][!]"},
      {"+1/-2", "[+][1][/][-][2]"},
      {"a. b", "a. b"},
  };
  for (auto [text, expected] : cases) {
    // Each Latin run gets its own brackets, so "[1 000][ 000]" means two runs, the second with its
    // leading space.
    std::string marked;
    for (const auto& run : LT(text, "T20").runs) {
      marked += run.fontFamily == latin ? "[" + run.text + "]" : run.text;
    }
    EXPECT_EQ(marked, expected);
  }
}

TEST(StyledTexts, WhatPlayersTypeIsText) {
  LanguageWorld world;
  world.speak("en");
  // Typed text must come out unchanged both as the whole text and as a value, even with an
  // unclosed or nested placeholder.
  for (const char* typed : {"#{playername}", "#{diamond_icon}", "#{", "#{open", "##{a}}"}) {
    EXPECT_EQ(LT(LTPlain(typed), "T20").plain(), typed);
    EXPECT_EQ(LT("hi #{who}", "T20", {}, {{"who", LTPlain(typed)}}).plain(), std::string("hi ") + typed);
  }
  EXPECT_EQ(LT("#{playername}", "T20").plain(), "Tank #{zarn}");
  EXPECT_EQ(LT("#{open", "T20").plain(), "#{open");
  EXPECT_EQ(LTName("Ann 5"), "Ann 5");
  // Characters become keys with their fonts: < is escaped and has an empty font, b has the Latin
  // one.
  std::string markup = LTOption::setNicknameFont("<b&");
  EXPECT_EQ(markup.find("<b"), std::string::npos);
  EXPECT_NE(markup.find("<key>&lt;</key><font></font>"), std::string::npos);
  EXPECT_NE(markup.find(fmt::format("<key>b</key><font>{}</font>", latin)), std::string::npos);
}

TEST(StyledTexts, AFontForEachScript) {
  LanguageWorld world;
  world.speak("ja");
  EXPECT_THAT(describe(LT("ab 坦克 c", "T20", LTOption::FONT_MIX)),
              ElementsAre("ab |latin|18|000000", "坦克 |other|18|000000", "c|latin|18|000000", "center"));
  // Korean phones have one font for all.
  LanguageWorld phone("android-arm");
  phone.speak("ko");
  // The text is still cut before the number, though both runs share a font.
  EXPECT_THAT(describe(LT("a 1", "T20", LTOption::FONT_MIX)),
              ElementsAre("a|other|16|000000", " 1|other|16|000000", "center"));
}

TEST(StyledTexts, Commas) {
  LanguageWorld world;
  // Commas count from the right within one row of digits; a sign or a slash ends it, so 25/1000
  // becomes 25/1,000.
  const std::pair<const char*, const char*> cases[] = {
      {"0", "0"},   {"999", "999"},   {"1000", "1,000"},       {"-1234", "-1,234"},          {"+50", "+50"},
      {"X3", "X3"}, {"5/10", "5/10"}, {"25/1000", "25/1,000"}, {"1000/2000", "1,000/2,000"}, {"1234567", "1,234,567"},
      {"", ""}};
  for (auto [digits, expected] : cases) EXPECT_EQ(addCommaNumber(digits), expected);
}

}  // namespace karvo
