#pragma once

#include <limits>

#include "framework/assets/Assets.h"
#include "framework/persistence/ModuleWithState.h"
#include "game/data/Cell.h"
#include "game/data/GameCondition.h"
#include "game/data/GameLevelType.h"

namespace App {

// A row of "ExperienceGainCSV": what one action of the player is worth while the event is active.
struct ExperienceGainConfig {
    // Throws DataError for a name that is no kind of stage.
    Game::GameLevelType AllowedStages() const;
    // Throws DataError for a bad location, and for a baseExperience that is no number.
    void Check() const;

    std::string eventId;
    std::string targetEventId;  // who gets the points, if not the event itself
    std::string action, entityFilter;
    float nominalExperience = std::numeric_limits<float>::quiet_NaN();  // until its cell is read
    std::string location = "None";                                      // kinds of stage, between commas

    FIELDS(ExperienceGainConfig, eventId, targetEventId, action, entityFilter,
           Named("baseExperience", nominalExperience), location)
};

struct ExperienceState {
    struct EventState {
        float realTotalExperience = 0;
        float currentDayNominalExperience = 0;
        int totalActions = 0;
        int gameDay = 0;

        FIELDS(EventState, realTotalExperience, currentDayNominalExperience, totalActions, gameDay)
    };
    OrderedMap<std::string, EventState> events;

    FIELDS(ExperienceState, events)
};

// The points that the player collects in a live event by playing.
class EventExperienceManager : public Orvalib::ModuleWithState<ExperienceState>, public Orvalib::IAssetsUser {
public:
    EventExperienceManager() : ModuleWithState("EventExperience") {}

    bool IsEventSupported(std::string_view eventId) const { return experienceGainConfigs.Contains(eventId); }
    float GetRealExperience(std::string_view eventId) const;
    int GetExperience(std::string_view eventId) const { return static_cast<int>(GetRealExperience(eventId)); }
    // The experience of the first active event that has any.
    std::optional<int> TryGetOnlyEventExperience() const;
    // The event that gets the points of a thing which was made for this one: another if only that is active, and none
    // if this one is over.
    std::optional<std::string> EventFor(const std::string& eventId) const;

    void SetExperience(const std::string& eventId, float experience);
    void AddExperience(const std::string& eventId, float value);  // the old total loses its fraction
    // What the event's first rule for this action is worth, or 0.
    float GetGain(const std::string& eventId, std::string_view actionName) const;
    // Awards the points of that rule, and returns them.
    float RegisterAction(const std::string& eventId, std::string_view actionName);
    std::vector<Game::GameCondition> GetGainConditions(std::string_view eventId, Game::GameLevelType stage) const;

    Event<const std::string&, int, int> ExperienceChangeEvent;  // the event, and its totals before and after
    // So many points were earned for this event, at this cell if it happened on the board.
    Event<float, std::optional<Game::Cell>, const std::string&> GainEvent;

    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;
    Routine Init() override;

private:
    std::vector<std::string> ActiveEvents() const;  // those with experience
    const ExperienceGainConfig* FindRule(const std::string& eventId, std::string_view actionName) const;

    OrderedMap<std::string, std::vector<ExperienceGainConfig>> experienceGainConfigs;
};

}  // namespace App
