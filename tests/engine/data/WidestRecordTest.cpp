#include <msgpack.hpp>

#include "engine/data/Json.h"
#include "engine/data/Tables.h"
#include "framework/tables/CsvReader.h"
#include "game/data/tables/EntityDescriptionCsvRow.h"
#include "tests/support/ErrorOf.h"
#include "tests/support/FrameTest.h"

using Row = Game::EntityDescriptionCsvRow;
using Rows = std::vector<Row>;
using testing::HasSubstr;

namespace {

// A row of the entity table with a value of its own in every column, and the same as the two kinds of table hold it.
struct WidestRecordTest : FrameTest {
    WidestRecordTest() {
        msgpack::packer out(packed);
        out.pack_array(1).pack_array(fields.size());
        Lines names, cells;
        for (const FieldInfo& field : fields) {
            const int number = static_cast<int>(cells.size()) + 1;
            const Kind kind = (field.type->kind == Kind::Optional ? field.type->element : field.type)->kind;
            names.emplace_back(field.name);
            cells.push_back(kind == Kind::Bool ? "true" : std::to_string(number));
            ReadText(*field.type, field.In(&row), cells.back());
            if (kind == Kind::Bool) out.pack(true);
            else if (kind == Kind::Text) out.pack(cells.back());
            else out.pack(number);
        }
        csv = fmt::format("{}\n{}", fmt::join(names, ","), fmt::join(cells, ","));
    }

    const std::vector<FieldInfo>& fields = RecordOf<Row>().fields;
    Row row;
    std::string csv;
    msgpack::sbuffer packed;
};

TEST_F(WidestRecordTest, OneDescriptionServesEveryForm) {
    ASSERT_GT(fields.size(), 100u);
    Rows fromJson, fromPack, copied(1);
    ReadJson(fromJson, WriteJson(Rows{row}), "test");
    ReadMessagePack(fromPack, {packed.data(), packed.size()}, "test");
    Copy(copied[0], row);
    for (const Rows& rows : {fromJson, fromPack, copied, Orvalib::CsvReader::Read<Row>(csv, "test")})
        EXPECT_EQ(WriteJson(rows), WriteJson(Rows{row}));
    EXPECT_FALSE(Equal(row, Row()));
}

TEST_F(WidestRecordTest, ByteSizedRowsCannotAskForGigabytes) {
    std::string json = "[{}", table = "id";
    for (int i = 0; i < 30'000; ++i) json += ",{}", table += "\na";
    Rows rows;
    EXPECT_THAT(ErrorOf([&] { ReadJson(rows, json + ']', "test"); }), HasSubstr("far more memory"));
    EXPECT_THAT(
        ErrorOf([&] { ReadMessagePackTable(rows, "\xdd\xff\xff\xff\xff" + std::string(30'000, '\x90'), "test"); }),
        HasSubstr("far more memory"));
    EXPECT_TRUE(Orvalib::CsvReader::Read<Row>(table, "test").empty());
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(HasSubstr("test: 30000 rows")));
}

}  // namespace
