#pragma once

#include "engine/core/Frame.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceManager.h"

namespace Orvalib {

// A module or component whose state has a slot of its own. However often the state changes, it is saved once: when
// the store closes the transaction of that frame, or before the component ends.
template <class Base>
class AutoSaved : public Base {
public:
    void OnCreated() override {
        Base::OnCreated();
        this->untilDestroyed += Preferences::Current().ClosingEvent.Subscribe([this] { SaveIfDirty(); });
    }
    void OnDestroyed() override {
        SaveIfDirty();
        Base::OnDestroyed();
    }

protected:
    virtual void WriteState() = 0;

    void SaveIfDirty() {
        if (std::exchange(dirty, false)) WriteState();
    }

    bool dirty = false;
};

}  // namespace Orvalib
