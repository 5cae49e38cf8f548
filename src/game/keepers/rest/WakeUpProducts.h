#pragma once

#include "game/data/Product.h"
#include "game/keepers/rest/RestController.h"

namespace Game {

// Wakes the one sleeper of an offer.
class WakeUpProduct final : public App::InGameProduct {
public:
    explicit WakeUpProduct(const WakeUpOffer& offer);

    bool IsStillOffered() const override;
    void Apply() override;
    std::string_view Action() const override { return "WakeUp"; }
    Orvalib::OAEventParameters GetDescription() const override;

private:
    Ref<GameEntity> keeper;
    RestPlaceResident resident;  // as it was when it was offered
};

// Wakes all who are in the home of an offer.
class WakeUpAllProduct final : public App::InGameProduct {
public:
    explicit WakeUpAllProduct(const WakeUpOffer& offer);

    bool IsStillOffered() const override;
    void Apply() override;
    std::string_view Action() const override { return "WakeUpAll"; }
    Orvalib::OAEventParameters GetDescription() const override;

private:
    Ref<GameEntity> home;
    int residentsCount = 0;
};

}  // namespace Game
