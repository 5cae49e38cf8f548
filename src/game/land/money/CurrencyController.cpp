#include "game/land/money/CurrencyController.h"

#include <algorithm>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "framework/GameConfig.h"
#include "game/core/GameContentLayer.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/storage/EntityContainerController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/player/CurrencyManager.h"
#include "game/touch/ConfirmationController.h"

using namespace App;

namespace Game {
namespace {

void ReportCollection(const GameEntity& pile, const std::string& currency, int amount) {
    const Orvalib::OAEventParameters resources{{currency, amount}};
    PVAnalyticsEvent(
        AEvent::extraction,
        {{"reason", ExtractionCause::userHarvest}, {"item", pile}, {"orb", false}, {"resources", resources}})
        .Send();
}

}  // namespace

WORLD_CONTROLLER(CurrencyController)

OrderedMap<std::string, EntityType> CurrencyController::StandardPiles() {
    OrderedMap<std::string, EntityType> piles;
    for (const std::string& currency : CurrencyType::BuiltInCurrencies) piles[currency] = currency + "Pile";
    return piles;
}

void CurrencyController::Prepare() {
    untilDisposed += layer->CurrencySpawnedEvent.Subscribe(
        [this](const std::string& currency, int amount, Cell cell) { TryCollect(currency, amount, cell); });
    untilDisposed += StageUtils::WorldExitEvent.Subscribe([this](GameStageController&) { PayOut(); });
}

void CurrencyController::UpdateProperties(Currency& currency, const EntityDescription& description) {
    const EntityType* pile = pileEntityTypes.Find(description.currencySourceType);
    if (!pile || *pile != description.entityType) currency.amount = description.currencySourceAmount;
}

bool CurrencyController::OnMessage(const Message& message, GameEntity& entity) {
    Currency* pile = message == EntityMessage::click ? GetItem(entity) : nullptr;
    if (!pile || !manager->Allows(EntityUse::Collect, entity)) return false;
    manager->Get<ConfirmationController>()->RequestConfirmation(entity, [this](GameEntity& confirmed) {
        if (manager->Allows(EntityUse::Collect, confirmed)) TryCollect(*GetItem(confirmed));
    });
    return true;
}

bool CurrencyController::TryCollect(Currency& pile) {
    GameEntity& entity = *pile.entity;
    const std::string& currency = entity.description.currencySourceType;
    if (entity.destroyed) return false;
    if (AppManager::currency->GetStorage(currency).Read().AmountToFillUp() < 1) {
        StorageFullEvent.Raise(entity);
        if (Orvalib::GameConfig::buildConfig.console) LogInfo("Profile storage for {} is full", currency);
        return false;
    }
    collectedItems.push_back({currency, 0, entity.Destination(), &entity});
    TapEvent.Raise(entity);
    return true;
}

bool CurrencyController::TryCollect(const std::string& currency, int amount, Cell cell) {
    collectedItems.push_back({currency, amount, cell, std::nullopt});
    return true;
}

bool CurrencyController::TryCollect(EntityType type, Cell cell) {
    const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(type);
    return kind && HasComponent(*kind) && TryCollect(kind->currencySourceType, kind->currencySourceAmount, cell);
}

void CurrencyController::PayOut() {
    if (collectedItems.empty()) return;
    for (const CollectInfo& info : std::exchange(collectedItems, {})) Guard([&] { Pay(info); });
    // The purse is saved with this frame. Were the world not, a kill would bring the same coins back.
    StageUtils::SaveWorld();
}

void CurrencyController::Pay(const CollectInfo& info) {
    GameEntity* pile = info.pile ? info.pile->Get() : nullptr;
    if (info.pile && (!pile || pile->destroyed)) return;             // merged meanwhile, or clicked twice
    const int amount = pile ? GetItem(*pile)->amount : info.amount;  // more may have come to the pile since the click
    if (pile) ReportCollection(*pile, info.currencyType, amount);

    const int remains = AppManager::currency->GetRemains(info.currencyType, amount);
    const Vector3 from = pile ? pile->WorldPosition() : manager->isometricWorld->GridToGlobal(Vector3(info.position));
    CollectedEvent.Raise(info.currencyType, from, std::max(0, amount - remains));
    AppManager::currency->Collect(info.currencyType, amount, pile);

    // The old pile goes first, so that the rest has its cell: there the player looks for it.
    if (pile) pile->RemoveWithAnimation();
    if (remains < 1) return;
    if (pile) LeavePile(info.currencyType, remains, info.position);
    else LeaveOnBoard(info.currencyType, remains, info.position);
}

// Piles in orbs lie below the board, and come last.
void CurrencyController::LeaveOnBoard(const std::string& currency, int amount, Cell cell) const {
    const EntityType* type = pileEntityTypes.Find(currency);
    Entities piles = type ? layer->GetEntities(*type) : Entities();
    std::erase_if(piles, [this](const GameEntity* pile) { return fieldController->IsEntityLocked(*pile); });
    if (piles.empty()) return LeavePile(currency, amount, cell);
    const auto way = [cell](const GameEntity* pile) {
        const Cell place = pile->layerInteraction->SnapTarget();
        return std::pair(-place.z, glm::distance(Vector2(place), Vector2(cell)));
    };
    GetItem(*std::ranges::min(piles, {}, way))->amount += amount;
}

// The next load would drop a pile that lies on dry ground, under mist or in the water.
void CurrencyController::LeavePile(const std::string& currency, int amount, Cell cell) const {
    const std::optional<Cell> place = fieldController->FindPlaceFor(FieldArea{cell, 1, 1}, cell);
    if (!place) {
        SpawnCurrencyInOrb(currency, amount, OrbType::Standard, cell);
    } else if (GameEntity* pile = CreateCurrencyPile(currency, *place, amount)) {
        pile->SetPosition(cell);
        pile->layerInteraction->SnapToGrid();
    }
}

// The answer waits for both the flight and the payment, for a counter may end its flight inside the announcement.
void CurrencyController::TrySpendWithAnimation(const Price& price, const CurrencySpendContext& context,
                                               std::function<void(bool)> callback) {
    if (!AppManager::currency->IsEnoughCurrency(price)) return callback(false);
    struct Spend {
        std::function<void(bool)> callback;
        bool paid = false, landed = false;

        void Answer() {
            if (paid && landed && callback) std::exchange(callback, {})(true);
        }
    };
    const auto spend = std::make_shared<Spend>(std::move(callback));
    CurrencySpendParameters flight{price.currency, context.animationTarget, price.IntValue(), [spend] {
                                       spend->landed = true;
                                       spend->Answer();
                                   }};
    SpendEvent.Raise(flight);
    AppManager::currency->TrySpend(price, context.product);
    spend->paid = true;
    spend->landed |= !flight.taken;
    spend->Answer();
}

RoutineOf<bool> CurrencyController::TrySpendWithAnimationCoroutine(Price price, CurrencySpendContext context) {
    const auto answer = std::make_shared<Completion>();
    TrySpendWithAnimation(price, context, [answer](bool paid) { paid ? answer->Complete() : answer->Cancel(); });
    co_return co_await *answer;
}

GameEntity* CurrencyController::CreateCurrencyPile(const std::string& currency, Cell cell, int size) const {
    const EntityType* type = pileEntityTypes.Find(currency);
    if (!type) {
        LogError("Tried to create a pile of currency {}", currency);
        return nullptr;
    }
    return layer->Create(*type, cell, [size](GameEntity& pile) {
        if (Currency* worth = pile.Get<Currency>()) worth->amount = size;
    });
}

GameEntity* CurrencyController::SpawnCurrencyInOrb(const std::string& currency, int amount, EntityType orbType,
                                                   Cell cell) const {
    GameEntity* pile = CreateCurrencyPile(currency, GameContentLayer::buffer, amount);
    return pile ? manager->Get<EntityContainerController>()->CreateContainer(orbType, PackOf(Entities{pile}), cell)
                : nullptr;
}

}  // namespace Game
