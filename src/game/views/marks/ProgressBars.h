#pragma once

#include <functional>

#include "engine/animation/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "framework/localization/LocalizationKey.h"
#include "game/views/effects/EffectsController.h"

namespace Game {

struct ProgressBarAnimation;

ENUM(ProgressBarTypes, build, harvest, sleep, heal, power, doubleMerge, grow, production)

// A small bar over the board. One that follows an entity goes back to its pool with it, so its owner lets go of it
// when the entity is removed.
class GameProgressBar : public EffectView {
public:
    Ref<Slider> bar;
    Ref<Label> textField;
    Ref<CanvasGroup> group;
    FIELDS(GameProgressBar, bar, Optional(textField), group)

    float Alpha() const;
    void SetAlpha(float alpha);
    float GetProgress() const;
    virtual void SetProgress(float progress);
    void SetTitle(std::string_view text);
    void Reset() override;
};

// A bar that shows itself for a while, or fills, fades and clears itself away.
class AnimatedProgressBar : public GameProgressBar {
public:
    Orvalib::LocalizationKey locKey;  // with one, the title is its text and "3/10"
    FIELDS(AnimatedProgressBar, Inherited<GameProgressBar>(*this), locKey)

    void Init(float current, float max = 1);  // it goes on from where it is if it shows that already
    void SetProgress(float progress) override;
    void OnEnabled() override;
    // Replaces whatever the bar plays, and returns it to the pool at the end.
    void PlayFillAnimation(float to);
    // These do nothing while it fills or shows, and end with the bar hidden but kept.
    void PlayShowAnimation() { PlayShowAnimationWhile({}); }
    void PlayShowAnimationWhile(std::function<bool()> condition);
    void ShowWords(bool shown);  // in the title, before the numbers
    void Reset() override;

    bool IsFilling() const { return tween.IsActive(); }
    bool IsHidden() const { return hidden; }

    Event<> CompleteEvent;  // a fill has faded, or its entity is gone; it goes to its pool next

protected:
    virtual const ProgressBarAnimation& Config() const = 0;

private:
    Routine Show(std::function<bool()> condition);
    Routine Fill(float to);
    void Begin(Routine next);
    void Halt();
    void Complete();
    void OnTargetLost() override { Complete(); }

    float max = 0, current = 0;
    bool hidden = true;
    bool onlyNumbers = false;  // in the title
    bool fadingFromShow = false;
    RoutineRef sequence;
    Tween tween;
};

class GrowProgressBar : public AnimatedProgressBar {
    const ProgressBarAnimation& Config() const override;
};
class HealProgressBar : public AnimatedProgressBar {
    const ProgressBarAnimation& Config() const override;
};
class ProductionProgressBar : public AnimatedProgressBar {
    const ProgressBarAnimation& Config() const override;
};

// Counts life force towards what a mist needs. It only climbs, and stays.
class MistProgressBar : public GameProgressBar {
public:
    Orvalib::LocalizationKey key;  // of the title: {0} of {1}
    bool pauseAnimations = false;
    FIELDS(MistProgressBar, Inherited<GameProgressBar>(*this), key, pauseAnimations)

    void Init(int current, int max);
    void PlayFillAnimation(int value);
    void Reset() override;

    Event<> CompleteEvent;

private:
    Routine Fill();
    void Display(float value);

    int max = 0, to = 0;
};

// Hands out bars. A kind without a template, or with one of another class, gives none.
class ProgressBarsController : public EffectsController {
public:
    template <class T = GameProgressBar>
    T* ShowBar(ProgressBarTypes type, GameEntity& entity) {
        T* bar = TryCreateBar<T>(type);
        if (bar) Follow(*bar, entity);
        return bar;
    }
    template <class T = GameProgressBar>
    T* ShowBar(ProgressBarTypes type, Vector3 position) {
        T* bar = TryCreateBar<T>(type);
        if (bar) bar->Root().SetPosition(position);
        return bar;
    }
    template <class T = GameProgressBar>
    T* TryCreateBar(ProgressBarTypes type) {
        return Take<T>(TemplateOf(type));
    }
    void HideBar(GameProgressBar& bar) { bar.RemoveToPool(); }

private:
    static Symbol TemplateOf(ProgressBarTypes type);
    static void Follow(GameProgressBar& bar, GameEntity& entity);
};

// The bars of one system's entities: a click shows an entity's bar for as long as it is selected. Whether an entity is
// to have one, and how far it is, the system says: none means no bar. Without views it shows nothing.
//
//     ProgressBarStrategy bars{ProgressBarTypes::grow, [](GameEntity& e) { return e.Get<Growing>()->GetProgress(); }};
class ProgressBarStrategy {
public:
    using Progress = std::function<std::optional<float>(GameEntity& entity)>;
    ProgressBarStrategy(ProgressBarTypes type, Progress progress) : type(type), progress(std::move(progress)) {}

    // Called on a click. Returns false if the entity is to have no bar.
    bool Check(GameEntity& entity);
    // Called whenever the entity's progress has advanced.
    void UpdateProgressBar(GameEntity& entity);
    void UpdateAll();
    // Animates the bar from `progressBefore` to the present progress, after a leap such as rain gives.
    void PlayLeap(GameEntity& entity, float progressBefore);
    void KillBar(const GameEntity& entity);

private:
    struct Held {
        GameEntity* entity = nullptr;
        Ref<AnimatedProgressBar> bar;
        Subscription completion;
    };

    AnimatedProgressBar* GetBar(GameEntity& entity, float shown);

    ProgressBarTypes type;
    Progress progress;
    OrderedMap<const GameEntity*, Held> barsMap;
};

}  // namespace Game
