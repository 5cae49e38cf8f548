#include <limits>

#include "engine/data/Text.h"
#include "game/camera/CameraController.h"
#include "game/core/view/ViewComponent.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/KeyObjectRestoreAnimationController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/PickController.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/sound/SoundManager.h"
#include "ui/hud/BaseGameUI.h"

namespace Game {
namespace {

// Leaves room for the fireworks. The share of the screen's height keeps a landmark seen from near clear of the info
// panel.
constexpr float restoreCameraOffsetY = 2.2f, largestOffset = 0.1f;

// Answers a tap on a ruined landmark, and celebrates its restoration, however the player has set that off.
class LandmarkFeedback : public BaseGameController, public IEntityMessageHandler {
public:
    void Prepare() override {
        untilDisposed += manager->Get<TerritoryKeyController>()->TerritoryKeyUpdatedStateEvent.Subscribe(
            [this](const std::string& territory, TerritoryKeyState state) {
                GameEntity& key = *manager->Get<TerritoryKeyController>()->TryGetTerritoryKey(territory)->entity;
                if (state == TerritoryKeyState::ReadyToRevive) SoundManager::playSfx(Sfx::sfx_terrain_keyObject_ready);
                if (state == TerritoryKeyState::Revived) Celebrate(key);
            });
        auto& rewards = *manager->Get<KeyObjectRestoreAnimationController>();
        untilDisposed += rewards.RewardFliesEvent.Subscribe([](auto&) { SoundManager::playSfx(Sfx::sfx_item_spawn); });
        untilDisposed += rewards.RestoredEvent.Subscribe([this](GameEntity& key) { Announce(key); });
        untilDisposed += manager->Get<PickController>()->OnDoubleClickEntity.Subscribe(
            [this](GameEntity&, bool) { StopRoutine(hint); });
    }

    bool OnMessage(const Message& message, GameEntity& entity) override {
        const TerritoryKey* key = message == EntityMessage::tap ? entity.Get<TerritoryKey>() : nullptr;
        if (!key || key->revived) return false;
        StopRoutine(hint);
        if (key->locked) manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::KONotAvailable, entity);
        else hint = StartRoutine(HintAtDoubleTap(&entity));
        if (entity.view) entity.view->Animator().Trigger("Tapped");
        return false;
    }

private:
    // Whoever is about to tap a second time knows it already.
    Routine HintAtDoubleTap(Ref<GameEntity> entity) {
        constexpr double timeForSecondTap = 0.6;
        co_await Seconds(timeForSecondTap);
        if (entity && NeedsHint(*entity->Get<TerritoryKey>()))
            manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::KODoubleTapToFix, *entity);
    }

    bool NeedsHint(const TerritoryKey& key) const {
        return !key.revived && !key.ReadyToRevive() && !manager->arrowsController->HasArrows(*key.entity) &&
               manager->harvestController->GetTasks(*key.entity).empty();
    }

    void Celebrate(GameEntity& key) const {
        if (CameraController* camera = GameStageController::CurrentCamera()) {
            const float offset = std::min(restoreCameraOffsetY, largestOffset * camera->GetWorldSpaceBounds().Size().y);
            camera->MoveTo({Vector2(key.WorldPosition()) + Vector2(0, offset), 0});
        }
        manager->fxController->ShowFx(GameFxType::appearance_epic, key);
        manager->Get<GuideController>()->GuideKeeperToObject(
            {.position = key.Position(),
             .dragonTalkTrigger = DragonTalkTrigger::happy,
             .dragonsAmount = std::numeric_limits<int>::max(),
             .animationTriggers = {AnimatorTrigger::Applause_1, AnimatorTrigger::Applause_2, AnimatorTrigger::Sault_1,
                                   AnimatorTrigger::Sault_2}});
        SoundManager::playSfx(Sfx::sfx_terrain_keyObject);
    }

    void Announce(GameEntity& key) const {
        if (UI::BaseGameUI* ui = UI::BaseGameUI::Current())
            ui->ShowMessage(UI::GameMessage::TerritoryKey_Revived, ToLower(key.Type().ToString()) + "_name");
        manager->fxController->ShowFx(GameFxType::fireworks, key);
    }

    RoutineRef hint;
};

WORLD_CONTROLLER(LandmarkFeedback)

}  // namespace
}  // namespace Game
