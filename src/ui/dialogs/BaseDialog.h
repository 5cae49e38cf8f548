#pragma once

#include "analytics/AnalyticsValue.h"
#include "engine/ui/Button.h"
#include "framework/assets/BaseAssetComponent.h"
#include "game/data/SfxFwd.h"
#include "ui/hud/HudViewId.h"

namespace UI {

// What lies under a large dialog is blurred.
ENUM(DialogType, large, small)
// How a dialog comes and goes by itself. One whose template brings an animation of its own says None.
ENUM(DialogMotion, Pop, Fade, None)

// What all dialogs share: their switches, and the steps of showing and hiding. A dialog derives from Dialog (Dialog.h)
// and is opened by the DialogManager. Its hooks run in this order:
//
//   OnSetData  when it is created, also if it then waits in the queue
//   Prepare    when it appears
//   OnShown    when its ShowCoroutine has ended
//   OnHiding   when Hide is called; `whileShown` ends after it
//   OnHidden   when its HideCoroutine has ended
class BaseDialog : public Orvalib::BaseAssetComponent {
public:
    BaseDialog();

    // ---- Set in the template ----
    Ref<SceneObject> dialogContent;  // what a DialogCacher on the same object replaces by a picture
    Ref<Button> closeButton;
    DialogType dialogType = DialogType::small;
    DialogMotion motion = DialogMotion::Pop;

    bool backButtonClosesDialog = false;
    bool tapOnShadowClosesDialog = false;
    std::int64_t tapOnShadowClosesDialogActiveDelay = 0;  // milliseconds
    bool showShadow = true;
    bool transparentShadow = false;  // it takes touches, but neither dims nor blurs
    bool pauseGame = true;
    bool hideWithAnimation = false;  // Hide waits for HideCoroutine
    bool belongsToStage = false;     // it goes when the player leaves the stage, also while it waits in the queue
    Game::Sfx showDialogSfx, hideDialogSfx;

    // The HUD views that must be, and that may stay, on the screen while it is on top.
    std::vector<HudViewId> hudRequired, hudAllowed;
    bool changeHUDInstantly = false, changeHUDInstantlyOnExit = false;

    FIELDS(BaseDialog, Optional(dialogContent), Optional(closeButton), dialogType, motion, backButtonClosesDialog,
           tapOnShadowClosesDialog, tapOnShadowClosesDialogActiveDelay, showShadow, transparentShadow, pauseGame,
           hideWithAnimation, belongsToStage, showDialogSfx, hideDialogSfx, Named("HudRequired", hudRequired),
           Named("HudAllowed", hudAllowed), changeHUDInstantly, changeHUDInstantlyOnExit)

    // Anybody may call it, at any time and more than once. A dialog that waits in the queue is never shown.
    void Hide();

    bool IsShown() const { return isShown; }  // from OnShown until it has hidden
    bool IsOnForeground() const { return onForeground; }
    bool WasShownAndClosed() const { return wasShownAndClosed; }
    std::int64_t Lifetime() const;  // milliseconds since it appeared
    const std::optional<std::string>& CurrentTabName() const { return currentTabName; }

    virtual HudViewId HudRequired() const;
    HudViewId HudAllowed() const;

    std::string AnalyticsName() const override { return assetKey.name; }
    virtual Orvalib::AnalyticsValue AnalyticsDescription() const { return {}; }

    Event<const std::string&> TabOpenEvent;
    Event<BaseDialog&> HiddenEvent;

    void OnDestroyed() override;

protected:
    virtual void Prepare() {}
    virtual Routine ShowCoroutine() { co_return; }
    virtual void OnShown() {}
    virtual void OnHiding() {}
    virtual Routine HideCoroutine();  // the animator's "Disappear"
    virtual void OnHidden() {}

    // Another dialog has opened above it, or has closed again. An override calls these first.
    virtual void ToBackground(DialogType newcomer);
    virtual void ToForeground();

    virtual void OnCloseButton() { Hide(); }
    virtual void OnShadowTap();
    virtual void BackButtonAction();

    // Listens to a button until the dialog begins to hide.
    template <class Clickable, class Handler>
    void OnClick(const Ref<Clickable>& button, Handler handler) {
        whileShown += Ref(button->Object().template Get<Button>())->ClickEvent.Subscribe(std::move(handler));
    }
    void LogTabOpen(const std::string& tabName);

    Subscriptions whileShown{this};

private:
    friend class DialogManager;
    enum class State { Closed, Waiting, Open, Hiding };

    void Show();
    void TakeBackKey();
    Routine RunShowing();
    Routine RunHiding();
    void FinishHiding();

    State state = State::Closed;
    bool isShown = false, wasShownAndClosed = false, onForeground = false, isDestroyed = false;
    UnixMoment openTimestamp;
    RealMoment openedAt;
    std::optional<std::string> currentTabName;
    RoutineRef showing;
    Subscription backKey;
};

}  // namespace UI
