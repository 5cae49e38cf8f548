#include "game/merge/twins/DoubleMergeContainerController.h"

#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "framework/utils/FollowClock.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/money/EntitySaleController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "game/touch/DragController.h"

using namespace App;
using namespace Orvalib;

namespace Game {

WORLD_CONTROLLER(DoubleMergeContainerController)

void DoubleMergeContainerController::Prepare() { config = AppManager::configManager->Get<DoubleMergeConfig>(); }

// The offer pauses the world loop, so the lifetimes are updated directly when it opens or closes.
void DoubleMergeContainerController::Activate() {
    GameSystem::Activate();
    whileActive += AppManager::doubleMerge->ChangeDestroyEnabledEvent.Subscribe([this](bool enabled) {
        if (std::exchange(destroyEnabled, enabled) != enabled) OnWorldUpdate();
    });
}

// The dome has its size before the board hears of it: growing afterwards would push its neighbours aside.
GameEntity* DoubleMergeContainerController::CreateBy(const GameEntity& source, bool isFree) {
    const std::optional<Cell> place = fieldController->FindPlaceFor(source.Type(), source.GetCell());
    if (!place) return nullptr;
    GameEntity* dome = layer->Create(TechEntities::DoubleMergeContainer, *place, [&](GameEntity& made) {
        made.layerInteraction->size = source.description.size;
        DoubleMergeContainer& container = *GetItem(made);
        container.contentType = source.Type();
        container.lifetime = AppManager::doubleMerge->GetConfig(source.description).doubleMergeLifetime;
        container.destroyTimestamp = TimeTools::Now() + container.lifetime;
        container.isFree = isFree;
        manager->storehouseController->AnySource(made)->Restore(PackOf(EntityTypeList{source.Type()}));
    });
    if (!dome) return nullptr;
    GetItem(*dome)->DispatchInit();
    dome->SetPosition(source.isometric->GroundedPosition());
    dome->layerInteraction->SnapToGrid();
    return dome;
}

// A price is not saved, so a loaded dome needs its own again.
void DoubleMergeContainerController::OnItemAdded(DoubleMergeContainer& container) {
    if (const EntityDescription* content = TryGetContentDescription(*container.entity))
        manager->Get<EntitySaleController>()->ChangePrice(
            *container.entity, AppManager::doubleMerge->GetConfig(*content).doubleMergeSellPrice);
}

const EntityDescription* DoubleMergeContainerController::TryGetContentDescription(const GameEntity& entity) const {
    const DoubleMergeContainer* container = GetItem(entity);
    return container ? EntityFactory::Current().GetEntityDescription(container->contentType) : nullptr;
}

bool DoubleMergeContainerController::IsLocked(const GameEntity& entity) const {
    return manager->storehouseController->IsEntityBusy(entity);
}

bool DoubleMergeContainerController::OnMessage(const Message& message, GameEntity& entity) {
    if (message != EntityMessage::click || !TryGetContentDescription(entity) || IsLocked(entity)) return false;
    const DoubleMergeContainer& container = *GetItem(entity);
    AppManager::doubleMerge->ShowDialog(container.contentType, entity.id, entity.CreationTime(),
                                        container.destroyTimestamp, container.isFree);
    return true;
}

bool DoubleMergeContainerController::IsOnOffer(std::string_view id) const {
    const DoubleMergeContainer* container = GetItem(id);
    return container && !container->isBought;
}

void DoubleMergeContainerController::OpenById(std::string_view id) {
    DoubleMergeContainer* container = GetItem(id);
    if (!container) return LogError("There is no dome {} to open", id);
    container->isBought = true;
    StageUtils::SaveWorld();
}

void DoubleMergeContainerController::OnWorldUpdate() {
    ForEach([this](DoubleMergeContainer& container) {
        if (!IsLocked(*container.entity)) UpdateLifetime(container);
    });
    if (!destroyEnabled) return;
    ForEachInverse([this](const DoubleMergeContainer& container) {
        if (container.isDestroying && !IsLocked(*container.entity)) Destroy(container);
    });
}

void DoubleMergeContainerController::UpdateLifetime(DoubleMergeContainer& container) {
    FollowClock(container.destroyTimestamp, container.lifetime, container.intendedDestroyTimestamp);
    const bool mayExtend = std::exchange(canAddAdditionalTime, false) && !container.additionalTimeAdded;
    if (container.isBought) {
        container.isDestroying = true;
    } else if (!container.TimeExpired()) {
        if (!container.warningWasShown && container.TimeRemains() <= config.warningTime * TimeTools::SECOND)
            Warn(container);
    } else if (mayExtend) {
        container.AddAdditionalTime(config.additionalLifetime * TimeTools::SECOND);
        container.isDestroying = false;
        Warn(container);
    } else {
        container.isDestroying = true;
    }
}

void DoubleMergeContainerController::Warn(DoubleMergeContainer& container) {
    container.DispatchWarning();
    WarningEvent.Raise(*container.entity);
}

// The twin comes out in the frame in which the dome leaves the world, so every save holds exactly one of the two.
void DoubleMergeContainerController::Destroy(const DoubleMergeContainer& container) const {
    GameEntity& dome = *container.entity;
    if (!container.isBought) return dome.RemoveWithAnimation();
    if (manager->dragController->IsEntityBusy(dome)) return;  // nothing comes out of a thing that is carried
    dome.layerInteraction->SetLayerChild(false);
    manager->messages->SendMessage(EntityMessage::bought, dome);
    dome.RemoveWithAnimation(DisappearType::Purchase);
    StageUtils::SaveWorld();
}

}  // namespace Game
