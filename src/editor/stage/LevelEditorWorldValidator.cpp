#include "editor/stage/LevelEditorWorldValidator.h"

#include "game/data/EntityFactory.h"
#include "game/data/formulas/DropFormula.h"
#include "game/designs/GameWorldConfig.h"

using namespace Game;

namespace Editor {
namespace {

using Ids = std::vector<std::string>;

bool IsKnown(EntityType type) { return EntityFactory::Current().ValidateType(type); }

Ids GetEntitiesIdsWithInvalidEntityType(const GameWorldState& state) {
    Ids ids;
    for (const auto [id, type] : state.layer.map)
        if (!IsKnown(type)) ids.push_back(id);
    return ids;
}

Ids GetEntitiesIdsWithInvalidSnapTarget(const GameWorldState& state) {
    Ids ids;
    for (const auto [id, place] : state.entities.layerInteraction.map)
        if (place.SnapTarget().z != 0 && place.SnapTarget() != GameContentLayer::buffer) ids.push_back(id);
    return ids;
}

Ids GetEntitiesIdsWithMissingComponents(const GameWorldState& state) {
    Ids ids;
    for (const auto [id, type] : state.layer.map)
        if (!state.entities.layerInteraction.map.Contains(id)) ids.push_back(id);
    return ids;
}

Ids GetEntitiesIdsWithInvalidContent(const GameWorldState& state) {
    Ids ids;
    for (const auto [id, storehouse] : state.entities.storage.map)
        for (const auto [name, formula] : storehouse.contentFormulaOverrides)
            if (LevelEditorWorldValidator::HasFormulaInvalidEntities(formula)) ids.push_back(id);
    return ids;
}

// In this order; each sees what the earlier ones have left.
constexpr std::pair<Ids (*)(const GameWorldState&), const char*> rules[] = {
    {GetEntitiesIdsWithInvalidEntityType,
     "Entities have invalid types (perhaps some bundles are missing) and will be removed from the world:"},
    {GetEntitiesIdsWithInvalidSnapTarget, "Entities have invalid SnapTarget and will be removed from the world:"},
    {GetEntitiesIdsWithMissingComponents, "Entities have missing components and will be removed from the world:"},
    {GetEntitiesIdsWithInvalidContent, "Entities have invalid storage content and will be removed from the world:"},
};

void RemoveEntitiesFromWorld(const Ids& ids, GameWorldState& state, const char* message) {
    std::vector<std::string> types;
    for (const std::string& id : ids) {
        const EntityType* type = state.layer.map.Find(id);
        if (type && std::ranges::count(types, type->ToString()) == 0) types.push_back(type->ToString());
        state.layer.map.Remove(id);
        state.entities.RemoveId(id);
    }
    LogError("{}\n{}", message, fmt::join(types, ", "));
}

}  // namespace

bool LevelEditorWorldValidator::HasFormulaInvalidEntities(const std::string& text) try {
    const std::optional<DropFormula> formula = DropFormula::TryCreate(text);
    return formula && !std::ranges::all_of(formula->GetAllPossibleProducts(), IsKnown);
} catch (const DataError&) {
    return true;
}

bool LevelEditorWorldValidator::ValidateAndFixWorld(GameWorldConfig& world) {
    bool changed = false;
    for (const auto& [collect, message] : rules) {
        const Ids ids = collect(world.initialState);
        if (ids.empty()) continue;
        RemoveEntitiesFromWorld(ids, world.initialState, message);
        changed = true;
    }
    return changed;
}

}  // namespace Editor
