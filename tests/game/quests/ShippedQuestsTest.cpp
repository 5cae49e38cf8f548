#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/quests/GameQuest.h"
#include "game/quests/GameQuestManager.h"
#include "game/touch/DragController.h"
#include "tests/support/GameTest.h"

using namespace Game;
using App::AppManager;

namespace {

// What can be had again and again from the given sources, by merging, opening, harvesting, growing and building.
class Renewables {
public:
    explicit Renewables(const EntityTypeList& sources) {
        for (const EntityType type : sources) Add(type);
    }

    bool HasAny(const EntityFilter& filter, bool (*suits)(const EntityDescription&)) const {
        return std::ranges::any_of(found, [&](auto* type) { return filter.CheckEntity(*type) && suits(*type); });
    }

private:
    void Add(EntityType type) {
        const EntityDescription* source = EntityFactory::Current().GetEntityDescription(type);
        if (!source || std::ranges::count(found, source)) return;
        found.push_back(source);
        for (const auto* formula : {&source->mergeableInto, &source->harvestableFormula, &source->growTo,
                                    &source->constructableTo, &source->rainDropFormula})
            AddAll(*formula);
        for (const auto [name, storage] : source->storages) AddAll(storage.formula);
        for (const auto [name, manufacture] : source->manufactures) AddAll(manufacture.formula);
    }

    void AddAll(const std::optional<DropFormula>& formula) {
        if (!formula) return;
        for (const EntityType type : formula->GetAllPossibleProducts()) Add(type);
    }

    std::vector<const EntityDescription*> found;
};

bool Exists(const EntityDescription&) { return true; }
bool Merges(const EntityDescription& type) { return type.mergeableInto.has_value(); }
bool IsHarvested(const EntityDescription& type) { return type.harvestable; }
bool IsTapped(const EntityDescription& type) {
    return type.healSource > 0 || type.currencySourceAmount > 0 || type.rain ||
           std::ranges::count(type.extractors, EntityMessage::click, &ExtractionProperties::message) > 0;
}

// As a player would: by the keepers' power, or by carrying the key to its gate.
void OpenMist(MistGenerator& mist) {
    const GameManager& world = *GameManager::current;
    if (!mist.HasGate()) {
        ASSERT_TRUE(mist.IsReadyToAutoOpen()) << "it is not offered, or only for money";
        return world.mistController->OpenAtOnce(mist);
    }
    const Entities gates = world.contentLayer->GetEntities(EntityType(mist.keyRequired));
    ASSERT_EQ(gates.size(), 1u);
    ASSERT_FALSE(world.gameFieldController->IsEntityLocked(*gates[0]));
    const Entities keys = world.contentLayer->GetEntities(EntityType(gates[0]->description.keyEntityType));
    ASSERT_EQ(keys.size(), 1u);
    ASSERT_TRUE(world.dragController->StartDragging(*keys[0], keys[0]->Position()));
    world.dragController->DragTo(gates[0]->GetCell());
    world.dragController->StopDragging(false);
    for (int frame = 0; frame < 3; ++frame) Frame::Current().Step(0.1);
}

void RestoreLandmark(std::string_view territory, const GameEntity& keeper) {
    auto& landmarks = *GameManager::current->Get<TerritoryKeyController>();
    const TerritoryKey* landmark = landmarks.TryGetTerritoryKey(territory);
    ASSERT_TRUE(landmark);
    const IJobTarget* work = GameManager::current->harvestController->GetAvailableTarget(*landmark->entity, keeper);
    ASSERT_TRUE(work && work->HasJobPlace()) << "keepers cannot work on it";
    landmarks.SetReadyToRevive(*landmark->entity);
    landmarks.TryRevive(*landmark->entity);
}

struct ShippedQuests : GameTest {
    ShippedQuests() {
        Play("start");
        for (const GameQuestChain& chain : AppManager::questManager->GetGardenQuests())
            quests.insert(quests.end(), chain.quests.begin(), chain.quests.end());
    }

