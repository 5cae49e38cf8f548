// A bag of dew for land that has just come out of the mist. Each mist that opens with no other dry land left lowers its
// price by a step, and who lets the offer run out is asked less and less often.

#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "framework/collections/ListExtender.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "sales/SalesManager.h"
#include "sales/offers/Offers.h"

using namespace Game;

namespace App {
namespace {

const SaleTables& Tables() { return AppManager::sales->tables; }

std::string ProductId(int cost) { return fmt::format("bundle_healorb_{}", cost); }

int DiscountOf(int cost, int fullCost) {
    return fullCost > 0 ? static_cast<int>(100 - std::int64_t{cost} * 100 / fullCost) : 0;
}

class HealOrbSale final : public Sale {
public:
    using Sale::Sale;

    void OnMistOpened(const MistGenerator& mist, bool hasLeftovers) {
        if (!hasLeftovers) ++Change().currentCost;
        lastOpenedMist = {mist.name, mist.GetInfluence()};
        productsUpdateRequired = true;
    }

private:
    int GetTotalHealRequiredForMist() const {
        if (!lastOpenedMist) {
            LogWarning("Heal Orb Sale - last opened mist is null");
            return 0;
        }
        int total = 0;
        for (const Cell cell : lastOpenedMist->cells)
            if (const CellTerrainModel* model = GameManager::current->terrainLayer->GetCell(cell))
                total += model->HealLeft();
            else LogError("{} Cell ({}, {}, {}) doesn't exist", lastOpenedMist->name, cell.x, cell.y, cell.z);
        return total;
    }

    // The first of those whose root heals nearest to what the mist's land needs.
    std::string GetFittingBundle() const {
        const int need = GetTotalHealRequiredForMist();
        std::string best;
        int bestDistance = 0;
        for (const auto [id, bundle] : Tables().healOrbBundlesMap) {
            const EntityDescription* root = EntityFactory::Current().GetEntityDescription(bundle.rootEntityType);
            const int distance = root ? std::abs(need - root->healSource) : std::numeric_limits<int>::max();
            if (best.empty() || distance < bestDistance) std::tie(best, bestDistance) = std::pair(id, distance);
        }
        return best;
    }

    const BundleHealorbContentConfig& SelectedBundle() const {
        if (const auto* bundle = Tables().healOrbBundlesMap.Find(State().selectedProductBundle)) return *bundle;
        throw SaleDataError(fmt::format("There is no heal orb bundle '{}'", State().selectedProductBundle));
    }

    int CurrentCost() const {
        const std::vector<int>& costs = SelectedBundle().costs;
        return costs[std::clamp<int>(State().currentCost, 0, costs.size() - 1)];
    }

    void OnBeforeActivate() override { AppManager::sales->IncreaseBundleSaleCounter(Id()); }

    SaleProducts GenerateProducts() override {
        Change().selectedProductBundle = GetFittingBundle();
        if (State().totalCount == 1 && State().currentCost == 0)
            Change().currentCost = Tables().healOrbSettings.startingDiscount;
        const SaleProduct product{ProductId(CurrentCost()), ProductId(SelectedBundle().costs.front())};
        for (const std::string& id : {product.actualProductId, product.originalProductId})
            if (!AppManager::purchaseManager->TryGetProduct(id)) throw DataError("No such product " + id);
        return {product};
    }

    // A bag that was rolled before the restart stays.
    void SetupActualProductContent(SaleProduct& product) override {
        if (!product.entities.IsEmpty()) return;
        const BundleHealorbContentConfig& bundle = SelectedBundle();
        for (const Reward& reward : bundle.rewardGenerator.GenerateResult("bundle_orb"))
            product.entities.Add(reward.entity, 1);
        product.discount = DiscountOf(CurrentCost(), bundle.costs.front());
        RequireGoods(product);
    }

    void OnDeactivated(DeactivateCause cause) override {
        if (cause != DeactivateCause::TimeLeft) return;
        const std::vector<int>& skips = Tables().healOrbSettings.skippingSequence;
        if (!skips.empty()) Change().skippingCount = skips[std::clamp<int>(State().ignoreCount, 0, skips.size() - 1)];
        ++Change().ignoreCount;
    }

    void ApplyReward(const SaleOrder& order) override {
        DeliverThings(order.product.entities.ToPlainList(), OrbType::BundleSale);
        SaleState& state = Change();
        state.ignoreCount = state.skippingCount = state.currentCost = 0;
    }

    void CheckProducts(SaleCheck& check) const override {
        if (check.tables.healOrbBundlesMap.IsEmpty()) check.problems.Add("There is no heal orb bundle");
        for (const auto [id, bundle] : check.tables.healOrbBundlesMap)
            for (const int cost : bundle.costs) {
                check.Offer(ProductId(cost), ProductId(bundle.costs.front()), DiscountOf(cost, bundle.costs.front()));
                check.HoldsNoThings(ProductId(cost));
            }
    }

    struct OpenedMist {
        std::string name;
        Cells cells;
    };
    std::optional<OpenedMist> lastOpenedMist;  // in this run
};

// A mist that is strong enough has opened, and outside it there is land that dew can heal.
class SaleTriggerMistOpenedWithUnhealedLeftovers final : public SaleTriggerOnceCondition {
public:
    using SaleTriggerOnceCondition::SaleTriggerOnceCondition;

private:
    void OnStart() override {
        whileStarted += context.Manager->mistController->TerritoryOpenEvent.Subscribe(
            [this](const MistGenerator& mist) { OnOpened(mist); });
    }

    void OnOpened(const MistGenerator& mist) {
        const auto leastPower =
            context.Manager->mistController->TryGetMistPower(Tables().healOrbSettings.mistsBeforeIgnore);
        if (!leastPower || mist.power < *leastPower) return;
        const Cells area = mist.GetInfluence();
        const HealPowerController& heal = *context.Manager->healPowerController;
        isComplete = std::ranges::any_of(context.Manager->gameFieldController->DryCells(), [&](Cell cell) {
            return heal.TakesHeal(cell) && !Orvalib::Contains(area, cell);
        });
        dynamic_cast<HealOrbSale&>(*context.sale).OnMistOpened(mist, isComplete);
    }
};

}  // namespace

std::unique_ptr<Sale> Offers::HealOrb(const SaleForm& form) { return std::make_unique<HealOrbSale>(form); }

SaleCondition When::MistOpenedWithUnhealedLeftovers() {
    return std::make_unique<SaleTriggerMistOpenedWithUnhealedLeftovers>("a mist opened while other land is dry");
}

}  // namespace App
