// The views of the HUD that have to do with levels.

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/land/LifeForceController.h"
#include "game/player/CurrencyManager.h"
#include "levels/StartLevelManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/ScenarioFlags.h"
#include "ui/features/ButtonUiView.h"
#include "ui/hud/BaseHudView.h"

using namespace App;

namespace Game {
namespace {

// Tells how much of the life force that the map asks for is there.
class StartLevelLifeForceLock : public Component {
public:
    static constexpr int required = 5;

    Ref<Label> textField;
    FIELDS(StartLevelLifeForceLock, textField)

    void OnEnabled() override {
        LifeForceController& force = *GameManager::current->Get<LifeForceController>();
        const auto show = [this, &force] { textField->SetText(fmt::format("{}/{}", force.TotalForce(), required)); };
        whileEnabled += force.UpdateEvent.Subscribe(show);
        show();
    }
};

// Opens the map, and shows the energy that the player has for it.
class StartLevelHudView : public UI::BaseHudView {
public:
    Ref<UI::ButtonUiView> button;
    Ref<StartLevelLifeForceLock> lifeForceLock;
    Ref<Label> textEnergy;
    FIELDS(StartLevelHudView, button, lifeForceLock, textEnergy)

    UI::HudViewId Id() const override { return UI::HudViewId::LevelStartBtn; }

private:
    void Subscribe() override {
        whileEnabled += button->ClickEvent.Subscribe([this] {
            Effect().PlayIdle();
            AppManager::startLevelManager->ShowDialog();
        });
        whileEnabled +=
            AppManager::currency->GetStorage(CurrencyType::Energy).SimpleRead().UpdateEvent.Subscribe([this] {
                UpdateEnergy();
            });
        UpdateEnergy();
        whileEnabled += GameManager::current->gameScenarioController->SubscribeFlag(
            WorldFlag::LockLevelUntilPowerIs5, [this](bool locked) { UpdatePowerLock(locked); });
    }

    void UpdateEnergy() { textEnergy->SetText(std::to_string(AppManager::currency->GetAmount(CurrencyType::Energy))); }

    void UpdatePowerLock(bool locked) {
        lifeForceLock->Object().SetActive(locked);
        textEnergy->Object().Parent()->SetActive(!locked);  // the lock's plate takes its place
        button->SetInteractable(!locked);
        Effect().SetLocked(locked);
    }
};

// Puts the countdown under the HUD's filters. The time level's interface draws it.
class LevelTimerHudView : public UI::BaseHudView {
    UI::HudViewId Id() const override { return UI::HudViewId::LevelTimer; }
};

}  // namespace

COMPONENT(StartLevelLifeForceLock)
COMPONENT(StartLevelHudView)
COMPONENT(LevelTimerHudView)

}  // namespace Game
