/*
 * Writes packages with the packer's own writer and reads them back, through Content as layers and
 * through Package directly. The fixture holds assets by type and name, picked for their edge
 * cases, and a helper that puts bytes into a temporary folder and returns the path. One test
 * stacks two packages, the other cuts and alters the bytes of one.
 */
#include "engine/content/Package.h"

#include <fstream>

#include "engine/content/Content.h"
#include "engine/data/TypeTable.h"
#include "engine/device/Files.h"
#include "tests/support/ContentTest.h"
#include "tools/packer/PackageWriter.h"

using namespace std::string_literals;

namespace {

struct PackageTest : ContentTest {
    PackageTest() {
        // The s suffix keeps the zero byte and what follows it, where a plain literal would end at
        // the zero.
        assets["Song"]["with a blank"] = "la\n\nla\0la"s;
        assets["Song"]["silence"] = "";
        assets["Song"]["last"] = "do";
        // Shares its name with a song, so a lookup has to respect the type.
        assets["Poem"]["last"] = "roses";
    }

    std::filesystem::path Write(const std::string& name, std::string_view bytes) {
        WriteFile(folder.path / name, bytes);
        return folder.path / name;
    }

    Pack::PackageAssets assets;
};

TEST_F(PackageTest, LaterPackagesHideOnlyWhatTheyHold) {
    Content& content = Content::Current();
    content.Add(Write("first", Pack::WritePackage(assets)));
    // Taken before the second package is added, to show that a view handed out earlier stays valid
    // and unchanged.
    const std::string_view before = content.Get("Song", "last");
    Pack::PackageAssets update;
    update["Song"]["new"] = "mi";
    update["Song"]["last"] = "re";
    content.Add(Write("second", Pack::WritePackage(update)));
    // Opening the first package again and releasing it must neither remove its assets nor put it
    // above the second.
    content.Open(folder.path / "first").Release();

    // A replaced name keeps its place and is listed once, and new names follow.
    EXPECT_EQ(content.Names("Song"), (Lines{"with a blank", "silence", "last", "new"}));
    EXPECT_EQ(content.Get("Song", "with a blank"), "la\n\nla\0la"s);
    EXPECT_EQ(content.Get("Song", "silence"), "");
    EXPECT_EQ(content.Get("Song", "last"), "re");
    EXPECT_EQ(content.Get("Poem", "last"), "roses");
    EXPECT_EQ(before, "do");
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(before.data()) % 16, 0u);
    EXPECT_THROW(content.Get("Poem", "new"), DataError);
}

// Under the sanitizers: whatever is wrong with a file, nothing is read beyond it.
TEST_F(PackageTest, ADamagedFileIsRefusedOrReadWithinItsBounds) {
    const std::string whole = Pack::WritePackage(assets);
    EXPECT_THROW(Package(folder.path / "missing"), DataError);
    for (const std::size_t size : {std::size_t{0}, std::size_t{10}, whole.size() / 2, whole.size() - 23})
        EXPECT_THROW(Package(Write("cut", whole.substr(0, size))), DataError) << size;

    for (std::size_t place = 0; place < whole.size(); ++place) {
        std::string damaged = whole;
        damaged[place] = '9';
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before it is opened below.
        std::ofstream(folder.path / "damaged") << damaged;
        try {
            const Package package(folder.path / "damaged");
            // Compared with the damaged bytes, since a changed letter inside an asset is no reason
            // to refuse the file. An exception other than DataError fails the test.
            for (const auto [name, bytes] : package.OfType("Song")) EXPECT_NE(damaged.find(bytes), damaged.npos);
        } catch (const DataError&) {
        }
    }
}

}  // namespace
