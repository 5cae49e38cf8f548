#include "game/views/marks/ArrowPointersController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/GameTime.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "framework/utils/EnumTools.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/MistController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/MergeMoves.h"

using Orvalib::EnumTools::NameOf;

namespace Game {

COMPONENT(SlidingHand)
COMPONENT(ArrowPointer)
WORLD_CONTROLLER(ArrowPointersController, arrowsController)

namespace {

bool IsMerge(GameArrowType type) {
    return type == GameArrowType::merge || type == GameArrowType::merge3 || type == GameArrowType::merge5;
}

bool IsOutOfMist(const GameEntity& thing) { return thing.view && thing.view->Visible(); }

Rect PictureOf(const ViewComponent& thing) {
    return (thing.View() ? thing.View()->AirborneBounds() : std::nullopt).value_or(thing.GetBounds());
}

}  // namespace

void SlidingHand::OnLateUpdate() {
    Object().SetPosition(Object().Parent()->Position() + Vector3(way * share, 0));
    if (turns) Object().localRotation = glm::degrees(std::atan2(way.y, way.x));
}

void ArrowPointer::OnCreated() {
    EffectView::OnCreated();
    moves = Root().PositionUpdateEvent.Subscribe([this] { Align(); });
}

void ArrowPointer::SetTarget(GameEntity& target) {
    Root().follow = true;
    Root().SetTarget(&target);
    seenAt = 0;
    SetWanted(!isHand);
    ClipPlayer* clips = view->Get<ClipPlayer>();
    if (const float length = clips ? clips->Length(clips->defaultClip) : 0; length > 0)
        clips->Play({}, static_cast<float>(std::fmod(clocks.engine.value / length, 1)));
}

void ArrowPointer::SetWanted(bool value) {
    if (!wanted) lookAgainAt = 0;
    wanted = value;
    OnUpdate();
}

void ArrowPointer::OnUpdate() {
    constexpr double cloudsRollAside = 0.8;  // seconds
    const GameEntity* target = Root().Target();
    if (target && target->view && !target->view->Visible()) seenAt = clocks.engine.value + cloudsRollAside;
    const bool isBehindDialog = isHand && App::GameTime::Pause();  // no touch would reach its thing
    view->SetActive(wanted && !isBehindDialog && clocks.engine.value >= seenAt);
    if (isHand && view->IsActive()) KeepInReach();
}

// Signs open and other things move while it points.
void ArrowPointer::KeepInReach() {
    constexpr double secondsBetweenLooks = 0.5;
    const GameEntity* target = Root().Target();
    if (!target || !target->view || clocks.engine.value < lookAgainAt) return;
    lookAgainAt = clocks.engine.value + secondsBetweenLooks;
    touch = GameManager::current->Get<PickController>()->FindPlaceToTouch(*target) - target->view->GetBounds().Center();
    Align();
}

void ArrowPointer::Slide(Vector2 way) const { tip->FirstInTree<SlidingHand>()->way = way; }

void ArrowPointer::Slide(Vector2 from, Vector2 way, Vector2 wordsAt) const {
    tip->SetPosition({from, 0});
    for (SlidingHand* part : tip->GetInTree<SlidingHand>()) part->way = way;
    words->SetPosition({wordsAt, 0});
}

void ArrowPointer::Ring() const {
    constexpr float smallest = 72;  // units of the interface: the things of a full board are small from afar
    const Camera* camera = Camera::Main();
    const float unit = camera ? Screen::Current().PixelsPerInterfaceUnit() / camera->PixelsPerUnit() : 0;
    ViewComponent& thing = *Root().Target()->view;
    const Rect picture = PictureOf(thing);
    ring->Object().SetPosition({picture.Center(), 0});
    ring->Object().localScale = Vector3(std::max({picture.Size().x, picture.Size().y, smallest * unit}));
    ring->Play();
    thing.PlaySelectionAnimation();
}

void ArrowPointer::Align() const {
    const GameEntity* target = Root().Target();
    if (!target || !target->view) return;
    const Rect bounds = target->view->GetBounds();
    view->SetPosition({bounds.Center().x, bounds.max.y + PADDING, 0});
    if (isHand) return tip->SetPosition({bounds.Center() + touch, 0});

    // A pin comes from the side where it would hide another of the things that it asks for.
    const Rect picture = PictureOf(*target->view);
    const Vector2 top{picture.Center().x, picture.max.y}, head = top + Vector2(0, PADDING);
    const bool hides = std::ranges::any_of(
        GameManager::current->contentLayer->GetEntities(target->Type()), [&](const GameEntity* other) {
            return other != target && other->view && other->view->GetBounds().Contains(head);
        });
    tip->SetPosition({hides ? Vector2(picture.max.x, picture.Center().y) : top, 0});
    tip->localRotation = hides ? -90 : 0;
}

void ArrowPointersController::Prepare() {
    EffectsController::Prepare();
    manager->Get<PickController>()->hand = this;
    for (auto* event : {&layer->EntityCreatedEvent, &fieldController->EntityUnlockedEvent})
        untilDisposed += event->Subscribe([this](GameEntity& entity) { OnEntityAvailable(entity); });
    untilDisposed += layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) {
        for (ArrowJob& job : jobs) Hide(job.arrows, entity);
        Hide(singleArrows, entity);
    });
}

