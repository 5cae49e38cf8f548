#pragma once

#include <array>

#include "game/core/BaseGameController.h"
#include "hints/InteractionTracker.h"
#include "hints/TooltipPrioritizer.h"

namespace Game {

// Shows a player who has come to rest something worth doing in the garden. Every few seconds it picks one of the hints
// whose conditions hold, unless a hint is still in use, a dialog is open or somebody else's arrows stand. The hint
// ends when the player follows it, when its time is up, or when what it points at is gone.
class TooltipController : public BaseGameController {
public:
    // Picks and shows the next hint. The controller calls it by itself at intervals.
    void PushTooltip();

    const App::PriorityItem* ShownItem() const {
        return inUse && inUse->phase == Phase::Shown ? &inUse->item : nullptr;
    }
    const App::Tooltip* GetTooltipById(std::string_view id) const;
    // Whether a bubble shows on the HUD. No hint draws its arrow then.
    static bool HasUiTooltip();

    // An interaction that no tracker watches allows nothing.
    EntityTypeList TryGetAllowedItemsFromTracker(const App::InteractionRule& rule) const;
    bool CheckTracker(const App::InteractionRule& rule) const { return !TryGetAllowedItemsFromTracker(rule).empty(); }

    App::TooltipPrioritizer prioritizer;

    void Prepare() override;
    void Activate() override;
    void OnWorldLateUpdate() override;
    void Deactivate() override;

private:
    enum class RemovingReason { Triggered, Outdated, ConditionFailed };
    friend constexpr const char* EnumText(RemovingReason) { return "Triggered, Outdated, ConditionFailed"; }

    enum class Phase {
        Delayed,
        Shown,
        Hidden,  // its arrow has stood long enough, but the player may still follow it
        Over,    // it was followed, and only keeps others away until it is outdated
    };

    struct TooltipInUse {
        const App::Tooltip* tooltip;
        const App::InteractionRule* rule;
        App::PriorityItem item;
        UnixMoment bornTime;
        Phase phase = Phase::Delayed;
        RoutineRef showing;

        bool AwaitsPlayer() const { return phase == Phase::Shown || phase == Phase::Hidden; }
    };

    // How well the player could follow a hint to these: 1 if one is in sight, 2 if nothing more has to be found, since
    // two that are to merge lie side by side.
    int EaseOf(EntityType type, GameArrowType arrow) const;
    bool IsBoardFree() const;
    bool IsStillValid() const;
    Routine PushRegularly();
    Routine CheckRegularly();
    Routine Show();
    void HideArrows();
    void RemoveTooltipFromQueue(RemovingReason reason, bool removeFromUse = true);
    void OnInteractionHappen(App::InteractionTypes interaction, EntityType type);
    void SaveTrackerStatistic();

    std::vector<const App::Tooltip*> tooltips;  // by id
    std::array<App::InteractionTracker, 5> trackers{
        App::InteractionTracker(App::InteractionTypes::Merge), App::InteractionTracker(App::InteractionTypes::Tap),
        App::InteractionTracker(App::InteractionTypes::HealSourceTap),
        App::InteractionTracker(App::InteractionTypes::Build), App::InteractionTracker(App::InteractionTypes::Harvest)};
    std::optional<TooltipInUse> inUse;
    bool countersChanged = false, statisticsChanged = false;
};

}  // namespace Game
