#pragma once

#include "framework/utils/ReactionEvent.h"
#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityMessage.h"

namespace Game {

class LifeForceController;

// How much ceremony comes before a mist clears.
struct MistOpening {
    bool useKeepers = false;
    bool cameraFocus = false;  // a premium mist always gets it
};

// The mists of a world. A closed mist covers its cells; what stands there is hidden and held until the last mist has
// left the last of its cells. The player is offered the mists that ask least, and opens one by a tap once the keepers'
// life force is enough, by its gate's key, or by buying it. It counts as opened at once, and then clears cell by cell.
class MistController : public GameSystem<MistGenerator>, public IEntityMessageHandler {
public:
    // So many mists are offered at once. Premium ones for which the life force is enough come on top.
    static constexpr int OrdinaryMistMaxVisibleCount = 2, PremiumMistMaxVisibleCount = 2;

    // ---- Opening ----

    // In these names, and in TerritoryOpenEvent, a territory is a single mist.
    void OpenTerritory(std::string_view mistName, MistOpening opening = {});
    void OpenReadyTerritoryWithSmallestPower();
    void OpenAllPossibleTerritories();  // a cheat: all for which the life force is enough, offered or not
    // For a lesson that leads to this mist: until the world is left, it asks for no more power than there is. One that
    // is sold, or opens with a key, opens now.
    void EnsureCanOpen(std::string_view mistName);
    // Opens the mist at once, without animation, for developer tools.
    void OpenAtOnce(MistGenerator& mist);

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void ShowMistDialog(std::string_view mistName);

    // ---- Questions ----

    bool IsMisted(Cell cell) const;
    MistGenerator* TryGetMist(std::string_view name) const;
    std::optional<Cell> TryGetMistCell(std::string_view name) const;
    std::optional<int> TryGetMistPower(std::string_view name) const;
    bool IsMistRemoved(std::string_view name) const;
    std::vector<MistGenerator*> GetMistsBehind(EntityType gate) const;  // that its key would open
    std::vector<MistGenerator*> GetAvailableMist() const;               // those that are ready

    // Here a territory is a part of the garden, as the TerritoriesController has it: it may lie under several mists.
    std::vector<MistGenerator*> GetMistsOnTerritory(std::string_view territory) const;
    bool IsFogCleared(std::string_view territory) const;  // also of one that never had a mist
    bool HasReadyToRemoveOrOpenMist(std::string_view territory) const;
    int GetNumVisibleMists(std::string_view territory) const;
    std::string GetMaxMistName(std::string_view territory) const;  // of the one that asks most; empty without one

    // For the editor. False for a name that is taken.
    bool TryUpdateName(const GameEntity& entity, const std::string& name);

    // The phases of a mist's opening, in their order. Without the animation, the first cell clears before
    // TerritoryOpenEvent.
    Event<const std::string&> FogClearedEvent;  // with the territory, if this was its last mist
    Event<const std::string&> RemoveEvent;
    Event<MistGenerator&> TerritoryOpenEvent;
    Event<const std::string&, Cell> ClearingStartedEvent;  // with the first cell
    Event<GameEntity&> AppearEvent;                        // with each thing that is clear of mist then
    Event<> VisibilityUpdatedEvent;
    Event<const std::string&> ClearedEvent;

    Event<const MistGenerator&, Cell> RefusedEvent;  // a tap on a mist that is not ready, and on which of its cells

    // For the dialogs. The listener calls OpenReadyTerritoryWithSmallestPower when the player confirms the offer.
    Event<const MistGenerator&> MistDialogEvent;   // the player wants to know what it lacks
    Event<const MistGenerator&> UnlockOfferEvent;  // once a visit for each mist of the garden that is ready

    // A mist does not begin to clear while anybody answers yes, so that the player sees it.
    Orvalib::FIFOReactionEvent<> IsDialogOpenEvent;
    // MistDialogEvent is not raised while anybody answers yes.
    Orvalib::FIFOReactionEvent<> IsDialogForbiddenEvent;

    bool pauseAnimations = false;  // of the mists' bars

    void Prepare() override;
    void Activate() override;
    void OnWorldUpdate() override;

private:
    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(MistGenerator& mist, const EntityDescription& description) override;
    void OnItemAdded(MistGenerator& mist) override;
    void OnItemRemoved(MistGenerator& mist) override;

    void OnForceUpdate();
    void UpdateVisibility();

    bool TryOpenByClick(const GameEntity& entity);
    void OnCloudClick(Cell cell);
    bool TryOpenByKey(EntityType gate);
    void Open(MistGenerator& mist, MistOpening opening);
    bool MarkOpened(MistGenerator& mist);
    Routine ClearMist(Ref<GameEntity> entity, MistOpening opening);
    void FinishClearing(const std::string& name);

    void Cover(MistGenerator& mist);
    bool Uncover(Cell cell);
    void UpdateArea(const MistGenerator& mist);
    void OnCellUpdated(Cell cell);
    bool TouchesMist(const GameEntity& entity) const;

    LifeForceController* lifeForce = nullptr;
    OrderedMap<Cell, int> cellMap;  // how many mists cover it
};

}  // namespace Game
