#pragma once

#include <optional>
#include <variant>

#include "framework/modules/BaseAppModule.h"
#include "game/data/EntityType.h"

namespace App {

// A cheat is a record. Fields without a value leave their switch as it is.
struct CheatDataSetCurrency {
    std::string type;
    int amount = 0;  // also above the purse's limit
};

struct CheatDataDragons {
    enum class Action { AllSleep, AllWakeUp, Spawn } action;
    Game::EntityType entityType;
};

struct CheatDataSpawnEntity {
    Game::EntityType entityType;
};

struct CheatDataProgress {
    enum class Action { ResetProgress };
    std::optional<Action> action;
};

struct CheatDataLevels {
    int level = 0;
};

struct CheatDataTrackers {
    std::optional<bool> fps, memoryInfo, memoryUsage;
};

struct CheatDataWiki {
    std::optional<bool> unlockAll, showAll;
};

using CheatData = std::variant<CheatDataSetCurrency, CheatDataDragons, CheatDataSpawnEntity, CheatDataProgress,
                               CheatDataLevels, CheatDataTrackers, CheatDataWiki>;

// Runs a cheat whatever the build's switches say. The driver's commands use it too.
void RunCheat(const CheatData& cheat);

// The module behind the cheat menu and the cheat buttons. Without `console` it does nothing and makes nothing.
class CheatManager : public Orvalib::BaseAppModule {
public:
    // Whether the cheat buttons are on the screen. They begin hidden at every start.
    static bool CanShowUI();
    void ShowUI() { SetShown(true); }
    void HideUI() { SetShown(false); }
    static inline Event<> ShowUIEvent, HideUIEvent;

    void ShowCheatDialog();
    void ProcessCheatAction(const CheatData& cheat);
    void SetStatsVisible(bool value);  // both lines about memory

    Routine Init() override;

private:
    void SetShown(bool shown);

    bool uiShown = false;
};

}  // namespace App
