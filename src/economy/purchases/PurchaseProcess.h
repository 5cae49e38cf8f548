#pragma once

#include <memory>

#include "analytics/AnalyticsValue.h"
#include "engine/core/Event.h"
#include "framework/logs/BaseLogHandler.h"
#include "game/data/Product.h"

namespace App {

// Where a purchase was made, for analytics. A new one takes the stage and the dialog of this moment.
struct PurchaseContext {
    PurchaseContext();

    Orvalib::AnalyticsValue level;  // the stage, which may be gone when the store answers; null without one
    Orvalib::AppState appState;
    std::int64_t timePassed = 0;  // milliseconds that the player looked at the offer
};

// One purchase from the tap to its outcome. One that the player abandons never finishes.
class PurchaseProcess {
public:
    PurchaseProcess(std::shared_ptr<IProduct> product, PurchaseContext context)
        : product(std::move(product)), context(std::move(context)), price(this->product->GetPrice()) {}

    // Delivers on success, and tells the purchase manager either way. Only the first call counts.
    void Finish(bool success);
    bool IsFinished() const { return isFinished; }

    const std::shared_ptr<IProduct> product;
    const PurchaseContext context;
    Price price;  // what is paid: gems, when they made up for a shortfall

private:
    bool isFinished = false;
};

}  // namespace App
