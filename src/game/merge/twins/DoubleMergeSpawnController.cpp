#include "game/merge/twins/DoubleMergeSpawnController.h"

#include <ranges>

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "game/core/GameContentLayer.h"
#include "game/data/StageUtils.h"
#include "game/merge/MergeController.h"
#include "game/merge/twins/DoubleMergeContainerController.h"
#include "game/merge/twins/DoubleMergeManager.h"

using namespace App;

namespace Game {
namespace {

using Answer = DoubleMergeContainerType;

constexpr GameLevelType AllowedStages[] = {GameLevelType::Garden, GameLevelType::EventLocation};

bool Passes(float probability) { return Orvalib::RandomUtility::Value() <= probability; }

// A twin is likelier where it would complete a merge of five or of three.
Answer SolveExtended(const DoubleMergeConfigCsv& config, int onBoard) {
    if (onBoard >= 4 && Passes(config.doubleMergeProbabilityMerge5)) return Answer::Regular;
    if (onBoard == 2 && Passes(config.doubleMergeProbabilityMerge3)) return Answer::Regular;
    const bool regular = Passes(config.doubleMergeProbability);
    const bool free = Passes(config.doubleMergeProbabilityFree);
    if (regular && free) return Passes(0.5f) ? Answer::Regular : Answer::Free;
    if (regular) return Answer::Regular;
    return free ? Answer::Free : Answer::None;
}

}  // namespace

WORLD_CONTROLLER(DoubleMergeSpawnController)

void DoubleMergeSpawnController::Prepare() {
    if (AppManager::features->IsFeatureEnabled(Features::DoubleMerge))
        probabilitySolver = ProbabilitySolverType::Extended;
}

void DoubleMergeSpawnController::Activate() {
    BaseGameController::Activate();
    whileActive += manager->mergeController->MergeSpawnEvent.Subscribe([this](const MergeSpawnResult& spawn) {
        if (spawn.fullDrop.empty() || !std::ranges::count(AllowedStages, StageUtils::CurrentLevelType())) return;
        const GameEntity& result = *spawn.fullDrop.front();
        if (const Answer answer = Decide(result); answer != Answer::None)
            manager->Get<DoubleMergeContainerController>()->CreateBy(result, answer == Answer::Free);
    });
}

void DoubleMergeSpawnController::RegisterOverrideRule(Owner responsible, const SpawnOverrideRule& rule) {
    if (!rule.type) return;
    for (auto& [owner, known] : spawnOverrideRules) {
        if (owner != responsible) continue;
        known = rule;
        return;
    }
    spawnOverrideRules.emplace_back(responsible, rule);
}

void DoubleMergeSpawnController::UnregisterOverrideRule(Owner responsible) {
    std::erase_if(spawnOverrideRules, [responsible](const auto& entry) { return entry.first == responsible; });
}

Answer DoubleMergeSpawnController::Decide(const GameEntity& result) const {
    const auto rules = spawnOverrideRules | std::views::values;
    for (const SpawnOverrideRule& rule : rules) {
        const Answer answer = rule.type == result.Type() ? Check(result, rule.solverType) : Answer::None;
        if (answer != Answer::None) return answer;
    }
    if (std::ranges::any_of(rules, &SpawnOverrideRule::otherEntitiesProhibited)) return Answer::None;
    return Check(result, probabilitySolver);
}

Answer DoubleMergeSpawnController::Check(const GameEntity& result, ProbabilitySolverType solver) const {
    const DoubleMergeConfigCsv& config = AppManager::doubleMerge->GetConfig(result.description);
    if (!config.doubleMerge) return Answer::None;
    const int onBoard = layer->EntitiesCount(result.Type());
    if (solver == ProbabilitySolverType::Extended) return SolveExtended(config, onBoard);
    if (solver == ProbabilitySolverType::GuaranteedFree) return onBoard >= 2 ? Answer::Free : Answer::None;
    return Passes(config.doubleMergeProbability) ? Answer::Regular : Answer::None;
}

}  // namespace Game
