#pragma once

#include "economy/chests/TimeChestDeposit.h"
#include "engine/ui/Button.h"
#include "ui/features/Labels.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"

namespace App {

// One place of the storage. It offers what its chest's state allows: to start the clock, to buy the rest, or to open
// it.
class TimeChestCard : public UI::UiElementFeature {
public:
    Ref<UI::UiEntityInfoView> preview;
    Ref<SceneObject> emptyLook, filledLook, lockedMarker;
    Ref<Image> frame, sky;
    Sprite plainFrame, readyFrame, waitingFrame, plainSky, readySky;

    Ref<SceneObject> stateLocked, stateUnlocking, stateUnlocked;
    Ref<Button> unlockButton, openButton;
    Ref<Label> unlockTime;
    Ref<SceneObject> firstNote;  // why this one takes less time than others that look the same
    Ref<UI::PriceView> skipButton;
    Ref<UI::TimerView> timer;
    Ref<Slider> progressBar;
    FIELDS(TimeChestCard, preview, emptyLook, filledLook, lockedMarker, frame, sky, plainFrame, readyFrame,
           waitingFrame, plainSky, readySky, stateLocked, stateUnlocking, stateUnlocked, unlockButton, openButton,
           unlockTime, firstNote, skipButton, timer, progressBar)

    // `locked`: another chest's clock is running. `focus`: the card shows the tutorial's arrow.
    void Show(SharedDeposit deposit, bool locked, bool focus);

private:
    void Init() override;
    void ShowTimeLeft();

    SharedDeposit deposit;  // none for an empty place
};

}  // namespace App
