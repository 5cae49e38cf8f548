#include "game/core/EntitiesState.h"

namespace Game {

std::vector<IGameSystemState*> EntitiesState::States() {
    // Every field but the unknown members is a GameSystemState, which begins with its one base.
    std::vector<IGameSystemState*> states;
    for (const FieldInfo& field : RecordOf<EntitiesState>().fields)
        if (field.type != &typeOf<UnknownMembers>) states.push_back(static_cast<IGameSystemState*>(field.In(this)));
    return states;
}

IGameSystemState* EntitiesState::Find(const TypeInfo& componentType) {
    for (IGameSystemState* state : States())
        if (&state->ComponentType() == &componentType) return state;
    return nullptr;
}

const IGameSystemState* EntitiesState::Find(const TypeInfo& componentType) const {
    return const_cast<EntitiesState*>(this)->Find(componentType);
}

void EntitiesState::CopyEntity(std::string_view id, const EntitiesState& from) {
    const std::vector<IGameSystemState*> targets = States(), sources = const_cast<EntitiesState&>(from).States();
    for (std::size_t i = 0; i < targets.size(); ++i)
        if (const GameEntityComponent* component = sources[i]->GetState(id)) targets[i]->SetState(id, component);
}

void EntitiesState::RemoveId(std::string_view id) {
    for (IGameSystemState* state : States()) state->RemoveId(id);
}

}  // namespace Game
