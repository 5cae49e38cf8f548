#pragma once

#include "engine/data/RawJson.h"
#include "game/core/CameraState.h"
#include "game/core/EntitiesState.h"
#include "game/core/GameContentLayer.h"
#include "game/core/QuestsState.h"
#include "game/core/StatisticsState.h"
#include "game/core/board/CellTerrainModel.h"

namespace Game {

// Marks an entity of a world's design that goals point at.
struct Interactive {
    std::string id;
    bool visibleUnderMist = false;
    bool awaitsCelebration = false;  // its goal is reached, but the player has not seen the keepers cheer

    FIELDS(Interactive, id, visibleUnderMist, UnlessDefault(awaitsCelebration))
};

// Merges in quick succession that are not paid yet. Time goes on, so one that is loaded is over.
struct RunningCombo {
    int level = 0;
    std::string chainGroup;
    Cell place{};

    FIELDS(RunningCombo, level, chainGroup, place)
};

// A world at one moment: what a stage saves, and what a world file starts from. It is moved; Copy() makes a second.
struct GameWorldState {
    struct TerritoryState {
        std::string name;
        bool revived = false;

        FIELDS(TerritoryState, name, revived)
    };
    struct Interactives {
        OrderedMap<std::string, Interactive> map;  // by the entity's id

        FIELDS(Interactives, map)
    };

    GameWorldState();
    GameWorldState(GameWorldState&&) noexcept;
    GameWorldState& operator=(GameWorldState&&) noexcept;
    ~GameWorldState();

    GameWorldState Copy() const;

    // Adds an entity that stands on a cell, or flies above it, with nothing else saved about it.
    void AddEntity(std::string_view id, const EntityDescription& description, Cell cell);

    EntitiesState entities;
    TerrainState terrain;
    GameContentLayer::State layer;
    CameraState camera;
    std::optional<ScreenFit> screenFit;  // none in a design
    UnixMoment timestamp;                // unset in a design
    QuestsState quests;
    RawJson scenarios;  // a ScenarioControllerState; it names parts of the interface, so its controller reads it
    std::vector<TerritoryState> territories;
    StatisticsState statistics;
    Interactives interactives;
    std::vector<RunningCombo> combos;
    UnknownMembers unknown;

    FIELDS(GameWorldState, entities, terrain, layer, camera, UnlessDefault(screenFit), timestamp, quests, scenarios,
           territories, statistics, interactives, UnlessDefault(combos), unknown)
};

}  // namespace Game

// Its fields, and theirs, take half a second to compile, so one file does it for all.
extern template const RecordInfo& RecordOf<Game::GameWorldState>();
