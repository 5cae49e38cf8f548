#include "hints/Tooltip.h"

#include "app/AppManager.h"
#include "framework/utils/RandomUtility.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/ActivityTrackerController.h"
#include "hints/TooltipController.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "ui/hud/BaseGameUI.h"

using namespace Game;
using enum App::InteractionTypes;

namespace App {
namespace {

// ---- Groups ----

bool IsKeeperBookKnown() { return AppManager::scenarios->IsStaticScenarioComplete("DragonBookTutorial"); }

// The gazebo can be restored once the book is known. Who leaves it a ruin needs these hints most.
bool IsGazeboInReach(GameManager& world) {
    const TerritoryKey* gazebo = world.Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo");
    return gazebo && (gazebo->revived || IsKeeperBookKnown());
}

// A lesson that points at the HUD waits there. A mist that is ready has a hand of its own, and the lessons go on only
// when it has lifted.
bool IsBetweenLessons(GameManager& world) {
    const UI::BaseGameUI* ui = UI::BaseGameUI::Current();
    return !(ui && ui->hud->HasArrows()) && !IsKeeperBookKnown() &&
           world.gameScenarioController->CheckScenarioProgress("Garden_1", "SecondKeeperMerge") &&
           world.mistController->GetAvailableMist().empty();
}

constexpr TooltipGroup groups[] = {
    {"main", IsGazeboInReach},
    {"tutorial_after_second_keeper_merge", IsBetweenLessons},
};

// ---- Conditions: each function gives none for a row that does not ask for it ----

TooltipCondition TooltipFreeSpaceCondition(const TooltipConfig& config) {
    if (!config.gardenFillnessRatio) return {};
    return [range = *config.gardenFillnessRatio](GameManager& world) {
        const GameFieldContentController& field = *world.gameFieldController;
        const int open = field.UnlockedCellsLeft(true);
        const float empty = static_cast<float>(field.EmptyCellsLeft(true));
        return open > 0 && range.ContainsValue(1 - empty / static_cast<float>(open));
    };
}

TooltipCondition TooltipCanPlayLevelCondition(const TooltipConfig& config) {
    if (!config.canPlayLevels) return {};
    return [](GameManager&) {
        const GameLevelConfig* level = AppManager::instance->GetLevel(1);
        if (!level) return false;
        Price price = AppManager::profile->PriceOf(*level);
        price.currency = CurrencyType::Energy;
        return AppManager::currency->IsEnoughCurrency(price);
    };
}

// Counts only the land that dew can heal.
TooltipCondition TooltipDryCellsCondition(const TooltipConfig& config) {
    if (!config.dryCellsCount) return {};
    return [range = *config.dryCellsCount](GameManager& world) {
        return range.Contains(world.gameFieldController->ThirstyCellsLeft());
    };
}

TooltipCondition TooltipStaminaAvailableCondition(const TooltipConfig& config) {
    if (!config.staminaAvailable) return {};
    return [](GameManager& world) { return world.staminaController->AwakenCount() > 0; };
}

TooltipCondition TooltipUserActivityCondition(const TooltipConfig& config) {
    if (!config.playerActionsCount) return {};
    constexpr float longest = ActivityTrackerController::MAX_TRACK_TIME / 1000;
    if (config.playerActionsTimeInterval > longest)
        LogWarning("Tooltip '{}' has playerActionsTimeInterval {} s > maximum. Will be used maximum = {}", config.id,
                   config.playerActionsTimeInterval, longest);
    const int seconds = static_cast<int>(std::clamp(config.playerActionsTimeInterval, 0.f, longest));
    return [seconds, range = *config.playerActionsCount](GameManager& world) {
        ActivityTrackerController& activity = *world.Get<ActivityTrackerController>();
        return activity.CanTrackPastTime(seconds) && range.Contains(activity.GetActivitiesCountPastTime(seconds));
    };
}

TooltipCondition TooltipLevelProgressWithinRange(const TooltipConfig& config) {
    if (!config.levelProgress) return {};
    return [range = *config.levelProgress](GameManager&) {
        return range.ContainsValue(static_cast<float>(AppManager::profile->LevelsProgress()));
    };
}

constexpr TooltipCondition (*conditionCreators[])(const TooltipConfig&) = {
    TooltipFreeSpaceCondition,        TooltipCanPlayLevelCondition, TooltipDryCellsCondition,
    TooltipStaminaAvailableCondition, TooltipUserActivityCondition, TooltipLevelProgressWithinRange,
};

std::vector<InteractionRule> RulesOf(const TooltipConfig& config) {
    std::vector<InteractionRule> rules;
    for (const InteractionTypes type : {Merge, Tap, HealSourceTap, Build, Harvest}) {
        if ((static_cast<int>(config.interactionAvailable) & static_cast<int>(type)) == 0) continue;
        const int least = type == Merge ? 3 : 1;
        rules.push_back({type, config.entityFilter, config.entityFilterBlackList, std::max(config.amountOfItems, least),
                         config.countMode, config.interactionCount});
    }
    if (rules.empty()) LogInfo("No interaction found");
    return rules;
}

// ---- Arrows ----

struct HintArrow {
    std::string_view id;
    InteractionTypes interaction;
    GameArrowType arrow;
};

constexpr HintArrow interactionArrowMap[] = {
    {"mergeFive", Merge, GameArrowType::merge5},
    {"mergeFive_tutorial", Merge, GameArrowType::merge5},
    {"freeTheSpace", Merge, GameArrowType::merge3},
    {"collectMoney", Tap, GameArrowType::tap},
    {"idleHelp", Merge, GameArrowType::merge3},
    {"idleHelp_tutorial", Merge, GameArrowType::merge3},
    {"keyObjectHarvest", Harvest, GameArrowType::double_tap},
    {"keyObjectHarvest_Gazebo", Harvest, GameArrowType::double_tap},
    {"GazeboHarvest", Harvest, GameArrowType::double_tap},
    {"harvestHealPlant", Harvest, GameArrowType::double_tap},
    {"harvestHealPlant_tutorial", Harvest, GameArrowType::double_tap},
    {"building", Build, GameArrowType::double_tap},
    {"healTerritory", HealSourceTap, GameArrowType::tap},
    {"healTerritory_tutorial", HealSourceTap, GameArrowType::tap},
};

}  // namespace

bool InteractionRule::IsFittingEntityType(EntityType type) const {
    return filterWhite.CheckEntityType(type) && filterBlack.CheckEntityType(type);
}

const TooltipGroup& TooltipGroup::GetGroup(std::string_view name) {
    const auto group = std::ranges::find(groups, name.empty() ? "main" : name, &TooltipGroup::name);
    if (group == std::end(groups)) throw DataError(fmt::format("Tooltip group {} not found", name));
    return *group;
}

Tooltip::Tooltip(const TooltipConfig& config)
    : config(config), group(TooltipGroup::GetGroup(config.group)), rules(RulesOf(config)) {
    for (const auto create : conditionCreators)
        if (TooltipCondition condition = create(config)) conditions.push_back(std::move(condition));
}

bool Tooltip::Check(GameManager& world) const {
    return std::ranges::all_of(rules,
                               [&](const auto& rule) { return world.Get<TooltipController>()->CheckTracker(rule); }) &&
           std::ranges::all_of(conditions, [&](const TooltipCondition& holds) { return holds(world); });
}

EntityTypeList Tooltip::GetAllowedEntities(GameManager& world, const InteractionRule& rule) const {
    const EntityTypeList allowed = world.Get<TooltipController>()->TryGetAllowedItemsFromTracker(rule);
    if (allowed.empty()) return {};
    const auto level = [](EntityType type) { return EntityFactory::Current().GetEntityDescription(type)->level; };
    switch (config.selectionMode) {
    case TargetSelectionMode::Best: return {std::ranges::max(allowed, {}, level)};
    case TargetSelectionMode::Worst: return {std::ranges::min(allowed, {}, level)};
    case TargetSelectionMode::Random:
        return {allowed[Orvalib::RandomUtility::Range(0, static_cast<int>(allowed.size()))]};
    default: return allowed;
    }
}

std::optional<GameArrowType> Tooltip::ArrowFor(InteractionTypes interaction) const {
    for (const HintArrow& row : interactionArrowMap)
        if (row.id == config.id && row.interaction == interaction) return row.arrow;
    return {};
}

}  // namespace App
