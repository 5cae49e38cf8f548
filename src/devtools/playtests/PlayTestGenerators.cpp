/*
 * Builds stage configurations that spread the entity catalogue over an empty world. Both
 * generators collect filtered chains, measure them to find the size of the world, make the
 * terrain, and then place the entities in a second pass with the same row rules. The merge test
 * puts several copies of an entity side by side; the object grid places one of each and adds domes
 * after the chain. The measuring and the placing must agree, or entities end up outside the
 * terrain.
 */
#include "devtools/playtests/PlayTestGenerators.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/Random.h"
#include "framework/utils/EnumTools.h"
#include "framework/utils/TimeTools.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/data/TextHash.h"
#include "game/designs/GameWorldConfig.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "game/views/entity/GameEntityViewFactory.h"

namespace Game {
namespace {

using Chain = std::vector<const EntityDescription*>;
using Group = std::vector<Chain>;

constexpr int Spacing = 3;

// Copies of these groups and of the two that hold the rest, without the entities that cannot be shown or are not
// wanted.
std::vector<Group> CollectGroups(std::vector<const GameEntityChainGroup*> sources, bool onlyMergeable) {
    const CSVChainsMap& catalogue = EntityFactory::Current().chains;
    // The rest goes to the end, so the groups asked for come first in the world.
    sources.insert(sources.end(), {&catalogue.ungroupedChainsGroup, &catalogue.unchainedEntitiesGroup});
    const auto isWanted = [&](const EntityDescription* entity) {
        return App::ResourcesProvider::EntityViewFactory->HasView(entity->view) &&
               !TechEntities::All().Contains(entity->entityType) && (entity->mergeableInto || !onlyMergeable);
    };
    std::vector<Group> groups;
    for (const GameEntityChainGroup* source : sources) {
        Group& group = groups.emplace_back();
        for (const GameEntityChain* chain : source->chains)
            std::ranges::copy_if(chain->entities, std::back_inserter(group.emplace_back()), isWanted);
        // Drops chains that the filter has emptied, because the grid reads the last entity of each
        // column. An emptied group stays in the result, and the merge test still notes a start for
        // it, so starts and groups keep in step.
        std::erase(group, Chain());
    }
    return groups;
}

int WidthOf(const Chain& chain) {
    int width = 0;
    for (const EntityDescription* entity : chain) width = std::max(width, entity->size.x);
    return width;
}

// The row of each entity, from 0. A large one reaches back from its cell, so it also needs room before it.
std::vector<int> RowsOf(const Chain& chain) {
    std::vector<int> rows{0};
    // The step is the larger height of the two neighbours. Heights of 1, 2 and 1 give the rows 0,
    // 2 and 4.
    for (std::size_t next = 1; next < chain.size(); ++next)
        rows.push_back(rows.back() + std::max(chain[next - 1]->size.y, chain[next]->size.y));
    return rows;
}

GameWorldConfig EmptyWorld(Vector2Int size) {
    GameWorldConfig world;
    const Vector2 reach(16.f * size.x, 16.f * size.y);
    world.bounds = {-reach, reach};
    // Both ends are included, so there is one cell more than the size each way: 6 gives -3 to 3,
    // and 7 gives -3 to 4.
    for (int x = -size.x / 2; x <= size.x - size.x / 2; ++x)
        for (int y = -size.y / 2; y <= size.y - size.y / 2; ++y)
            world.initialState.terrain.models.push_back({.position = {x, y, 0}});
    return world;
}

std::unique_ptr<GameStageConfig> StageOf(std::string id, GameWorldConfig world) {
    auto stage = std::make_unique<GameStageConfig>();
    stage->id = std::move(id);
    stage->SetWorld(std::move(world));
    return stage;
}

// Returns the new id, under which the state's other maps keep the storages and the dome data of
// this entity.
std::string AddEntity(GameWorldState& state, const EntityDescription& description, int x, int y) {
    const std::string id = Random::Cosmetic().Guid();
    state.AddEntity(id, description, {x, y, 0});
    return id;
}

void AddEmptyStorages(GameWorldState& state, const std::string& id, const EntityDescription& description) {
    for (const auto [name, config] : description.storages) {
        // The lookup creates the entry, under the same hash that the storage then carries itself.
        // An entity without storages gets no entry here.
        EntityStorage& storage = state.entities.storage.map[id].storageMap[TextHash(name)];
        storage.nameHash = TextHash(name);
        storage.limit = config.size;
    }
}

void AddDoubleMerge(GameWorldState& state, const EntityDescription& content, int x, int y) {
    const EntityDescription& dome = *EntityFactory::Current().GetEntityDescription(TechEntities::DoubleMergeContainer);
    const std::string id = AddEntity(state, dome, x, y);
    // The dome takes the size of what it holds, so one description serves contents of every size.
    state.entities.layerInteraction.map[id].size = content.size;
    DoubleMergeContainer& container = state.entities.doubleMergeContainer.map[id];
    container.contentType = content.entityType;
    container.lifetime = App::AppManager::doubleMerge->GetConfig(content).doubleMergeLifetime;
    // The time runs from the making of this state, not from the moment the stage is shown.
    container.destroyTimestamp = Orvalib::TimeTools::Now() + container.lifetime;
    AddEmptyStorages(state, id, dome);
    // Needs the storages from the line before: the content goes into the first one, so the dome's
    // description must have at least one.
    state.entities.storage.map[id].First()->content = {{LazyEntity::Create(content.entityType)}};
}

// The chain, and then once more those of its entities that get a dome.
Chain WithTwins(const Chain& chain) {
    // A chain A, B, C in which only B gets a dome becomes A, B, C, B. Everything from index
    // chain.size() on is therefore a dome.
    Chain column = chain;
    std::ranges::copy_if(chain, std::back_inserter(column), [](const EntityDescription* entity) {
        return App::AppManager::doubleMerge->GetConfig(*entity).doubleMerge;
    });
    return column;
}

}  // namespace

std::unique_ptr<GameStageConfig> MergeTestStateGenerator::GetState() const {
    // The value of the enum is the number of copies, 3 or 5.
    const int copies = static_cast<int>(testConfig);
    const std::vector<Group> groups = CollectGroups(EntityFactory::Current().chains.objectChainGroups, true);
    std::vector<int> starts;
    Vector2Int size{2, 6};
    for (const Group& group : groups) {
        // Counted from the left edge of the world, which is known only when all groups are
        // measured.
        starts.push_back(size.x);
        for (const Chain& chain : group) {
            size.x += WidthOf(chain) * copies + Spacing;
            // Five entities of height 1 end in row 4 and ask for max(11, 7) = 11. With height 3
            // they end in row 12 and ask for 15.
            size.y = std::max({size.y, static_cast<int>(chain.size()) + 6, RowsOf(chain).back() + 3});
        }
    }

    GameWorldConfig world = EmptyWorld(size);
    for (auto start = starts.begin(); const Group& group : groups) {
        // With a width of 20 and a start of 2, the first column stands at -10 + 2 + 2 = -6.
        int left = -size.x / 2 + *start++ + 2;
        for (const Chain& chain : group) {
            const std::vector<int> rows = RowsOf(chain);
            for (std::size_t place = 0; place < chain.size(); ++place)
                for (int copy = 0; copy < copies; ++copy)
                    AddEntity(world.initialState, *chain[place], left + copy * chain[place]->size.x,
                              -size.y / 2 + 2 + rows[place]);
            // Chains stand two cells apart, while the measuring counted three for each. A group of
            // four chains so leaves four more cells free before the next group, which sets the
            // groups apart.
            left += WidthOf(chain) * copies + 2;
        }
    }
    return StageOf("merge_test" + Orvalib::EnumTools::NameOf(testConfig), std::move(world));
}

std::unique_ptr<GameStageConfig> ObjectGridStateGenerator::GetState() const {
    std::vector<const GameEntityChainGroup*> sources;
    for (const auto [id, group] : EntityFactory::Current().chains.groupsMap) sources.push_back(&group);
    std::vector<Chain> chains;
    // Joins the groups into one list, so the grid shows no wider gap between them.
    for (const Group& group : CollectGroups(sources, false)) chains.insert(chains.end(), group.begin(), group.end());
    Vector2Int size{2 + static_cast<int>(chains.size()) * Spacing, 6};
    for (const Chain& chain : chains) {
        const Chain column = WithTwins(chain);
        // Measured with the domes, which lengthen the column. If the last row is 4 and the last
        // entity has height 1, this asks for 11.
        size.y = std::max(size.y, RowsOf(column).back() + column.back()->size.y + 6);
    }

    GameWorldConfig world = EmptyWorld(size);
    GameWorldState& state = world.initialState;
    for (int x = -size.x / 2 + 2; const Chain& chain : chains) {
        const Chain column = WithTwins(chain);
        const std::vector<int> rows = RowsOf(column);
        for (std::size_t place = 0; place < column.size(); ++place) {
            const EntityDescription& entity = *column[place];
            const int y = -size.y / 2 + 3 + rows[place];
            // The first part of the column is the chain itself; what follows are the entities to
            // put under a dome.
            if (place < chain.size()) AddEmptyStorages(state, AddEntity(state, entity, x, y), entity);
            else AddDoubleMerge(state, entity, x, y);
        }
        x += Spacing;
    }
    return StageOf("object_grid_test", std::move(world));
}

}  // namespace Game
