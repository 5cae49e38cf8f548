// The cheat buttons that stand in the templates of the game's own screens.

#include "app/AppManager.h"
#include "devtools/cheats/CheatManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Button.h"
#include "events/LiveEvent.h"
#include "events/location/LocationEventManager.h"
#include "game/player/CurrencyManager.h"
#include "game/quests/GameQuest.h"
#include "game/quests/GameQuestController.h"
#include "ui/elements/Binder.h"

using namespace Game;

namespace App {
namespace {

// Shows its view, which is inactive in the template, for as long as the cheat buttons are shown.
class CheatUIInitializer : public Component {
public:
    Ref<SceneObject> view;
    FIELDS(CheatUIInitializer, view)

    void OnEnabled() override {
        const auto follow = [this] { view->SetActive(CheatManager::CanShowUI()); };
        whileEnabled += CheatManager::ShowUIEvent.Subscribe(follow);
        whileEnabled += CheatManager::HideUIEvent.Subscribe(follow);
        follow();
    }
};

class WikiCheatPanel : public Component {
public:
    Ref<Button> buttonUnlockAll, buttonShowAll;
    FIELDS(WikiCheatPanel, buttonUnlockAll, buttonShowAll)

    void OnEnabled() override {
        whileEnabled += buttonUnlockAll->ClickEvent.Subscribe(
            [] { AppManager::cheatManager->ProcessCheatAction(CheatDataWiki{.unlockAll = true}); });
        whileEnabled += buttonShowAll->ClickEvent.Subscribe(
            [] { AppManager::cheatManager->ProcessCheatAction(CheatDataWiki{.showAll = true}); });
    }
};

}  // namespace

COMPONENT(CheatUIInitializer)
COMPONENT(WikiCheatPanel)

BINDER(LocationEventCurrencyCheatsView, [](Button& plusButton, const LiveEvent& event) {
    return plusButton.ClickEvent.Subscribe([currency = AppManager::locationEventManager->GetEventCurrency(
                                                event.GetId())] { AppManager::currency->ModifyBy(currency, 500); });
})

// For the garden's quests and a level's alike.
BINDER(CheatsQuestsSkip, [](Button& skipQuestButton, const GameQuest& quest) {
    return skipQuestButton.ClickEvent.Subscribe(
        [uid = quest.UID()] { GameQuestController::Current()->ForceComplete(uid); });
})

}  // namespace App
