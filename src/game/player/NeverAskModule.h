#pragma once

#include "framework/persistence/AutoSaved.h"

namespace App {

// Remembers where the player has said "do not show this again".
class NeverAskModule : public Orvalib::AutoSaved<Orvalib::BaseAppModule> {
public:
    bool GetValue(std::string_view key) const;
    void SetValue(std::string_view key, bool value);

    Routine Init() override;

private:
    struct State {
        OrderedMap<std::string, bool> flags;
        FIELDS(State, flags)
    };

    void WriteState() override;

    const Orvalib::PKey persistenceKey = Orvalib::PKey::Create("NeverAskModule", Orvalib::PKey::Type::Game);
    State state;
};

}  // namespace App
