#pragma once

#include <deque>

#include "engine/ui/Label.h"
#include "game/views/effects/EffectsController.h"
#include "game/views/entity/GameEntityViewComponent.h"

namespace Game {

ENUM(GameLabel, bonus, creaturesSleeping, creaturesBusy, noPlace, tooTired, superDry, discovered, speech,
     creatureGreeting, storageIsFull, lifetimeExpiring, mergeComboText, creaturesAwake, noCreaturesInForest,
     crypticTraceLabel, storageExpander, battlePassExp, butterflyNoTarget, KONotAvailable, KODoubleTapToFix,
     stillInProduction, onlyCorners, landedFar, onlyGreen, noGround, mistNeedsPower, mistNotNext, mistNeedsKey,
     tooFarApart, mergesNoFurther, needsRain, comesHome, onlyFives)

// A short text over the board that lasts as long as its clip.
class GameLabelView : public EffectView {
public:
    Ref<Label> textField;
    FIELDS(GameLabelView, textField)

    void SetTarget(GameEntity& entity);
    // An empty text is the title of the type.
    void Play(GameLabel type, std::string_view text);
    void Reset() override;

    Event<> CompleteEvent;  // it has played, or its entity is gone

    void OnCreated() override;
    void OnLateUpdate() override;

private:
    Routine Animate();
    void OnTargetLost() override { CompleteEvent.Raise(); }

    Vector3 absoluteCorrectionBuffered{};
};

// Marks the point of an entity's view at which its labels show.
class GameEntityLabelRoot : public GameEntityViewComponent {
public:
    Ref<SceneObject> targetTransform;
    FIELDS(GameEntityLabelRoot, targetTransform)
};

// The labels of entities. Each entity shows one at a time, and none under a speech bubble; one that shows or waits
// already is not added again.
class GameEntityLabelsController : public EffectsController {
public:
    // Without a text it says "game_label_" and its type, in the player's language.
    void ShowLabel(GameLabel type, GameEntity& entity, std::string text = {});

    Event<GameEntity&, GameLabel> ShowEvent, HideEvent;

    void Prepare() override;

private:
    struct Task {
        GameLabel type;
        std::string customText;
        bool operator==(const Task&) const = default;
    };
    struct Queue {
        std::deque<Task> tasks;  // the first is shown
        Ref<GameLabelView> view;
        Subscription completion;
    };

    void ShowFirst(GameEntity& entity);
    void HideFirst(GameEntity& entity);
    void Advance(GameEntity& entity);

    OrderedMap<const GameEntity*, Queue> labelQueues;
    EntitiesLockObserver dependencies;
};

// The labels of cells. They do not wait for each other, but a cell never shows the same one twice at a time.
class GameCellLabelsController : public EffectsController {
public:
    void ShowLabel(GameLabel type, Cell cell, std::string text = {});
    void ShowLabel(GameLabel type, const Cells& cells);
    // Whether the player reads it already where a label over this cell would be.
    bool IsShownNear(Cell cell, GameLabel type) const;

private:
    struct Shown {
        Cell cell;
        GameLabel type;
        std::string text;
        Subscription completion;
    };

    OrderedMap<GameLabelView*, Shown> shown;
};

}  // namespace Game
