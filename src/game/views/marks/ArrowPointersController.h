#pragma once

#include <list>
#include <typeindex>

#include "engine/core/OwnerMap.h"
#include "game/data/ArrowTask.h"
#include "game/touch/PickController.h"
#include "game/views/effects/EffectsController.h"
#include "game/views/marks/ArrowPointer.h"

namespace Game {

// Whoever asks for arrows: a pointer to a hint, a goal or a scenario. It remembers the class as the pointer names it.
struct ArrowSource {
    template <class T>
    ArrowSource(const T* source) : owner(source), type(typeid(T)) {}

    Owner owner;
    std::type_index type;
};

// Shows the player what to do, with arrows over entities. A job puts arrows on the entities that its filter accepts,
// and on those that appear or unlock later, up to its limit; a late one belongs to the oldest job that accepts it. A
// source has one job for each kind of arrow, and an entity carries one arrow; entities with an arrow are busy.
// All pins show, but only one hand: that of the latest job that has one. For a merge it brings a thing to its like.
// While all that the jobs point at lies beyond the screen, the hand shows how to pull the land there. It chases nothing
// that drifts.
class ArrowPointersController : public EffectsController, public IHand {
public:
    void ShowArrows(ArrowTask task, ArrowSource source);
    // Shows arrows on as many entities of one type as the gesture needs.
    void ShowArrows(EntityType type, GameArrowType arrowType, ArrowSource source);
    // Shows arrows on just these things for so many seconds of game time.
    void ShowArrows(const Entities& things, GameArrowType arrowType, float seconds, ArrowSource source);
    static int GetMaxEntitiesForTooltipArrows(GameArrowType arrowType);

    // Whether the gesture would change nothing there now: no keeper can come or one is there already, no land needs the
    // dew, or nobody sleeps whom the clock could wake. No hand asks for that.
    bool IsInVain(const GameEntity& thing, GameArrowType gesture) const;

    void HideArrows(Owner source);
    void HideArrows(GameArrowType arrowType, Owner source);
    // Hides a job's arrows only if its filter accepts the type.
    void HideArrows(GameArrowType arrowType, EntityType entityType, Owner source);

    // Both ask about jobs, not about single arrows.
    bool HasArrows(GameArrowType arrowType) const;
    bool HasArrows(const GameEntity& entity) const { return JobOn(entity); }

    GameEntity* FindUnderHand(Vector2 screenPoint) const override;
    bool PointsAt(const GameEntity& entity) const override { return IsEntityBusy(entity); }

    // One arrow that belongs to no job. It replaces the entity's earlier single arrow.
    void ShowSingleArrow(GameEntity& entity, GameArrowType arrowType);
    void HideSingleArrow(GameEntity& entity);

    OwnerFlag ghostsPoint;  // while a merge is shown by ghosts, which have a hand of their own

    // Whether nobody but a T points at anything. A job that waits for its things to come does not point.
    template <class T>
    bool IsExclusiveArrowSource() const {
        return std::ranges::all_of(
            jobs, [this](const ArrowJob& job) { return job.source.type == typeid(T) || !IsPointing(job); });
    }
    // The source of the job whose arrow the entity carries, if that is a T.
    template <class T>
    const T* TryGetResponsibleObject(const GameEntity& entity) const {
        const ArrowJob* job = JobOn(entity);
        return job && job->source.type == typeid(T) ? static_cast<const T*>(job->source.owner) : nullptr;
    }

    void Prepare() override;
    void OnWorldUpdate() override;

private:
    struct ArrowJob {
        ArrowTask task;
        ArrowSource source;
        RoutineRef routine;
        Arrows arrows;
    };

    Routine RunJob(ArrowJob* job);
    void StopJobs(const std::function<bool(const ArrowJob&)>& which);
    bool IsPointing(const ArrowJob& job) const;
    bool Accepts(const ArrowJob& job, const GameEntity& entity) const;
    const ArrowJob* JobOn(const GameEntity& entity) const;
    void OnEntityAvailable(GameEntity& entity);

    void ShowJobArrow(ArrowJob& job, GameEntity& entity);
    // Of these arrows, the one whose hand the player could follow.
    ArrowPointer* FirstHand(const Arrows& arrows, GameArrowType gesture) const;
    ArrowPointer* MergeHand(const Arrows& arrows, GameArrowType type) const;
    void ShowWhatBelongsTogether(bool isWanted);
    // The nearest thing that the latest job points at, if no arrow is seen.
    const GameEntity* FindBeyondScreen() const;
    // A hand pulls the land, as the player would to bring that thing onto the screen. It comes when the land has rested
    // for a moment, but to those who know how to drag it only after they have touched nothing for long. It goes as soon
    // as the land moves, when nobody follows it for a while, and with no thing.
    void ShowWayTo(const GameEntity* thing);
    bool Show(Arrows& arrows, GameEntity& entity, GameArrowType type);
    void Hide(Arrows& arrows, GameEntity& entity);

    std::list<ArrowJob> jobs;  // in the order in which they were started
    Arrows singleArrows;
    Ref<ArrowPointer> hand;                   // the one that shows over a thing
    Ref<ArrowPointer> landHand;               // made when it is first needed
    Vector2 lastView{};                       // the middle of the screen
    double restsSince = 0, landHandEnds = 0;  // by the game's clock
    double nextRing = 0;                      // by the engine's clock
};

}  // namespace Game
