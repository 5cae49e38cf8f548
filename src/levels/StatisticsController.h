#pragma once

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/core/IGameWorldSubController.h"
#include "game/core/StatisticsState.h"
#include "game/stage/GameStageController.h"

namespace Game {

class GameEntity;

// Counts what happens in one attempt at a numbered level: its time, the player's actions, the purse, the side quests
// and what was created. The counts are saved with the world. Analytics, a spreadsheet and developers read them.
class StatisticsController : public Orvalib::BaseComponent, public IGameWorldSubController {
public:
    // Actions and creations are counted only between these two calls; time is counted whenever game time runs.
    void InitAllModules();
    void Deactivate() { counting.Clear(); }

    App::PVAnalyticsEvent GetAnalytics(std::string_view name) const;
    std::string GetStatistics() const;  // a report to read
    // The titles and the values, each separated by tabs.
    static std::string GetStatisticsTitles();
    std::string GetStatisticsTsv() const;

    // Raised when a level is won or given up, so that its line of statistics can be stored.
    static inline Event<const StatisticsController&> AttemptEndEvent;

    void Init(GameStageConfig& config) override { stage = &config; }
    void LoadFrom(const GameWorldState& state) override;
    void Play() override {}
    void SaveInto(GameWorldState& state) override;
    void OnUpdate() override;

private:
    using Amounts = OrderedMap<std::string, int>;

    void CountActions();
    void Count(std::string_view action);
    void AddCreatedObjectToList(const GameEntity& entity);

    int LevelNumber() const;
    int Attempt() const;
    std::string TimePassed() const;
    int StartAmount(const std::string& currency) const;
    Amounts CollectedResources() const;

    std::string TimeReport() const;
    std::string ActionsReport() const;
    std::string ResourcesReport() const;
    std::string ObjectsReport() const;

    const GameStageConfig* stage = nullptr;
    TimeCounts time;
    PlayerActionsCounts actions;
    ResourcesAndLevelCounts resources;
    ObjectsAndEntitiesCounts objects;
    Subscriptions counting;
};

}  // namespace Game
