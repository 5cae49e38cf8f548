/*
 * Builds the register of stages in two steps. Table rows become configs that `stages` owns, while
 * the maps by id, number and event hold plain pointers to them; worlds are only noted as functions
 * under their asset names. Complete then joins both by asset name, so it has to run after the
 * tables and worlds are added. Lookups give null for an unknown key, and those for one type of
 * stage also for a stage of another type.
 */
#include "game/designs/LevelFactory.h"

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "app/config/AppConfigManager.h"
#include "engine/core/Log.h"
#include "engine/data/Tables.h"
#include "game/data/tables/TableRows.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelRows.h"

namespace Game {
namespace {

// The maps hold pointers, so Find gives a pointer to a pointer. This takes one level off and turns
// a missing key into null.
template <class Key, class Config>
Config* FindIn(const OrderedMap<Key, Config*>& map, const auto& key) {
    Config* const* found = map.Find(key);
    return found ? *found : nullptr;
}

}  // namespace

GameStageConfig* LevelFactory::TryGetStage(std::string_view id) const { return FindIn(stagesIdMap, id); }

GameLevelConfig* LevelFactory::TryGetLevel(std::string_view id) const {
    return dynamic_cast<GameLevelConfig*>(TryGetStage(id));
}

EventLocationConfig* LevelFactory::TryGetLocation(std::string_view id) const {
    return dynamic_cast<EventLocationConfig*>(TryGetStage(id));
}

EventLocationConfig* LevelFactory::TryGetConfigByEventId(std::string_view eventId) const {
    return FindIn(eventIdToConfig, eventId);
}

GameLevelConfig* LevelFactory::GetLevel(int index) const { return FindIn(levelsMap, index); }

std::vector<GameLevelConfig*> LevelFactory::GetLevels() const {
    std::vector<GameLevelConfig*> levels;
    // Counts places in levelsMap, not level numbers. With three levels there, a time level
    // numbered 3 goes before the third, and one numbered 4 is not listed.
    int place = 0;
    for (auto [index, level] : levelsMap) {
        if (GameLevelConfig* timeLevel = FindIn(timeLevelsMap, ++place)) levels.push_back(timeLevel);
        levels.push_back(level);
    }
    return levels;
}

std::vector<EventLocationConfig*> LevelFactory::GetEventLocations() const {
    std::vector<EventLocationConfig*> locations;
    for (auto [id, stage] : stagesIdMap)
        if (auto* location = dynamic_cast<EventLocationConfig*>(stage)) locations.push_back(location);
    return locations;
}

void LevelFactory::Validate() const {
    for (const GameLevelConfig* level : GetLevels()) level->Validate();
    // Asking for the garden's world reads its file here, if nothing has done so before.
    if (const GameWorldConfig* world = garden.World()) world->Validate();
}

std::vector<std::string_view> LevelFactory::AssetTypes() const {
    return {App::AssetType::LevelsCSV, App::AssetType::LevelAsset, App::AssetType::EventLocationsCSV};
}

void LevelFactory::AddPackage(Orvalib::IAssetSource& package) {
    using namespace App::AssetType;
    for (const auto& [name, bytes] : package.ReadAll(LevelsCSV)) AddLevelTable(bytes, name);
    for (const auto& [name, bytes] : package.ReadAll(EventLocationsCSV)) AddEventLocationTable(bytes, name);
    for (const Orvalib::AssetLink& link : package.LoadList(LevelAsset)) {
        // The lambda holds its own copy of the link and loads the asset when the world is asked
        // for. The text is copied before Unload, as the view must not be used after it. An asset
        // that gives nothing yields an empty text.
        AddWorld(link.assetName, [link] {
            const std::string text(link.Get().value_or(""));
            link.Unload();
            return text;
        });
    }
}

Routine LevelFactory::OnInit() {
    const std::string& gardenName = App::AppManager::configManager->appConfig.gardenName;
    Complete(gardenName.empty() ? GardenAssetFallback : gardenName);
    co_return;
}

template <class Row, class Config>
std::vector<Config*> LevelFactory::AddStages(std::string_view bytes, std::string_view asset, std::string_view kind) {
    Orvalib::ParsedCSVListWrapper<std::optional<Row>> table;
    ReadMessagePackTable(table, bytes, asset);
    std::vector<Config*> added;
    for (std::size_t place = 0; place < table.rows.size(); ++place) {
        const std::optional<Row>& row = table.rows[place];
        if (!row) continue;
        if (row->asset.empty()) {
            LogWarning("No asset for {}: {}", kind, row->id);
            continue;
        }
        // Caught for each row, so that one bad cell costs one stage and not the whole table.
        try {
            auto config = std::make_unique<Config>();
            row->Fill(*config);
            // Comes after Fill, so a row that throws is never registered. The pointer stays valid
            // when the unique_ptr moves on the next line. A repeated id points to the later config
            // from here on.
            stagesIdMap[config->id] = added.emplace_back(config.get());
            stages.push_back({std::move(config), row->asset});
        } catch (const CellError& error) {
            LogRowFailure(asset)(place, error);
        }
    }
    return added;
}

void LevelFactory::AddLevelTable(std::string_view bytes, std::string_view asset) {
    // Tutorial levels can be found by id only. Time levels have a map of their own, so they may
    // share numbers with ordinary ones.
    for (GameLevelConfig* level : AddStages<GameLevelConfigRecord, GameLevelConfig>(bytes, asset, "level"))
        if (!level->IsTutorialLevel()) (level->IsTimeLevel() ? timeLevelsMap : levelsMap)[level->index] = level;
}

void LevelFactory::AddEventLocationTable(std::string_view bytes, std::string_view asset) {
    for (auto* location : AddStages<EventLocationConfigRecord, EventLocationConfig>(bytes, asset, "eventLocation"))
        eventIdToConfig[location->eventId] = location;
}

void LevelFactory::Complete(std::string_view gardenAsset) {
    // Tested before anything is changed, and before the lookup by [] below, which needs an
    // existing name.
    if (!worldsSource.Contains(gardenAsset)) throw DataError(fmt::format("The garden has no world '{}'", gardenAsset));
    garden.id = GardenID;
    garden.title = garden.id + "_title";
    garden.worldSource = worldsSource[gardenAsset];

    for (const auto& [config, worldAsset] : stages)
        if (const auto* source = worldsSource.Find(worldAsset)) config->worldSource = *source;
        else LogError("World asset not found:{}", worldAsset);
}

}  // namespace Game
