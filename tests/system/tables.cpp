/*
 * Fills tables from JSON text and checks how rows are found, counted, sorted and changed, and
 * which texts are refused with an exception.
 */
#include <gtest/gtest.h>

#include "system/DataTable.h"

namespace karvo {

DataTable makeTable(std::string_view json) {
  DataTable table;
  table.fill(parseTable(json));
  return table;
}

TEST(DataTable, FindsTheFirstRowThatMatches) {
  auto table = makeTable(R"({"name":"t","field":["type","level","value"],
                             "data":[[1,1,"a"],[1,"2","b"],[2,1,"c"],[1,2,"d"],["x",null,"e"]]})");
  // Numbers and their texts match each other, so the rows b and d both fit, and the first one
  // wins. After the descending sort below d comes first.
  EXPECT_EQ(table.find({{"level", 2}, {"type", "1"}})["value"].string(), "b");
  EXPECT_EQ(table.find("type", "x")["value"].string(), "e");
  EXPECT_FALSE(table.find({{"type", 2}, {"level", 2}}));
  EXPECT_FALSE(table.find("none", 1));
  // A search without a result still gives a row that can be asked, and its cells are empty.
  EXPECT_FALSE(table.find("type", 3)["value"]);
  EXPECT_EQ(table.count("type", "1"), 3u);
  EXPECT_EQ(table.count("type", 3), 0u);

  // Indexes follow the order and the cells.
  table.sort([](const DataRow& a, const DataRow& b) { return a["value"].string() > b["value"].string(); });
  EXPECT_EQ(table.find({{"level", 2}, {"type", "1"}})["value"].string(), "d");
  // The copy still refers to the table's row: what is set through it is found by the table, even
  // in "weight", which was no field before.
  DataRow row = table.find("value", "c");
  row.set("type", 7);
  row.set("weight", 5);
  EXPECT_EQ(table.find("type", 7), row);
  EXPECT_EQ(table.find("weight", "5"), row);
}

TEST(DataTable, RefusesWhatIsNoTable) {
  for (const char* text : {"", "{", "[]", "5", "{}", R"({"data":5})", R"({"data":[[1]]})"}) {
    EXPECT_THROW(makeTable(text), std::invalid_argument) << text;
  }
  EXPECT_TRUE(makeTable(R"({"data":[]})").empty());
  // Rows that are no lists are empty ones.
  EXPECT_EQ(makeTable(R"({"field":["a"],"data":[5,null,[1]]})").find("a", 1)["a"].integer(), 1);
}

}  // namespace karvo
