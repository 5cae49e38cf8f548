#pragma once

#include "engine/core/OwnerMap.h"

namespace Editor {

// Puts the editor's windows out of use for as long as somebody holds a lock.
class LevelEditorScreenLocker {
public:
    enum class Level {
        EditorHUD,  // the tabs and the board; the files stay in use
        AllHUD,
    };

    // Locks the screen until it is destroyed. Two locks of one name are independent.
    class Lock {
    public:
        Lock(LevelEditorScreenLocker& locker, std::string_view name, Level level)
            : name(name), held(locker.owners[static_cast<int>(level)].Hold(this, true)) {}
        Lock(const Lock&) = delete;

        const std::string_view name;

    private:
        Contribution held;
    };

    bool IsLocked(Level level) const { return owners[static_cast<int>(level)].Composed(); }
    // The reason of the oldest lock; empty without one.
    std::string_view Reason(Level level) const {
        const auto& entries = owners[static_cast<int>(level)].Entries();
        return entries.empty() ? "" : static_cast<const Lock*>(entries.front().owner)->name;
    }

private:
    OwnerFlag owners[2] = {OwnerFlag(), OwnerFlag()};
};

}  // namespace Editor
