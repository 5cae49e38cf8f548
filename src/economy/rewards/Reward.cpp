#include "economy/rewards/Reward.h"

#include "engine/core/Frame.h"

namespace App {
namespace {

struct ProductNumbers {
    int next = 0;
};

}  // namespace

Reward::Reward(Game::EntityType entity, std::string_view idBase)
    : id(fmt::format("{}_{}", idBase, Frame::Current().Room<ProductNumbers>().next++)), entity(entity) {}

Game::EntitiesListDescription Reward::Content() const {
    Game::EntitiesListDescription content;
    content.Add(entity, amount);
    return content;
}

}  // namespace App
