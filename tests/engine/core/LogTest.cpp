/*
 * Captures stderr to check that PrintAll turns control characters into question marks but keeps
 * newline, tab and printable Unicode.
 */
#include "engine/core/Log.h"

#include <gtest/gtest.h>

namespace {

TEST(Log, NothingThatItPrintsCommandsTheTerminal) {
    testing::internal::CaptureStderr();
    PrintAll(LogType::Warning, "a\x1B[2J\rb\u009B\x7F\n\tc\u00A0\u00E9\u4E00");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "warning: a?[2J?b??\n\tc\u00A0\u00E9\u4E00\n");
}

}  // namespace
