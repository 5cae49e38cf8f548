#pragma once

#include <memory>

#include "engine/data/Types.h"
#include "game/designs/GameStageConfig.h"

// Worlds that lay out the whole catalogue: every chain is a column with its first entity in the lowest row.
namespace Game {

class IPlayTestConfigProvider {
public:
    virtual ~IPlayTestConfigProvider() = default;
    virtual std::unique_ptr<GameStageConfig> GetState() const = 0;
};

ENUM(MergeTestConfig, Merge3 = 3, Merge5 = 5)

// Three or five of every entity that merges, side by side.
class MergeTestStateGenerator : public IPlayTestConfigProvider {
public:
    explicit MergeTestStateGenerator(MergeTestConfig testConfig) : testConfig(testConfig) {}
    std::unique_ptr<GameStageConfig> GetState() const override;

private:
    const MergeTestConfig testConfig;
};

// One of every entity with empty storages, and behind each chain a dome for each of its entities that can have a twin.
class ObjectGridStateGenerator : public IPlayTestConfigProvider {
public:
    std::unique_ptr<GameStageConfig> GetState() const override;
};

}  // namespace Game
