#include "game/core/GameSystem.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/land/MistController.h"
#include "game/touch/DragController.h"

namespace Game {
namespace {

// A gate stands until its key is put down on its cell. Then it opens the mists behind it and vanishes. Without any, key
// and gate stay for tables that have them.
class GateEntityController : public GameSystem<Gate> {
public:
    void Activate() override {
        GameSystem::Activate();
        whileActive += positionObserver.OnEntityPositionChangeTo.Subscribe(
            [this](GameEntity& key, const FieldArea&) { OnKeyPlaced(key); });
        // A key that is still in the player's hand could not be used up.
        whileActive +=
            manager->dragController->OnUnlocked.Subscribe([this](GameEntity& key, auto&) { OnKeyPlaced(key); });
        fieldController->RegisterPositionObserver(positionObserver);
    }

    void Deactivate() override {
        fieldController->UnRegisterPositionObserver(positionObserver);
        GameSystem::Deactivate();
    }

private:
    bool HasComponent(const EntityDescription& description) const override {
        return !description.keyEntityType.empty();
    }
    void UpdateProperties(Gate& gate, const EntityDescription& description) override {
        gate.keyEntityType = EntityType(description.keyEntityType);
    }
    void OnItemAdded(Gate& gate) override { positionObserver.observeTypes.Add(gate.keyEntityType); }

    void OnKeyPlaced(const GameEntity& key) {
        if (key.destroyed || manager->dragController->IsEntityBusy(key)) return;
        const FieldArea area = LayerInteractionController::GetAreaInField(key);
        const auto fits = [&](const Gate& gate) {
            return gate.keyEntityType == key.Type() && area.Contains(gate.entity->GetCell()) &&
                   !manager->mistController->GetMistsBehind(gate.entity->Type()).empty();
        };
        for (const Gate* gate : GetItems(fits)) Open(*gate->entity);
    }

    void Open(GameEntity& gate) {
        // The gate is removed only after the message, because the entity table forwards that to the key on its cell.
        manager->messages->SendMessage({EntityMessage::unlockMist, gate.Type()}, gate);
        gate.Remove();
    }

    EntityPositionObserver positionObserver;
};

WORLD_CONTROLLER(GateEntityController)

}  // namespace
}  // namespace Game
