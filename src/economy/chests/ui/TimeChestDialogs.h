#pragma once

#include "economy/chests/TimeChestManager.h"
#include "economy/chests/ui/TimeChestCard.h"
#include "economy/purchases/ui/ProductView.h"
#include "engine/ui/Toggle.h"
#include "ui/dialogs/Dialog.h"

namespace App {

// The storage: a card for each place. One clock runs at a time, and the other chests wait for it.
class TimeChestsDialog : public UI::Dialog<> {
public:
    Ref<SceneObject> cardsContainer;
    FIELDS(TimeChestsDialog, Inherited<BaseDialog>(*this), cardsContainer)

private:
    void Prepare() override;
    void UpdateCards();

    std::vector<TimeChestCard*> cards;
};

// Warns before a level that all places are taken. It answers exactly once: no, unless the player agrees or frees a
// place.
class TimeChestAlertDialog : public UI::Dialog<TimeChestAlert> {
public:
    Ref<Button> confirm, storage;
    Ref<Toggle> doNotShowToggle;
    Ref<ProductView> productView;
    FIELDS(TimeChestAlertDialog, Inherited<BaseDialog>(*this), confirm, storage, doNotShowToggle, productView)

private:
    void Prepare() override;
    void OnHiding() override { Reply(false); }
    void Confirm();
    void Reply(bool mayStart);
};

}  // namespace App
