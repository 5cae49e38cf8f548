#pragma once

#include "ui/elements/ListScroller.h"
#include "wiki/ui/DragonBookCards.h"

namespace App {

// A garden may have hundreds of keepers, so only the cards in view exist.
class DragonCardsList
    : public UI::ListScrollerContextable<Ref<Game::GameEntity>, DragonCardsPanel, DragonBookDragonView> {};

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
    void ShowTooltip(UI::LocUsage usage, Button& source);

    // While another dialog covers the book, new eggs wait for their cards.
    void ToBackground() { isCovered = true; }
    void ToForeground();

    Event<Game::EntityType> BuyEggClickedEvent;
    Event<const DragonCardItem&> MergeClickedEvent;

    void OnCreated() override;
    void OnDestroyed() override { additions.End(); }

private:
    void OnDragonAdded(Game::GameEntity& entity);
    void ShowEggs();
    void MakeRoomForEggs();

    std::shared_ptr<DragonChainInfo> data;
    Subscription additions;
    std::vector<Ref<UI::UiCompositeView<Game::GameEntity>>> eggCards;
    DragonChainInfo::EntityRefs createdEntities;
    bool isCovered = false;
};

}  // namespace App
