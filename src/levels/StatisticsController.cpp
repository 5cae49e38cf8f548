#include "levels/StatisticsController.h"

#include "app/AppManager.h"
#include "app/GameTime.h"
#include "engine/core/ComponentClass.h"
#include "framework/utils/DateTimeText.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/merge/MergeController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "levels/GameLevelControllers.h"

using namespace App;
using namespace Orvalib;

namespace Game {
namespace {

constexpr std::string_view userHarvest = "userHarvest", autoHarvest = "autoHarvest", tapExtraction = "tapExtraction",
                           mergeAmount = "mergeAmount";

std::array<std::string, 3> Currencies() { return {CurrencyType::Coin, CurrencyType::Stone, CurrencyType::Gem}; }

std::vector<GameQuest*> GetLevelQuestsWithoutMain() {
    std::vector<GameQuest*> quests = GameQuestController::Current()->GetActiveQuests();
    std::erase_if(quests, [](GameQuest* quest) { return quest->Chain() == GameLevelControllerBase::MAIN_QUEST_CHAIN; });
    return quests;
}

float GetQuestProgressInPercent(const GameQuest& quest) {
    return quest.data.count > 0 ? std::nearbyint(static_cast<float>(quest.Progress()) / quest.data.count * 100) : 100;
}

// Hours, minutes and seconds within a day.
std::array<std::int64_t, 3> ClockOf(std::int64_t milliseconds) {
    using namespace TimeTools;
    return {milliseconds / HOUR % 24, milliseconds / MINUTE % 60, milliseconds / SECOND % 60};
}

std::array<std::int64_t, 3> ClockOf(const std::string& dateTime) {
    return ClockOf(TimeTools::GetUnixMilliseconds(ParseDateTime(dateTime).value_or(TimeTools::DateTime())));
}

std::string DisplaySortedObjects(const OrderedMap<EntityType, int>& counts) {
    std::string text;
    for (const auto [type, count] : counts)
        if (const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(type))
            text += fmt::format("\t{} level - {} chain type -  {} created: {}\n", kind->view, kind->level,
                                kind->chainType.ToString(), count);
    return text;
}

}  // namespace

COMPONENT(StatisticsController)

// ---- Counting ----

void StatisticsController::LoadFrom(const GameWorldState& state) {
    const StatisticsState& saved = state.statistics;
    time = saved.timeState.data.value_or(TimeCounts());
    actions = saved.playerActionsState.data.value_or(PlayerActionsCounts());
    resources = saved.resourcesAndLevelState.data.value_or(ResourcesAndLevelCounts());
    objects = saved.objectsAndEntitiesState.data.value_or(ObjectsAndEntitiesCounts());
}

void StatisticsController::SaveInto(GameWorldState& state) {
    state.statistics = {{actions}, {resources}, {objects}, {time}};
}

void StatisticsController::OnUpdate() {
    if (stage) time.levelTimeCounter += GameTime::DeltaTime();
}

void StatisticsController::InitAllModules() {
    if (const auto [hour, minute, second] = ClockOf(time.levelStartTime); hour == 0 && second == 0) {
        time.levelStartTime =
            UtcDateTime{TimeTools::DateTime(TimeTools::NowLocalDateTime().time_since_epoch())}.ToText();
        time.levelStartTime.pop_back();  // the Z, for this is local time
    }
    if (resources.startResourcesAmount.IsEmpty())
        for (const std::string& currency : Currencies())
            resources.startResourcesAmount[currency] = AppManager::currency->GetAmount(currency);
    CountActions();
}

void StatisticsController::CountActions() {
    GameManager& world = *GameManager::current;
    counting.Clear();
    counting += world.harvestController->HarvestSuccessEvent.Subscribe([this](auto&, auto&, JobTrigger trigger) {
        if (trigger != JobTrigger::scenario) Count(trigger == JobTrigger::freeBehaviour ? autoHarvest : userHarvest);
    });
    counting += world.Get<ExtractionController>()->ExtractionEvent.Subscribe(
        [this](auto&, auto, std::optional<EntityMessage> message) {
            if (message == EntityMessage::click || message == EntityMessage::tap) Count(tapExtraction);
        });
    counting += world.mergeController->MergeEvent.Subscribe([this](auto&) { Count(mergeAmount); });
    counting +=
        world.contentLayer->EntityCreatedEvent.Subscribe([this](auto& entity) { AddCreatedObjectToList(entity); });
}

void StatisticsController::Count(std::string_view action) {
    ++actions.actions[action];
    ++actions.allActionAmount;
}

void StatisticsController::AddCreatedObjectToList(const GameEntity& entity) {
    const bool isKeeper = entity.description.category == EntityCategory::Creature;
    ++(isKeeper ? objects.createdKeepers : objects.createdObjects)[entity.Type()];
}

// ---- What follows from the counts ----

int StatisticsController::LevelNumber() const { return dynamic_cast<const GameLevelConfig&>(*stage).index; }

int StatisticsController::Attempt() const { return AppManager::profile->GetLevelAttempts(stage->id); }

std::string StatisticsController::TimePassed() const {
    const auto [hours, minutes, seconds] = ClockOf(static_cast<std::int64_t>(time.levelTimeCounter * 1000));
    return fmt::format("{}:{}:{}", hours, minutes, seconds);
}

// A level that is resumed with its goal reached ends before its start was noted.
int StatisticsController::StartAmount(const std::string& currency) const {
    const int* noted = resources.startResourcesAmount.Find(currency);
    return noted ? *noted : AppManager::currency->GetAmount(currency);
}

StatisticsController::Amounts StatisticsController::CollectedResources() const {
    Amounts collected;
    for (const std::string& currency : Currencies())
        collected[currency] = AppManager::currency->GetAmount(currency) - StartAmount(currency);
    return collected;
}

PVAnalyticsEvent StatisticsController::GetAnalytics(std::string_view name) const {
    std::vector<float> percents;
    for (const GameQuest* quest : GetLevelQuestsWithoutMain()) percents.push_back(GetQuestProgressInPercent(*quest));
    return PVAnalyticsEvent(name, {{"timePassed", static_cast<std::int64_t>(time.levelTimeCounter * 1000)},
                                   {"actions", actions.actions},
                                   {"quests", percents},
                                   {"resourcesGot", CollectedResources()}});
}

// ---- The line for a spreadsheet ----

std::string StatisticsController::GetStatisticsTitles() {
    return "Level\tAttempt\tTime\tActions\tUser Harvests\tAuto Harvests\tTap Extraction\tMerge\t"
           "Coins\tStones\tGems\tQuest 1\tQuest 2\tQuest 3\tCreated objects";
}

std::string StatisticsController::GetStatisticsTsv() const {
    std::string line =
        fmt::format("{} \t {} \t {}\t{}\t", LevelNumber(), Attempt(), TimePassed(), actions.allActionAmount);
    for (const std::string_view action : {userHarvest, autoHarvest, tapExtraction, mergeAmount})
        line += fmt::format("{}\t", actions.actions.Contains(action) ? *actions.actions.Find(action) : 0);
    for (const auto [currency, amount] : CollectedResources()) line += fmt::format("{}\t", amount);

    const std::vector<GameQuest*> quests = GetLevelQuestsWithoutMain();
    for (int i = 0; i < GameLevelController::MAX_QUEST_COUNT; ++i)
        line += fmt::format("{:.2f}\t", i < std::ssize(quests) ? GetQuestProgressInPercent(*quests[i]) : 0);

    for (const auto [type, count] : objects.createdObjects) line += fmt::format("{} x{}; ", type.ToString(), count);
    for (const auto [type, count] : objects.createdKeepers) line += fmt::format("{} x{}", type.ToString(), count);
    return line + "\t";
}

// ---- The report ----

std::string StatisticsController::GetStatistics() const {
    return fmt::format("{}\n{}\n{}\n{}\n", TimeReport(), ActionsReport(), ResourcesReport(), ObjectsReport());
}

std::string StatisticsController::TimeReport() const {
    const auto [hour, minute, second] = ClockOf(time.levelStartTime);
    return fmt::format(
        "Time statistics:\n\tCurrent level number:{}\n\tTime since level has started: {}\n"
        "\tLevel start time: {}:{}:{}",
        LevelNumber(), TimePassed(), hour, minute, second);
}

std::string StatisticsController::ActionsReport() const {
    std::string text = "Actions:\n";
    for (const auto [action, count] : actions.actions) text += fmt::format("\t{} - {}\n", action, count);
    return text;
}

std::string StatisticsController::ResourcesReport() const {
    std::string text = fmt::format(
        "Resources and Quests:\nResources at start:\n\tCoins - {}\n\tStones - {}\n\tGems {}\ncollected res:\n",
        StartAmount(CurrencyType::Coin), StartAmount(CurrencyType::Stone), StartAmount(CurrencyType::Gem));
    for (const auto [currency, amount] : CollectedResources())
        if (amount >= 1) text += fmt::format("\t{} {}\n", currency, amount);
    text += fmt::format("Attempt: {}\nQuests:\n", Attempt());
    for (const GameQuest* quest : GetLevelQuestsWithoutMain())
        text += fmt::format("\t{} {}/{} completed {}%\n", quest->Chain(), quest->Progress(), quest->data.count,
                            GetQuestProgressInPercent(*quest));
    return text;
}

std::string StatisticsController::ObjectsReport() const {
    OrderedMap<EntityType, int> objectsAtStart;
    for (const auto [id, type] : stage->World()->initialState.layer.map) ++objectsAtStart[type];
    return fmt::format("Objects at start:\n{}\nCreated object:\n {}\nCreated keepers:\n{}",
                       DisplaySortedObjects(objectsAtStart), DisplaySortedObjects(objects.createdObjects),
                       DisplaySortedObjects(objects.createdKeepers));
}

}  // namespace Game
