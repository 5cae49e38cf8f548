#pragma once

#include "framework/modules/BaseAppModule.h"
#include "framework/persistence/AutoSaved.h"

namespace App {

// A module with one saved record. The record is loaded before any module starts, and saved in each frame that changes
// it.
template <class State>
class ModuleWithState : public Orvalib::AutoSaved<Orvalib::BaseAppModule> {
public:
    void Prepare() override { state = Orvalib::PersistenceManager::Load<State>(persistenceKey); }

protected:
    explicit ModuleWithState(const char* fileName)
        : persistenceKey(Orvalib::PKey::Create(fileName, Orvalib::PKey::Type::Game)) {}

    const State& Saved() const { return state; }
    State& Change() {
        dirty = true;
        return state;
    }

private:
    void WriteState() override { Orvalib::PersistenceManager::Save(state, persistenceKey, true); }

    const Orvalib::PKey persistenceKey;
    State state;
};

// What a map by event id holds for an event; an empty value for one that it lacks.
template <class Value>
const Value& OfEvent(const OrderedMap<std::string, Value>& map, std::string_view eventId) {
    static const Value none{};
    const Value* found = map.Find(eventId);
    return found ? *found : none;
}

}  // namespace App
