#pragma once

#include <functional>
#include <memory>

#include "engine/data/Types.h"
#include "framework/localization/LocalizationKey.h"

namespace Game {

struct GameWorldConfig;

// Analytics reports a stage by these names.
ENUM(StageType, garden, original_level, time_level, event_location)

// A place to play: the garden, a level or the location of an event. Its id is also the name of its save slot.
struct GameStageConfig {
    using StageType = Game::StageType;

    GameStageConfig() = default;
    GameStageConfig(const GameStageConfig&) = delete;
    virtual ~GameStageConfig() = default;

    // Its world as designed, read at the first call and shared from then on: a stage starts from a copy of the initial
    // state. None without a world file. A file that cannot be read throws DataError, once.
    const GameWorldConfig* World() const;
    // For worlds that are made in memory.
    void SetWorld(GameWorldConfig world);

    virtual StageType GetStageType() const { return StageType::original_level; }
    bool IsGarden() const { return GetStageType() == StageType::garden; }
    bool IsTimeLevel() const { return GetStageType() == StageType::time_level; }
    bool IsEventLocation() const { return GetStageType() == StageType::event_location; }

    std::string id;
    Orvalib::LocalizationKey title;
    mutable std::function<std::string()> worldSource;  // gives the text of the world file; dropped once that is read

private:
    mutable std::shared_ptr<const GameWorldConfig> world;
};

struct GardenConfig final : GameStageConfig {
    StageType GetStageType() const override { return StageType::garden; }
};

struct EventLocationConfig final : GameStageConfig {
    StageType GetStageType() const override { return StageType::event_location; }

    Orvalib::LocalizationKey description;
    std::string eventId;
};

}  // namespace Game
