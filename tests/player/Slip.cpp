#include "tests/player/Slip.h"

#include "analytics/game/AEvent.h"
#include "analytics/game/PVAnalyticsValueFilter.h"
#include "app/AppManager.h"
#include "game/data/EntityFactory.h"
#include "services/analytics/AnalyticsManager.h"

using Orvalib::AnalyticsValue;
using Orvalib::OACustomEvent;

namespace {

std::string TextOf(const OACustomEvent& event, std::string_view key) {
    const AnalyticsValue* value = event.map.Find(key);
    return value ? value->ToString() : "";
}

std::string FieldOfItem(const OACustomEvent& event, std::string_view field) {
    return event.map.Find("item")->As<AnalyticsValue::Record>()->fields.Find(field)->ToString();
}

// What hovers stays where its drag was broken off, which costs nothing. Anything else has its place on a cell, also
// while it still glides there.
bool HasAnotherPlace(const OACustomEvent& event) {
    const Game::EntityType type(FieldOfItem(event, "type"));
    return !Game::EntityFactory::Current().GetEntityDescription(type)->flying &&
           FieldOfItem(event, "cell") != TextOf(event, "oldPosition");
}

// The game reports to analytics whatever a player does.
bool IsOrder(const OACustomEvent& event, const std::string& meant) {
    using namespace App::AEvent;
    if (event.name == move) return HasAnotherPlace(event);
    if (event.name == extraction) return TextOf(event, "reason") == "userHarvest" && TextOf(event, "item") != meant;
    // An event that is over exchanges its currency by itself.
    if (event.name == resourceSpent) return TextOf(event, "context") != "convert";
    return event.name == sale || event.name == merge;
}

}  // namespace

Slip::Slip(std::string_view touches, const Game::GameEntity* meant) {
    listening = App::AppManager::analytics->LogEvent.Subscribe(
        [touches = std::string(touches),
         meant = meant ? AnalyticsValue(*meant).ToString() : ""](const OACustomEvent& event) {
            if (IsOrder(event, meant))
                LogError("The game takes {} for an order: {} {}", touches, event.name, event.map.ToJson());
        });
}
