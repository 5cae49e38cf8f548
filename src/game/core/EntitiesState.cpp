#include "game/core/EntitiesState.h"

namespace Game {

const void* IGameSystemState::FindInOrder(const void* map, std::string_view id) const {
    const auto& table = static_cast<const KeyTable<std::string>&>(TableOf(const_cast<void*>(map)));
    const auto holdsId = [&](int place) {
        return place != table.None && *static_cast<const std::string*>(table.KeyAt(place)) == id;
    };
    // The map may have lost entries since, which Next passes over.
    const int same = table.Next(std::max(lastFound, 0) - 1), next = table.Next(lastFound);
    const int place = holdsId(next) ? next : holdsId(same) ? same : table.Find(id);
    if (place == table.None) return nullptr;
    lastFound = place;
    return table.ValueAt(place);
}

std::vector<IGameSystemState*> EntitiesState::States() {
    // Every field but the unknown members is a GameSystemState, which begins with its one base.
    const auto& fields = RecordOf<EntitiesState>().fields;
    std::vector<IGameSystemState*> states;
    states.reserve(fields.size());
    for (const FieldInfo& field : fields)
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
