#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Statues: while one stands on healed ground, the purse holds more. The purse keeps what each adds under the entity's
// id, so the limits hold in other stages too, and loading the world again changes nothing.
class CurrencyStorageExpanderController : public GameSystem<CurrencyStorageExpander> {
public:
    void Activate() override;
    void Dispose() override;
    // Limits change here, once new entities have their places, and before the frame is saved.
    void OnLateUpdate() override;

    Event<GameEntity&> ExpanderAddedEvent;  // it has raised a limit while the world was running

private:
    bool HasComponent(const EntityDescription& description) const override {
        return !description.currencyPile.IsEmpty();
    }
    void UpdateProperties(CurrencyStorageExpander& expander, const EntityDescription& description) override;
    void OnItemAdded(CurrencyStorageExpander& expander) override;
    void OnItemRemoved(CurrencyStorageExpander& expander) override;

    void CheckForLockedExpanders(Cell cell);
    void TryApply(GameEntity& entity);

    std::vector<Ref<GameEntity>> added;
    std::vector<std::string> removedIds;
    OrderedSet<const GameEntity*> locked;  // they wait for their cells to heal, or in an orb
};

}  // namespace Game
