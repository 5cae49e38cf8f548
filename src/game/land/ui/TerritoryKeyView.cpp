#include "engine/animation/Animator.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Slider.h"
#include "game/data/StageUtils.h"
#include "game/land/MistController.h"
#include "game/land/TerritoriesController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/views/entity/GameEntityViewComponent.h"
#include "ui/elements/Binder.h"
#include "ui/features/LifeForceViews.h"
#include "ui/features/PriceView.h"
#include "ui/tooltips/GemQuestion.h"

using namespace Game;

namespace UI {
namespace {

TerritoryKeyController& Keys() { return *GameManager::current->Get<TerritoryKeyController>(); }
MistController& Mists() { return *GameManager::current->mistController; }

// "Power 11/38": what the strongest mist of the key's territory asks for. The data is the territory's name.
class TerritoryRequiredLifeForceTextView : public AbstractRequiredLifeForceTextView<std::string> {
    int GetRequiredLifeForce() const override {
        return Mists().TryGetMistPower(Mists().GetMaxMistName(*data)).value_or(0);
    }
};

// The bar of the repair. When it shows for the first time, its tooltip opens by itself for a moment.
class ReworkBarView : public TooltipSwitcher {
public:
    bool canStartFirstShowAnimation = false;

    void Subscribe() override {
        TooltipSwitcher::Subscribe();
        if (std::exchange(canStartFirstShowAnimation, false)) StartRoutine(FirstShow());
    }

private:
    Routine FirstShow() {
        ShowTooltip();
        co_await GameSeconds(3);
        // It stays open while "Sure?" is asked.
        if (!tooltip->FirstInTree<GemQuestion>(SceneObject::Inactive::Include)->IsTooltipVisible()) HideTooltip();
    }
};

// A landmark: a ruin until it is revived, under a sign that tells what it waits for. The sign's own state machine
// chooses among the power that is needed, the bar of the repair, and the button that restores it.
class TerritoryKeyView : public GameEntityViewComponent, public IUpdatable {
public:
    Ref<SpriteRenderer> picture;
    Sprite ruin, revived;
    Ref<Animator> sign;
    Ref<UiCompositeView<TerritoryKey>> uiCompositeView;
    Ref<TerritoryRequiredLifeForceTextView> requiredPower;
    Orvalib::LocalizationKey progressBarKey;
    Ref<Slider> progressBar;
    Ref<Label> progressLabel;
    Ref<Button> restoreButton;
    Ref<PriceView> priceButton;
    Ref<ReworkBarView> reworkBarView;
    FIELDS(TerritoryKeyView, picture, ruin, revived, sign, uiCompositeView, requiredPower, progressBarKey, progressBar,
           progressLabel, restoreButton, priceButton, reworkBarView)

    void Subscribe() override {
        whileShown += restoreButton->ClickEvent.Subscribe([this] { Keys().TryRevive(*gameEntity); });
        whileShown +=
            priceButton->Object().Get<GemQuestion>()->BuyEvent.Subscribe([this] { Keys().RestoreForPay(*gameEntity); });
        whileShown += GameManager::current->Get<TerritoriesController>()->TerritoryStateUpdateEvent.Subscribe(
            [this](const std::string& name, TerritoryState state) {
                if (state == TerritoryState::Clean && Key() && name == Key()->territory)
                    reworkBarView->canStartFirstShowAnimation = true;
            });
    }

    void OnWorldUpdate() override {
        static const Symbol locked = "Locked", withInfo = "LockedWithInfo", ready = "Ready", done = "Revived";
        const TerritoryKey* key = Key();
        if (!key) return;
        sign->SetBool(locked, key->isManuallyLocked || key->locked);
        sign->SetBool(withInfo, !key->isManuallyLocked && key->lockedWithInfo);
        sign->SetBool(ready, key->ReadyToRevive());
        sign->SetBool(done, key->revived);
        if (key->revived) picture->sprite = revived;
        if (key->jobDone == cachedValue) return;

        ShowWork(*key);
        tween.Kill();
        tween = Tween::Value(*this, progressBar->NormalizedValue(), key->Progress(), 1,
                             [this](float share) { progressBar->SetNormalizedValue(share); });
        if (key->jobDone >= key->jobRequired) reworkBarView->HideTooltip();
    }

private:
    TerritoryKey* Key() const { return gameEntity->Get<TerritoryKey>(); }

    void OnInit(GameEntity&) override {
        TerritoryKey* key = Key();
        if (!key) return;
        sign->Object().SetActive(StageUtils::CurrentLevelType() != GameLevelType::Editor);  // there it takes clicks
        uiCompositeView->SetData(key);
        requiredPower->SetData(key->territory);
        progressBar->SetNormalizedValue(key->Progress());
        ShowWork(*key);
        picture->sprite = key->revived ? revived : ruin;
    }

    void ShowWork(const TerritoryKey& key) {
        cachedValue = key.jobDone;
        progressLabel->SetText(Orvalib::Loc::Str(progressBarKey, key.jobDone, key.jobRequired));
        priceButton->SetPrice(TerritoryKeyController::RevivePrice(key));
    }

    int cachedValue = 0;
    Tween tween;
};

COMPONENT(TerritoryRequiredLifeForceTextView)
COMPONENT(ReworkBarView)
COMPONENT(TerritoryKeyView)

}  // namespace

COMPOSITE(TerritoryKeyUiCompositeView, TerritoryKey)

BINDER(TerritoryKeyMistDialogHandler, [](Button& button, const TerritoryKey& key) {
    return button.ClickEvent.Subscribe([&key] { Mists().ShowMistDialog(Mists().GetMaxMistName(key.territory)); });
})

BINDER(TerritoryKeyDPLabelToggle,
       [](SceneObject& content, const TerritoryKey& key) { content.SetActive(TerritoryKeyController::Glows(key)); })

}  // namespace UI
