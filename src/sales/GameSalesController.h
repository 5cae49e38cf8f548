#pragma once

#include "game/core/BaseGameController.h"
#include "sales/Sale.h"
#include "sales/SaleTables.h"

namespace Game {

// Runs the sales that belong on this stage: offers to the player, for money. (What the player sells goes through the
// EntitySaleController.) Every two minutes it activates one of those that could start, and in every
// frame it ends those whose time is over, and renews the products of those whose occasion has changed.
class GameSalesController : public BaseGameController {
public:
    static constexpr double FirstPassDelay = 30, PassInterval = 120;  // engine seconds
    static constexpr int ACTIVE_SALES_SLOTS = 2;

    const std::vector<Ref<App::Sale>>& Sales() const { return sales; }
    App::Sale* TryGetSale(std::string_view id) const;
    int NumActiveSales() const;
    int NumPlayingSales() const;

    void RunActivationPass();
    void UpdateActiveSales();

    // By the weights of the profile that is named after the sale bought last. Throws when there is no such profile.
    static App::Sale& SelectWeighted(const std::vector<App::Sale*>& candidates, App::SaleWeightsDictionary& weights,
                                     std::string_view lastBoughtSaleId);

    std::string lastBoughtSale;  // during this visit

    Event<App::Sale&> SaleActiveChangeEvent, SalePlayingChangeEvent;

    void Prepare() override;
    void Activate() override;
    void Deactivate() override;

private:
    Routine ActivationRoutine();
    Routine UpdateRoutine();

    std::vector<Ref<App::Sale>> sales;
};

}  // namespace Game
