#pragma once

#include "framework/modules/BaseAppModule.h"
#include "framework/utils/INotifier.h"
#include "wiki/DragonChainInfo.h"

namespace Game {
class GameManager;
}

namespace App {

// What the keeper book is opened with.
struct DragonBookData {
    std::vector<std::shared_ptr<DragonChainInfo>> items;  // the kinds that were met come first
    int totalPower = 0;
    Ref<Game::GameEntity> selectedEntity;  // whose card is in view at first
};

// A card of the book, and how many its button merges.
struct DragonCardItem {
    Ref<Game::GameEntity> entity;
    int mergeCount = 0;
};

// The keeper book: it follows the keepers and eggs of the garden, kind by kind, and merges them wherever they are. In
// other worlds it keeps its last counts.
class DragonBookManager : public Orvalib::BaseAppModule {
public:
    // Opens the book. It works only in the garden.
    void DoShow(Game::GameEntity* navigateTo = nullptr) { ShowEvent.Raise(GetData(navigateTo)); }
    DragonBookData GetData(Game::GameEntity* navigateTo);

    void Merge(const DragonCardItem& item);
    // Opens the market on the product that holds it.
    void BuyEgg(Game::EntityType type);

    // The largest merge that the rules in force allow with the keepers of this type, or 0.
    int GetBestMergeCount(Game::EntityType type) const;

    UI::Notifier notifier;  // counts the kinds that can merge by those rules
    Event<const DragonBookData&> ShowEvent;
    Event<Game::EntityType> MergeClickEvent;

    Routine Init() override;

private:
    void FollowGarden(Game::GameManager& garden);
    void OnEntityCreated(Game::GameManager& garden, Game::GameEntity& entity);
    void OnEntityRemoved(Game::GameEntity& entity);
    void UpdateNotifications();

    OrderedMap<Game::EntityChainId, std::shared_ptr<DragonChainInfo>> dragonChainsMap;
    Subscriptions whileInGarden;
};

}  // namespace App
