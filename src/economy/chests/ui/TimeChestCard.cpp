#include "economy/chests/ui/TimeChestCard.h"

#include "app/AppManager.h"
#include "app/localization/TimeFormat.h"
#include "economy/chests/TimeChestManager.h"
#include "engine/core/ComponentClass.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/tooltips/GemQuestion.h"

namespace App {

COMPONENT(TimeChestCard)

void TimeChestCard::Init() {
    untilDestroyed += unlockButton->ClickEvent.Subscribe([this] {
        if (deposit->State() == TimeChestState::Locked) AppManager::timeChests->UnlockDeposit(deposit, false);
    });
    untilDestroyed += Ref(skipButton->Object().Get<UI::GemQuestion>())->BuyEvent.Subscribe([this] {
        AppManager::timeChests->UnlockDeposit(deposit, true);
    });
    untilDestroyed += openButton->ClickEvent.Subscribe([this] {
        if (deposit->unlocked) AppManager::timeChests->OpenDeposit(*deposit);
    });
    untilDestroyed += timer->TimerEvent.Subscribe([this] { ShowTimeLeft(); });
    timer->SetValueProvider([this] { return deposit ? std::max<std::int64_t>(deposit->TimeLeft(), 0) : 0; });
}

void TimeChestCard::Show(SharedDeposit shown, bool locked, bool focus) {
    using enum TimeChestState;
    deposit = std::move(shown);
    emptyLook->SetActive(!deposit);
    filledLook->SetActive(deposit != nullptr);
    UI::EffectOf(Object()).SetArrowPointer(deposit && focus && !locked);
    if (!deposit) return;

    const TimeChestState state = deposit->State();
    preview->SetEntity(deposit->ChestType());
    frame->sprite = locked ? waitingFrame : state == Unlocked ? readyFrame : plainFrame;
    sky->sprite = state == Unlocked ? readySky : plainSky;
    sky->look.grey = locked ? 0.85f : 0;
    lockedMarker->SetActive(locked);
    stateLocked->SetActive(!locked && state == Locked);
    stateUnlocking->SetActive(!locked && state == Unlocking);
    stateUnlocked->SetActive(!locked && state == Unlocked);
    firstNote->SetActive(deposit->isTutorial);
    unlockTime->SetText(TimeFormat::DHMSOnlyNonZero(deposit->TimeToUnlock()));
    ShowTimeLeft();
}

void TimeChestCard::ShowTimeLeft() {
    if (!deposit) return;
    progressBar->SetNormalizedValue(deposit->TimeProgress());
    skipButton->SetPrice(deposit->ForceOpenPrice());
}

}  // namespace App
