#pragma once

#include "framework/assets/BaseFactory.h"
#include "game/designs/GameLevelConfig.h"

namespace Game {

// Knows every stage: the garden, the levels and the locations of events. Their worlds are read when first asked for.
class LevelFactory : public Orvalib::BaseFactory {
public:
    static constexpr std::string_view GardenID = "Garden";
    static constexpr std::string_view GardenAssetFallback = "Garden_Gnomes";

    GardenConfig& Garden() { return garden; }

    // These give none when there is no such stage. The garden is not among them.
    GameStageConfig* TryGetStage(std::string_view id) const;
    GameLevelConfig* TryGetLevel(std::string_view id) const;
    EventLocationConfig* TryGetLocation(std::string_view id) const;
    EventLocationConfig* TryGetConfigByEventId(std::string_view eventId) const;

    // The numbered levels, without time levels.
    GameLevelConfig* GetLevel(int index) const;
    int NumLevels() const { return levelsMap.Count(); }
    // As the map shows them: a time level stands before the level of its number.
    std::vector<GameLevelConfig*> GetLevels() const;
    std::vector<EventLocationConfig*> GetEventLocations() const;

    // Asserts that every level of the map is sound, and the garden's world.
    void Validate() const override;

    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;
    Routine OnInit() override;

    // For filling the factory; then call Complete, which throws when the garden has no world. A row that cannot be read
    // is logged and left out.
    void AddLevelTable(std::string_view bytes, std::string_view asset);
    void AddEventLocationTable(std::string_view bytes, std::string_view asset);
    void AddWorld(std::string_view name, std::function<std::string()> text) { worldsSource[name] = std::move(text); }
    void Complete(std::string_view gardenAsset);

private:
    struct Stage {
        std::unique_ptr<GameStageConfig> config;
        std::string worldAsset;
    };
    template <class Row, class Config>
    std::vector<Config*> AddStages(std::string_view bytes, std::string_view asset, std::string_view kind);

    GardenConfig garden;
    std::vector<Stage> stages;
    OrderedMap<std::string, GameStageConfig*> stagesIdMap;
    OrderedMap<int, GameLevelConfig*> levelsMap, timeLevelsMap;
    OrderedMap<std::string, EventLocationConfig*> eventIdToConfig;
    OrderedMap<std::string, std::function<std::string()>> worldsSource;
};

}  // namespace Game
