#include "app/AppManager.h"
#include "events/pass/EventExperienceManager.h"
#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/StageUtils.h"

#include "game/data/EntityDescription.h"

namespace Game {

// Things that a tap turns into points: of the live event that is active, or else of the one that their type names. When
// that is over, they stay for the next.
class ExperienceController : public GameSystem<Experience>, public IEntityMessageHandler {
public:
    void Prepare() override { itemsLock.AddDependencies(manager->LocksAgainst(EntityUse::Absorb)); }

    bool OnMessage(const Message& message, GameEntity& entity) override {
        const Experience* item = GetItem(entity);
        if (message != EntityMessage::click || !item || itemsLock.IsLocked(entity)) return false;
        App::EventExperienceManager& experience = *App::AppManager::eventExperience;
        const std::optional<std::string> event = experience.EventFor(item->eventId);
        if (!event) return false;
        const auto amount = static_cast<float>(item->amount);
        experience.AddExperience(*event, amount);
        experience.GainEvent.Raise(amount, entity.GetCell(), *event);
        entity.RemoveWithAnimation();
        StageUtils::SaveWorld();
        return true;
    }

private:
    bool HasComponent(const EntityDescription& description) const override {
        return !description.experienceEventId.empty();
    }
    void UpdateProperties(Experience& item, const EntityDescription& description) override {
        item.eventId = description.experienceEventId;
        item.amount = description.experienceAmount;
    }

    EntitiesLockObserver itemsLock;
};

WORLD_CONTROLLER(ExperienceController)

}  // namespace Game
