/*
 * Turns random numbers into touches and disturbances, one round per frame, and afterwards looks
 * for things that were left in a bad state. The choices come from one seeded source, so they
 * depend on the seed and on the world in which they are made. Play has to be followed by Rest and
 * by some time for the game to settle before Disorder is called, because a thing that is held,
 * moving or leaning towards a merge counts as a complaint.
 */
#include "tests/support/Monkey.h"

#include <cstdio>
#include <numeric>
#include <ranges>

#include "app/GameTime.h"
#include "engine/input/Input.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/TechEntities.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/SelectionController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/EntityHighlightController.h"

using namespace Game;

static bool IsStored(const GameEntity& entity) { return World().storehouseController->IsEntityBusy(entity); }

std::vector<int> Monkey::Seeds() {
    int first = 1, last = 1;
    if (const char* wanted = std::getenv("MONKEY_SEEDS")) std::sscanf(wanted, "%d-%d", &first, &last);
    // Both ends count: 5-8 gives the four seeds 5, 6, 7 and 8. Without the variable there is the
    // one seed 1.
    std::vector<int> seeds(last - first + 1);
    std::iota(seeds.begin(), seeds.end(), first);
    return seeds;
}

static void LoseFocus() {
    for (const bool focused : {false, true}) Frame::Current().FocusEvent.Raise(focused);
}

GameEntity* Monkey::Any(const std::function<bool(const GameEntity&)>& accepts) {
    const Entities all =
        World().contentLayer->GetEntities([&](const GameEntity& one) { return !IsStored(one) && accepts(one); });
    return all.empty() ? nullptr : all[random.Range(0, static_cast<int>(all.size()))];
}

void Monkey::Play() {
    // A pause ends with a chance of 1 in 6 per frame but begins with 1 in 150, which keeps pauses
    // short.
    if (OnceIn(App::GameTime::Pause() ? 6 : 150)) TogglePause();
    if (OnceIn(200)) LoseFocus();
    // A lesson may switch anything off at any moment.
    if (OnceIn(100)) World().SetControllerWhiteList(GameControllerId(random.Range(0, 8192)), this);
    if (OnceIn(30)) World().RemoveControllerWhiteList(this);
    if (OnceIn(100)) Input::Current().Press(1, Somewhere()), Input::Current().Release(1, finger);

    // Of the frames that begin with the finger down, about 1/3 lift it, 4/9 move it (2/3 of the
    // remaining 2/3) and 2/9 hold it still, so a touch lasts about three frames.
    if (!down) Press();
    else if (OnceIn(3)) Release();
    else if (!OnceIn(3)) Input::Current().Move(0, finger = Somewhere());
}

void Monkey::Rest() {
    Release();
    World().RemoveControllerWhiteList(this);
    App::GameTime::RemoveTimeLock(this);
}

void Monkey::TogglePause() {
    if (App::GameTime::Pause()) App::GameTime::RemoveTimeLock(this);
    else App::GameTime::AddTimeLock(this);
}

void Monkey::Press() {
    Input::Current().Press(0, finger = Somewhere());
    down = true;
}

void Monkey::Release() {
    // Does nothing when the finger is up, so Rest can call it at any time. The finger lifts where
    // it last was.
    if (std::exchange(down, false)) Input::Current().Release(0, finger);
}

Vector2 Monkey::Somewhere() {
    const GameEntity* carried = World().dragController->Target();
    // This holds for two aims in three while something is carried. Otherwise the aim is at
    // anything draggable that is not locked.
    const bool likeOnLike = carried && !OnceIn(3);
    const GameEntity* near = Any([&](const GameEntity& one) {
        if (likeOnLike) return &one != carried && one.Type() == carried->Type();
        return one.description.draggable && !World().gameFieldController->IsEntityLocked(one);
    });
    // Counted in grid units, before the change to the screen: two aims in three land within 0.3 of
    // the entity, the others up to 2 away and so perhaps on another cell. When no entity fits, the
    // aim is around the origin of the grid.
    const Vector3 miss(random.InsideUnitCircle() * (OnceIn(3) ? 2.f : 0.3f), 0);
    return InputTools::WorldToScreen(
        IsometricWorld::current->GridToGlobal(miss + (near ? near->Position() : Vector3())));
}

