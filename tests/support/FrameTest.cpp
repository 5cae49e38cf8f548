/*
 * Collects what is logged while a capture lives, and turns the errors that are left at its end
 * into test failures.
 */
#include "tests/support/FrameTest.h"

LogCapture::LogCapture() {
    current = this;
    before = SetLogSink([](LogType type, std::string_view text) {
        // What is neither a plain log nor a warning counts as an error.
        Lines& lines = type == LogType::Log       ? current->infos
                       : type == LogType::Warning ? current->warnings
                                                  : current->errors;
        lines.emplace_back(text);
    });
}

LogCapture::~LogCapture() {
    SetLogSink(before);
    for (const std::string& error : errors) ADD_FAILURE() << "The game logged: " << error;
}
