#include "analytics/game/PVAnalyticsEvent.h"
#include "game/core/BaseGameController.h"
#include "game/core/GameContentLayer.h"

namespace Game {

// Reports once a frame which entities have come and gone.
class GameEntityTracker : public BaseGameController {
public:
    void Activate() override {
        BaseGameController::Activate();
        created.clear();
        removed.clear();
        whileActive +=
            layer->EntityCreatedEvent.Subscribe([this](GameEntity& entity) { created.push_back({&entity, {}}); });
        whileActive += layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) { OnRemoved(entity); });
    }

    void OnWorldUpdate() override {
        Report(App::AEvent::entitiesCreated, std::exchange(created, {}));
        Report(App::AEvent::entitiesRemoved, std::exchange(removed, {}));
    }

private:
    // A new entity is described as late as possible, for it gets its cell only after its creation.
    struct Entry {
        const GameEntity* living = nullptr;
        Orvalib::AnalyticsValue asItLeft;
    };

    void OnRemoved(const GameEntity& entity) {
        removed.push_back({nullptr, entity});
        if (const auto young = std::ranges::find(created, &entity, &Entry::living); young != created.end())
            *young = removed.back();
    }

    static void Report(std::string_view event, const std::vector<Entry>& entries) {
        if (entries.empty()) return;
        Orvalib::AnalyticsValue::List entities;
        for (const Entry& entry : entries) entities.push_back(entry.living ? *entry.living : entry.asItLeft);
        App::PVAnalyticsEvent(event, {{"entities", entities}}).Send();
    }

    std::vector<Entry> created, removed;
};

WORLD_CONTROLLER(GameEntityTracker)

}  // namespace Game
