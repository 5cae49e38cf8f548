#pragma once

#include "economy/purchases/MarketProduct.h"
#include "ui/elements/DataViews.h"
#include "ui/features/UiEntityView.h"

namespace App {

// What the cards of a tab may ask of it.
struct ProductsTabContext {
    Event<MarketProduct&> PurchaseEvent;
    Event<MarketProduct&> OpenEvent;  // one that quests have unlocked
    Event<> ShowQuestsEvent;
    Event<const MarketProduct&, SceneObject&> ExplainEvent;  // with its picture
    bool isQuestsHudEnabled = false;
};

// A copy of the bought thing jumps out of its card.
class MarketPurchaseEffect : public UI::UiViewWithData<MarketProduct> {
public:
    Ref<UI::UiEntityView> container;
    FIELDS(MarketPurchaseEffect, container)

    void Play(Game::EntityType type);

private:
    Routine Run(Game::EntityType type);
    void End();
    void OnClearData() override { End(); }
    void Unsubscribe() override { End(); }

    RoutineRef playing;
};

// One product in the market. It hands the product to the parts that its template has; those are in
// ProductCardParts.cpp, and for subscriptions in subscriptions/ui.
class ProductCardView : public UI::UiContextableCompositeView<MarketProduct, ProductsTabContext> {
public:
    Ref<SceneObject> arrowTarget;  // has a UiViewEffect
    FIELDS(ProductCardView, arrowTarget)

    // These pass their value to the card's int and bool views, if it has any.
    void SetIndex(int index);
    void SetLocked(bool locked);  // by a tutorial that points at another card
    void SetArrowPointer(bool shown);

    void PlayEntrance(float delay);
    void ShowPurchaseEffect();

private:
    void OnSendToPool() override;
};

// A thing that comes with a pack of gems or with a subscription's last day.
struct BonusEntity {
    Game::EntityType type;
    int count = 0;
};
void FillBonuses(SceneObject& list, const Game::EntitiesListDescription& entities);

}  // namespace App
