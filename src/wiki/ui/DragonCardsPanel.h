#pragma once

#include "ui/elements/ListScroller.h"
#include "wiki/ui/DragonBookCards.h"

namespace App {

// A garden may have hundreds of keepers, so only the cards in view exist.
class DragonCardsList
    : public UI::ListScrollerContextable<Ref<Game::GameEntity>, DragonCardsPanel, DragonBookDragonView> {
    DragonBookDragonView& CreateRenderer(const Ref<Game::GameEntity>& keeper, int index) override;
    void RemoveRenderer(DragonBookDragonView& card) override;
    void OnDataSet() override;

    // Cards that have scrolled away wait out of sight and stay switched on, because switching a card allocates.
    // So does changing its figure, and therefore a card is reused only for a keeper of the same type.
    std::vector<Ref<DragonBookDragonView>> parked;
};

// The page of the keeper book: the eggs of one kind with a card that leads to more, and after them its keepers.
class DragonCardsPanel : public Component {
public:
    Ref<RectTransform> mainEggsContainer;
    Ref<SceneObject> dragonEggContainer, buyEggCard;
    Ref<Button> buyEggButton;
    Ref<UI::UiEntityView> buyEggPreview;
    Ref<DragonCardsList> dragonCards;
    Ref<UI::DragonTooltipView> staminaTooltip, powerTooltip;  // outside the scrolling part, which would cut them

    FIELDS(DragonCardsPanel, mainEggsContainer, dragonEggContainer, buyEggCard, buyEggButton, buyEggPreview,
           dragonCards, staminaTooltip, powerTooltip)

    void SetData(std::shared_ptr<DragonChainInfo> chain);
    const DragonChainInfo& Chain() const { return *data; }
    void ScrollTo(Game::GameEntity& entity);
    void DealCards();  // lets the keepers' cards pop up one after the other
    void ShowTooltip(UI::LocUsage usage, Button& source);

    // While another dialog covers the book, new eggs wait for their cards.
    void ToBackground() { isCovered = true; }
    void ToForeground();

    Event<Game::EntityType> BuyEggClickedEvent;
    Event<const DragonCardItem&> MergeClickedEvent;
    Event<> RefreshedEvent;  // keepers or eggs have come or gone while the page was open

    void OnCreated() override;
    void OnLateUpdate() override;
    void OnDestroyed() override { changes.Clear(); }

private:
    void Refresh();
    void ShowEggs();
    void ShowKeepers();
    void MakeRoomForEggs();

    std::shared_ptr<DragonChainInfo> data;
    Subscriptions changes;
    std::vector<Ref<DragonBookEggView>> eggCards;
    DragonChainInfo::EntityRefs createdEntities;
    bool isCovered = false, isOutdated = false;
};

}  // namespace App
