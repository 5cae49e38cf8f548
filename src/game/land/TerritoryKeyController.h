#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityMessage.h"
#include "game/data/Price.h"
#include "game/land/TerritoryState.h"

namespace Game {

ENUM(TerritoryKeyState, Locked, ReadyToBeFixed, ReadyToRevive, Revived)

// The ruined landmarks, one to a territory. A key is held while its territory has mist; then each harvest on it is
// a piece of its repair, and once that work is done or paid for, a tap revives it together with its territory.
class TerritoryKeyController : public GameSystem<TerritoryKey>, public IEntityMessageHandler {
public:
    TerritoryKey* TryGetTerritoryKey(std::string_view territory) const;
    std::optional<Cell> TryGetTerritoryKeyCell(std::string_view territory) const;
    UnixMoment GetConstructionStartTime(std::string_view territory) const;
    // Whether the features let it glow.
    static bool Glows(const TerritoryKey& key);
    // For scenarios: keepers leave a locked key alone.
    void SetLockKeyObject(std::string_view territory, bool isLocked);

    // What the work that is left would cost.
    static App::Price RevivePrice(const TerritoryKey& key);
    // Starts the purchase of the work that is left.
    void RestoreForPay(const GameEntity& entity) const;
    // Does all the work that is left.
    void SetReadyToRevive(GameEntity& entity);
    // Revives the key if it is ready, and returns whether the entity is a key at all.
    bool TryRevive(const GameEntity& entity);

    Event<const std::string&, TerritoryKeyState> TerritoryKeyUpdatedStateEvent;  // with the territory

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Activate() override;

private:
    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(TerritoryKey& key, const EntityDescription& description) override;
    void OnItemAdded(TerritoryKey& key) override;

    void OnTerritoryUpdate(const std::string& name, TerritoryState state);
    void OnHarvest(const GameEntity& target);
    void CheckHarvestedCompletely(const TerritoryKey& key);
    void UpdateHold(const TerritoryKey& key);
    void FollowTerritory(TerritoryKey& key);
    void UpdateLifeForceRequiredLabels();
};

}  // namespace Game
