#include "ui/dialogs/BaseDialog.h"

#include <numeric>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/NativeFeaturesManager.h"
#include "engine/animation/Animator.h"
#include "game/views/sound/SoundManager.h"
#include "ui/dialogs/DialogCacher.h"
#include "ui/dialogs/DialogManager.h"

using namespace App;
using Game::SoundManager;

namespace UI {
namespace {

HudViewId UnionOf(const std::vector<HudViewId>& ids) {
    return std::accumulate(ids.begin(), ids.end(), HudViewId::None, std::bit_or());
}

}  // namespace

BaseDialog::BaseDialog() : showDialogSfx(Game::Sfx::ui_window_open), hideDialogSfx(Game::Sfx::ui_window_close) {}

HudViewId BaseDialog::HudRequired() const { return UnionOf(hudRequired); }

HudViewId BaseDialog::HudAllowed() const { return UnionOf(hudAllowed); }

std::int64_t BaseDialog::Lifetime() const { return openTimestamp.IsSet() ? clocks.unixTime - openTimestamp : 0; }

// A hook that fails must not leave a dialog that cannot be closed, so each runs under its own guard.
void BaseDialog::Show() {
    state = State::Open;
    openTimestamp = clocks.unixTime;
    openedAt = clocks.real;
    RequireComponent<CanvasGroup>().interactable = true;
    SoundManager::playSfx(showDialogSfx, true);
    if (closeButton) OnClick(closeButton, [this] { OnCloseButton(); });
    Guard([this] { Prepare(); }, this);
    // Prepare may have closed the dialog, or opened another one above it.
    if (state == State::Open && AppManager::dialogManager->Top() == this) Guard([this] { ToForeground(); }, this);
    if (state == State::Open) showing = StartRoutine(RunShowing());
}

Routine BaseDialog::RunShowing() {
    try {
        co_await ShowCoroutine();
    } catch (...) {
        LogException(this);
    }
    if (state != State::Open) co_return;
    isShown = true;
    OnShown();
}

void BaseDialog::Hide() {
    if (state == State::Waiting) {
        state = State::Closed;
        return HiddenEvent.Raise(*this);
    }
    if (state != State::Open) return;
    state = State::Hiding;
    StopRoutine(showing);
    Guard([this] { OnHiding(); }, this);
    whileShown.Clear();
    RequireComponent<CanvasGroup>().interactable = false;
    if (hideWithAnimation && IsActiveInTree()) {
        StartRoutine(RunHiding());
    } else {
        SoundManager::playSfx(hideDialogSfx, true);
        FinishHiding();
    }
}

Routine BaseDialog::HideCoroutine() {
    Animator* animator = Object().Get<Animator>();
    if (!animator) co_return;
    animator->SetTrigger("Disappear");
    SoundManager::playSfx(hideDialogSfx, true);
    co_await animator->WaitForAnimationEnd();
}

Routine BaseDialog::RunHiding() {
    try {
        co_await HideCoroutine();
    } catch (...) {
        LogException(this);
    }
    FinishHiding();
}

void BaseDialog::FinishHiding() {
    if (state == State::Closed) return;
    Guard([this] { OnHidden(); }, this);
    state = State::Closed;
    backKey.End();
    isShown = onForeground = false;
    wasShownAndClosed = true;
    HiddenEvent.Raise(*this);
}

// A dialog that somebody destroys instead of hiding it still leaves the stack, and whoever waits for it goes on.
void BaseDialog::OnDestroyed() {
    isDestroyed = true;
    if (std::exchange(state, State::Closed) == State::Closed) return;
    backKey.End();
    whileShown.Clear();
    HiddenEvent.Raise(*this);
}

void BaseDialog::ToBackground(DialogType newcomer) {
    onForeground = false;
    backKey.End();
    if (auto* cacher = Object().Get<DialogCacher>()) {
        cacher->target = dialogContent;
        cacher->ToBackground(newcomer == DialogType::large);
    }
}

void BaseDialog::ToForeground() {
    onForeground = true;
    if (auto* cacher = Object().Get<DialogCacher>()) cacher->ToForeground();
    TakeBackKey();
}

// The dialog on top swallows the back key even when it does nothing with it.
void BaseDialog::TakeBackKey() {
    backKey = AppManager::nativeFeatures->BackButton().PressEvent.Subscribe([this] {
        if (isShown && state == State::Open) Guard([this] { BackButtonAction(); }, this);
        return true;
    });
}

void BaseDialog::BackButtonAction() {
    if (backButtonClosesDialog) Hide();
}

// By the steady clock: a device's date that is set back must not keep a dialog open that only this tap closes.
void BaseDialog::OnShadowTap() {
    const double milliseconds = (clocks.real - openedAt) * 1000;
    if (tapOnShadowClosesDialog && isShown && milliseconds >= tapOnShadowClosesDialogActiveDelay) Hide();
}

void BaseDialog::LogTabOpen(const std::string& tabName) {
    currentTabName = tabName;
    TabOpenEvent.Raise(tabName);
    PVAnalyticsEvent(AEvent::dialogTabOpen, {{"context", AnalyticsName()}, {"item", tabName}}).Send();
}

}  // namespace UI
