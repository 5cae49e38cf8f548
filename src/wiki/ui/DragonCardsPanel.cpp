#include "wiki/ui/DragonCardsPanel.h"

#include "engine/core/ComponentClass.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "ui/elements/FillList.h"
#include "ui/tools/RectTools.h"

using namespace Game;
using namespace UI;

namespace App {
namespace {

bool IsEgg(const Ref<GameEntity>& entity) { return entity && entity->Level() == 0; }

}  // namespace

COMPONENT(DragonCardsList)
COMPONENT(DragonCardsPanel)

DragonBookDragonView& DragonCardsList::CreateRenderer(const Ref<GameEntity>& keeper, int index) {
    const auto fitting = std::ranges::find_if(
        parked, [&](const auto& card) { return keeper && card->entityView->Entity() == keeper->Type(); });
    if (fitting == parked.end()) return ListScrollerContextable::CreateRenderer(keeper, index);
    DragonBookDragonView& card = **fitting;
    parked.erase(fitting);
    return card;
}

void DragonCardsList::RemoveRenderer(DragonBookDragonView& card) {
    constexpr float outOfSight = -10'000;
    card.ClearData();
    card.Object().name.clear();
    card.Rectangle().anchoredPosition.y = outOfSight;
    parked.push_back(&card);
}

void DragonCardsList::OnDataSet() {
    for (const auto& card : parked) ListScrollerContextable::RemoveRenderer(*card);
    parked.clear();
}

void DragonCardsPanel::OnCreated() {
    dragonCards->SetContext(this);
    untilDestroyed += buyEggButton->ClickEvent.Subscribe([this] { BuyEggClickedEvent.Raise(data->EggType()); });
    untilDestroyed += mainEggsContainer->SizeChangedEvent.Subscribe([this] { MakeRoomForEggs(); });
}

void DragonCardsPanel::SetData(std::shared_ptr<DragonChainInfo> chain) {
    data = std::move(chain);
    data->UpdateAllDragonInfo();
    changes.Clear();
    changes += data->UpdateEvent.Subscribe([this] { isOutdated = true; });
    changes += data->DragonAddedEvent.Subscribe([this](GameEntity& entity) {
        if (isCovered && IsEgg(&entity)) createdEntities.push_back(&entity);
    });
    createdEntities.clear();
    isOutdated = false;

    dragonCards->SetData({});
    dragonCards->ResetScroll();
    ShowEggs();
    ShowKeepers();
}

// The garden goes on behind the book, and a merge that began before it opened may end now.
void DragonCardsPanel::OnLateUpdate() {
    if (!isCovered) Refresh();
}

void DragonCardsPanel::Refresh() {
    if (!std::exchange(isOutdated, false)) return;
    ShowEggs();
    ShowKeepers();
    RefreshedEvent.Raise();
}

void DragonCardsPanel::ShowKeepers() {
    DragonChainInfo::EntityRefs keepers = data->Dragons();
    std::erase_if(keepers, IsEgg);
    dragonCards->SetData(keepers);
}

// The card that leads to the market shows only for a kind of which the garden has had an egg.
void DragonCardsPanel::ShowEggs() {
    DragonChainInfo::EntityRefs eggs = data->Dragons();
    std::erase_if(eggs, std::not_fn(IsEgg));
    const bool showBuy = data->HasHadEggs() && data->eggAvailableInMarket;
    mainEggsContainer->Object().SetActive(showBuy || !eggs.empty());
    buyEggCard->SetActive(showBuy);
    const EntityType basket = EntityFactory::BasketOfKeeper(data->chain.GetNextEntity(data->EggType()));
    if (showBuy) buyEggPreview->SetEntity(EntityFactory::Current().ValidateType(basket) ? basket : data->EggType());
    eggCards = FillListOf<DragonBookEggView>(*dragonEggContainer, eggs, *this);
    mainEggsContainer->RebuildLayout();
    MakeRoomForEggs();
}

void DragonCardsPanel::MakeRoomForEggs() {
    const bool shown = mainEggsContainer->Object().IsActive();
    dragonCards->horizontalMarginLeft = shown ? static_cast<int>(mainEggsContainer->Size().x) + dragonCards->gap : 0;
    dragonCards->Rearrange();
}

void DragonCardsPanel::DealCards() {
    constexpr float gap = 0.04f;
    float delay = 0;
    for (DragonBookDragonView* card : dragonCards->Renderers()) card->PopUp(delay += gap);
}

void DragonCardsPanel::ToForeground() {
    isCovered = false;
    Refresh();
    float delay = 0;
    for (const auto& card : eggCards) {
        if (std::ranges::count(createdEntities, Ref(card->Data())) == 0) continue;
        card->PlayAppearance(delay);
        delay += AnimationsConfig::Current().dragonBookBuyEgg.gapBetweenCardAnimation;
    }
    createdEntities.clear();
}

void DragonCardsPanel::ScrollTo(GameEntity& entity) {
    const int keeper = dragonCards->FindItem([&](const Ref<GameEntity>& each) { return each.Get() == &entity; });
    if (keeper >= 0) return dragonCards->ScrollTo(keeper, false);

    const ScrollView& scroll = *dragonCards->scrollRect;
    for (const auto& card : eggCards)
        if (card->Data() == &entity)
            scroll.content->anchoredPosition.x = ScrollUtils::GetCenteredPosition(scroll, card->Rectangle()).x;
    dragonCards->Rearrange();
}

void DragonCardsPanel::ShowTooltip(LocUsage usage, Button& source) {
    const bool ofPower = usage == LocUsage::Power;
    (ofPower ? staminaTooltip : powerTooltip)->HideTip();
    DragonTooltipView& tooltip = *(ofPower ? powerTooltip : staminaTooltip);
    const auto corners = source.Rectangle().WorldCorners();
    tooltip.ShowTip();
    RectTransform& bubble = tooltip.Rectangle();
    bubble.nudge = {};
    bubble.RebuildLayout();
    bubble.Place();
    tooltip.Object().SetPosition({(corners[1] + corners[2]) / 2.f + Vector2(0, 24), 0});

    // Measured at its full size, for it has only begun to unfold. Its tail stays over the number.
    const Vector3 unfolded = std::exchange(tooltip.Object().localScale, Vector3(1));
    RectTools::KeepOnScreen(bubble);
    tooltip.Object().localScale = unfolded;
    RectTransform::Of(*tooltip.Object().FindChild("tail"))->nudge.x = -bubble.nudge.x;
}

}  // namespace App
