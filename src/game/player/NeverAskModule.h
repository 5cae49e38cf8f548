#pragma once

#include "framework/persistence/ModuleWithState.h"

namespace App {

struct NeverAskState {
    OrderedMap<std::string, bool> flags;
    FIELDS(NeverAskState, flags)
};

// Remembers where the player has said "do not show this again".
class NeverAskModule : public Orvalib::ModuleWithState<NeverAskState> {
public:
    NeverAskModule() : ModuleWithState("NeverAskModule") {}

    bool GetValue(std::string_view key) const;
    void SetValue(std::string_view key, bool value) { Change().flags[key] = value; }
};

}  // namespace App
