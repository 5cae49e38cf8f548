#pragma once

#include "framework/modules/BaseAppModule.h"
#include "framework/persistence/AutoSaved.h"

namespace Orvalib {

// A module with one saved record. The record is loaded before any module starts, and saved once in each frame that
// changes it.
template <class State>
class ModuleWithState : public AutoSaved<BaseAppModule> {
public:
    void Prepare() override { PersistenceManager::TryLoad(state, persistenceKey); }

protected:
    explicit ModuleWithState(const char* fileName) : persistenceKey(PKey::Create(fileName, PKey::Type::Game)) {}

    const State& Saved() const { return state; }
    State& Change() {
        dirty = true;
        return state;
    }

    // For a module that keeps its state in objects of its own: it is asked for the record before each save.
    virtual void Gather(State&) {}

    const PKey persistenceKey;
    State state;  // whoever changes it without Change() marks it as dirty

private:
    void WriteState() override {
        Gather(state);
        PersistenceManager::Save(state, persistenceKey, true);
    }
};

}  // namespace Orvalib
