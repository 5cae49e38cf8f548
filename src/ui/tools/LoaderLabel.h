#pragma once

#include "framework/localization/LocSync.h"

namespace UI {

// A text in the player's language, followed by dots that count while the game waits for something.
class LoaderLabel : public Orvalib::RichTextLocSync {
public:
    void UpdateValue() override;
    void OnEnabled() override { UpdateValue(); }
    void OnDisabled() override { StopRoutine(dots); }

private:
    std::string text;
    RoutineRef dots;
};

}  // namespace UI
