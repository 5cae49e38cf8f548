#pragma once

#include "engine/ui/Label.h"
#include "events/LiveEvent.h"
#include "ui/elements/UiElement.h"

namespace App {

// Names one stage of a festival; its views ask the BattlePassManager how it stands.
struct EventStageInfo {
    bool operator==(const EventStageInfo&) const = default;

    LiveEvent* event = nullptr;
    int stage = 0;
};

// A lantern with the number of a stage. It is lit once that is reached.
class EventStageIconView : public UI::UiElementFeature {
public:
    Ref<Label> stageNumberActiveText, stageNumberInactiveText;
    Ref<SceneObject> activeState, inactiveState;
    FIELDS(EventStageIconView, stageNumberActiveText, stageNumberInactiveText, activeState, inactiveState)

    void SetStage(int stage, bool active);

private:
    void OnSendToPool() override { shownStage = -1; }

    int shownStage = -1;
};

}  // namespace App
