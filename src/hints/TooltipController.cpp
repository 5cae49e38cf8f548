#include "hints/TooltipController.h"

#include "app/AppManager.h"
#include "engine/data/StableSort.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/utils/EnumTools.h"
#include "framework/utils/TextOrder.h"
#include "framework/utils/TimeTools.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/MergeMoves.h"
#include "hints/TooltipManager.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/effects/UiCustomTooltip.h"

using namespace App;
using namespace Orvalib;

namespace Game {
namespace {

constexpr double secondsBetweenPushes = 5, secondsBetweenChecks = 1;
constexpr std::string_view logPrefix = "<color=cyan>[Tooltip]</color>";

struct TrackersStatistics {
    OrderedMap<InteractionTypes, TrackerStatistics> map;
    FIELDS(TrackersStatistics, AsPairs(map))
};

struct PriorityStatisticsSaveInfo {
    std::vector<PriorityInfo> infos;
    FIELDS(PriorityStatisticsSaveInfo, infos)
};

PKey StatisticsKey() { return PKey::Create("tooltips", PKey::Type::Game); }
PKey PriorityKey() { return PKey::Create("tooltipspriority", PKey::Type::Game); }

}  // namespace

WORLD_CONTROLLER(TooltipController)

// ---- Life ----

void TooltipController::Prepare() {
    for (const Tooltip& tooltip : AppManager::tooltipManager->tooltips) tooltips.push_back(&tooltip);
    StableSortBy(tooltips, [](const Tooltip* tooltip) { return InvariantSortKey(tooltip->config.id); });

    auto saved = PersistenceManager::Load<TrackersStatistics>(StatisticsKey());
    for (InteractionTracker& tracker : trackers) {
        tracker.statistics = std::move(saved.map[tracker.interactionType]);
        for (const Tooltip* tooltip : tooltips)
            for (const InteractionRule& rule : tooltip->rules)
                if (rule.trackerType == tracker.interactionType) tracker.RegisterTrackingRule(rule);
    }
    prioritizer.InitWithSaveData(PersistenceManager::Load<PriorityStatisticsSaveInfo>(PriorityKey()).infos);

    // One interaction may fulfil several rules, and is saved once.
    untilDisposed += Preferences::Current().ClosingEvent.Subscribe([this] { SaveTrackerStatistic(); });
}

void TooltipController::Activate() {
    BaseGameController::Activate();
    for (InteractionTracker& tracker : trackers) {
        tracker.Subscribe(*manager);
        whileActive += tracker.RuleCountersChanged.Subscribe([this] { countersChanged = true; });
        whileActive += tracker.InteractionHappens.Subscribe(
            [this](const InteractionRule& rule, EntityType type) { OnInteractionHappen(rule.trackerType, type); });
    }
    StartRoutine(PushRegularly());
}

void TooltipController::Deactivate() {
    StopRoutines();
    SaveTrackerStatistic();
    if (inUse) HideArrows();
    inUse = {};
    for (InteractionTracker& tracker : trackers) tracker.Unsubscribe();
    BaseGameController::Deactivate();
}

void TooltipController::SaveTrackerStatistic() {
    if (!std::exchange(statisticsChanged, false)) return;
    TrackersStatistics statistics;
    for (const InteractionTracker& tracker : trackers) statistics.map[tracker.interactionType] = tracker.statistics;
    PersistenceManager::Save(statistics, StatisticsKey(), true);
    PersistenceManager::Save(PriorityStatisticsSaveInfo{prioritizer.GetAllInfo()}, PriorityKey(), true);
}

// ---- Questions ----

const Tooltip* TooltipController::GetTooltipById(std::string_view id) const {
    const auto last =
        std::find_if(tooltips.rbegin(), tooltips.rend(), [=](auto* each) { return each->config.id == id; });
    return last == tooltips.rend() ? nullptr : *last;
}

bool TooltipController::HasUiTooltip() { return UI::UiCustomTooltipDrawer::IsAnyTooltipVisible(); }

EntityTypeList TooltipController::TryGetAllowedItemsFromTracker(const InteractionRule& rule) const {
    const auto tracker = std::ranges::find(trackers, rule.trackerType, &InteractionTracker::interactionType);
    return tracker == trackers.end() ? EntityTypeList() : tracker->TryGetAllowedEntityTypes(rule);
}

bool TooltipController::IsBoardFree() const {
    return manager->arrowsController->IsExclusiveArrowSource<Tooltip>() && !AppManager::dialogManager->HasDialog();
}

// The conditions may go on holding for another type, so the type that it points at is asked for as well.
bool TooltipController::IsStillValid() const {
    return inUse->tooltip->Check(*manager) &&
           (inUse->phase == Phase::Over ||
            std::ranges::count(TryGetAllowedItemsFromTracker(*inUse->rule), inUse->item.entityType) > 0);
}

// ---- Showing ----

Routine TooltipController::PushRegularly() {
    co_await NextFrame();
    StartRoutine(CheckRegularly());
    while (true) {
        PushTooltip();
        co_await Seconds(secondsBetweenPushes);
    }
}

int TooltipController::EaseOf(EntityType type, GameArrowType arrow) const {
    Entities seen = layer->GetEntities(type);
    std::erase_if(seen, [this](const GameEntity* thing) {
        return !thing->view || !thing->view->IsOnScreen() || fieldController->IsEntityLocked(*thing);
    });
    if (seen.empty()) return 0;
    return ArrowPointersController::GetMaxEntitiesForTooltipArrows(arrow) == 1 || LieTwoSideBySide(seen) ? 2 : 1;
}

void TooltipController::PushTooltip() {
    if (inUse || !StageUtils::IsGarden() || !IsBoardFree()) return;

    std::vector<TooltipPrioritizer::Candidate> candidates;
    std::vector<std::pair<const Tooltip*, const InteractionRule*>> sources;
    for (const Tooltip* tooltip : tooltips) {
        if (!tooltip->group.canRun(*manager) || !tooltip->Check(*manager)) continue;
        LogInfo("Pushing tooltip {}", tooltip->config.id);
        for (const InteractionRule& rule : tooltip->rules) {
            const std::optional<GameArrowType> arrow = tooltip->ArrowFor(rule.trackerType);
            const bool isMerge = rule.trackerType == InteractionTypes::Merge;  // which is never in vain
            const auto isInVain = [&](const GameEntity* thing) {
                return fieldController->IsEntityLocked(*thing) ||
                       (arrow && manager->arrowsController->IsInVain(*thing, *arrow));
            };
            for (const EntityType type : tooltip->GetAllowedEntities(*manager, rule)) {
                if (!isMerge && std::ranges::all_of(layer->GetEntities(type), isInVain)) continue;
                const EntityChainId chain = EntityFactory::Current().GetEntityDescription(type)->chainType;
                candidates.push_back({{tooltip->config.id, rule.trackerType, chain, type}, tooltip->config.priority});
                sources.emplace_back(tooltip, &rule);
            }
        }
    }
    std::optional<std::size_t> pick = candidates.empty() ? std::nullopt : prioritizer.GetPriorityEntity(candidates);
    if (!pick) return;
    // Nobody should have to look for what a hint means while the same hint could point at something easier.
    const auto ease = [&](std::size_t index) {
        const PriorityItem& item = candidates[index].item;
        const std::optional<GameArrowType> arrow = sources[index].first->ArrowFor(item.interactionType);
        return arrow ? EaseOf(item.entityType, *arrow) : 0;
    };
    std::vector<std::size_t> others;
    for (std::size_t index = 0; index < candidates.size(); ++index)
        if (index != *pick && sources[index] == sources[*pick]) others.push_back(index);
    StableSortBy(others, [&](std::size_t index) { return prioritizer.GetPriority(candidates[index].item); });
    int best = ease(*pick);
    for (auto other = others.begin(); other != others.end() && best < 2; ++other)
        if (const int found = ease(*other); found > best) {
            best = found;
            pick = *other;
        }
    // Only a beginner is led beyond the screen. For others the next round looks for a hint of another sort.
    if (best == 0 && CameraController::PlayerKnowsHowToDrag()) return;
    inUse = {sources[*pick].first, sources[*pick].second, candidates[*pick].item, TimeTools::Now()};
    inUse->showing = StartRoutine(Show());
}

// A hint that cannot be drawn when its delay is over makes way for the next.
Routine TooltipController::Show() {
    co_await Seconds(inUse->tooltip->config.delayBeforeShowing);
    if (HasUiTooltip() || !IsBoardFree()) {
        inUse = {};
        co_return;
    }
    inUse->phase = Phase::Shown;

    const PriorityItem& item = inUse->item;
    if (const std::optional<GameArrowType> arrow = inUse->tooltip->ArrowFor(item.interactionType)) {
        LogInfo("{} Showing {} on {}", logPrefix, item.tooltipId, item.entityType);
        manager->arrowsController->ShowArrows(item.entityType, *arrow, inUse->tooltip);
    } else {
        LogError("{} interactionArrowMap dont contain {}", logPrefix, EnumTools::NameOf(item.interactionType));
    }
}

void TooltipController::HideArrows() {
    if (inUse->phase != Phase::Shown) return;
    inUse->phase = Phase::Hidden;
    LogInfo("{} Hiding {}", logPrefix, inUse->item.tooltipId);
    manager->arrowsController->HideArrows(inUse->tooltip);
}

// ---- Ending ----

Routine TooltipController::CheckRegularly() {
    while (true) {
        co_await Seconds(secondsBetweenChecks);
        if (!inUse) continue;
        const TooltipConfig& config = inUse->tooltip->config;
        inUse->bornTime = std::min(inUse->bornTime, TimeTools::Now());  // the clock may have been set back
        const double elapsed = static_cast<double>(TimeTools::Now() - inUse->bornTime) / 1000;
        if (elapsed > config.triggeringTime) RemoveTooltipFromQueue(RemovingReason::Outdated);
        else if (elapsed > config.showingTime + config.delayBeforeShowing) HideArrows();
    }
}

void TooltipController::OnInteractionHappen(InteractionTypes interaction, EntityType type) {
    statisticsChanged = true;
    if (inUse && inUse->AwaitsPlayer() && inUse->item.interactionType == interaction && inUse->item.entityType == type)
        RemoveTooltipFromQueue(RemovingReason::Triggered, inUse->tooltip->config.removeAfterTriggering);
}

// A merge removes its things before it is reported. Looking only now lets the hint count as followed, not as failed.
void TooltipController::OnWorldLateUpdate() {
    if (std::exchange(countersChanged, false) && inUse && !IsStillValid())
        RemoveTooltipFromQueue(RemovingReason::ConditionFailed);
}

void TooltipController::RemoveTooltipFromQueue(RemovingReason reason, bool removeFromUse) {
    LogInfo("{} {} was {}, removing...", logPrefix, inUse->item.tooltipId, EnumTools::NameOf(reason));
    if (inUse->AwaitsPlayer()) {
        if (reason == RemovingReason::Outdated) prioritizer.SetLowerPriority(inUse->item);
        if (reason == RemovingReason::Triggered) prioritizer.SetDefaultPriority(inUse->item);
    }
    StopRoutine(inUse->showing);
    HideArrows();
    inUse->phase = Phase::Over;
    if (removeFromUse) inUse = {};
}

}  // namespace Game
