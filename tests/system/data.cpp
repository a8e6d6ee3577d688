/*
 * Takes values through the byte, JSON, XML, compression, image and file code and back, then feeds
 * it damaged, oversized or misleading input. The byte reader and writer report trouble by
 * throwing, while the parsers, decoders and file calls return an empty or false result. The tests
 * of files share a fixture in which an Application owns a Files over three folders below a
 * temporary root. They reach it through Files::instance(), and what Secrets and KeyValues save
 * turns up in its storage folder.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "base/Application.h"
#include "base/Value.h"
#include "system/ByteArray.h"
#include "system/Compression.h"
#include "system/Files.h"
#include "system/Image.h"
#include "system/Json.h"
#include "system/Xml.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {
namespace {

TEST(Bytes, LittleEndianAndThrowsAtTheEnd) {
  ByteWriter writer;
  // Written unsigned and read back signed below: the low byte 0xFE comes first, and 0xFFFE as 16
  // signed bits is 65534 - 65536 = -2.
  writer.u16(0xFFFE);
  writer.i32(-2);
  writer.f32(1.5f);
  writer.f64(-0.1);
  writer.text("añ");
  EXPECT_EQ(writer.bytes[0], 0xFE);
  ByteReader reader(writer.bytes);
  EXPECT_EQ(reader.i16(), -2);
  EXPECT_EQ(reader.i32(), -2);
  EXPECT_EQ(reader.f32(), 1.5f);
  EXPECT_EQ(reader.f64(), -0.1);
  EXPECT_EQ(reader.text(), "añ");
  EXPECT_THROW(reader.u8(), EndOfBytes);
  reader.seek(writer.bytes.size() - 1);
  EXPECT_THROW(reader.u16(), EndOfBytes);
  EXPECT_EQ(reader.available(), 1u);  // a failed read moves nothing
  // 65536 is the first length that 16 bits cannot hold.
  EXPECT_THROW(writer.text(std::string(65536, 'x')), std::length_error);
}

TEST(Json, KeepsMemberOrderAndWritesWhatItRead) {
  // Already in the form that the writer uses, without spaces and with its exponents and escapes,
  // so the output can be compared as a whole.
  const std::string text = R"({"b":[1,0.5,-3e+21,true,null,"q\"\\\n\u0001ä"],"a":{},"b2":1e-7})";
  const auto value = parseJson(text);
  ASSERT_TRUE(value);
  EXPECT_EQ(value->object()[1].first, "a");
  EXPECT_EQ(writeJson(*value), text);
  // The list has six items, so [9] finds nothing, and asking that nothing for a member is allowed
  // too. The default of 7 comes out at the end of the chain.
  EXPECT_EQ((*value)["b"][9]["none"].integer(7), 7);
  // Half of a pair of UTF-16 is no text that could be written again.
  EXPECT_EQ(parseJson(R"("힣\udfff")")->string(), "힣\uFFFD");
}

TEST(Json, RefusesBrokenDeepAndTrailingText) {
  for (const std::string text : {"", "{", "[1,]", "{\"a\":1} x", "\"\xff\"", "nul"})
    EXPECT_FALSE(parseJson(text)) << text;
  // Both texts are well formed and differ in depth alone. A parser that recursed without a limit
  // could run out of stack on the million levels before it refused them.
  EXPECT_TRUE(parseJson(std::string(99, '[') + std::string(99, ']')));
  EXPECT_FALSE(parseJson(std::string(1'000'000, '[') + std::string(1'000'000, ']')));
}

TEST(Value, ConvertsAsLooseDataNeedsIt) {
  EXPECT_EQ(Value("12").integer(), 12);
  // The text as a whole is no number, so the default counts and not the leading 12.
  EXPECT_EQ(Value(" 12x").integer(5), 5);
  // Too large for 64 bits, so the result stops just below their maximum of about 9.223e18.
  EXPECT_EQ(Value(1e300).integer(), 9'200'000'000'000'000'000);
  EXPECT_EQ(Value(12.0).text(), "12");
  EXPECT_TRUE(Value("12").same(Value(12)));
  EXPECT_FALSE(Value("x").same(Value(12)));
  EXPECT_FALSE(Value("0").truth());
  EXPECT_EQ(toUint32(-1), 4294967295u);
  // The fraction is dropped and the rest taken modulo 2^32: 4294967297 - 4294967296 = 1. In the
  // same way -1 becomes 4294967295.
  EXPECT_EQ(toUint32(4294967297.5), 1u);
  EXPECT_EQ(toUint32(std::nan("")), 0u);
  // The cases lie on both sides of the change to exponents: 1e20 is still written in digits and
  // 1e21 is not. Negative zero loses its sign.
  const std::pair<double, const char*> texts[] = {
      {1e20, "100000000000000000000"}, {1e21, "1e+21"}, {0.000001, "0.000001"}, {1.5e-7, "1.5e-7"}, {-0.0, "0"}};
  for (const auto& [number, text] : texts) EXPECT_EQ(numberText(number), text);
}

TEST(Xml, TreeFragmentsAndLimits) {
  const auto root = parseXml("<v name='a&amp;b'><x id='1'/>text<y><x id='2'/></y></v>");
  ASSERT_TRUE(root);
  EXPECT_EQ(root->get("name"), "a&b");
  EXPECT_EQ(root->find("id", "2")->name, "x");
  auto copy = root->clone();
  // Changing the copy must leave the original at 1, which the next line checks; a clone that
  // shared its children would fail there.
  copy->child("x")->set("id", "3");
  EXPECT_EQ(root->child("x")->number("id"), 1);
  // The text comes out ahead of the child elements, although it stood between x and y. A round
  // trip keeps the content but not this position.
  EXPECT_EQ(writeXml(*copy), "<v name=\"a&amp;b\">text<x id=\"3\"/><y><x id=\"2\"/></y></v>");
  EXPECT_FALSE(parseXml("<a/><b/>"));
  EXPECT_EQ(parseXmlFragments("<a/><b/>")->children.size(), 2u);
  // Well formed, so its depth of 200 is what gets it refused.
  std::string deep;
  for (int i = 0; i < 200; ++i) deep += "<a>";
  for (int i = 0; i < 200; ++i) deep += "</a>";
  EXPECT_FALSE(parseXml(deep));
  EXPECT_FALSE(parseXml("<a"));
}

TEST(Compression, RoundTripsLimitsAndDamage) {
  Bytes data;
  // Unsigned arithmetic wraps from i = 65536 on, which is well defined, and the cast keeps the low
  // byte.
  for (uint32_t i = 0; i < 100'000; ++i) data.push_back(static_cast<uint8_t>(i * i >> 7));
  const auto packed = deflateRaw(data);
  EXPECT_EQ(inflateRaw(packed, data.size()), data);
  // The limit is exact: the full size passes above, and one byte less is refused.
  EXPECT_FALSE(inflateRaw(packed, data.size() - 1));
  EXPECT_FALSE(inflateRaw(std::span(packed).first(packed.size() / 2), data.size()));
  EXPECT_FALSE(inflateRaw(bytesOf("\xff\xff\xff"), 100));

  const auto lzma = lzmaPack(data);
  EXPECT_EQ(lzmaUnpack(lzma, data.size()).bytes, data);
  // The flag tells an archive that is too large from a damaged one, which yields no bytes.
  EXPECT_TRUE(lzmaUnpack(lzma, 1000).isOversized);
  EXPECT_FALSE(lzmaUnpack(bytesOf("{\"name\":\"no archive\"}"), 1000).bytes);
  auto longer = lzma;
  // One byte behind a whole archive is enough to have it refused.
  longer.push_back(0);
  EXPECT_FALSE(lzmaUnpack(longer, data.size()).bytes);
}

TEST(Compression, Md5) {
  EXPECT_EQ(md5({}), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(md5(bytesOf("message digest")), "f96b697d7cb7938d525a2f31aaf161d0");
  // These 80 characters exceed the 64-byte block of MD5, so the state has to carry over from one
  // block to the next.
  EXPECT_EQ(md5(bytesOf("12345678901234567890123456789012345678901234567890123456789012345678901234567890")),
            "57edf4a22be3c955ac49da2e2107b67a");
}

TEST(Image, RoundTripPremultipliesAndRefuses) {
  Image image(3, 2);
  for (size_t i = 0; i < image.pixels.size(); ++i) image.pixels[i] = static_cast<uint8_t>(i * 11);
  const auto png = encodePng(image);
  EXPECT_EQ(decodeImage(png, Alpha::Straight)->pixels, image.pixels);
  const auto premultiplied = decodeImage(png, Alpha::Premultiplied);
  // Adding 127 before the division rounds to the nearest value: a color of 44 at alpha 77 gives
  // (3388 + 127) / 255 = 13.
  EXPECT_EQ(premultiplied->at(1, 0)[0], (image.at(1, 0)[0] * image.at(1, 0)[3] + 127) / 255);
  // The picture has 3 * 2 = 6 pixels, one more than this limit.
  EXPECT_FALSE(decodeImage(png, Alpha::Straight, 5));
  EXPECT_FALSE(decodeImage(std::span(png).first(40), Alpha::Straight));
  EXPECT_FALSE(decodeImage(bytesOf("\xff\xd8\xff"), Alpha::Straight));
}

class FilesTest : public testing::Test {
 protected:
  FilesTest() { app.own<Files>(std::make_unique<Files>(root / "app", root / "cache", root / "storage")); }

  // Declared before app and therefore destroyed after it, so Files is gone before its folders are
  // removed.
  TemporaryFolder root;
  Application app;
};

TEST_F(FilesTest, NamesStayBelowTheirFolder) {
  // An empty second text means that the name is refused. Leading slashes are dropped, and ".." is
  // refused as a step of the path but kept inside a name such as "a..b".
  const std::pair<std::string, std::string> cases[] = {{"/assets/a.png", "assets/a.png"},
                                                       {"//a", "a"},
                                                       {"a/../b", ""},
                                                       {"..", ""},
                                                       {"a\\b", ""},
                                                       {"/", ""},
                                                       {"", ""},
                                                       {std::string("a\0b", 3), ""},
                                                       {"c:/x", ""},
                                                       {"a..b/c", "a..b/c"}};
  for (const auto& [name, safe] : cases) EXPECT_EQ(safeFileName(name).value_or(""), safe) << name;
  auto& files = *Files::instance();
  EXPECT_FALSE(files.write(Folder::Cache, "../escaped", "x"));
  EXPECT_FALSE(files.write(Folder::Application, "a", "x"));
  // This name comes down to nothing and would otherwise mean the whole cache folder.
  EXPECT_FALSE(files.remove(Folder::Cache, "/"));
}

TEST_F(FilesTest, WritesWholeFilesAndKeepsSecretsToTheirOwner) {
  auto& files = *Files::instance();
  ASSERT_TRUE(files.write(Folder::Cache, "a/b.txt", "one"));
  ASSERT_TRUE(files.write(Folder::Cache, "a/b.txt", "two"));
  EXPECT_EQ(textOf(*files.read(Folder::Cache, "/a/b.txt")), "two");
  EXPECT_THAT(files.list(Folder::Cache, "a"), testing::ElementsAre("a/b.txt"));  // no temporary file is left
  EXPECT_TRUE(files.remove(Folder::Cache, "a"));
  EXPECT_FALSE(files.exists(Folder::Cache, "a/b.txt"));

  ASSERT_TRUE(Secrets::save("ACCOUNT_PASSWORD", "hunter2"));
  KeyValues::save("NET_FEATURE", Value::Object{{"id", "0F0F"}});
  EXPECT_EQ(KeyValues::load("NET_FEATURE")["id"].text(), "0F0F");
  for (const char* file : {"secrets/ACCOUNT_PASSWORD", "objects/NET_FEATURE.json"}) {
    const auto mode = std::filesystem::status(root / "storage" / file).permissions();
    // The comparison is exact, so a right for the group, for others or to execute fails as well.
    EXPECT_EQ(mode, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write) << file;
  }
  EXPECT_EQ(Secrets::load("ACCOUNT_PASSWORD"), "hunter2");
  Secrets::save("ACCOUNT_PASSWORD", "");
  EXPECT_EQ(Secrets::load("ACCOUNT_PASSWORD"), "");
}

}  // namespace
}  // namespace karvo
