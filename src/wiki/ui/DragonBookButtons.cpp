// The ways into the keeper book: the button of the HUD, and that of the info panel.
#include "game/core/BaseGameController.h"
#include "ui/features/NotificationView.h"
#include "ui/info/EntityInfoPanel.h"
#include "wiki/ui/DragonBookDialog.h"

using namespace Game;
using namespace UI;

namespace App {

// It counts the kinds of keepers that can merge, and is lit while there is one.
class DragonBookHudView : public BaseHudView {
public:
    Ref<ButtonUiView> btn;
    Ref<NotificationView> notification;
    FIELDS(DragonBookHudView, btn, notification)

    HudViewId Id() const override { return HudViewId::DragonBook; }

private:
    void Subscribe() override {
        DragonBookManager& book = *AppManager::dragonBookManager;
        notification->SetProvider(&book.notifier);
        whileEnabled += btn->ClickEvent.Subscribe([&book] { book.DoShow(); });
        whileEnabled += book.notifier.NotificationsUpdateEvent.Subscribe([this] { UpdateHighlight(); });
        UpdateHighlight();
    }
    void Unsubscribe() override { notification->ClearProviders(); }

    void UpdateHighlight() {
        Effect().SetHighlighted(AppManager::dragonBookManager->notifier.NotificationsCount() > 0);
    }
};

// Shows the book when it is asked for, also while its button is hidden.
class DragonBookOpener : public BaseGameController {
public:
    void Prepare() override {
        DragonBookManager& book = *AppManager::dragonBookManager;
        untilDisposed +=
            EntityInfoPanel::KeeperBookEvent.Subscribe([&book](GameEntity& keeper) { book.DoShow(&keeper); });
        untilDisposed += book.ShowEvent.Subscribe(
            [](const DragonBookData& data) { AppManager::dialogManager->ShowDialog<DragonBookDialog>(data, Above); });
    }
};

COMPONENT(DragonBookHudView)
WORLD_CONTROLLER(DragonBookOpener)

}  // namespace App