int ArrowPointersController::GetMaxEntitiesForTooltipArrows(GameArrowType arrowType) {
    if (arrowType == GameArrowType::merge3) return 3;
    return IsMerge(arrowType) ? 5 : 1;
}

void ArrowPointersController::ShowArrows(EntityType type, GameArrowType arrowType, ArrowSource source) {
    ShowArrows({arrowType, EntityFilter(type, false), false, 0, GetMaxEntitiesForTooltipArrows(arrowType)}, source);
}

void ArrowPointersController::ShowArrows(const Entities& things, GameArrowType arrowType, float seconds,
                                         ArrowSource source) {
    ShowArrows({.type = arrowType, .duration = seconds}, source);
    for (GameEntity* thing : things) ShowJobArrow(jobs.back(), *thing);
}

void ArrowPointersController::ShowArrows(ArrowTask task, ArrowSource source) {
    HideArrows(task.type, source.owner);
    ArrowJob& job = jobs.emplace_back(std::move(task), source);
    job.routine = StartRoutine(RunJob(&job));
}

Routine ArrowPointersController::RunJob(ArrowJob* job) {
    if (job->task.delay > 0) co_await GameYield::WaitFor(job->task.delay);
    nextRing = 0;
    Entities candidates = layer->GetEntities([&](const GameEntity& entity) { return Accepts(*job, entity); });

    const auto isInVain = [&](const GameEntity* thing) { return IsInVain(*thing, job->task.type); };
    if (!std::ranges::all_of(candidates, isInVain)) std::erase_if(candidates, isInVain);

    // Things that appeared during the delay have their arrows already.
    const int room = job->task.maxEntities - job->arrows.Count();
    if (job->task.maxEntities > 0 && std::ssize(candidates) > room) candidates = FindEasiestGroup(candidates, room);
    for (GameEntity* entity : candidates) ShowJobArrow(*job, *entity);

    if (job->task.duration <= 0) co_return;
    co_await GameYield::WaitFor(job->task.duration);
    HideArrows(job->task.type, job->source.owner);
}

// What drifts beyond the screen is not pointed at.
bool ArrowPointersController::IsPointing(const ArrowJob& job) const {
    for (const auto& [thing, arrow] : job.arrows)
        if (!IsInVain(*thing, job.task.type) && (!thing->description.fluffy || InputTools::IsInReach(*thing)))
            return true;
    return false;
}

bool ArrowPointersController::Accepts(const ArrowJob& job, const GameEntity& entity) const {
    return job.task.filter.CheckEntity(entity) && !IsEntityBusy(entity) &&
           !manager->storehouseController->IsEntityBusy(entity) &&
           (job.task.includeLocked || !fieldController->IsEntityLocked(entity));
}

void ArrowPointersController::OnEntityAvailable(GameEntity& entity) {
    const auto job = std::ranges::find_if(jobs, [&](const ArrowJob& each) { return Accepts(each, entity); });
    if (job != jobs.end() && job->arrows.Count() < job->task.maxEntities) ShowJobArrow(*job, entity);
}

void ArrowPointersController::ShowJobArrow(ArrowJob& job, GameEntity& entity) {
    if (const ArrowJob* running = JobOn(entity))
        return LogError("Job {} already running for {}, new arrow is blocked: {}", NameOf(running->task.type),
                        entity.Object().name, NameOf(job.task.type));
    if (Show(job.arrows, entity, job.task.type))
        App::PVAnalyticsEvent(App::AEvent::showArrows, {{"item", entity.Type()}, {"type", job.task.type}}).Send();
}