bool IsThing(const GameEntity& entity) {
    return entity.description.draggable && !entity.description.orb && entity.Type() != TechEntities::Mist &&
           entity.Type() != TechEntities::HealPower;
}

namespace {

// The ids of those that have been on the board.
Lines StoredIn(const Storehouse& storehouse) {
    Lines ids;
    for (const auto [name, storage] : storehouse.storageMap)
        for (const LazyEntity& item : storage.content | std::views::join)
            if (!item.id.empty()) ids.push_back(item.id);
    return ids;
}

int OrbsAround(const GameEntity& entity) {
    int orbs = 0;
    for (const Storehouse* storehouse : World().storehouseController->GetItems())
        orbs += std::ranges::count(StoredIn(*storehouse), entity.id);
    return orbs;
}

// What is wrong with it, in a world that has been left alone for a while.
Lines Complaints(const GameEntity& entity) {
    GameManager& world = World();
    Lines complaints;
    const auto check = [&](bool holds, const char* otherwise) {
        if (!holds) complaints.push_back(otherwise);
    };

    for (const IEntityLock* lock :
         std::initializer_list<IEntityLock*>{world.dragController, world.mergeController,
                                             world.Get<CellConflictSolver>(), &world.mergeController->ProcessLock()})
        check(std::ranges::count(lock->GetLockedEntities(), &entity) == 0, "is still held");
    // The bool counts as 0 or 1 here: a stored thing must be in exactly one orb and any other in
    // none. One that two orbs hold gives 2 against 1 and fails.
    check(OrbsAround(entity) == IsStored(entity), "is not in as many orbs as it should be");
    check(entity.view->Visible() != IsStored(entity), "is stored and seen, or neither");
    check(entity.view->IsNotMoving(), "is still on its way");
    check(entity.view->SortingOffset() == 0, "is drawn as if carried");
    check(world.Get<EntityHighlightController>()->HighLightOf(entity).has_value() ==
              (world.selectionController->CurrentTarget() == &entity),
          "is highlighted and not selected, or the reverse");
    // On the ground, being stored and having the buffer as snap target must go together. What is
    // not on the ground is exempt.
    check(
        !entity.IsOnGround() || IsStored(entity) == (entity.layerInteraction->SnapTarget() == GameContentLayer::buffer),
        "is stored and has a cell, or neither");
    // A stored thing is out of sight and has no cell, so the checks of its looks and its place do
    // not apply.
    if (IsStored(entity)) return complaints;

    check(!entity.view->HasMergeAnimation(), "still leans towards a merge");
    check(std::abs(entity.view->View()->Scale() - 1) < 0.01f, "has another size");
    check(entity.Position().z >= 0, "is below the ground");
    if (!entity.IsOnGround()) return complaints;

    check(glm::distance(entity.Position(), Vector3(entity.layerInteraction->SnapTarget())) < 0.01f, "is off its cell");
    bool dry = false;
    for (const Cell cell : LayerInteractionController::GetAreaInField(entity)) {
        check(world.gameFieldController->HasCell(cell), "has no ground");
        check(world.gameFieldController->In(cell).size() == 1, "shares a cell");
        // One locked cell is enough: a thing of 2 by 2 with one locked cell among its four must be
        // locked as a whole.
        dry |= !world.gameFieldController->IsCellUnlocked(cell);
    }
    check(dry == world.gameFieldController->IsEntityLocked(entity), "disagrees with its ground about being locked");
    // Checked in one direction: a thing on locked ground may look either way.
    check(dry || !(entity.view->IsLocked() || entity.view->IsSuperDry()), "looks dry");
    return complaints;
}

}  // namespace

Lines Disorder() {
    Lines found;
    // This needs a pass of its own, since an id whose entity is gone cannot turn up among the
    // entities below.
    for (const Storehouse* storehouse : World().storehouseController->GetItems())
        for (const std::string& id : StoredIn(*storehouse))
            if (!World().contentLayer->GetEntity(id)) found.push_back("an orb holds what is gone, and would double it");
    for (const GameEntity* entity : World().contentLayer->GetEntities(IsThing))
        for (const std::string& complaint : Complaints(*entity))
            found.push_back(
                fmt::format("{} at {}, {} {}", entity->Type(), entity->Position().x, entity->Position().y, complaint));
    return found;
}
