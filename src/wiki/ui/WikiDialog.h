#pragma once

#include "game/data/GameEntityChain.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/NotificationView.h"
#include "wiki/ui/WikiEntityCardView.h"

namespace App {

struct WikiDialogData {
    Game::EntityType entity;  // whose card is in view at first
};

// One chain of the album, card by card. A new card lies face down; a tap turns it and pays its gems.
class WikiDialog : public UI::Dialog<WikiDialogData> {
public:
    Ref<Button> backButton;
    Ref<WikiItemsList> itemsList;
    Ref<Label> title;
    Ref<UI::NotificationView> buttonHomeNotification;

    FIELDS(WikiDialog, Inherited<BaseDialog>(*this), backButton, itemsList, title, buttonHomeNotification)

    const std::vector<WikiItemData>& Items() const { return items; }
    std::string AnalyticsName() const override { return "Wiki"; }

private:
    void OnSetData() override;
    void Prepare() override;
    void BackButtonAction() override;
    void AllowDescriptions();
    void OpenCard(WikiEntityCardView& card);
    void UpdateHomeBadge();

    const Game::GameEntityChain* entityChain = nullptr;
    std::vector<WikiItemData> items;
};

}  // namespace App
