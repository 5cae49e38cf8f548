#include "economy/rewards/Reward.h"

#include "economy/purchases/Product.h"

namespace App {

Reward::Reward(Game::EntityType entity, std::string_view idBase) : id(NextProductId(idBase)), entity(entity) {}

Game::EntitiesListDescription Reward::Content() const {
    Game::EntitiesListDescription content;
    content.Add(entity, amount);
    return content;
}

}  // namespace App
