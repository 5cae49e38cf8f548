#include "engine/animation/Tween.h"
#include "engine/core/Random.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/jobs/CarrierController.h"
#include "game/keepers/jobs/EngineeringController.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/projectiles/AlarmClocks.h"
#include "game/keepers/projectiles/Butterflies.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/MistOpenController.h"
#include "game/touch/SelectionController.h"
#include "game/views/EntityRenderingController.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/extenders/ViewExtenders.h"
#include "game/views/marks/GameBubbleController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/ProgressBars.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

constexpr int droppedSortingOffset = 1, enteringSortingOffset = 2;
constexpr float doorScale = 0.15f;  // of a keeper in the door of its home

// For this frame.
void Move(const GameEntity& entity, Symbol motion) {
    if (entity.view) entity.view->PlayRunning(motion);
}

void Trigger(const GameEntity& entity, Symbol trigger) {
    if (entity.view) entity.view->Animator().Trigger(trigger);
}

// A keeper that is sent to work says a line, whose bubble must not hide its bar.
void PlaceBelowSpeech(GameProgressBar& bar, const GameEntity& keeper) {
    constexpr float gap = 0.2f;
    const auto* labels = keeper.view ? keeper.view->View()->GetExtender<GameEntityLabelRoot>() : nullptr;
    if (!labels || !labels->targetTransform) return;
    bar.Root().absoluteCorrection.y = labels->targetTransform->localPosition.y - gap;
    bar.Root().SetPosition(keeper.Position());
}

// The keeper shrinks into the door on the last part of its way.
EntityViewAnimation GoInside() {
    return {EntityViewAnimation::Kind::Drop, [](Tween& sequence, GameEntityView& view, GameEntity*) {
                constexpr float seconds = RestController::enteringTime / 2;
                sequence.AppendInterval(seconds).Append(
                    Tween::Scale(view.Object(), Vector3(doorScale), seconds).SetEase(Ease::InQuad));
            }};
}

// The keeper is beside its home from the start; only its view comes out of the door.
EntityViewAnimation ComeOutside(Vector3 door) {
    return {EntityViewAnimation::Kind::Drop, [door](Tween& sequence, GameEntityView& view, GameEntity* keeper) {
                constexpr float seconds = 0.55f;
                SceneObject& node = view.Object();
                node.localPosition = {Vector2(door - keeper->WorldPosition()), 0};
                node.localScale = Vector3(doorScale);
                sequence.Join(Tween::LocalMove(node, Vector3(0), seconds).SetEase(Ease::OutCubic))
                    .Join(Tween::Scale(node, Vector3(1), seconds).SetEase(Ease::OutBack));
            }};
}

// Lets the player see and hear what keepers and their flying helpers do: bars, sounds, gestures and labels.
class KeeperFeedback : public BaseGameController {
public:
    void Prepare() override {
        FollowWork();
        FollowCarrying(*manager->Get<CarrierController>());
        FollowRest(*manager->restController);
        FollowHelpers();
        FollowTalk();
        untilDisposed += manager->Get<FreeBehaviourController>()->BoredEvent.Subscribe(PassTime);
        untilDisposed += manager->Get<GuideController>()->ActEvent.Subscribe(Gesture);
    }

    void OnWorldLateUpdate() override {
        static const Symbol harvesting = "Harvesting", beingHarvested = "BeingHarvested", engineering = "Engineering";
        for (const GameEntity* keeper : manager->Get<MistOpenController>()->KeepersAtWork()) Move(*keeper, harvesting);
        for (auto [task, shown] : work) {
            Move(*task->worker, shown.builds ? engineering : harvesting);
            if (!shown.builds) Move(*task->target, beingHarvested);
            if (shown.bar) shown.bar->SetProgress(task->progress);
            if (!shown.startSoundEnds || clocks.engine < *shown.startSoundEnds) continue;
            shown.startSoundEnds.reset();
            shown.sound = SoundManager::PlayStackLoop(SfxN::sfx_creature_building_idle, shown.sound.Position());
        }
    }

    void Dispose() override {
        work.Clear();
        BaseGameController::Dispose();
    }

private:
    struct ShownWork {
        Ref<GameProgressBar> bar;
        SoundLoop sound;
        bool builds = false;
        std::optional<EngineMoment> startSoundEnds;  // building begins with a sound of its own
    };

