/*
 * Shows a locking view and sets a HUD filter while at least one owner asks for it and no dialog is
 * open. Require and Cancel change the owners, dialog events change the other condition, and all of
 * them end in UpdateView. That works out the state anew, so the order of the calls does not
 * matter.
 */
#include "ui/hud/ScreenLocker.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/hud/BaseGameUI.h"

namespace UI {

using StageScreenLocker = ScreenLocker;  // its name in templates
COMPONENT(StageScreenLocker)

ScreenLocker* ScreenLocker::Current() {
    const BaseGameUI* stageUI = BaseGameUI::Current();
    return stageUI ? stageUI->Object().FirstInTree<ScreenLocker>(SceneObject::Inactive::Include) : nullptr;
}

void ScreenLocker::Require(Owner responsibleObject, HudViewId hudFilter) {
    if (ScreenLocker* locker = Current()) {
        locker->responsibleObjects.Set(responsibleObject, hudFilter);
        locker->UpdateView();
    }
}

void ScreenLocker::Cancel(Owner responsibleObject) {
    if (ScreenLocker* locker = Current()) {
        locker->responsibleObjects.Remove(responsibleObject);
        locker->UpdateView();
    }
}

bool ScreenLocker::NeedLockScreen() const {
    return !responsibleObjects.Entries().empty() && !App::AppManager::dialogManager->HasDialog();
}

void ScreenLocker::OnEnabled() {
    whileEnabled += DialogManager::DialogShownEvent.Subscribe([this](BaseDialog&) { UpdateView(); });
    whileEnabled += DialogManager::AllDialogsHiddenEvent.Subscribe([this](BaseDialog&) { UpdateView(); });
    // Catches up with requests that came while the object was inactive and were only stored.
    UpdateView();
}

void ScreenLocker::UpdateView() {
    const bool locks = NeedLockScreen();
    // Unlocking twice is skipped, but locking is repeated, because a new owner may have changed
    // the composed filter.
    if (!IsActiveInTree() || (!locks && !view->IsActive())) return;
    view->SetActive(locks);
    HudController& hud = *BaseGameUI::Current()->hud;
    if (locks) {
        dialogCacher->ToBackground(false);
        hud.SetFilter(responsibleObjects.Composed(), this);
    } else {
        dialogCacher->ToForeground();
        hud.ClearFilter(this);
    }
}

}  // namespace UI
