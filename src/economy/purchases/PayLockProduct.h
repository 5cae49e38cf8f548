#pragma once

#include "economy/purchases/Product.h"
#include "engine/core/Ref.h"

namespace Game {
class GameEntity;
struct PayLock;
}  // namespace Game

namespace App {

// Opens a thing on the board that has a price on it.
class PayLockProduct final : public InGameProduct, public IProductWithEntity {
public:
    explicit PayLockProduct(const Game::PayLock& lock);

    Game::EntityType PreviewEntityType() const override { return type; }
    bool IsStillOffered() const override;
    void Apply() override;
    std::string_view Action() const override { return "PayLockUnlock"; }
    Orvalib::OAEventParameters GetDescription() const override;

private:
    Ref<Game::GameEntity> entity;
    Game::EntityType type;
};

}  // namespace App
