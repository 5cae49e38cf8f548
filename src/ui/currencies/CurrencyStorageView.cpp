/*
 * Shows one currency's amount as a number and a bar. Changes of the wallet and of the animation
 * flag both lead to Synchronize, which copies the wallet's amount unless an animation holds the
 * counter. During a hold, Count moves the number instead.
 */
#include "ui/currencies/CurrencyStorageView.h"

#include "app/AppManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "game/player/CurrencyManager.h"

using App::AppManager;

namespace UI {

COMPONENT(CurrencyStorageView)

void CurrencyStorageView::Subscribe() {
    whileEnabled += Feature<ButtonUiView>()->ClickEvent.Subscribe([this] { ClickEvent.Raise(currency); });
    whileEnabled +=
        AppManager::currency->GetStorage(currency).SimpleRead().UpdateEvent.Subscribe([this] { Synchronize(); });
    // When the last hold ends, this brings in the wallet changes that were passed over meanwhile.
    whileEnabled += animations.ChangedEvent.Subscribe([this](bool) { Synchronize(); });
    Synchronize();
}

bool CurrencyStorageView::Interactable() const { return Feature<ButtonUiView>()->Interactable(); }

void CurrencyStorageView::SetInteractable(bool interactable) { Feature<ButtonUiView>()->SetInteractable(interactable); }

Contribution CurrencyStorageView::AddAnimation(Owner animation) {
    // Only logged: the hold is still given, so the caller's counting works the same.
    if (!Visible()) LogError("{} Storage View is not active", currency);
    return animations.Hold(animation, true);
}

void CurrencyStorageView::Count(int delta) {
    currentValue += delta;
    Refresh();
}

void CurrencyStorageView::PlayBlinkAnimation() {
    if (Animator* animator = Object().Get<Animator>()) animator->SetTrigger("Fill");
}

void CurrencyStorageView::Synchronize() {
    if (animations.Composed()) return;
    currentValue = AppManager::currency->GetAmount(currency);
    Refresh();
}

void CurrencyStorageView::Refresh() {
    const int maximum = AppManager::currency->GetStorage(currency).Read().MaxAmount();
    // The maximum is raised to at least 1 to avoid dividing by 0. An amount of 18 out of 30 fills
    // 0.6 of the bar.
    slider->SetValue(static_cast<float>(currentValue) / static_cast<float>(std::max(maximum, 1)));
    slider->fill->Object().SetActive(currentValue > 0);
    // The running value falls below 0 when money is spent that is still flying to the counter.
    const int shown = std::max(currentValue, 0);
    textField->SetText(ShowMaxValue ? fmt::format("{}/{}", shown, maximum) : std::to_string(shown));
}

}  // namespace UI
