#pragma once

#include "economy/daily/DailyRewardCards.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "ui/elements/DataViews.h"
#include "ui/tools/AnimationHooks.h"

namespace App {

// The card of one day. Its title side shows the state of the gift, its info side what else may be in it. A card that
// changes does so out of sight: it hides, takes the new data and comes back.
class DailyRewardCardView : public UI::UiCompositeView<DailyRewardCard>, public UI::IAnimationExitListener {
public:
    Ref<Button> buttonClaim, buttonInfo;
    Ref<Animator> animator;  // turns and hides the card
    Ref<Animator> labels;    // dresses its title side
    Ref<ClipPlayer> claimEffect;
    FIELDS(DailyRewardCardView, buttonClaim, buttonInfo, animator, labels, claimEffect)

    // Shows this card, or plays the leaving animation for null.
    void Show(const DailyRewardCard* card);
    // Turns it over after some seconds, unless it is changing then.
    Routine Flip(float delay = 0);

    std::function<void(int day)> onClaim;
    std::function<void(const DailyRewardCard& card)> onObsolete;  // its leaving animation has ended

private:
    enum class ViewState { Title, Info, Hidden };

    void Subscribe() override;
    void OnSendToPool() override;
    void OnAnimationExit(Symbol) override { BecomeHidden(); }

    void Apply(const DailyRewardCard& card);
    void SetViewState(ViewState state);
    void ShowLabels();
    void Claim();
    Routine HideAfterClaimEffect();
    void BecomeHidden();

    ViewState currentViewState = ViewState::Title;
    bool isChanging = false;
    std::optional<DailyRewardCard> bufferedData;  // what it shows after the change
};

}  // namespace App
