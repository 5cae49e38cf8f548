#pragma once

#include "engine/core/OwnerMap.h"

namespace App {

// A value that several owners set at the same time. Taking one owner's part back never undoes another's, and listeners
// hear only of changes of the composed value.
template <class T, class Combine>
class BaseSmartVariable {
public:
    const T& GetValue() const { return values.Composed(); }
    void SetValue(T value, Owner source) { values.Set(source, std::move(value)); }
    void ClearValue(Owner source) { values.Remove(source); }
    // Like SetValue, but the value is taken back when the result is destroyed.
    Contribution Hold(T value, Owner source) { return values.Hold(source, std::move(value)); }

    Event<const T&>& UpdateEvent() { return values.ChangedEvent; }

private:
    OwnerMap<T, Combine> values;
};

// True while any owner says so: a paused mist, a product that is free.
using SmartFlag = BaseSmartVariable<bool, std::logical_or<>>;

}  // namespace App
