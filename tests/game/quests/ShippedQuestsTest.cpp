#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "game/actions/GameEventHandler.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/data/stages/GameWorldConfig.h"
#include "game/data/stages/LevelFactory.h"
#include "game/quests/GameQuest.h"
#include "game/quests/GameQuestManager.h"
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
    return type.healSource > 0 || type.currencySourceAmount > 0 ||
           std::ranges::count(type.extractors, EntityMessage::click, &ExtractionProperties::message) > 0;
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
            [](const EntityDescription& type) { return TechEntities::IsTimeChest(type.entityType); });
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
