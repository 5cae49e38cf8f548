#pragma once

#include <map>
#include <set>

#include "tests/fixtures/TempFolder.h"
#include "tests/support/FrameTest.h"

// The game's content with changes, laid into a folder. What is large is linked.
struct ContentChange {
    std::string file, from, to;  // without `from` it appends, also to a new file
};
void CopyContent(const std::vector<ContentChange>& changes, const std::filesystem::path& to);
// The part of a text that reads like the pattern, if need be with other numbers: content is tuned all the time, and no
// test of the code should mind. The digits of a name, as in Coin_4, are no number. Null when there is none.
std::string_view FindLike(std::string_view text, std::string_view pattern);
std::set<std::string_view> AllPackagesButMedia();

// A bare frame with content of the test's own, laid over the shipped.
struct ContentTest : FrameTest {
    using Files = std::map<std::string, std::string>;  // texts by their path from the content folder

    static Files ShippedTables();  // with their texts

    // Packs these sources with the steps of these packages and gives the refusals; without any, the result is added to
    // the content.
    Lines Pack(const Files& files, const std::set<std::string_view>& packages = {"templates"});

    TempFolder folder;

private:
    int packCount = 0;
};
