#pragma once

#include <deque>
#include <optional>
#include <string>

#include "engine/core/Task.h"

namespace Orvalib {

// One save slot: a JSON text, kept in the preferences store as the Base64 of its gzip stream.
class SaveFileHandler {
public:
    explicit SaveFileHandler(std::string file = {}) : file(std::move(file)) {}

    static std::string Encode(std::string_view json);
    static std::string Decode(std::string_view encodedData);

    // Queued saves are packed by a worker and written in their order. An immediate one overtakes and drops them.
    void Save(std::string json, bool immediate);
    // Queues one whose text the worker writes as well. The task runs to its end also when the save is dropped.
    Task<std::string> Queue(std::function<std::string()> writeJson);
    // None for an empty slot. Throws for one that cannot be decoded.
    std::optional<std::string> Load() const;
    void Clear();

    enum class Wait { No, ForAll };
    void WritePacked(Wait wait);

    void ReportSaveError() const;
    // Also keeps the slot's text aside, since the next save will replace it.
    void ReportLoadError(std::string_view message) const;

private:
    std::string file;
    std::deque<Task<std::string>> queue;
};

}  // namespace Orvalib
