#pragma once

#include <deque>

#include "analytics/AnalyticsValue.h"

namespace Orvalib {

// Stands where the kits of outside analytics services would. Nothing leaves the device: each call is kept as the
// service would get it, the latest thousand of them.
class OutsideServices {
public:
    struct Call {
        std::string ToString() const;  // social.LogPurchase {"amount":1.5}

        std::string_view service;
        std::string_view method;
        OAEventParameters arguments;
    };

    static OutsideServices& Current();

    // Calls wait while they are held, and follow in their order.
    void Add(Call call);
    void Hold(bool hold);
    // Tells nothing about the player, so it never waits.
    void CheckDependencies(std::string_view service) { Keep({service, "CheckDependencies", {}}); }

    std::deque<Call> calls;
    // What the mobile kit's check of its dependencies answers; none while it is still at it.
    std::optional<std::string> dependencyStatus = "Available";
    // What the install kit calls this device; none without the kit.
    std::optional<std::string> installTrackingId;

private:
    void Keep(Call call);

    std::vector<Call> waiting;
    bool isHeld = false;
};

}  // namespace Orvalib
