#pragma once

#include "game/data/Product.h"

namespace App {

// The twin under one dome of the running world.
class DoubleMergeProduct : public InGameProduct, public IProductWithEntity {
public:
    DoubleMergeProduct(Game::EntityType contentType, std::string containerId, Price price)
        : InGameProduct("double_merge_container", std::move(price)),
          contentType(contentType),
          containerId(std::move(containerId)) {}

    const std::string& ContainerId() const { return containerId; }
    Game::EntityType PreviewEntityType() const override { return contentType; }

    bool IsStillOffered() const override;
    void Apply() override;
    std::string_view Action() const override { return "DoubleMerge"; }
    Orvalib::OAEventParameters GetDescription() const override;

private:
    Game::EntityType contentType;
    std::string containerId;
};

}  // namespace App
