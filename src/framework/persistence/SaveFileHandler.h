#pragma once

#include <optional>
#include <string>

#include "engine/core/Task.h"

namespace Orvalib {

// One save slot: a JSON text, kept in the preferences store as the Base64 of its gzip stream.
class SaveFileHandler {
public:
    explicit SaveFileHandler(std::string file) : file(std::move(file)) {}

    static std::string Encode(std::string_view json);
    static std::string Decode(std::string_view encodedData);

    // Both belong to the transaction of this frame. Whichever is called last decides what the slot holds in the end.
    void Save(std::string_view json) const;
    // A worker writes and packs the text. The task runs to its end also when a later save replaces this one.
    Task<std::string> Queue(std::function<std::string()> writeJson) const;

    // None for an empty slot. Throws for one that cannot be decoded.
    std::optional<std::string> Load() const;
    // Loads the slot as it was when the player last left the game, and puts that in its place. Throws when there is no
    // copy, or none that can be decoded.
    std::string Restore() const;
    void Clear() const;
    // Copies the slot's text to the folder of unreadable saves, before a save replaces it.
    void KeepAside() const;

    void ReportSaveError() const;
    // Logs the error and keeps the slot aside.
    void ReportLoadError(std::string_view message) const;

private:
    std::string file;
};

}  // namespace Orvalib
