#pragma once

#include "analytics/adapters/OrvaneBackendAnalyticsAdapter.h"

namespace App {

// Sends nothing itself: its mappings say what goes into the data of the backend's records.
class PVAnalyticsOld : public Orvalib::BaseOAAdapter {
public:
    std::string_view Id() const override { return "pv"; }
    void Send(const Orvalib::OrvaneAnalyticsEvent&) override {}

    // The event's parameters after the mappings; none for an event that the table sends nowhere.
    std::optional<Orvalib::OAEventParameters> TransformEventData(const Orvalib::OrvaneAnalyticsEvent& event) const;

private:
    Orvalib::OAValueRules Rules() const override { return {true, true, true}; }
    void Deliver(const std::string&, const std::string&, Orvalib::OAEventParameters) override {}
};

// The game's records for the backend: what the player has, where they are, and the event's values in columns. A value
// that does not suit its column loses the event. Until the tutorial is over every event goes out at once, for that is
// where players leave and never come back to upload the rest.
class PVAnalytics : public Orvalib::OrvaneBackendAnalyticsAdapter {
public:
    static constexpr std::string_view TutorialCompleteKey = "AnalyticsData_TutorialComplete";

    std::string_view Id() const override { return "pvv2"; }
    Routine Init(Orvalib::OrvaneAnalyticsAdapterConfig config, Orvalib::OACategoryFilter categoryFilter) override;
    void Send(const Orvalib::OrvaneAnalyticsEvent& event) override;

    Ref<PVAnalyticsOld> oldAnalyticsListener;  // without it records have no data

    FIELDS(PVAnalytics, oldAnalyticsListener, Inherited<OrvaneBackendAnalyticsAdapter>(*this))

private:
    std::string_view SaveFile() const override { return "analytics"; }
    void FillEventData(Orvalib::AnalyticsEventData& record) const override;
    void Deliver(const std::string& category, const std::string& name, Orvalib::OAEventParameters parameters) override;
    void CompleteTutorial();

    const Orvalib::OrvaneAnalyticsEvent* currentRawEvent = nullptr;  // during a send
};

bool IsColumn(std::string_view key);
// Throws std::invalid_argument for a value that does not suit its column.
void FillColumns(Orvalib::AnalyticsEventData& record, const Orvalib::OAEventParameters& parameters);

}  // namespace App
