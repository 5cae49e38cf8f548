// What the counter of energy has beyond the others.

#include "app/AppManager.h"
#include "app/localization/TimeFormat.h"
#include "economy/energy/EnergyManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "ui/elements/UiElement.h"

using App::AppManager;

namespace UI {
namespace {

// The minutes and seconds until the next unit. It hides while the storage is full.
class EnergyTimerView : public UiElementFeature {
public:
    Ref<SceneObject> content;
    Ref<Label> textTime;
    FIELDS(EnergyTimerView, content, textTime)

private:
    void Subscribe() override {
        whileEnabled +=
            AppManager::energyManager->ReplenishTimerEvent.Subscribe([this](std::int64_t left) { UpdateView(left); });
        UpdateView(AppManager::energyManager->TimeToReplenish());
    }

    void UpdateView(std::int64_t timeRemains) const {
        content->SetActive(timeRemains > 0);
        if (timeRemains > 0) textTime->SetText(App::TimeFormat::Custom(timeRemains, "mm\\:ss"));
    }
};

// Plays its clip whenever energy has come back.
class EnergyReplenishAnimator : public UiElementFeature {
public:
    Ref<ClipPlayer> animation;
    FIELDS(EnergyReplenishAnimator, animation)

private:
    void Subscribe() override {
        whileEnabled += AppManager::energyManager->ReplenishEvent.Subscribe([this] { animation->Play(); });
    }
};

}  // namespace

COMPONENT(EnergyTimerView)
COMPONENT(EnergyReplenishAnimator)

}  // namespace UI
