#include "engine/data/Tables.h"

#include "engine/data/Json.h"
#include "engine/data/MathFields.h"
#include "tests/support/ErrorOf.h"
#include "tests/support/FrameTest.h"

namespace {

using Cell = Vector3Int;

TEST(MessagePack, ReadsRowsByPosition) {
    // A row may end early, hold nil, and go on with what this version does not know.
    std::vector<Cell> cells;
    ReadMessagePack(cells, std::string_view("\x93\x91\x05\x93\xc0\xd1\xff\x00\x01\x95\x01\x02\x03\x92\x01\x02\x04", 17),
                    "test");
    EXPECT_EQ(WriteJson(cells), R"([{"x":5,"y":0,"z":0},{"x":0,"y":-256,"z":1},{"x":1,"y":2,"z":3}])");
}

TEST(MessagePack, TellsWhereBadBytesAreBad) {
    const std::pair<std::string, std::string> cases[] = {
        {"", "test: the data is cut off"},
        {"\x92\x91\x01\x91\xa1x", "test: [1] x: 'x' is not a whole number"},
        {"\x91\x91\xcb", "test: [0] x: the data is cut off"},
        {"\xdd\xff\xff\xff\xff\x90", "test: [1] the data is cut off"},
        {"\x91\x91\xce\xff\xff\xff\xff", "test: [0] x: 4294967295 is out of range"},
        {"\x91\x94\x01\x01\x01" + std::string(1'000'000, '\x91'), "test: [0] the data is cut off"},
        {"\x91\x91\x91\x01", "test: [0] x: a whole number is expected"},
    };
    for (const auto& [bytes, error] : cases) {
        std::vector<Cell> cells;
        EXPECT_EQ(ErrorOf([&] { ReadMessagePack(cells, bytes, "test"); }), error);
    }
}

TEST(Csv, CutsCells) {
    LogCapture log;
    const std::pair<std::string_view, std::vector<std::vector<std::string>>> cases[] = {
        {"", {{""}}},
        {"a,b\r\n1,\n", {{"a", "b"}, {"1", ""}, {""}}},
        {R"(a,"b,""c""",d"e,f\44g)", {{"a", R"(b,"c")", R"(d"e)", "f,g"}}},
        {"\"a\n\\44\",b", {{"a\n,", "b"}}},
        {"a,\"b\"c,d\ne", {{"a", "b"}}},
    };
    for (const auto& [text, expected] : cases) {
        std::vector<std::vector<std::string>> rows;
        CsvText csv(text, "test");
        for (std::vector<std::string_view> cells; csv.NextRow(cells);) rows.emplace_back(cells.begin(), cells.end());
        EXPECT_EQ(rows, expected);
    }
    EXPECT_EQ(log.TakeWarnings(), Lines{"test: row 1: something follows a closing quote; the table ends there"});
}

TEST(MessagePack, ABadCellCostsItsRowOfATable) {
    LogCapture log;
    std::vector<Cell> cells;
    ReadMessagePackTable(cells, "\x94\x91\x01\x93\x02\x81\x01\x92\x01\x02\x03\x91\xa1x\x91\x04", "Cells");
    EXPECT_EQ(cells, (std::vector<Cell>{{1, 0, 0}, {4, 0, 0}}));
    EXPECT_EQ(log.TakeErrors(),
              (Lines{"Cells: row 2, y: a whole number is expected", "Cells: row 3, x: 'x' is not a whole number"}));
    EXPECT_EQ(ErrorOf([&] { ReadMessagePackTable(cells, "\x92\x91\x01\x92\x02", "Cells"); }),
              "Cells: row 2, y: the data is cut off");
}

}  // namespace
