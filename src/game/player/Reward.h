#pragma once

#include "game/data/EntityLists.h"
#include "game/data/Product.h"

namespace App {

ENUM(RewardLevel, common, uncommon, temp)

// Some things of one type that the player may take, or buy, through the PurchaseManager. They then wait in the profile
// for the next visit to the garden.
class Reward : public InGameProduct,
               public IProductWithEntity,
               public IProductWithAmount,
               public IRefundableProduct,
               public IProductWithAvailability {
public:
    // A free reward. Its id is `idBase` plus a running number, so that every reward has its own.
    Reward(Game::EntityType entity, std::string_view idBase) : InGameProduct(idBase), entity(entity) {}

    Game::EntitiesListDescription Content() const;

    Game::EntityType PreviewEntityType() const final { return entity; }
    int Amount() const final { return amount; }
    bool IsAvailable() const override { return true; }

    void Apply() final;
    void Refund() final;
    static inline Event<const Reward&, bool> TakenEvent;  // true after Apply, false after Refund

    std::string_view Action() const override { return "Reward"; }
    Orvalib::OAEventParameters GetDescription() const override;

    RewardLevel level = RewardLevel::common;
    int amount = 1;
    Game::EntityType entity;

private:
    virtual void Give();
    virtual void TakeBack();
};

// What formulas give.
using EntityReward = Reward;

using SharedReward = std::shared_ptr<Reward>;
using SharedRewards = std::vector<SharedReward>;

}  // namespace App
