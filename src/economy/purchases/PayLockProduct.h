#pragma once

#include "engine/core/Ref.h"
#include "game/data/Product.h"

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
