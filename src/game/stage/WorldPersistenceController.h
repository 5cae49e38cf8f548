#pragma once

#include "engine/core/Object.h"
#include "game/data/StageUtils.h"

namespace Game {

class GameStageController;
struct GameWorldState;

// Saves the world of its stage. However many ask for it in a frame, the world is written once, at the frame's end, in
// one transaction with all else that the frame saves.
//
// If the world cannot be saved, the disk keeps the last whole save, and the profile that belongs to it, until a later
// save succeeds or the player leaves the stage.
class WorldPersistenceController : public Component {
public:
    void Init(GameStageController& stage);

    // Requests a save at the end of the frame. Types outside the mask are ignored; Nothing always counts.
    void Save(SaveRequestType type);
    // Writes the world if somebody has asked. Only an immediate save can be loaded again in this frame.
    void DoSave(bool immediate);
    void SetSavingMask(SaveRequestType mask) { this->mask = mask; }
    void ResetSavingMask() { mask = SaveRequestType::All; }

    // Returns false if there is no readable save.
    bool TryLoad(GameWorldState& state);
    // Copies the save that was loaded to the folder of unreadable saves: the next one will lack something of it.
    void KeepSaveAside() const;
    void RemoveSave();

    // From now on it requests a save by itself, once in every interval.
    void StartSaving();
    // Writes any requested save one last time, and stops.
    void StopSaving();

    float savingInterval = 5;  // seconds

    FIELDS(WorldPersistenceController, savingInterval)

private:
    Routine SaveNowAndThen();

    GameStageController* stage = nullptr;
    SaveRequestType mask = SaveRequestType::All;
    bool saveRequired = false;
    bool needClearBackwardCompatibilitySave = false;
};

}  // namespace Game
