#include "services/presents/PresentsManager.h"

#include "app/AppManager.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/server/BackendServer.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "services/Gift.h"
#include "services/ServerText.h"
#include "services/ui/Notices.h"
#include "ui/dialogs/DelayedDialogManager.h"

using namespace Orvalib;
using Game::StageUtils;

namespace App {

APP_MODULE(PresentsManager, presentsManager, connectionStarter)

void PresentsManager::GivePresents(std::vector<PresentData> presents, bool confirm) {
    StartRoutine(GivePresentsCoroutine(std::move(presents), confirm));
}

Routine PresentsManager::GivePresentsCoroutine(std::vector<PresentData> presents, bool confirm) {
    for (const PresentData& present : presents) co_await GivePresentCoroutine(present, confirm);
}

Routine PresentsManager::GivePresentCoroutine(PresentData present, bool confirm) {
    if (confirm) {
        co_await PersistenceManager::UntilOnDisk();  // the backend never sends a present again that it has given away
        ServerRequest<SuccessResponse, TakePresentData> request(RequestKind::takePresent, {{}, present.presentId});
        co_await AppManager::connection->Deliver(&request);
        if (!request.Success() || !request.response.success) co_return;
        PresentConfirmedEvent.Raise(present);
    } else {
        co_await Seconds(0.2);
    }
    const auto isWelcome = [] {
        return StageUtils::IsGarden() && StageUtils::IsWorldActive() && AppManager::delayedDialogs->IsQuiet();
    };
    while (!isWelcome()) co_await NextFrame();
    ShowPresentDialog(present);
}

// A present of which the game knows nothing waits for a version that does.
void PresentsManager::ShowPresentDialog(PresentData present) {
    Gift gift(present.presentId);
    const PresentData::Content content = std::exchange(present.content, {});
    for (const auto [currency, amount] : content.currencies)
        if (!gift.AddMoney(currency, amount)) present.content.currencies[currency] = amount;
    for (const auto [type, count] : content.entities)
        if (!gift.AddThings(type, count)) present.content.entities[type] = count;
    if (gift.IsEmpty() && !present.content.IsEmpty()) return;

    std::string message = Localize(present.message);
    MendNoticeText(message, "a present");
    Notice::Present(std::move(message), [this, present, gift]() mutable {
        PresentTakenEvent.Raise(present);
        gift.Deliver(Game::OrbType::Reward);
    });
}

}  // namespace App
