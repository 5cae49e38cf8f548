#pragma once

#include <memory>
#include <string_view>

#include "engine/core/Event.h"
#include "game/data/EntityType.h"
#include "game/data/Price.h"

namespace Orvalib {
class AnalyticsValue;
class OAEventParameters;
}  // namespace Orvalib

namespace App {

// Anything that the player can buy through PurchaseManager::BuyProduct.
class IProduct {
public:
    virtual ~IProduct() = default;

    // A rule sells something by raising this. The purchase manager asks for the payment and delivers.
    static inline Event<const std::shared_ptr<IProduct>&> WantedEvent;

    virtual const std::string& Id() const = 0;
    virtual const Price& GetPrice() const = 0;
    // The price of the table, which price balancing leaves alone.
    virtual const Price& ConfigPrice() const { return GetPrice(); }
    virtual bool ForFree() const { return GetPrice().IsZero(); }
    // Asked right before money is taken. False once there is nothing left to get: the lock is open, the keeper awake.
    virtual bool IsStillOffered() const { return true; }

    // Delivers what was bought, all in this frame. The purchase saves the purse and the world afterwards.
    virtual void Apply() = 0;
    // The last call of a purchase, whether it succeeded or failed.
    virtual void Clear() {}

    // For analytics: what kind of purchase this is, and what it holds.
    virtual std::string_view Action() const = 0;
    virtual Orvalib::OAEventParameters GetDescription() const = 0;
};

Orvalib::AnalyticsValue ToAnalytics(const IProduct& product);  // its description

// A product may have any of the following beside IProduct.

class IRefundableProduct {
public:
    // Takes back what Apply gave. The purchase manager returns the price.
    virtual void Refund() = 0;

protected:
    ~IRefundableProduct() = default;
};

class IProductWithEntity {
public:
    virtual Game::EntityType PreviewEntityType() const = 0;

protected:
    ~IProductWithEntity() = default;
};

class IProductWithAmount {
public:
    virtual int Amount() const = 0;

protected:
    ~IProductWithAmount() = default;
};

class IProductWithAvailability {
public:
    virtual bool IsAvailable() const = 0;

protected:
    ~IProductWithAvailability() = default;
};

// `idBase` and a number that runs over all kinds of product: "RefillEnergy_7".
std::string NextProductId(std::string_view idBase);

// A product that a feature makes on the spot for one action: a refill, a skipped quest, an opened lock. The purchase
// may wait for the player's answer to the gem offer, so it holds things of the world by Ref.
class InGameProduct : public IProduct {
public:
    const std::string& Id() const final { return id; }
    const Price& GetPrice() const override { return price; }
    void SetPrice(Price value) { price = std::move(value); }

protected:
    explicit InGameProduct(std::string_view idBase, Price price = {})
        : id(NextProductId(idBase)), price(std::move(price)) {}

private:
    std::string id;
    Price price;
};

}  // namespace App
