#include "game/views/extenders/ViewExtenders.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/ScopeExit.h"
#include "engine/render/text/TextRenderer.h"
#include "framework/GameConfig.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/components/LandComponents.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/AnimationsConfig.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/EntityPayLockController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

// Sparkles, always or now and then, on a thing that is worth a tap; never while its cell is dry.
class AttentionView : public GameEntityViewComponent {
public:
    Ref<ParticleSystem> attentionEffect;
    bool alwaysEnabled = false;
    FIELDS(AttentionView, attentionEffect, alwaysEnabled)

    void Subscribe() override {
        if (attentionEffect && !animation) animation = StartRoutine(Attract());
    }

private:
    // Checks the entity's current cell, so the effect also starts when the entity is moved off dry ground.
    Routine Attract() {
        const StorageAttentionViewConfig& config = AnimationsConfig::Current().storageAttentionViewConfig;
        const auto isLocked = [this] {
            return !gameEntity || GameManager::current->terrainLayer->IsLocked(gameEntity->GetCell());
        };
        while (true) {
            co_await Until([&isLocked] { return !isLocked(); });
            if (!alwaysEnabled) co_await Seconds(config.GetTimeWithoutAttention());
            if (!isLocked()) attentionEffect->Play();
            if (alwaysEnabled) co_await Until(isLocked);
            else co_await Seconds(config.GetAttentionTime());
            attentionEffect->Stop();
        }
    }

    RoutineRef animation;
};

// A building site, and what stands there once the work is done.
class ConstructableView : public GameEntityViewComponent, public IWatcher {
public:
    Ref<SceneObject> inProgress, finished;
    FIELDS(ConstructableView, Optional(inProgress), Optional(finished))

    void Watch() override {
        const Constructable* site = gameEntity->Get<Constructable>();
        const bool done = site && site->IsFullyConstructed();
        if (inProgress) inProgress->SetActive(!done);
        if (finished) finished->SetActive(done);
    }

private:
    void OnInit(GameEntity&) override { Watch(); }
};

// Mirrors a picture that looks to the right whenever its entity moves to the left.
class DirectionalFlipView : public GameEntityViewComponent {
public:
    Ref<SceneObject> targetToFlip;
    bool invert = false;
    FIELDS(DirectionalFlipView, targetToFlip, invert)

    void Reset() override { moves.End(); }

private:
    void OnInit(GameEntity& entity) override {
        moves = entity.isometric->MoveEvent.Subscribe([this](IsometricTransform&, Vector3 from, Vector3 to) {
            const Vector2 way = IsometricWorld::current->OffsetGridToGlobal(to - from);
            const bool toTheLeft = way.x < 0;
            if (Orvalib::GameConfig::buildConfig.console) LogInfo("World delta = ({:.2f}, {:.2f})", way.x, way.y);
            float& width = targetToFlip->localScale.x;
            width = std::copysign(width, toTheLeft != invert ? -1.f : 1.f);
        });
    }

    Subscription moves;
};

// Plays a looping clip from anywhere in it, so that no two fly in step, and holds it while the world stands still.
class FlyingByView : public GameEntityViewComponent {
public:
    Ref<ClipPlayer> idleAnimation;
    FIELDS(FlyingByView, idleAnimation)

    void OnUpdate() override { idleAnimation->speed = App::GameTime::Pause() ? 0 : 1; }
    // Hiding the view stops the clip, so it is started each time the view is shown.
    void Subscribe() override { idleAnimation->Play({}, Random::Cosmetic().Value()); }
};

// A spark is the larger the more heal it carries.
class HealPowerView : public GameEntityViewComponent, public IUpdatable {
public:
    void OnWorldUpdate() override {
        const HealPower* power = gameEntity->Get<HealPower>();
        Object().localScale = Vector3(power ? power->size : 1);
    }

private:
    void OnInit(GameEntity&) override { OnWorldUpdate(); }
};

// A sign for the player to send keepers. It shows only where some may come.
class KeeperSignView : public GameEntityViewComponent, public IWatcher {
public:
    Ref<SceneObject> sign;
    FIELDS(KeeperSignView, sign)

    void Watch() override { sign->SetActive(GameManager::current->harvestController->MayKeepersCome()); }

private:
    void OnInit(GameEntity&) override { Watch(); }
};

class PayLockView : public GameEntityViewComponent {
public:
    Ref<SceneObject> lockObject;
    FIELDS(PayLockView, lockObject)

    void Subscribe() override {
        Show();
        if (EntityPayLockController* locks = GameManager::current->Get<EntityPayLockController>())
            whileShown += locks->LockStateChangeEvent.Subscribe([this](PayLock&) { Show(); });
    }

private:
    void Show() {
        const PayLock* lock = gameEntity->Get<PayLock>();
        lockObject->SetActive(lock && !lock->open);
    }
};

class TerritoryKeyGlowingToggle : public GameEntityViewComponent {
public:
    Ref<Renderer> glow;
    FIELDS(TerritoryKeyGlowingToggle, glow)

    void Subscribe() override {
        const TerritoryKey* key = gameEntity->Get<TerritoryKey>();
        glow->SetEnabled(key && TerritoryKeyController::Glows(*key));
    }
};

// Says how much a pile is worth: "x25".
class CurrencyDisplayView : public GameEntityViewComponent, public IWatcher {
public:
    Ref<TextRenderer> currencyAmountText;
    FIELDS(CurrencyDisplayView, currencyAmountText)

    void Watch() override {
        const Currency* currency = gameEntity->Get<Currency>();
        if (currency && std::exchange(lastCurrencyAmount, currency->amount) != currency->amount)
            currencyAmountText->text = fmt::format("x{}", currency->amount);
    }

private:
    void OnInit(GameEntity&) override { Watch(); }

    std::optional<int> lastCurrencyAmount;
};

}  // namespace

COMPONENT(AttentionView)
COMPONENT(CloudView)
COMPONENT(ConstructableView)
COMPONENT(CurrencyDisplayView)
COMPONENT(DirectionalFlipView)
COMPONENT(FlyingByView)
COMPONENT(HarvestableView)
COMPONENT(HealPowerView)
COMPONENT(KeeperSignView)
COMPONENT(PayLockView)
COMPONENT(TerritoryKeyGlowingToggle)

Routine CloudView::Rain(Ref<ParticleSystem> drops) {
    if (drops) {
        drops->Play();
        SoundManager::playSfx(Sfx::sfx_cloud_rain);
    }
    const ScopeExit dry([drops] {
        if (drops) drops->Stop();
    });
    co_await GameYield::WaitFor(AnimationsConfig::Current().rainAnimationConfig.rainAnimationDuration);
}

void HarvestableView::SetHarvested(bool harvested) {
    if (!particles) return;
    if (harvested) particles->Object().SetActive(true);
    // playOnAwake decides whether the particles resume when a hidden view is shown again.
    for (ParticleSystem* system : particles->Object().GetInTree<ParticleSystem>()) system->playOnAwake = harvested;
    if (!harvested) particles->Stop();
    else if (!particles->IsEmitting()) particles->Play();
}

void HarvestableView::Reset() {
    SetHarvested(false);
    if (particles) particles->Clear();
}

}  // namespace Game