void ArrowPointersController::OnWorldUpdate() {
    ArrowPointer* shown = nullptr;
    const bool dragsThing = manager->dragController->Target();
    const auto show = [&](const Arrows& arrows, GameArrowType type) {
        if (!shown && !dragsThing && !ghostsPoint.Composed())
            shown = IsMerge(type) ? MergeHand(arrows, type) : FirstHand(arrows, type);
        for (const auto& [thing, arrow] : arrows)
            if (arrow && arrow->isHand) arrow->SetWanted(arrow.Get() == shown);
    };
    for (const ArrowJob& job : jobs | std::views::reverse) show(job.arrows, job.task.type);
    show(singleArrows, GameArrowType::tap);
    hand = shown;
    ShowWayTo(shown || dragsThing ? nullptr : FindBeyondScreen());
    ShowWhatBelongsTogether(!dragsThing && !ghostsPoint.Composed() && !App::GameTime::Pause());
}

// On a full board hands and pins alone are hardly seen, and do not tell which things they mean. A thing that the player
// takes up leaves its ring, so all rings go at once.
void ArrowPointersController::ShowWhatBelongsTogether(bool isWanted) {
    constexpr double pause = 3;  // seconds
    for (const ArrowJob& job : jobs)
        for (const auto& [thing, arrow] : job.arrows)
            if (arrow && arrow->ring) arrow->ring->Object().SetActive(isWanted);
    if (!isWanted || clocks.engine.value < nextRing) return;
    for (const ArrowJob& job : jobs) {
        bool points = false;
        for (const auto& [thing, arrow] : job.arrows) points = points || (arrow && arrow->view->IsActive());
        if (!points) continue;
        for (const auto& [thing, arrow] : job.arrows)
            if (arrow && arrow->ring && IsOutOfMist(*thing)) {
                arrow->Ring();
                nextRing = clocks.engine.value + pause;
            }
    }
}

GameEntity* ArrowPointersController::FindUnderHand(Vector2 screenPoint) const {
    GameEntity* thing = hand && hand->view->IsActive() ? hand->Root().Target() : nullptr;
    if (!thing || fieldController->IsEntityLocked(*thing)) return nullptr;
    const Vector2 tip = InputTools::WorldToScreen(hand->tip->Position());
    return glm::distance(tip, screenPoint) <= InputTools::FingerError() ? thing : nullptr;
}

const GameEntity* ArrowPointersController::FindBeyondScreen() const {
    const CameraController* camera = GameStageController::CurrentCamera();
    if (!camera || camera->IsLocked()) return nullptr;
    // A mist that is ready calls by itself, with a hand or with a button at the edge of the screen, and one that lifts
    // is worth watching.
    const MistController* mists = manager->mistController;
    const auto calls = [mists](const MistGenerator& mist) {
        return mist.IsReadyToAutoOpen() || (mist.opened && mists->IsMisted(mist.entity->GetCell()));
    };
    if (mists && mists->Find(calls)) return nullptr;
    const auto distance = [](const GameEntity* thing) { return InputTools::WayTo(*thing).length; };
    for (const ArrowJob& job : jobs | std::views::reverse) {
        Entities beyond;
        for (const auto& [thing, arrow] : job.arrows) {
            if (!IsOutOfMist(*thing) || thing->description.fluffy || IsInVain(*thing, job.task.type)) continue;
            if (!InputTools::IsInReach(*thing)) beyond.push_back(thing);
            else if (ghostsPoint.Composed() || !arrow || !arrow->isHand) return nullptr;
        }
        if (!beyond.empty()) return std::ranges::min(beyond, {}, distance);
    }
    return nullptr;
}

void ArrowPointersController::ShowWayTo(const GameEntity* thing) {
    constexpr double beginnersRest = 4, rest = 20, patience = 8;  // seconds
    const CameraController* camera = GameStageController::CurrentCamera();
    if (!camera) return;
    const Rect view = camera->GetWorldSpaceBounds();
    const bool moves = std::exchange(lastView, view.Center()) != view.Center();
    const bool isBeginner = !CameraController::PlayerKnowsHowToDrag();
    const double now = clocks.game.value;
    if (moves || (isBeginner ? !thing : TouchInput::Current().IsFingerDown())) restsSince = now;
    const bool isDue = thing && now - restsSince >= (isBeginner ? beginnersRest : rest);
    if (!isDue) landHandEnds = now + patience;
    if (isDue && !landHand) landHand = Take<ArrowPointer>("Arrow_pull_land");
    if (landHand) landHand->SetWanted(isDue && now < landHandEnds);
    if (!landHand || !isDue) return;

    const auto [way, length] = InputTools::WayTo(*thing);
    const Vector2 edge = way / length;
    constexpr float pull = 0.7f, wordsFromMiddle = 0.2f;
    const Vector2 words{0, std::copysign(view.Size().y * wordsFromMiddle, -edge.y)};  // where the hand does not come
    landHand->Slide(view.Center() + edge * InputTools::freeOfButtons, -edge * pull, view.Center() + words);
}

