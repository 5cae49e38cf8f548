#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "app/Validator.h"
#include "framework/collections/Memento.h"

namespace Game {
struct GameWorldConfig;
}

namespace Editor {

struct Snapshot {
    std::shared_ptr<const Game::GameWorldConfig> world;
    std::string note;  // what the editor tells about it
};
using GameWorldMemento = Orvalib::Memento<Snapshot>;

// Undo and redo: the last snapshots of the whole world, and which of them is on the board.
class HistoryController {
public:
    static constexpr int MAX_HISTORY_SIZE = 20;

    explicit HistoryController(Orvalib::IOriginator<GameWorldMemento>& originator) : originator(originator) {}

    const GameWorldMemento& CurrentMemento() const { return history.at(currentMementoIndex); }
    bool CanUndo() const { return currentMementoIndex > 0; }
    bool CanRedo() const { return currentMementoIndex < std::ssize(history) - 1; }

    void Undo() {
        if (CanUndo()) originator.SetMemento(history[--currentMementoIndex]);
    }
    void Redo() {
        if (CanRedo()) originator.SetMemento(history[++currentMementoIndex]);
    }

    // Records the world as the newest snapshot. What could have been redone is dropped.
    void FixMemento() {
        Game::Validator::ValidateStage();
        GameWorldMemento memento = originator.CreateMemento();
        if (!memento.state.world) return;
        history.resize(std::min<std::size_t>(history.size(), currentMementoIndex + 1));
        if (history.size() == MAX_HISTORY_SIZE) history.erase(history.begin());
        history.push_back(std::move(memento));
        currentMementoIndex = static_cast<int>(history.size()) - 1;
    }

    void Clear() {
        history.clear();
        currentMementoIndex = 0;
    }

private:
    Orvalib::IOriginator<GameWorldMemento>& originator;
    std::vector<GameWorldMemento> history;  // the oldest first
    int currentMementoIndex = 0;
};

}  // namespace Editor
