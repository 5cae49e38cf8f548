// The two ways into the album: the button of the HUD, and that of the info panel.
#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameEntity.h"
#include "game/views/sound/SoundManager.h"
#include "ui/features/NotificationView.h"
#include "ui/info/EntityInfoPanel.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/ui/Discovery.h"
#include "wiki/ui/WikiManager.h"

#include "game/data/EntityDescription.h"

using namespace Game;
using namespace UI;

namespace App {

// It is lit while a card waits to be turned, and discoveries fly into it.
class WikiHudView : public BaseHudView {
public:
    Ref<ButtonUiView> button;
    Ref<NotificationView> notificationLabel;
    FIELDS(WikiHudView, button, Optional(notificationLabel))

    HudViewId Id() const override { return HudViewId::Wiki; }

private:
    void Subscribe() override {
        whileEnabled += button->ClickEvent.Subscribe([] { AppManager::wikiManager->ShowWiki(); });
        whileEnabled += AppManager::knownEntitiesController->UpdateEvent.Subscribe([this] { CheckVisibility(); });
        whileEnabled += WikiButtonPlace::Current().ArrivedEvent.Subscribe([this](EntityType) {
            Effect().PlaySplash();
            SoundManager::PlayNews(Sfx::ui_wiki_discover, Sfx::sfx_new_item_tick);
        });
        WikiButtonPlace::Current().button = &Rectangle();
        CheckVisibility();
    }

    void CheckVisibility() {
        const bool hasNew = AppManager::knownEntitiesController->HasNewEntities();
        if (Effect().Highlighted() != hasNew) Effect().SetHighlighted(hasNew);
        if (notificationLabel) notificationLabel->SetAlert(hasNew);
    }
};

// Leads to the card of the selected thing. It stands on the panel's object,
// because the button is switched off for a thing without a card.
class OpenWikiButton : public UiElementFeature {
public:
    Ref<ButtonUiView> button;
    FIELDS(OpenWikiButton, button)

    void SetEntity(const GameEntity* entity) {
        type = entity && entity->description.wikiEntityConfig.showInWiki ? entity->Type() : EntityType();
        button->Object().SetActive(static_cast<bool>(type));
    }

private:
    void Init() override {
        untilDestroyed +=
            Object().Get<EntityInfoPanel>()->EntityChangedEvent.Subscribe([this](auto* entity) { SetEntity(entity); });
        untilDestroyed += button->ClickEvent.Subscribe([this] { AppManager::wikiManager->ShowEntity(type); });
    }

    EntityType type;
};

COMPONENT(WikiHudView)
COMPONENT(OpenWikiButton)

}  // namespace App
