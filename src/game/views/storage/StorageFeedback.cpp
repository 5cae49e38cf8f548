#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "game/camera/CameraController.h"
#include "game/camera/FarLanding.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/land/storage/EmptyStorageDestroyerController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/sound/MergeSounds.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

constexpr std::pair<std::string_view, const char*> collectEffects[] = {
    {"Coin", "CoinsCollected"}, {"Stone", "StonesCollected"}, {"Gem", "GemsCollected"}};

// Lets a view hop out of its container. The entity itself is on its final cell from the start.
EntityViewAnimation HopOut(Vector3 mouth, float delay) {
    return {EntityViewAnimation::Kind::Drop, [=](Tween& sequence, GameEntityView& view, GameEntity* entity) {
                const SpillAnimation& config = AnimationsConfig::Current().spillAnimation;
                const Vector3 start{Vector2(mouth - entity->WorldPosition()), 0};
                SceneObject& node = view.Object();
                const auto fly = [&node, &config, start](float share) {
                    node.localPosition = start * (1 - share) + Vector3(0, 4 * share * (1 - share) * config.height, 0);
                    node.localScale = Vector3(config.scale.Evaluate(share));
                };
                const auto land = [&node, &config](float share) {
                    const float squash = config.squash.Evaluate(share);
                    node.localScale = {1 + squash, 1 - squash, 1};
                };
                node.localScale = Vector3(0);
                sequence.AppendInterval(delay)
                    .Append(Tween::Value(view, 0.f, 1.f, config.duration, fly).SetEase(Ease::Linear))
                    .AppendCallback([at = entity->Position()] { SoundManager::playSfx(Sfx::sfx_item_drop, at); })
                    .Append(Tween::Value(view, 0.f, 1.f, config.landing, land).SetEase(Ease::Linear));
            }};
}

// Lets the player see and hear what comes out of things and what goes into the purse.
class StorageFeedback : public BaseGameController {
public:
    void Prepare() override {
        untilDisposed += manager->Get<ExtractionController>()->SpilledEvent.Subscribe(
            std::bind_front(&StorageFeedback::Spill, this));
        untilDisposed += manager->Get<ExtractionController>()->ExtractionEvent.Subscribe(Squeeze);
        untilDisposed +=
            manager->Get<ExtractionController>()->StillInProductionEvent.Subscribe([this](GameEntity& entity) {
                manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::stillInProduction, entity);
            });
        // A keeper also brings a thing to its like where there is room here.
        untilDisposed += FarLanding::LandedFarEvent.Subscribe([this](Cell from, GameEntity& thing) {
            const std::optional<Cell> room = fieldController->FindPlaceFor(thing.Type(), from);
            if (!room || !CameraController::Sees(*room))
                manager->Get<GameCellLabelsController>()->ShowLabel(GameLabel::landedFar, from);
        });
        untilDisposed += manager->Get<EmptyStorageDestroyerController>()->DestroyEvent.Subscribe(LeaveEmptied);
        untilDisposed += manager->Get<CurrencyController>()->StorageFullEvent.Subscribe([this](GameEntity& entity) {
            manager->Get<GameCellLabelsController>()->ShowLabel(GameLabel::storageIsFull, entity.GetCell());
        });
        untilDisposed += CurrencyController::CollectedEvent.Subscribe(std::bind_front(&StorageFeedback::Count, this));
        untilDisposed += manager->Get<EntitySaleController>()->RemoveEvent.Subscribe(
            [](EntityType) { SoundManager::playSfx(Sfx::sfx_trash_unmerge); });
        untilDisposed += manager->Get<EntitySpawnController>()->FallEvent.Subscribe([](const GameEntity& entity) {
            if (entity.view) entity.view->PlayBoughtAnimation();
        });
        untilDisposed += manager->Get<EntitySpawnController>()->GlowEvent.Subscribe([this](GameEntity& entity) {
            manager->fxController->ShowFx(GameFxType::appearance_epic, entity);
            SoundManager::playSfx(Sfx::sfx_item_spawn, entity.Position());
        });
    }

private:
    void Spill(const Extractor::Rule& rule, const Entities& things) const {
        const GameEntity& source = *rule.entity;
        SoundManager::playSfx(rule.row->sfx);
        manager->fxController->ShowFx(Symbol(source.description.orb ? "BubbleBurst" : "Spill"),
                                      source.Position() + source.layerInteraction->PivotOffset());
        if (rule.row->useSpecialAnimation) return;

        const SpillAnimation& config = AnimationsConfig::Current().spillAnimation;
        const float gap = std::min(config.gap, config.mostDelay / static_cast<float>(things.size()));
        for (float delay = config.delay; const GameEntity* thing : things) {
            if (!thing->view) continue;
            // Flying entities do not hop.
            if (thing->IsOnGround()) thing->view->Play(HopOut(source.WorldPosition() + config.mouth, delay));
            delay += gap;
        }
    }

    static void Squeeze(GameEntity& entity, ExtractionCause, std::optional<EntityMessage> message) {
        if (entity.view && (message == EntityMessage::tap || message == EntityMessage::click))
            entity.view->PlayTapExtract();
    }

    // A chest that is merged only shrinks; one that was emptied throws back its lid.
    static void LeaveEmptied(GameEntity& entity) {
        if (!entity.view) return;
        // Drop the squeeze trigger of the same click, or its end would be mistaken for the end of the disappearance.
        if (Animator* animator = entity.view->View()->Object().Get<Animator>()) animator->ResetTriggers();
        EntityViewAnimation leaving = EntityViewAnimationDisappear(DisappearType::Disappear);
        leaving.triggerFallback = std::exchange(leaving.trigger, "Emptied");
        entity.view->DestroyAnimation = leaving;
    }

    void Count(const std::string& currency, Vector3 from, int) const {
        const Vector3 position = manager->isometricWorld->GlobalToGrid(from);
        SoundManager::playSfx(CurrencySounds::Of(currency).tap);
        for (const auto& [collected, effect] : collectEffects)
            if (collected == currency) manager->fxController->ShowFx(Symbol(effect), position);
    }
};

}  // namespace

WORLD_CONTROLLER(StorageFeedback)

}  // namespace Game