bool ArrowPointersController::IsInVain(const GameEntity& thing, GameArrowType gesture) const {
    const HarvestController& harvest = *manager->harvestController;
    const auto* plant = thing.Get<Harvestable>();
    if (gesture == GameArrowType::double_tap)
        return (plant && !plant->HasJobPlace()) || !harvest.GetTasks(thing).empty() || !harvest.FindWorker();
    if (gesture != GameArrowType::tap) return false;
    return (thing.description.healSource > 0 && fieldController->ThirstyCellsLeft() == 0) ||
           (thing.description.alarmClock && manager->restController->NumBusyItems() == 0);
}

ArrowPointer* ArrowPointersController::FirstHand(const Arrows& arrows, GameArrowType gesture) const {
    for (const auto& [thing, arrow] : arrows)
        if (arrow && arrow->isHand && InputTools::IsInReach(*thing) && !IsInVain(*thing, gesture)) return arrow.Get();
    return nullptr;
}

ArrowPointer* ArrowPointersController::MergeHand(const Arrows& arrows, GameArrowType type) const {
    Entities seen;
    for (const auto& [thing, arrow] : arrows)
        if (IsOutOfMist(*thing)) seen.push_back(thing);
    const MergeMove move = NextMoveToMerge(seen, type == GameArrowType::merge5);
    const Ref<ArrowPointer>* hand = move.thing ? arrows.Find(move.thing) : nullptr;
    if (!hand || !*hand) return nullptr;
    (*hand)->Slide(move.way);
    return hand->Get();
}

void ArrowPointersController::HideArrows(Owner source) {
    StopJobs([&](const ArrowJob& job) { return job.source.owner == source; });
}

void ArrowPointersController::HideArrows(GameArrowType arrowType, Owner source) {
    StopJobs([&](const ArrowJob& job) { return job.source.owner == source && job.task.type == arrowType; });
}

void ArrowPointersController::HideArrows(GameArrowType arrowType, EntityType entityType, Owner source) {
    StopJobs([&](const ArrowJob& job) {
        return job.source.owner == source && job.task.type == arrowType && job.task.filter.CheckEntityType(entityType);
    });
}

void ArrowPointersController::StopJobs(const std::function<bool(const ArrowJob&)>& which) {
    for (ArrowJob& job : jobs) {
        if (!which(job)) continue;
        StopRoutine(job.routine);
        for (auto [entity, arrow] : job.arrows) Hide(job.arrows, *entity);
    }
    jobs.remove_if(which);
}

bool ArrowPointersController::HasArrows(GameArrowType arrowType) const {
    return std::ranges::any_of(
        jobs, [&](const ArrowJob& job) { return job.task.type == arrowType && !job.arrows.IsEmpty(); });
}

const ArrowPointersController::ArrowJob* ArrowPointersController::JobOn(const GameEntity& entity) const {
    for (const ArrowJob& job : jobs)
        if (job.arrows.Contains(&entity)) return &job;
    return nullptr;
}

void ArrowPointersController::ShowSingleArrow(GameEntity& entity, GameArrowType arrowType) {
    HideSingleArrow(entity);
    Show(singleArrows, entity, arrowType);
}

void ArrowPointersController::HideSingleArrow(GameEntity& entity) { Hide(singleArrows, entity); }

bool ArrowPointersController::Show(Arrows& arrows, GameEntity& entity, GameArrowType type) {
    ArrowPointer* arrow = entity.destroyed ? nullptr : Take<ArrowPointer>(Symbol("Arrow_" + NameOf(type)));
    if (!arrow) return false;
    arrow->SetTarget(entity);
    arrows[&entity] = arrow;
    MakeBusy(entity);
    return true;
}

void ArrowPointersController::Hide(Arrows& arrows, GameEntity& entity) {
    const Ref<ArrowPointer>* arrow = arrows.Find(&entity);
    if (!arrow) return;
    if (*arrow) (*arrow)->RemoveToPool();
    arrows.Remove(&entity);
    if (!JobOn(entity) && !singleArrows.Contains(&entity)) MakeFree(entity);
}

}  // namespace Game