    void FollowWork() {
        HarvestController& harvests = *manager->harvestController;
        untilDisposed += harvests.WorkStartEvent.Subscribe([this](const HarvestTask& task) {
            BeginWork(task, ProgressBarTypes::harvest, SfxN::sfx_creature_harvest);
            ShowChips(*task.target);
        });
        untilDisposed += harvests.TaskEndEvent.Subscribe([this](const HarvestTask& task) {
            EndWork(task);
            ShowChips(*task.target);
        });

        EngineeringController& builds = *manager->Get<EngineeringController>();
        untilDisposed += builds.WorkStartEvent.Subscribe([this](const EngineeringTask& task) {
            constexpr SfxN start = SfxN::sfx_creature_building_start;
            ShownWork& shown = BeginWork(task, ProgressBarTypes::build, start);
            shown.builds = true;
            shown.startSoundEnds = clocks.engine + SoundManager::GetSoundLength(start, 0);
        });
        untilDisposed += builds.TaskEndEvent.Subscribe([this](const EngineeringTask& task) { EndWork(task); });
        untilDisposed += manager->Get<ConstructableController>()->ConstructionCompleteEvent.Subscribe(
            [this](GameEntity& site, const EntityTypeList&) { CelebrateBuilding(site); });

        const auto explain = [this](GameEntity& target, KeepersAre keepers) {
            using enum GameLabel;
            Label(keepers == KeepersAre::Absent ? noCreaturesInForest
                  : keepers == KeepersAre::Busy ? creaturesBusy
                                                : creaturesSleeping,
                  target);
        };
        untilDisposed += harvests.NoWorkersEvent.Subscribe(explain);
        untilDisposed += builds.NoWorkersEvent.Subscribe(explain);
    }

    ShownWork& BeginWork(const TargetJobTask& task, ProgressBarTypes bar, SfxN sound) {
        ShownWork& shown = work[&task];
        shown.bar = manager->Get<ProgressBarsController>()->ShowBar(bar, *task.worker);
        if (shown.bar) PlaceBelowSpeech(*shown.bar, *task.worker);
        shown.sound = SoundManager::PlayStackLoop(sound, Vector3(task.worker->GetCell()));
        return shown;
    }

    void EndWork(const TargetJobTask& task) {
        if (const ShownWork* shown = work.Find(&task); shown && shown->bar) shown->bar->RemoveToPool();
        work.Remove(&task);
    }

    // Chips fly from a target for as long as any keeper harvests it.
    void ShowChips(const GameEntity& target) const {
        const GameEntityView* view = target.view ? target.view->View() : nullptr;
        HarvestableView* chips = view ? view->GetExtender<HarvestableView>() : nullptr;
        if (!chips) return;
        chips->SetHarvested(std::ranges::any_of(manager->harvestController->GetTasks(target),
                                                [this](const HarvestTask* task) { return work.Contains(task); }));
    }

    void CelebrateBuilding(const GameEntity& site) const {
        const auto tasks = manager->Get<EngineeringController>()->GetTasks(site);
        if (tasks.empty()) return;
        SoundManager::playSfx(Sfx::sfx_creature_building_done);
        manager->fxController->ShowFx(GameFxType::appearance_epic, site.Position());
        for (const EngineeringTask* task : tasks)
            if (work.Contains(task)) Trigger(*task->worker, AnimatorTrigger::Applause_1);
    }

    void FollowCarrying(CarrierController& carriers) {
        untilDisposed += carriers.PickUpEvent.Subscribe(
            [](const GameEntity& keeper) { Trigger(keeper, AnimatorTrigger::HarvestComplete); });
        untilDisposed +=
            carriers.DropEvent.Subscribe([this](const GameEntity& keeper, Vector3 position, const Entities& dropped) {
                SoundManager::playSfx(Sfx::sfx_item_drop, position);
                for (GameEntity* thing : dropped)
                    if (keeper.view && thing->view && thing->IsOnGround()) LetFall(*thing, keeper);
            });
    }

    void LetFall(GameEntity& thing, const GameEntity& keeper) {
        manager->Get<EntityRenderingController>()->SetSortingOffset(thing, droppedSortingOffset);
        thing.view->PlayDrop(keeper.view->CarryContainer()).OnStopped([self = Ref(this), fallen = Ref(&thing)] {
            if (self && fallen && fallen->view->SortingOffset() == droppedSortingOffset)
                self->manager->Get<EntityRenderingController>()->SetSortingOffset(*fallen, 0);
        });
    }

    void FollowRest(RestController& homes) {
        untilDisposed +=
            homes.OnLocked.Subscribe([this](GameEntity& keeper, IEntityLock&) { ShowAsleep(keeper, true); });
        untilDisposed +=
            homes.OnUnlocked.Subscribe([this](GameEntity& keeper, IEntityLock&) { ShowAsleep(keeper, false); });
        untilDisposed += homes.EnteringEvent.Subscribe([this](const RestPlace& home, GameEntity& keeper) {
            SoundManager::playSfx(Sfx::sfx_creature_home_in, home.entity->Position());
            if (keeper.view) entering[&keeper] = keeper.view->Play(GoInside());
        });
        untilDisposed += homes.CheckOutEvent.Subscribe([](const RestPlace& home, GameEntity& keeper, auto&) {
            SoundManager::playSfx(Sfx::sfx_creature_home_out, home.entity->Position());
            if (!keeper.view) return;
            keeper.view->LookMoreAtCamera();  // it went in with its back to the player
            if (home.entity->view && home.entity->view->Visible())
                keeper.view->Play(ComeOutside(home.entity->view->GetAimPoint()));
        });
    }

