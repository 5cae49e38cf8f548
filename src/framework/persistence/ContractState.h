#pragma once

#include <memory>

#include "engine/core/Event.h"
#include "engine/core/ScopeExit.h"
#include "engine/data/Json.h"
#include "engine/data/RawJson.h"
#include "framework/collections/Observable.h"

namespace Orvalib {

// A state that tells when it was changed. A record may have such states, and lists and maps of them, among its FIELDS:
// a change in one of them is then also a change of the ContractState around that record, at any depth.
class IContractState {
public:
    Event<> ChangeEvent;

protected:
    explicit IContractState(const TypeInfo& type);
    ~IContractState() = default;

    Subscription Follow(IContractState& inner);
    Subscriptions FollowFields(const RecordInfo& record, void* state);
};

// Wraps a record. In JSON it is just that record, and reading fills it in place without a ChangeEvent.
//
//     wallet.Write()->amount += 5;    // the event is raised at the semicolon
template <class TState>
class ContractState : public IContractState {
public:
    // Access to the state that raises the event when it ends, if `written` is set by then.
    class [[nodiscard]] Contract {
    public:
        Contract(ContractState& owner, bool written) : written(written), owner(owner) {}
        Contract(const Contract&) = delete;
        ~Contract() {
            if (written) owner.ChangeEvent.Raise();
        }

        TState& State() const { return owner.state; }
        TState* operator->() const { return &owner.state; }

        bool written;

    private:
        ContractState& owner;
    };

    ContractState() : IContractState(typeOf<ContractState>), nested(FollowFields(RecordOf<TState>(), &state)) {}
    // Copies hold the same fields; who listens is not copied.
    explicit ContractState(const TState& value) : ContractState() { Copy(state, value); }
    ContractState(const ContractState& other) : ContractState(other.state) {}
    ContractState& operator=(const ContractState& other) {
        if (this != &other) Copy(state, other.state);
        return *this;
    }

    const TState& Read() const { return state; }
    // For reaching nested states and events. Whatever else is changed through it goes unnoticed.
    TState& SimpleRead() { return state; }

    Contract Write() { return {*this, true}; }
    void Write(std::invocable<TState&> auto callback) { callback(Write().State()); }

    Contract ReadWrite() { return {*this, false}; }
    // The callback returns whether it changed the state.
    void ReadWrite(std::predicate<TState&> auto callback) {
        Contract contract = ReadWrite();
        contract.written = callback(state);
    }

    FIELDS(ContractState, Inherited<TState>(state))

private:
    TState state{};
    Subscriptions nested;
};

// What lists and maps of states share: an entry that enters, leaves or changes is a change of the whole.
class ContractStateCollection : public IContractState {
protected:
    using IContractState::IContractState;

    void OnAdded(IContractState* entry);
    void OnRemoved(IContractState* entry);

    template <class TState>
    static RawJson WriteEntry(const std::shared_ptr<ContractState<TState>>& entry) {
        return {entry ? WriteJson(*entry) : ""};
    }
    template <class TState>
    static std::shared_ptr<ContractState<TState>> ReadEntry(const RawJson& json) {
        auto entry = std::make_shared<ContractState<TState>>();
        ReadJson(*entry, json.ToJson(), "entry");
        return entry;
    }

