#pragma once

#include "economy/purchases/ui/ProductView.h"
#include "engine/animation/Animator.h"
#include "game/player/Reward.h"
#include "ui/features/CustomButtonUiView.h"

namespace App {

// Info shows the back of the card.
ENUM(LevelRewardCardState, Info, Chosen, Available)

// One reward of a won level. It shows its state; the RewardsItemsList decides it.
class RewardCardView : public UI::UiElementFeature {
public:
    Ref<ProductView> productView;
    Ref<Button> check, info;
    Ref<UI::CustomButtonUiView> buy;
    Ref<RectTransform> flyView;  // the picture of the reward, from which a chest sets out
    Ref<Animator> animator;
    Ref<Image> sky;
    Ref<SceneObject> noRoom;         // tells why a chest has a price
    Sprite chestSky, purpleStarSky;  // all other things have the sky of their rarity
    FIELDS(RewardCardView, productView, check, info, buy, flyView, animator, sky, noRoom, chestSky, purpleStarSky)

    const SharedReward& GetReward() const { return reward; }
    void SetReward(SharedReward value);

    LevelRewardCardState State() const { return state; }
    void SetState(LevelRewardCardState value);
    // A card can only change to Available, or from Available to another state.
    bool IsTransitionLegit(LevelRewardCardState to) const {
        return (state == LevelRewardCardState::Available) != (to == LevelRewardCardState::Available);
    }
    // Whether the reward, once taken, cannot be given back.
    bool IsFixed() const { return fixed; }
    void SetFixed();

    Event<RewardCardView&> ClickedEvent, InfoClickedEvent;

private:
    void Subscribe() override;

    SharedReward reward;
    LevelRewardCardState state = LevelRewardCardState::Available;
    bool fixed = false;
};

// The cards of a level's rewards. Taking one buys its reward at once, and giving it back refunds it.
class RewardsItemsList : public Component {
public:
    void SetList(const SharedRewards& rewards);
    void Preselect(const Reward& reward, bool fixed);

    const std::vector<Ref<RewardCardView>>& Cards() const { return rewardItemViews; }
    // The selected rewards, in the order in which they were taken.
    SharedRewards SelectedRewards() const;
    RewardCardView* FirstNotTaken() const;

    // Whether a tutorial makes the player take all cards, pointing at the next one.
    static bool IsTutorial();

    Event<> SelectionChangeEvent;

    void OnEnabled() override;

private:
    RewardCardView* FindCard(const IProduct& product) const;
    void OnItemClick(RewardCardView& card);
    void OnInfoClick(RewardCardView& card);
    void TryTake(RewardCardView& card);
    void Select(RewardCardView& card);
    void GiveBack(RewardCardView& card);
    void UpdateArrowPointers();

    std::vector<Ref<RewardCardView>> rewardItemViews, selectedCards;
};

}  // namespace App
