#pragma once

#include "framework/persistence/AutoSaved.h"
#include "framework/persistence/ContractState.h"

namespace Orvalib {

template <class TContractState>
class IStateUser {
public:
    virtual void ApplyState(TContractState& state) = 0;

protected:
    ~IStateUser() = default;
};

// The saved state of a feature: loads it, hands it to those who work on it, and saves it in every frame in which it
// changed.
//
//     class MailStateManager : public StateManager<ContractState<MailState>> {
//         std::string GetFileName() const override { return "MailManagerState"; }
//     };
template <class TContractState>
class StateManager : public AutoSaved<BaseComponent> {
public:
    void Init(const std::vector<IStateUser<TContractState>*>& users = {}) {
        persistenceKey = PKey::Create(GetFileName(), PKey::Type::Game);
        state = std::make_unique<TContractState>();
        PersistenceManager::TryLoad(*state, persistenceKey);
        change = state->ChangeEvent.Subscribe([this] { OnStateChange(); });
        for (IStateUser<TContractState>* user : users) user->ApplyState(*state);
        SaveIfDirty();
    }

    TContractState* State() const { return state.get(); }  // none before Init
    void OnStateChange() { dirty = state != nullptr; }

protected:
    virtual std::string GetFileName() const = 0;

private:
    void WriteState() override { PersistenceManager::Save(*state, persistenceKey, true); }

    PKey persistenceKey;
    std::unique_ptr<TContractState> state;
    Subscription change;
};

}  // namespace Orvalib
