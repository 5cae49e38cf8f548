#pragma once

#include <list>
#include <typeindex>

#include "engine/core/OwnerMap.h"
#include "game/data/ArrowTask.h"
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

// What one source asks for, and the arrows that show it.
struct ArrowJob {
    int Room() const;  // for so many more arrows

    ArrowTask task;
    ArrowSource source;
    RoutineRef routine;
    Arrows arrows;
    double since = 0;  // when it has looked for things, by the engine's clock
};

// Shows the player what to do, with arrows over entities. A job puts arrows on the entities that its filter accepts,
// and on those that appear or unlock later, up to its limit; a late one belongs to the oldest job that accepts it. A
// source has one job for each kind of arrow, and an entity carries one arrow; entities with an arrow are busy.
// All pins show, but of the hands only one, which OneHand.cpp chooses. MergeRings.cpp tells which other things that
// hand means, and LandHand.cpp leads to those that lie beyond the screen.
class ArrowPointersController : public EffectsController {
public:
    void ShowArrows(ArrowTask task, ArrowSource source);
    // Shows arrows on as many entities of one type as the gesture needs.
    void ShowArrows(EntityType type, GameArrowType arrowType, ArrowSource source);
    // Shows arrows on just these things for so many seconds of game time.
    void ShowArrows(const Entities& things, GameArrowType arrowType, float seconds, ArrowSource source);
    static int GetMaxEntitiesForTooltipArrows(GameArrowType arrowType);

    // Whether the gesture would change nothing there now: no keeper can come or one is there already, nothing is left
    // to come out or it finds no room, no land needs the dew and no quest counts it, or nobody sleeps whom the clock
    // could wake. No hand asks for that.
    bool IsInVain(const GameEntity& thing, GameArrowType gesture) const;

    void HideArrows(Owner source) { StopJobs(source); }
    void HideArrows(GameArrowType arrowType, Owner source) { StopJobs(source, arrowType); }
    // Hides a job's arrows only if its filter accepts the type.
    void HideArrows(GameArrowType arrowType, EntityType type, Owner source) { StopJobs(source, arrowType, type); }

    // One arrow that belongs to no job. It replaces the entity's earlier single arrow.
    void ShowSingleArrow(GameEntity& entity, GameArrowType arrowType);
    void HideSingleArrow(GameEntity& entity) { Hide(singleArrows, entity); }
    const Arrows& SingleArrows() const { return singleArrows; }

    OwnerFlag ghostsPoint;   // while a merge is shown by ghosts, which have a hand of their own
    bool HandsRest() const;  // then, and while the player carries something

    // These ask about jobs, not about single arrows.
    const std::list<ArrowJob>& Jobs() const { return jobs; }  // in the order in which they were started
    const ArrowJob* JobOn(const GameEntity& entity) const;
    bool HasArrows(GameArrowType arrowType) const;
    bool HasArrows(const GameEntity& entity) const { return JobOn(entity); }
    // Whether nobody but a T points at anything. A job that waits for its things to come does not point.
    template <class T>
    bool IsExclusiveArrowSource() const {
        return IsExclusive(typeid(T));
    }
    // The source of the job whose arrow the entity carries, if that is a T.
    template <class T>
    const T* TryGetResponsibleObject(const GameEntity& entity) const {
        const ArrowJob* job = JobOn(entity);
        return job && job->source.type == typeid(T) ? static_cast<const T*>(job->source.owner) : nullptr;
    }

    void Prepare() override;

private:
    Routine RunJob(ArrowJob* job);
    void StopJobs(Owner source, std::optional<GameArrowType> arrowType = {}, EntityType type = {});
    bool IsExclusive(std::type_index type) const;
    bool Accepts(const ArrowJob& job, const GameEntity& entity) const;
    void ShowJobArrow(ArrowJob& job, GameEntity& entity);
    bool Show(Arrows& arrows, GameEntity& entity, GameArrowType type);
    void Hide(Arrows& arrows, GameEntity& entity);

    std::list<ArrowJob> jobs;
    Arrows singleArrows;
};

}  // namespace Game
