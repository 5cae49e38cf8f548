#pragma once

#include "analytics/AnalyticsValue.h"
#include "analytics/SessionTracker.h"
#include "framework/logs/BaseLogHandler.h"

// Where the player is and what they have, for events and for the backend's system log.
namespace App {

// Its locations are "Garden", "Levels" and "Other".
class PVSessionTracker : public Orvalib::SessionTracker {
public:
    Routine Init() override;

private:
    Orvalib::BaseAnalyticsManager& Analytics() const override;
};

// Known as AppManager::info. Senders put its state into events as their context.
class AppStateTracker : public Orvalib::BaseAppStateTracker {
public:
    Orvalib::AppState State() const override { return state; }
    std::optional<std::string> UserId() const override;

    Routine Init() override;

private:
    Orvalib::AppState state{.stage = "loading"};
    Ref<Component> currentDialog;  // the one that was shown last
    Subscription tabs;
};

// Known as AppManager::gameStatus.
class GameStatusTracker : public Orvalib::BaseAppModule {
public:
    // The currencies and the score, as floats by their names.
    Orvalib::OAEventParameters GetStatus() const;
};

}  // namespace App
