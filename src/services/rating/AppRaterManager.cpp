#include "services/rating/AppRaterManager.h"

#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "engine/device/Desktop.h"
#include "framework/GameConfig.h"
#include "framework/server/BackendServer.h"
#include "framework/utils/EnumTools.h"
#include "game/core/GameYield.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/designs/GameLevelConfig.h"
#include "game/land/MistController.h"
#include "game/land/TerritoriesController.h"
#include "game/merge/MergeComboController.h"
#include "game/player/ProfileManager.h"
#include "levels/GameLevelControllers.h"
#include "scenarios/GameScenarioManager.h"
#include "ui/dialogs/DelayedDialogManager.h"
#include "wiki/KnownEntitiesController.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

bool IsHatchedKeeper(EntityType type) {
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(type);
    return chain && chain->isDragon && EntityFactory::Current().GetEntityDescription(type)->flying;
}

void ChangeState(auto change) {
    AppRaterState state = AppManager::profile->AppRater();
    change(state);
    AppManager::profile->SetAppRater(state);
}

// Reports the happy moments of its world.
class AppRaterController : public BaseGameController {
public:
    void Activate() override {
        using enum AppRaterTrigger;
        BaseGameController::Activate();
        whileActive += manager->Get<TerritoriesController>()->TerritoryStateUpdateEvent.Subscribe(
            [](const auto&, TerritoryState state) {
                if (state == TerritoryState::Revived) AppManager::appRater->Trigger(KeyObjectRestore);
            });
        whileActive += manager->mistController->TerritoryOpenEvent.Subscribe([](const MistGenerator& mist) {
            AppManager::appRater->Trigger(mist.premium ? MistClearPremium : MistClear);
        });
        whileActive += manager->Get<MergeComboController>()->ComboGotEvent.Subscribe([](int level) {
            if (level >= 3 && StageUtils::IsGarden()) AppManager::appRater->Trigger(HighCombo);
        });
        whileActive += AppManager::dailyRewardsManager->RewardClaimEvent.Subscribe([](int dayIndex, const auto&) {
            if (dayIndex == 4 || dayIndex == 29) AppManager::appRater->Trigger(DailyRewardClaim);
        });
        whileActive += AppManager::knownEntitiesController->NewWikiEntityDiscoveredEvent.Subscribe([](EntityType type) {
            if (StageUtils::IsGarden() && IsHatchedKeeper(type)) AppManager::appRater->Trigger(NewKeeperLevel);
        });
    }
};

}  // namespace

WORLD_CONTROLLER(AppRaterController)
APP_MODULE(AppRaterManager, appRater, configManager, profile)

int AppRaterConfig::DelayOf(AppRaterTrigger trigger) const {
    switch (trigger) {
    case AppRaterTrigger::KeyObjectRestore: return triggerKeyObjectRestoredDelay;
    case AppRaterTrigger::MistClear: return triggerMistClearedDelay;
    case AppRaterTrigger::DailyRewardClaim: return triggerEPClaimedDelay;
    case AppRaterTrigger::HighCombo: return triggerHighComboDelay;
    case AppRaterTrigger::NewKeeperLevel: return triggerNewKeeperLevelDelay;
    case AppRaterTrigger::MistClearPremium: return triggerPTMistClearedDelay;
    default: return 0;
    }
}

Routine AppRaterManager::Init() {
    config = AppManager::configManager->Get<AppRaterConfig>();
    untilDestroyed += GameLevelController::LevelWinWithStarsEvent.Subscribe(
        [this](const GameLevelConfig& level, LevelStars stars) { OnLevelWon(level.id, stars); });
    return BaseAppModule::Init();
}

// ---- Happy moments ----

bool AppRaterManager::CanTrigger() const {
    const ProfileManager& profile = *AppManager::profile;
    return config.enabled && !profile.AppRater().ratedInStore && profile.GameDay() >= config.minGameDay &&
           profile.LevelsProgress() >= config.minLevelsProgress && AppManager::connection->IsOnline() &&
           (!GameConfig::buildConfig.tutorial ||
            AppManager::scenarios->IsStaticScenarioComplete("TimeChestTutorial")) &&
           TimeTools::Now() >= profile.AppRater().nextShowTimestamp;
}

bool AppRaterManager::Trigger(AppRaterTrigger trigger) {
    LogInfo("AppRater trigger received: {}", EnumTools::NameOf(trigger));
    if (!CanTrigger() || prompting) return false;
    prompting = StartRoutine(Prompt(trigger));
    return true;
}

Routine AppRaterManager::Prompt(AppRaterTrigger trigger) {
    const int delay = config.DelayOf(trigger);
    LogInfo("AppRater trigger stared: delay {} sec", delay);
    if (delay > 0) co_await GameSeconds(delay);
    co_await Until([] {
        return AppManager::delayedDialogs->IsQuiet() && !GameTime::Pause() && GameStageController::IsWorldActive();
    });
    if (StageUtils::IsGarden()) ShowEmotionsDialog(trigger);
}

void AppRaterManager::OnLevelWon(std::string_view levelId, LevelStars stars) {
    if (stars == LevelStars::All && AppManager::profile->GetLevelHighscoreStarsForAppRater(levelId) != LevelStars::All)
        StartRoutine(TriggerInGarden(AppRaterTrigger::MaxStarsLevelClear));
}

Routine AppRaterManager::TriggerInGarden(AppRaterTrigger trigger) {
    co_await GameYield::WaitFor([] { return StageUtils::IsGarden() && GameStageController::IsWorldActive(); });
    Trigger(trigger);
}

// ---- The player's answers ----

void AppRaterManager::ShowEmotionsDialog(AppRaterTrigger trigger) {
    ChangeState([](AppRaterState& state) { state.shown = true; });
    DialogEvent.Raise(Page::Emotions, trigger);
}

void AppRaterManager::DelayNextShow(AppRaterTrigger trigger) const {
    if (trigger == AppRaterTrigger::None || config.skipDelays.empty()) return;
    ChangeState([this](AppRaterState& state) {
        const int days = config.skipDelays[std::clamp<int>(state.skipCount++, 0, std::ssize(config.skipDelays) - 1)];
        state.nextShowTimestamp = TimeTools::Now() + days * TimeTools::DAY;
    });
}

void AppRaterManager::OpenStoreToRateGame() const { Desktop::OpenUrl(config.googlePlayURL); }

void AppRaterManager::CompleteRate() const {
    ChangeState([](AppRaterState& state) { state.ratedInStore = true; });
}

bool AppRaterManager::CanShowRateButtonInSettings() const { return AppManager::profile->AppRater().shown; }

}  // namespace App
