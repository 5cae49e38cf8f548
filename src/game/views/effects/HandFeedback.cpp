#include "framework/localization/Loc.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/HealItemController.h"
#include "game/land/MistController.h"
#include "game/land/TerrainController.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "game/touch/SelectionController.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/EntityRenderingController.h"
#include "game/views/effects/FxController.h"
#include "game/views/marks/EntityHighlightController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

constexpr int carriedSortingOffset = 20000;  // over all keepers

// Answers the player's finger with highlights, sounds and labels: selecting, carrying, tapping and sending keepers.
class HandFeedback : public BaseGameController {
public:
    void Prepare() override {
        FollowSelection(*manager->selectionController);
        FollowCarrying(*manager->dragController);
        FollowCommands(*manager->Get<UserInteractionController>());
        untilDisposed += manager->Get<HealItemController>()->ItemTapEvent.Subscribe(
            [](HealSource& dew) { SoundManager::playSfx(SfxN::sfx_dew, dew.entity->Level(), dew.entity->Position()); });
        untilDisposed += manager->Get<TerrainController>()->SuperDryClickedEvent.Subscribe(
            [this](Cell cell) { manager->Get<GameCellLabelsController>()->ShowLabel(GameLabel::superDry, cell); });
        untilDisposed += manager->mistController->RefusedEvent.Subscribe(
            [this](const MistGenerator& mist, Cell cell) { TellWhatItAsks(mist, cell); });
    }

    // The merge controller makes its drag handler when it is prepared, which is after this one.
    void Activate() override {
        BaseGameController::Activate();
        MergeDragHandler& carried = manager->mergeController->DragHandler();
        whileActive += carried.GroupChangedEvent.Subscribe([this] { MarkGroup(); });
    }

    // The partners in a group that would merge lean towards the carried thing, all at once.
    void OnWorldLateUpdate() override {
        const MergeCombination* group = ReadyGroup();
        if (!group || std::ranges::any_of(group->GetSecondaryEntities(), Leans)) return;
        leaning.clear();
        leaningTo = group->rootCell;
        for (GameEntity* partner : group->GetSecondaryEntities()) {
            leaning.push_back(partner);
            if (partner->view) partner->view->StartMergeReadyAnimation(leaningTo);
        }
    }

private:
    void TellWhatItAsks(const MistGenerator& mist, Cell cell) const {
        // The dialog tells it, or the lock, which shakes, has a price.
        if (manager->mistController->IsDialogOpenEvent.Invoke(true) || mist.ReadyToRemove()) return;
        GameCellLabelsController& labels = *manager->Get<GameCellLabelsController>();
        if (mist.HasGate()) labels.ShowLabel(GameLabel::mistNeedsKey, cell);
        else if (mist.ForceLeft() <= 0) labels.ShowLabel(GameLabel::mistNotNext, cell);
        else
            labels.ShowLabel(GameLabel::mistNeedsPower, cell,
                             Orvalib::Loc::Str("game_label_mistNeedsPower", mist.removeForce, mist.power));
    }

    static bool Leans(const GameEntity* partner) { return partner->view && partner->view->HasMergeAnimation(); }

    const MergeCombination* ReadyGroup() const {
        const MergeCombination* group = manager->mergeController->DragHandler().Combination();
        return group && group->mergeAllowed ? group : nullptr;
    }

    void StopLeaning() {
        for (const Ref<GameEntity>& partner : std::exchange(leaning, {}))
            if (partner && !partner->destroyed && Leans(partner.Get())) partner->view->StopMergeReadyAnimation();
    }

    EntityHighlightController& Highlights() const { return *manager->Get<EntityHighlightController>(); }

    void FollowSelection(SelectionController& selection) {
        untilDisposed += selection.OnItemSelected.Subscribe([](const Selectable& item) {
            const GameEntity& entity = *item.entity;
            if (entity.view && !entity.description.alarmClock) entity.view->PlaySelectionAnimation();
            SoundManager::playSfx(Sfx::sfx_tap_1);
        });
        untilDisposed +=
            selection.HighlightEvent.Subscribe([this](GameEntity& entity) { Highlights().Select(entity); });
        untilDisposed += selection.OnItemDeselected.Subscribe(
            [this](Selectable& item) { Highlights().RemoveHighLight(*item.entity); });
    }

