#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/MergeComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Of content/tables/settings.yaml, in seconds.
struct DoubleMergeConfig {
    int additionalLifetime = 0;  // once more, for a dome that ran out while the player was away
    int warningTime = 0;

    FIELDS(DoubleMergeConfig, additionalLifetime, warningTime)
};

// Glass domes with the twin of a merge's result inside. A click opens the offer; a dome that is bought lets its twin
// out, and one that runs out vanishes with it. No dome leaves while an offer is open.
class DoubleMergeContainerController : public GameSystem<DoubleMergeContainer>, public IEntityMessageHandler {
public:
    // Creates a dome on the nearest place that is large enough for the twin; null if there is no such place.
    GameEntity* CreateBy(const GameEntity& source, bool isFree);
    // Whether the dome is there, and still to be bought.
    bool IsOnOffer(std::string_view id) const;
    // Opens a dome that was paid for. That is saved at once; the twin comes out when the offer has closed.
    void OpenById(std::string_view id);
    // The description of the dome's twin; null for an entity that is no dome.
    const EntityDescription* TryGetContentDescription(const GameEntity& entity) const;
    // A dome that is packed into an orb cannot be clicked, and does not vanish.
    bool IsLocked(const GameEntity& entity) const;

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void Activate() override;
    void OnFastForward(float) override { canAddAdditionalTime = true; }
    void OnWorldUpdate() override;

    Event<GameEntity&> WarningEvent;  // its time is nearly over

private:
    bool HasComponent(const EntityDescription& description) const override { return description.doubleMergeContainer; }
    void OnItemAdded(DoubleMergeContainer& container) override;

    void UpdateLifetime(DoubleMergeContainer& container);
    void Warn(DoubleMergeContainer& container);
    void Destroy(const DoubleMergeContainer& container) const;

    DoubleMergeConfig config;
    bool canAddAdditionalTime = false;  // for the first dome that is handled after the player's return
    bool destroyEnabled = true;
};

}  // namespace Game
