#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

ENUM(SelectionType, drag, tap)

// The one entity that the player has chosen. A finger on it selects it; a finger elsewhere lets it go, and so does a
// second tap on it to which nothing reacts.
class SelectionController : public GameSystem<Selectable>, public IEntityMessageHandler {
public:
    GameEntity* CurrentTarget() const { return current ? current->entity : nullptr; }
    Selectable* CurrentSelectable() const { return current; }

    void TrySelect(GameEntity& entity, SelectionType type);
    void Deselect();
    void ShowSelectionHighlight();

    std::string AnalyticsName() const override { return "selection"; }
    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void Activate() override;

    Event<Selectable&> OnItemSelected;
    Event<Selectable&> OnItemDeselected;
    Event<GameEntity&> HighlightEvent;  // the selected entity is to be marked, or marked again
    Event<Vector3> OnPointSelected;     // a finger on bare ground, in the grid; the selection is cleared after it

private:
    bool HasComponent(const EntityDescription& description) const override { return description.selectable; }
    void UpdateProperties(Selectable& item, const EntityDescription& description) override;
    void OnItemRemoved(Selectable& item) override;

    void Select(Selectable& item, SelectionType type);
    void DeselectUnlessReacted();

    Selectable* current = nullptr;
    Subscription afterReaction;
};

}  // namespace Game
