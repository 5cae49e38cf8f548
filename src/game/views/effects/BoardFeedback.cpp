#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/TerrainController.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/ProgressBars.h"
#include "game/views/sound/MergeSounds.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

// Lets the player see and hear what the rules of the board only tell by events: healing, carrying, merging, no room.
class BoardFeedback : public BaseGameController {
public:
    void Prepare() override {
        FollowHealing(*manager->terrainLayer);
        untilDisposed += manager->Get<TerrainController>()->LookEvent.Subscribe(&BoardFeedback::ShowGround);
        untilDisposed += fieldController->NoPlaceEvent.Subscribe([this](GameEntity& entity) {
            manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::noPlace, entity);
        });
        FollowDrags(*manager->dragController);
        untilDisposed += manager->mergeController->MergeArrivedEvent.Subscribe(
            [this](const MergeCombination& group) { Celebrate(group); });
    }

private:
    struct HealBar {
        Ref<HealProgressBar> bar;
        Subscription completion;
    };

    void FollowHealing(TerrainLayer& terrain) {
        untilDisposed += terrain.IsBarFillingEvent.Subscribe([this](Cell cell) {
            const HealBar* held = healProgressBars.Find(cell);
            return held && held->bar && held->bar->IsFilling();
        });
        untilDisposed += terrain.HealSpentEvent.Subscribe([this](const CellTerrainModel& cell, int before) {
            const CellTerrainModel all = manager->Get<TerrainController>()->WithAllUnderThing(cell);
            if (HealProgressBar* bar = GetBar(all, all.healSpent - cell.healSpent + before))
                bar->PlayFillAnimation(static_cast<float>(all.healSpent));
            SoundManager::playSfx(Sfx::sfx_heal_point, Vector3(cell.position));
            manager->fxController->ShowFx(Symbol("DewSplash"), cell.position);
        });
        untilDisposed += terrain.ShowBarEvent.Subscribe([this](const CellTerrainModel& cell, bool isDewCalled) {
            ShowNeed(cell, isDewCalled);
            SoundManager::playSfx(Sfx::sfx_tap_1, Vector3(cell.position));
            manager->fxController->ShowFx(GameFxType::tap, cell.position);
        });
        untilDisposed += terrain.CellUnlockedEvent.Subscribe([this](Cell cell) {
            if (!manager->GameStarted()) return;
            SoundManager::playSfx(Sfx::sfx_heal_full, Vector3(cell));
            manager->fxController->ShowFx(GameFxType::cell_heal, cell);
            RemoveBars(cell);
        });
    }

    // The words over what was tapped before would overlap these, and the dew may no longer fly there.
    void ShowNeed(const CellTerrainModel& cell, bool isDewCalled) {
        for (auto [tapped, held] : healProgressBars)
            if (held.bar) held.bar->ShowWords(false);
        HealProgressBar* bar = GetBar(cell, cell.healSpent);
        if (!bar) return;
        bar->locKey = isDewCalled ? "progress_bar_heal_first" : "progress_bar_heal";
        bar->PlayShowAnimation();
    }

    // Over land that is healed at a stroke, as at the end of a level, the bars that dew has begun would stay. A large
    // thing may have several, and keeps them until the last of its cells is healed.
    void RemoveBars(Cell healed) {
        const Entities things = fieldController->GetEntities(healed);
        const Cells ground =
            things.empty() ? Cells{healed} : LayerInteractionController::GetAreaInField(*things.front()).GetCells();
        if (std::ranges::any_of(ground, [this](Cell cell) { return manager->terrainLayer->IsLocked(cell); })) return;
        for (const Cell cell : ground) {
            const HealBar* held = healProgressBars.Find(cell);
            if (!held || !held->bar || held->bar->IsHidden()) continue;  // a full one fades by itself
            held->bar->RemoveToPool();
            healProgressBars.Remove(cell);
        }
    }

    // The last look that is set shows, so the one that ends goes first.
    static void ShowGround(const GameEntity& entity, TerrainController::Look look) {
        using enum TerrainController::Look;
        if (!entity.view) return;
        if (look != Dead) entity.view->SetSuperDry(false);
        if (look == Waking) entity.view->PlayUnlock();
        else entity.view->SetLocked(look == Asleep);
        if (look == Dead) entity.view->SetSuperDry(true);
    }

    HealProgressBar* GetBar(const CellTerrainModel& cell, int shown) {
        HealBar& held = healProgressBars[cell.position];
        if (!held.bar) {
            held.bar =
                manager->Get<ProgressBarsController>()->ShowBar<HealProgressBar>(ProgressBarTypes::heal, cell.position);
            if (!held.bar) return nullptr;
            held.completion =
                held.bar->CompleteEvent.Subscribe([this, at = cell.position] { healProgressBars.Remove(at); });
        }
        held.bar->Init(static_cast<float>(shown), static_cast<float>(cell.healRequired));
        return held.bar.Get();
    }

    void FollowDrags(DragController& drag) {
        untilDisposed += drag.DragStartEvent.Subscribe([this](GameEntity& entity) {
            carriedOver = entity.GetCell();
            ShowHeld(entity, manager->dragController->Target() == &entity);
        });
        for (auto* ended : {&drag.DragCompleteEvent, &drag.DragAbortEvent})
            untilDisposed += ended->Subscribe([](GameEntity& entity) { ShowHeld(entity, false); });
        untilDisposed += drag.DragUpdateEvent.Subscribe([this](GameEntity& entity) {
            if (entity.layerInteraction->LayerChild() &&
                std::exchange(carriedOver, entity.GetCell()) != entity.GetCell())
                SoundManager::playSfx(Sfx::sfx_item_move, entity.Position());
        });
        untilDisposed +=
            drag.DragCompleteEvent.Subscribe([this](GameEntity& entity) { StartRoutine(PutDown(&entity)); });
    }

    static void ShowHeld(GameEntity& entity, bool held) {
        if (entity.view && entity.view->View()) entity.view->Animator().SetBool(AnimatorBool::Held, held);
    }

    // Plays the landing a moment after the drop, unless a merge has taken the entity: that has its own sound.
    Routine PutDown(Ref<GameEntity> entity) {
        co_await Seconds(0.06);
        if (!entity || entity->destroyed || manager->mergeController->IsEntityBusy(*entity)) co_return;
        SoundManager::playSfx(Sfx::sfx_item_drop, entity->Position());
        const LayerInteractionComponent& place = *entity->layerInteraction;
        if (place.LayerChild())
            manager->fxController->ShowFx(Symbol("Dust"), Vector3(place.SnapTarget()) + place.PivotOffset());
    }

    // Every merge flashes where its drop lands; the more it takes, the more there is to see.
    void Celebrate(const MergeCombination& group) {
        MergeSoundManager::Play(group);
        const Vector3 root = Vector3(group.result.root) + group.target->layerInteraction->PivotOffset();
        if (group.result.used.size() >= 5) manager->fxController->ShowFx(Symbol("MergeOfFive"), root);
        if (group.result.used.size() >= 10) manager->fxController->ShowFx(Symbol("MergeOfMany"), root);
    }

    OrderedMap<Cell, HealBar> healProgressBars;
    Cell carriedOver{};
};

}  // namespace

WORLD_CONTROLLER(BoardFeedback)

}  // namespace Game
