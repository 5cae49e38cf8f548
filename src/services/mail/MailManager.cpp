#include "services/mail/MailManager.h"

#include "analytics/BaseAnalyticsManager.h"
#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/localization/PVLocalizationManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Desktop.h"
#include "framework/server/BackendServer.h"
#include "game/actions/GameEventHandler.h"
#include "game/data/EntityDescription.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/stage/GameStageController.h"
#include "scenarios/GameScenarioController.h"
#include "services/Gift.h"
#include "services/GiftLimits.h"
#include "ui/dialogs/DelayedDialogManager.h"

using namespace Orvalib;
using Game::GameEventHandler, Game::GameStageController;

namespace App {
namespace {

class MailStateManager : public StateManager<ContractState<MailState>> {
    std::string GetFileName() const override { return "MailManagerState"; }
};

// Presents of one type follow each other, and the types come in the order in which each first occurs.
std::vector<MailPresent> GroupPresents(const std::vector<MailPresent>& presents) {
    OrderedMap<std::string, std::vector<MailPresent>> groups;
    for (const MailPresent& present : presents) groups[present.type].push_back(present);
    std::vector<MailPresent> grouped;
    for (const auto [type, group] : groups) std::ranges::copy(group, std::back_inserter(grouped));
    return grouped;
}

bool AddTo(Gift& gift, const MailPresent& present) {
    const auto& [entityType, currencyType, productId, count] = present.description;
    const auto report = [&](const std::string& item, AnalyticsValue number) {
        PVAnalyticsEvent(AEvent::gotGift, {{"contentType", present.type}, {"item", item}, {"count", std::move(number)}})
            .Send();
        return true;
    };
    if (present.type == MailPresent::entity) return gift.AddThings(entityType, count) && report(entityType, count);
    if (present.type == MailPresent::currency) return gift.AddMoney(currencyType, count) && report(currencyType, count);
    return gift.AddProduct(productId) && report(productId, "1");
}

void CountIfMail(GameEventHandler& handler) { handler.CountIf(AppManager::mail->GetLettersCount() > 0); }

void FollowMail(GameEventHandler& handler) {
    handler.On(AppManager::mail->MailStateChangeEvent, [&handler] { CountIfMail(handler); });
}

const Game::GameActionSources sources{{Game::GameEvent::mail_received, FollowMail, CountIfMail}};

}  // namespace

APP_MODULE(MailManager, mail, connectionStarter, localization, analytics, resourceProvider)

Routine MailManager::Init() {
    untilDestroyed += mailBox.StateChangeEvent.Subscribe([this] {
        mailNotifier.SetCount(GetUnreadLettersCount());
        MailStateChangeEvent.Raise();
    });
    Object().Add<MailStateManager>().Init({&mailBox});
    mailNotifier.SetCount(GetUnreadLettersCount());
    StartRoutine(KeepAsking());
    StartRoutine(ShowNewLetter());
    return BaseAppModule::Init();
}

void MailManager::RequestMail() { StartRoutine(Fetch()); }

Routine MailManager::Fetch() {
    std::optional<MailResponse> response = co_await connection->RequestMail(mailBox.LastCheckTime());
    if (response) mailBox.Apply(std::move(*response));
}

// Some players never close the game. The device's clock also counts the time for which it was put aside.
Routine MailManager::KeepAsking() {
    while (true) {
        co_await Fetch();
        co_await Until([asked = clocks.unixTime] { return std::abs(clocks.unixTime - asked) >= askingInterval; });
    }
}

// Once in a run, in the garden. On a slow line the mail comes when the player is busy there already.
Routine MailManager::ShowNewLetter() {
    std::optional<std::string> id;
    co_await Until([&] {
        return GameStageController::IsWorldActive() && Game::StageUtils::IsGarden() &&
               AppManager::delayedDialogs->IsQuiet() && (id = mailBox.TryGetNewestLetterToAutoOpen());
    });
    if (Game::GameManager::current->gameScenarioController->IsScenarioComplete("MailTutorial")) ShowDialog(*id, false);
}

void MailManager::HandleLetterButtonAction(std::string letterId, int index) {
    const MailButtonAction* found = mailBox.TryGetButtonAction(letterId, index);
    if (!found || mailBox.TryFindLetter(letterId)->isActionDisabled) return;
    const MailButtonAction button = *found;  // taking may remove the letter
    const std::string url = button.description ? button.description->url : "";

    if (button.type == button.take) Take(letterId);
    else if (button.type == button.close) CloseDialogEvent.Raise();
    else if (button.type == button.url && !url.empty()) Desktop::OpenUrl(url);
    const AnalyticsValue::Map content{{"letterId", letterId}};
    PVAnalyticsEvent(AEvent::buttonClick, {{"item", button.type}, {"content", content}}).Send();
}

// All of it happens in one frame, so the letter is saved as taken together with what it gave. What the game does not
// know stays in the letter. The dialog closes for whatever arrives on the board.
void MailManager::Take(const std::string& letterId) {
    std::vector<MailPresent> presents = mailBox.GetPresents(letterId), given;
    if (std::ssize(presents) > GiftLimits::mostPresents) {
        LogError("The letter {:.100} has {} presents, and only the first are given", letterId, presents.size());
        presents.resize(GiftLimits::mostPresents);
    }
    Gift gift("mailPresent");
    for (const MailPresent& present : GroupPresents(presents))
        if (AddTo(gift, present)) given.push_back(present);

    const bool isAll = given.size() == presents.size();
    if (isAll) mailBox.SetIsActionDisabled(letterId);
    else mailBox.SetGiven(letterId, given);
    gift.Deliver(Game::OrbType::MailGift);
    if (!gift.HoldsOnlyMoney()) CloseDialogEvent.Raise();
    if (isAll && mailBox.TryFindLetter(letterId)->data.deleteAfterPresentTake) mailBox.RemoveLetters({letterId});
}

}  // namespace App