    void ShowAsleep(GameEntity& keeper, bool asleep) {
        if (!keeper.view) return;
        keeper.view->Animator().SetBool(AnimatorBool::IsSleeping, asleep);
        manager->Get<EntityRenderingController>()->SetSortingOffset(keeper, asleep ? enteringSortingOffset : 0);
        if (asleep) return;
        if (const EntityAnimationAwaiter* shrinking = entering.Find(&keeper)) shrinking->Kill();
        entering.Remove(&keeper);
        keeper.view->View()->SetScale(1);
    }

    void FollowHelpers() {
        ButterflyController& butterflies = *manager->Get<ButterflyController>();
        untilDisposed += butterflies.FailedToSpawnEvent.Subscribe(
            [this](GameEntity& bush) { Label(GameLabel::butterflyNoTarget, bush); });
        untilDisposed += manager->Get<ButterflySpawnerController>()->StillInProductionEvent.Subscribe(
            [this](GameEntity& bush) { Label(GameLabel::stillInProduction, bush); });
        untilDisposed += manager->Get<ButterflySpawnerController>()->TapEvent.Subscribe([](const GameEntity& bush) {
            SoundManager::playSfx(Sfx::sfx_item_spawn);
            if (bush.view) bush.view->PlayTapExtract();
        });
        untilDisposed += butterflies.CirclingEvent.Subscribe(
            [this](GameEntity& target) { manager->fxController->ShowFx(GameFxType::butterfly_harvesting_fx, target); });
        untilDisposed += butterflies.TouchEvent.Subscribe([](const GameEntity& target) {
            if (target.view) target.view->PlayTapExtract();
        });
        untilDisposed += butterflies.FadingEvent.Subscribe(
            [](const GameEntity& butterfly) { Trigger(butterfly, AnimatorTrigger::Disappear); });

        untilDisposed += manager->Get<AlarmClockController>()->TapEvent.Subscribe(
            [](const GameEntity&) { SoundManager::playSfx(Sfx::sfx_new_item_alert); });
        untilDisposed +=
            manager->Get<AlarmProjectileController>()->FailedToSpawnEvent.Subscribe([this](GameEntity& clock) {
                const bool anyKeeper = manager->staminaController->NumItems() > 0;
                manager->Get<GameCellLabelsController>()->ShowLabel(
                    anyKeeper ? GameLabel::creaturesAwake : GameLabel::noCreaturesInForest, clock.GetCell());
            });
    }

    void FollowTalk() {
        untilDisposed +=
            manager->selectionController->OnItemSelected.Subscribe([](const Selectable& item) { Speak(*item.entity); });
        untilDisposed += manager->Get<GameBubbleController>()->ShowEvent.Subscribe(&KeeperFeedback::Speak);
        untilDisposed +=
            manager->Get<GameEntityLabelsController>()->ShowEvent.Subscribe([](GameEntity& entity, GameLabel label) {
                if (label == GameLabel::speech) Speak(entity);
            });
    }

    // Each kind of keeper has a voice of its own.
    static void Speak(const GameEntity& keeper) {
        const EntityFactory& catalogue = EntityFactory::Current();
        if (!catalogue.IsKeeper(keeper.Type())) return;
        const auto kinds = catalogue.chains.GetChains(&GameEntityChain::isDragon);
        const auto kind = std::ranges::find(kinds, catalogue.TryGetChain(keeper.Type()));
        SoundManager::playSfx(SfxN::sfx_creature_voice, static_cast<int>(kind - kinds.begin()), keeper.Position());
    }

    static void PassTime(const GameEntity& keeper) {
        const int roll = Random::Cosmetic().Range(0, 10);
        if (roll >= 3) Trigger(keeper, roll < 7 ? AnimatorTrigger::IdleAction : AnimatorTrigger::Bored);
    }

    static void Gesture(const GameEntity& keeper, const GuidanceScenario& order) {
        const std::vector<Symbol>& gestures = order.animationTriggers;
        if (!gestures.empty())
            Trigger(keeper, gestures[Random::Cosmetic().Range(0, static_cast<int>(gestures.size()))]);
    }

    void Label(GameLabel label, GameEntity& entity) const {
        manager->Get<GameEntityLabelsController>()->ShowLabel(label, entity);
    }

    OrderedMap<const TargetJobTask*, ShownWork> work;
    OrderedMap<const GameEntity*, EntityAnimationAwaiter> entering;
};

WORLD_CONTROLLER(KeeperFeedback)

}  // namespace
}  // namespace Game