    void FollowCarrying(DragController& drag) {
        untilDisposed += drag.PickedUpEvent.Subscribe([this](GameEntity& entity) {
            manager->Get<EntityRenderingController>()->SetSortingOffset(entity, carriedSortingOffset);
        });
        untilDisposed += drag.CarriedEvent.Subscribe([this](GameEntity& entity) { MarkCarried(entity); });
        untilDisposed += drag.LetGoEvent.Subscribe([this](GameEntity& entity) {
            Unmark(entity);
            UnmarkLanding();
            manager->Get<EntityRenderingController>()->SetSortingOffset(entity, 0);
        });
        // Who only wanted to let go of a thing sees that the tap has moved it.
        untilDisposed += drag.SentEvent.Subscribe(
            [this](Vector3 place) { manager->fxController->ShowFx(GameFxType::doubleTap, place); });
        untilDisposed += drag.DroppedOnLockedCellEvent.Subscribe([this](GameEntity& entity, Cell cell) {
            SoundManager::playSfx(Sfx::sfx_wrong, Vector3(cell));
            if (manager->mergeController->IsEntityBusy(entity) || LiesOnItsLike(entity)) return;
            GameCellLabelsController& labels = *manager->Get<GameCellLabelsController>();
            // Dew wakes what it was dropped on if it is tapped on the same land.
            const bool isPoured = entity.description.healSource > 0 &&
                                  !manager->terrainLayer->VisuallySuperDryContent(cell) &&
                                  fieldController->LandOf(entity.Destination()) == fieldController->LandOf(cell);
            if (!manager->terrainLayer->VisuallyLockContent(cell)) labels.ShowLabel(GameLabel::noGround, cell);
            else if (!isPoured) labels.ShowLabel(GameLabel::onlyGreen, cell);
            else labels.ShowLabel(GameLabel::onlyGreen, cell, Orvalib::Loc::Str("game_label_dewIsTapped"));
            for (const GameEntity* sleeper : fieldController->GetEntities(cell))
                if (isPoured || sleeper->Type() == entity.Type())
                    manager->Get<TerrainController>()->ShowWhatWakes(*sleeper);
        });
    }

    // Its like makes way for it, and may then merge with it.
    bool LiesOnItsLike(const GameEntity& entity) const {
        const Cells area = LayerInteractionController::GetAreaInField(entity).GetCells();
        return std::ranges::count(fieldController->GetEntities(area), entity.Type(), &GameEntity::Type) > 1;
    }

    void Unmark(const GameEntity& carried) const {
        Highlights().RemoveHighLight(HighLightType::JobAvailable);
        Highlights().RemoveHighLight(carried);
    }

    // Shows what a drop would do here: start a job, land, or land elsewhere.
    void MarkCarried(GameEntity& entity) {
        Unmark(entity);
        const bool fits = !entity.IsOnGround() || fieldController->CanLand(entity, entity.GetCell());
        const bool overBoard = fieldController->HasCell(entity.GetCell());
        if (GameEntity* job =
                overBoard ? manager->Get<UserInteractionController>()->FindJobControllerForEntity(entity) : nullptr)
            Highlights().HighLightEntity(*job, HighLightType::JobAvailable);
        else if (fits) Highlights().Select(entity);
        else if (overBoard && !ReadyGroup()) Highlights().HighLightEntity(entity, HighLightType::WrongLocation);
        if (fits) UnmarkLanding();
        else MarkLanding(entity);
    }

    void MarkLanding(const GameEntity& entity) {
        const Cell cell = manager->dragController->LandingOf(entity);
        if (!landing) landing = Highlights().HighLightCell(cell);
        if (!landing) return;
        const LayerInteractionComponent& place = *entity.layerInteraction;
        landing->Show(ReadyGroup() ? HighLightType::ReadyToMerge : HighLightType::NonMergeable, place.size);
        landing->Root().Place(Vector3(cell) + place.PivotOffset());
    }

    void UnmarkLanding() {
        if (landing) std::exchange(landing, {})->Hide();
    }

    void MarkGroup() {
        const MergeCombination* group = ReadyGroup();
        if (!group || group->rootCell != leaningTo || !std::ranges::equal(group->GetSecondaryEntities(), leaning))
            StopLeaning();
        if (group && Highlights().HighLightOf(*group->items.back()) != HighLightType::ReadyToMerge)
            SoundManager::playSfx(Sfx::sfx_select);
        Highlights().RemoveHighLight(HighLightType::ReadyToMerge);
        if (!group) return;
        for (GameEntity* partner : group->GetSecondaryEntities())
            Highlights().HighLightEntity(*partner, HighLightType::ReadyToMerge);
    }

    void FollowCommands(UserInteractionController& commands) {
        untilDisposed += commands.WorkerSentEvent.Subscribe([this](GameEntity& target, bool hadPlace) {
            manager->fxController->ShowFx(GameFxType::doubleTap, target);
            if (hadPlace) SoundManager::playSfx(Sfx::sfx_tap_2);
        });
        LabelOn(commands.StillInProductionEvent, GameLabel::stillInProduction);
        LabelOn(commands.TooTiredEvent, GameLabel::tooTired);
    }

    void LabelOn(Event<GameEntity&>& event, GameLabel label) {
        untilDisposed += event.Subscribe([this, label](GameEntity& entity) {
            manager->Get<GameEntityLabelsController>()->ShowLabel(label, entity);
        });
    }

    Ref<GameEntityHighlight> landing;  // on the cells where the carried thing lands, unless it is over them
    std::vector<Ref<GameEntity>> leaning;
    Cell leaningTo{};
};

}  // namespace

WORLD_CONTROLLER(HandFeedback)

}  // namespace Game
