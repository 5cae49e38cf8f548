#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"

namespace Game {

// Only so many keepers of the garden may be up at a time. Those beyond the limit, the ones that rested longest ago, are
// "not fit": they are held here and wait in a home until there is room. Waking keepers by force while more than the
// default are up raises the limit, which sinks back as they tire.
class KeepersCountRestrictController : public GameSystem<NotFit> {
public:
    static constexpr int DefaultLimit = 15;

    int Limit() const { return DefaultLimit + state.additionalLimit; }
    int AdditionalLimit() const { return state.additionalLimit; }
    void SetAdditionalLimit(int value);
    // The running world's two limits on the number of keepers; 0 without a world.
    static int KLimit();
    static int KAdditionalLimit();

    void Prepare() override;
    void Activate() override;
    void OnWorldUpdate() override;

    Event<const Entities&> BecomeNotFitEvent, BecomeFitEvent;

private:
    struct State {
        int additionalLimit = 0;
        FIELDS(State, additionalLimit)
    };

    bool HasComponent(const EntityDescription& description) const override;
    void OnItemAdded(NotFit&) override { ScheduleHandleKeepers(); }
    void OnItemRemoved(NotFit&) override { ScheduleHandleKeepers(); }

    bool IsRestPlaceFree(const NotFit& keeper) const;
    int CountRestPlaceFree() const;
    void OnRested(const GameEntity& keeper, bool forced);
    void ScheduleHandleKeepers();
    void HandleKeepers();
    void SetFit(const std::vector<NotFit*>& keepers, bool fit);

    State state;
    std::optional<GameMoment> nextEvaluation;
};

}  // namespace Game
