#include "sales/GameSalesController.h"

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "framework/assets/ContentTrial.h"
#include "framework/collections/ListExtender.h"
#include "game/stage/GameStageController.h"
#include "sales/SalesManager.h"

using namespace App;

namespace Game {

WORLD_CONTROLLER(GameSalesController)

Sale* GameSalesController::TryGetSale(std::string_view id) const {
    const Ref<Sale>* found = Orvalib::TryFind(sales, [id](const Ref<Sale>& sale) { return sale->Id() == id; });
    return found ? found->Get() : nullptr;
}

int GameSalesController::NumActiveSales() const {
    return std::ranges::count_if(sales, [](const Ref<Sale>& sale) { return sale->IsActive(); });
}

int GameSalesController::NumPlayingSales() const {
    return std::ranges::count_if(sales, [](const Ref<Sale>& sale) { return sale->IsPlaying(); });
}

void GameSalesController::Prepare() {
    for (Sale* sale : AppManager::sales->GetSalesOnStages(GameStageController::CurrentLevelType()))
        sales.push_back(sale);
}

void GameSalesController::Activate() {
    BaseGameController::Activate();
    if (sales.empty()) return;
    for (const Ref<Sale>& sale : sales) {
        whileActive +=
            sale->ActiveChangeEvent.Subscribe([this](Sale& changed) { SaleActiveChangeEvent.Raise(changed); });
        whileActive +=
            sale->PlayingChangeEvent.Subscribe([this](Sale& changed) { SalePlayingChangeEvent.Raise(changed); });
        whileActive += sale->DeactivateEvent.Subscribe([this](const Sale& ended, DeactivateCause cause) {
            if (cause == DeactivateCause::Purchase) lastBoughtSale = ended.Id();
        });
    }
    // What ran out while the player was away ends first, or it would undo what its conditions find as they start.
    StartRoutine(UpdateRoutine());
    for (const Ref<Sale>& sale : sales) Orvalib::ContentTrial::Current().Excuse([&] { sale->Play(*manager); });
    StartRoutine(ActivationRoutine());
}

void GameSalesController::Deactivate() {
    for (const Ref<Sale>& sale : sales)
        if (sale) sale->Stop();
    StopRoutines();
    BaseGameController::Deactivate();
}

Routine GameSalesController::ActivationRoutine() {
    for (co_await Seconds(FirstPassDelay);; co_await Seconds(PassInterval)) Guard([this] { RunActivationPass(); });
}

Routine GameSalesController::UpdateRoutine() {
    for (;; co_await NextFrame()) Guard([this] { UpdateActiveSales(); });
}

void GameSalesController::RunActivationPass() {
    std::vector<Sale*> candidates;
    for (const Ref<Sale>& sale : sales)
        Guard([&] {
            if (sale->CouldBeActivated() && !sale->TryProcessSkip()) candidates.push_back(sale.Get());
        });
    if (candidates.empty() || NumActiveSales() >= ACTIVE_SALES_SLOTS) return;
    if (AppManager::features->IsFeatureEnabled(Features::SalesLowkey))
        SelectWeighted(candidates, AppManager::sales->tables.lastBoughtWeightMap, lastBoughtSale).Activate();
    else Orvalib::GetRandomElement(candidates)->Activate();
}

void GameSalesController::UpdateActiveSales() {
    for (const Ref<Sale>& sale : sales) {
        sale->FollowClock();
        if (const std::optional<DeactivateCause> cause = sale->NeedToDeactivate()) sale->Deactivate(*cause);
        else if (sale->NeedToRegenerateProducts()) sale->RegenerateProducts();
    }
}

Sale& GameSalesController::SelectWeighted(const std::vector<Sale*>& candidates, SaleWeightsDictionary& weights,
                                          std::string_view lastBoughtSaleId) {
    constexpr float defaultWeight = 0.1f;
    const std::string_view key = lastBoughtSaleId.empty() ? noLastBoughtSaleId : lastBoughtSaleId;
    OrderedMap<std::string, float>* profile = weights.Find(key);
    if (!profile) throw DataError(fmt::format("No weights profile for {}", key));
    float sum = 0;
    for (const Sale* sale : candidates)
        sum += profile->Contains(sale->Id()) ? (*profile)[sale->Id()] : profile->Add(sale->Id(), defaultWeight);
    float left = sum * Orvalib::RandomUtility::Value();
    for (Sale* sale : candidates) {
        left -= (*profile)[sale->Id()];
        if (left <= 0) return *sale;
    }
    return *candidates.front();
}

}  // namespace Game
