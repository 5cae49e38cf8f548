#include "services/presents/PresentsManager.h"

#include "app/AppManager.h"
#include "framework/server/BackendServer.h"
#include "game/data/TechEntities.h"
#include "services/Gift.h"
#include "services/ServerText.h"
#include "services/ui/Notices.h"

using namespace Orvalib;

namespace App {

APP_MODULE(PresentsManager, presentsManager)

std::vector<BaseAppModule*> PresentsManager::Dependencies() const { return {AppManager::connectionStarter}; }

void PresentsManager::GivePresents(const std::vector<PresentData>& presents, bool confirm) {
    std::vector<PresentData> fresh;
    for (const PresentData& present : presents) {
        if (!processedPresents.Contains(present.presentId)) fresh.push_back(present);
        processedPresents.Add(present.presentId);
    }
    if (!fresh.empty()) StartRoutine(GivePresentsCoroutine(std::move(fresh), confirm));
}

Routine PresentsManager::GivePresentsCoroutine(std::vector<PresentData> presents, bool confirm) {
    for (const PresentData& present : presents) co_await GivePresentCoroutine(present, confirm);
}

Routine PresentsManager::GivePresentCoroutine(PresentData present, bool confirm) {
    if (confirm) {
        while (!AppManager::connection->IsOnline()) co_await NextFrame();
        ServerRequest<SuccessResponse, TakePresentData> request(RequestKind::takePresent, {{}, present.presentId});
        co_await AppManager::connection->SendRoutine(&request);
        if (!request.Success() || !request.response.success) co_return;
        PresentConfirmedEvent.Raise(present);
    } else {
        co_await Seconds(0.2);
    }
    ShowPresentDialog(present);
}

void PresentsManager::ShowPresentDialog(const PresentData& present) {
    std::string message = Localize(present.message);
    MendNoticeText(message, "a present");
    Notice::Present(std::move(message), [this, present] { OnDialogConfirm(present); });
}

void PresentsManager::OnDialogConfirm(const PresentData& present) {
    PresentTakenEvent.Raise(present);
    Gift gift(present.presentId);
    for (const auto [currency, amount] : present.content.currencies) gift.GiveMoney(currency, amount);
    for (const auto [type, count] : present.content.entities) gift.AddThings(type, count);
    gift.DeliverThings(Game::OrbType::Reward);
}

}  // namespace App
