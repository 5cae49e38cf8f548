#include "economy/market/ui/ProductCardView.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Canvas.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"

namespace App {

void MarketPurchaseEffect::Play(Game::EntityType type) {
    StopRoutine(playing);
    playing = StartRoutine(Run(type));
}

Routine MarketPurchaseEffect::Run(Game::EntityType type) {
    const Ref animation = Object().Get<ClipPlayer>();
    container->SetEntity(type);
    animation->Play();
    co_await Until([&] { return !animation->IsPlaying(); });
    container->Clear();
}

// Also in the middle of the jump: the card may come back, and would still have its tick.
void MarketPurchaseEffect::End() {
    StopRoutine(playing);
    Object().Get<ClipPlayer>()->SetNormalizedTime(1);
    container->Clear();
}

COMPONENT(MarketPurchaseEffect)
COMPONENT(ProductCardView)
COMPOSITE(ProductCardLockView, bool)
COMPOSITE(ProductCardIndexView, int)

COMPOSITE(GemCardReward, BonusEntity)
BINDER(GemCardRewardEntity, [](UI::UiEntityView& view, const BonusEntity& bonus) { view.SetEntity(bonus.type); })
BINDER(GemCardRewardCount,
       [](Label& label, const BonusEntity& bonus) { label.SetText(fmt::format("X{}", bonus.count)); })

void FillBonuses(SceneObject& list, const Game::EntitiesListDescription& entities) {
    std::vector<BonusEntity> bonuses;
    for (const auto [type, count] : entities) bonuses.push_back({type, count});
    UI::FillList(list, bonuses);
}

void ProductCardView::SetIndex(int index) {
    if (auto* indexView = Feature<ProductCardIndexView>()) indexView->SetData(index);
}

void ProductCardView::SetLocked(bool locked) {
    if (auto* lockView = Feature<ProductCardLockView>()) lockView->SetData(locked);
}

void ProductCardView::SetArrowPointer(bool shown) { UI::EffectOf(*arrowTarget).SetArrowPointer(shown); }

void ProductCardView::PlayEntrance(float delay) {
    CanvasGroup& group = *Ref(Object().Get<CanvasGroup>());
    RectTransform& rectangle = Rectangle();
    const auto show = [&group, &rectangle](float share) {
        group.alpha = share;
        rectangle.nudge.y = -24 * (1 - share);
    };
    show(0);
    Tween::Value(*this, 0.f, 1.f, 0.2f, show).SetDelay(delay);
}

void ProductCardView::ShowPurchaseEffect() {
    if (auto* purchaseEffect = Object().FirstInTree<MarketPurchaseEffect>())
        purchaseEffect->Play(Data()->PreviewEntityType());
}

void ProductCardView::OnSendToPool() {
    Tween::KillAll(*this, true);
    SetArrowPointer(false);
    ClearData();
}

}  // namespace App
