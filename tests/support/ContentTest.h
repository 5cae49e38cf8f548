#pragma once

#include <map>
#include <set>

#include "tests/fixtures/TempFolder.h"
#include "tests/support/FrameTest.h"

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
