#include "framework/persistence/ContractState.h"

#include <unordered_set>

namespace Orvalib {
namespace {

// The types that begin with an IContractState. A nested state is made before the one around it looks for it here.
std::unordered_set<const TypeInfo*>& ContractTypes() {
    static std::unordered_set<const TypeInfo*> types;
    return types;
}

}  // namespace

IContractState::IContractState(const TypeInfo& type) { ContractTypes().insert(&type); }

Subscription IContractState::Follow(IContractState& inner) {
    return inner.ChangeEvent.Subscribe([this] { ChangeEvent.Raise(); });
}

Subscriptions IContractState::FollowFields(const RecordInfo& record, void* state) {
    Subscriptions subscriptions;
    for (const FieldInfo& field : record.fields)
        if (ContractTypes().contains(field.type))
            subscriptions += Follow(*static_cast<IContractState*>(field.In(state)));
    return subscriptions;
}

void ContractStateCollection::OnAdded(IContractState* entry) {
    if (entry && usages[entry].count++ == 0) usages[entry].subscription = Follow(*entry);
    if (!reading) ChangeEvent.Raise();
}

void ContractStateCollection::OnRemoved(IContractState* entry) {
    if (entry && --usages[entry].count == 0) usages.Remove(entry);
    if (!reading) ChangeEvent.Raise();
}

}  // namespace Orvalib