    bool reading = false;  // entries that come from a file raise no ChangeEvent
    Subscriptions membership;

private:
    struct Usage {
        int count = 0;
        Subscription subscription;
    };
    OrderedMap<IContractState*, Usage> usages;
};

// An entry may be empty, and may be there several times. In JSON it is an array.
template <class TState>
class ContractStateList : public ContractStateCollection,
                          public ObservableList<std::shared_ptr<ContractState<TState>>> {
public:
    using Entry = std::shared_ptr<ContractState<TState>>;
    using List = ObservableList<Entry>;

    ContractStateList() : ContractStateCollection(typeOf<ContractStateList>) {
        membership += this->ItemAddedEvent.Subscribe([this](const Entry& entry) { OnAdded(entry.get()); });
        membership += this->ItemRemovedEvent.Subscribe([this](const Entry& entry) { OnRemoved(entry.get()); });
    }
    ContractStateList(const ContractStateList& other) : ContractStateList() { *this = other; }
    ContractStateList& operator=(const ContractStateList& other) { return FromText(other.ToJson()), *this; }

    using List::Add, List::Insert, List::IndexOf, List::Contains, List::Remove;
    // Both give the new entry, through which the state is found and changed from then on. They take only a temporary:
    // a variable would look as if it were in the list, while its later changes were never saved.
    Entry Add(TState&& state) { return Insert(this->Count(), std::move(state)); }
    Entry Insert(int index, TState&& state) {
        const Entry entry = std::make_shared<ContractState<TState>>(state);
        Insert(index, entry);
        return entry;
    }
    // These compare by identity with the object that an entry wraps, not by value.
    int IndexOf(const TState& state) const {
        for (int index = 0; index < this->Count(); ++index)
            if (const Entry& entry = (*this)[index]; entry && &entry->Read() == &state) return index;
        return -1;
    }
    bool Contains(const TState& state) const { return IndexOf(state) >= 0; }
    bool Remove(const TState& state) {
        const int index = IndexOf(state);
        if (index >= 0) this->RemoveAt(index);
        return index >= 0;
    }

    std::string ToJson() const {
        std::vector<RawJson> entries;
        for (const Entry& entry : *this) entries.push_back(WriteEntry(entry));
        return WriteJson(entries);
    }
    void FromText(std::string_view json) {
        std::vector<RawJson> entries;
        ReadJson(entries, json, "list");
        reading = true;
        const ScopeExit done([this] { reading = false; });
        this->Clear();
        for (const RawJson& entry : entries) Add(ReadEntry<TState>(entry));
    }
};

// In JSON it is an object, with the texts of the keys as names.
template <class TKey, class TState>
class ContractStateMap : public ContractStateCollection,
                         public ObservableDictionary<TKey, std::shared_ptr<ContractState<TState>>> {
public:
    using Entry = std::shared_ptr<ContractState<TState>>;
    using Map = ObservableDictionary<TKey, Entry>;

    ContractStateMap() : ContractStateCollection(typeOf<ContractStateMap>) {
        membership += this->ItemAddedEvent.Subscribe([this](auto&, const Entry& entry) { OnAdded(entry.get()); });
        membership += this->ItemRemovedEvent.Subscribe([this](auto&, const Entry& entry) { OnRemoved(entry.get()); });
    }
    ContractStateMap(const ContractStateMap& other) : ContractStateMap() { *this = other; }
    ContractStateMap& operator=(const ContractStateMap& other) { return FromText(other.ToJson()), *this; }

    using Map::Add, Map::Set;
    // As in the list, both take only a temporary and give the new entry.
    Entry Add(const TKey& key, TState&& state) {
        const Entry entry = std::make_shared<ContractState<TState>>(state);
        Add(key, entry);
        return entry;
    }
    Entry Set(const TKey& key, TState&& state) {
        const Entry entry = std::make_shared<ContractState<TState>>(state);
        Set(key, entry);
        return entry;
    }
    // Adds a new state where there is none.
    Entry Require(const TKey& key) {
        const Entry* found = this->Find(key);
        return found && *found ? *found : Set(key, TState{});
    }

    std::string ToJson() const {
        OrderedMap<TKey, RawJson> entries;
        for (const auto [key, entry] : *this) entries[key] = WriteEntry(entry);
        return WriteJson(entries);
    }
    void FromText(std::string_view json) {
        OrderedMap<TKey, RawJson> entries;
        ReadJson(entries, json, "map");
        reading = true;
        const ScopeExit done([this] { reading = false; });
        this->Clear();
        for (const auto [key, entry] : entries) Add(key, ReadEntry<TState>(entry));
    }
};

}  // namespace Orvalib
