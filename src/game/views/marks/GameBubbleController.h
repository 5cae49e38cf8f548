#pragma once

#include "framework/localization/LocSync.h"
#include "game/data/EntityFilter.h"
#include "game/views/effects/EffectsController.h"

namespace Game {

struct GameBubbleData {
    EntityFilter filter;
    Orvalib::LocalizationKey message;

    FIELDS(GameBubbleData, filter, message)
};

class GameBubbleView : public EffectView {
public:
    Ref<Orvalib::RichTextLocSync> label;
    FIELDS(GameBubbleView, label)

    void Show(GameEntity& entity, const Orvalib::LocalizationKey& message);
    void Disappear();  // where it is

private:
    Routine Hide();
};

// The speech bubbles of scenarios, one for each responsible object. A bubble stands over the first entity that its
// filter accepts, waits for one if there is none, and moves on when its entity goes. That entity is busy.
class GameBubbleController : public EffectsController {
public:
    void ShowBubble(const GameBubbleData& bubble, Owner responsibleObject);
    void HideBubble(Owner responsibleObject);

    Event<GameEntity&> ShowEvent;

    void Dispose() override;

private:
    struct Task {
        GameBubbleData data;
        GameEntity* target = nullptr;
        Ref<GameBubbleView> view;
        Subscription waiting;  // for a target, or for its end
    };

    void FindTarget(Task& task);
    void SetTarget(Task& task, GameEntity& entity);
    void Release(Task& task);

    OrderedMap<Owner, Task> map;
};

}  // namespace Game