    std::vector<GameQuestData> quests;
};

// The player may have sold or merged away everything before a quest begins. Time chests come with every level won,
// and the market has its wares for good, if they need no real money and no more quests than this chain has had.
TEST_F(ShippedQuests, WhatAQuestAsksForCanAlwaysBeHadAgain) {
    const auto sourcesFor = [](const GameQuestData& quest) {
        EntityTypeList sources = EntityFactory::Current().GetTypes(
            [](const EntityDescription& type) { return App::TimeChestManager::IsTimeChest(type.entityType); });
        for (const App::MarketProduct* ware : AppManager::marketManager->GetAllProducts())
            if (ware->price.currency != App::CurrencyType::RealMoney && ware->minQuestsToOpen <= quest.index)
                std::ranges::copy(ware->entities.ToPlainList(), std::back_inserter(sources));
        return sources;
    };
    const std::map<std::string, bool (*)(const EntityDescription&)> needs{
        {GameEvent::get, Exists},    {GameEvent::merge_spawn, Exists},  {GameEvent::merge, Merges},
        {GameEvent::merge5, Merges}, {GameEvent::harvest, IsHarvested}, {GameEvent::tap, IsTapped},
        {GameEvent::collect, Exists}};

    ASSERT_GT(quests.size(), 100u);
    for (const GameQuestData& quest : quests) {
        if (!needs.contains(quest.action)) continue;
        EXPECT_TRUE(Renewables(sourcesFor(quest)).HasAny(EntityFilter::Create(quest.filter), needs.at(quest.action)))
            << quest.UID().ToString() << ' ' << quest.action << ' ' << quest.filter;
    }
}

// No week's stock can run out, and no other chain of quests has to be played first.
TEST_F(ShippedQuests, WhatIsToBeBoughtIsAlwaysInTheShop) {
    int wishes = 0;
    for (const GameQuestData& quest : quests) {
        if (quest.action != GameEvent::buy_entities) continue;
        ++wishes;
        const EntityFilter wished = EntityFilter::Create(quest.filter);
        const auto hasIt = [&](const App::MarketProduct* ware) {
            return ware->price.currency != App::CurrencyType::RealMoney && !ware->IsRefillable() &&
                   ware->minQuestsToOpen <= quest.index &&
                   std::ranges::any_of(ware->entities.ToPlainList(),
                                       [&](EntityType type) { return wished.CheckEntityType(type); });
        };
        EXPECT_TRUE(std::ranges::any_of(AppManager::marketManager->GetAllProducts(), hasIt))
            << quest.UID().ToString() << ' ' << quest.filter;
    }
    EXPECT_GT(wishes, 0);
}

// With power enough, but without healing a cell or paying: each goal needs only what the quests before it have opened.
TEST_F(ShippedQuests, MistsGatesAndLandmarksCanBeDoneInTheirOrder) {
    Play("spawn Keeper_1_1 -2 0; force-max");
    const GameEntity& keeper = *GameManager::current->contentLayer->GetEntities(EntityType("Keeper_1_1")).at(0);
    const MistController& mists = *GameManager::current->mistController;
    for (const char* unasked : {"MistGazebo_01", "MistGazebo_02", "MistGreenhouse_01", "MistGreenhouse_02"})
        OpenMist(*mists.TryGetMist(unasked));
    for (const GameQuestData& data : quests) {
        const bool isMist = data.action == GameEvent::mist_removed;
        if (!isMist && data.action != GameEvent::territory_key_revived) continue;
        SCOPED_TRACE(data.filter);
        GameQuest early(data), late(data);
        early.Start();
        ASSERT_NO_FATAL_FAILURE(isMist ? OpenMist(*mists.TryGetMist(data.filter))
                                       : RestoreLandmark(data.filter, keeper));
        late.Start();
        EXPECT_TRUE(early.IsComplete());
        EXPECT_TRUE(late.IsComplete());
    }
}

// There is one key for each gate, and nothing gives another.
TEST_F(ShippedQuests, NoKeyCanBeLostBeforeItsGateIsOpen) {
    const EntityFactory& catalogue = EntityFactory::Current();
    const auto gates = catalogue.GetTypes([](const EntityDescription& type) { return !type.keyEntityType.empty(); });
    ASSERT_FALSE(gates.empty());
    for (const EntityType gate : gates) {
        const EntityDescription& lock = *catalogue.GetEntityDescription(gate);
        const EntityDescription& key = *catalogue.GetEntityDescription(EntityType(lock.keyEntityType));
        SCOPED_TRACE(lock.keyEntityType);
        EXPECT_FALSE(lock.removable || key.removable);
        EXPECT_FALSE(Merges(key) || IsHarvested(key) || IsTapped(key) || key.growTo || key.fluffy);
        const auto usesItUp = [&key](const EntityDescription& type) {
            for (const auto [name, line] : type.productionConfigs)
                if (line.whiteListFilter.CheckEntity(key)) return true;
            return false;
        };
        EXPECT_THAT(catalogue.GetTypes(usesItUp), testing::IsEmpty());
    }
    const auto soldBubbles =
        catalogue.GetTypes([](const EntityDescription& type) { return type.orb && type.removable; });
    EXPECT_THAT(soldBubbles, testing::IsEmpty());  // a key that finds no room waits in one
}

TEST_F(ShippedQuests, NoneAsksForMoreLevelsThanThereAre) {
    for (const GameQuestData& quest : quests) {
        if (quest.action != GameEvent::progress) continue;
        EXPECT_LE(quest.count, std::ssize(App::ResourcesProvider::LevelFactory->GetLevels()));
    }
}

TEST_F(ShippedQuests, EachHasAPictureAndAText) {
    for (const GameQuestData& data : quests) {
        const GameQuest quest(data);
        EXPECT_TRUE(quest.Preview() && quest.RewardPreview()) << quest.ToString();
        EXPECT_NE(quest.GetLocalizedDescription(), "") << quest.ToString();
    }
}

TEST_F(ShippedQuests, EachGoalOfALevelOrTheIslandHasAPicture) {
    const LevelFactory& factory = *App::ResourcesProvider::LevelFactory;
    std::vector<const GameStageConfig*> stages;
    std::ranges::copy(factory.GetLevels(), std::back_inserter(stages));
    std::ranges::copy(factory.GetEventLocations(), std::back_inserter(stages));
    for (const GameStageConfig* stage : stages) {
        std::vector<GameQuestChain> chains = stage->World()->quests;
        chains.push_back(stage->World()->mainQuest);
        for (const GameQuestChain& chain : chains)
            for (const GameQuestData& data : chain.quests)
                EXPECT_TRUE(GameQuest(data).Preview()) << stage->id << ' ' << data.UID().ToString();
    }
}

}  // namespace
