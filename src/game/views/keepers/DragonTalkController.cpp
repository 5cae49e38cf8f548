#include "game/views/keepers/DragonTalkController.h"

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "framework/localization/Loc.h"
#include "framework/localization/LocalizationManager.h"
#include "game/core/GameContentLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/keepers/behaviour/FreeFlyController.h"
#include "game/keepers/behaviour/SpeechManager.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/marks/GameLabels.h"

using App::AppManager;
using Orvalib::Loc;

namespace Game {
namespace {

using enum DragonTalkTrigger;

// Seconds that hatching takes. The keeper leaps out of its egg to where the speech bubble would be.
constexpr float greetingDelay = 1.7f;
constexpr float greetingPatience = 6;

// While so many keepers speak, no other begins of its own accord, or a full garden would be all bubbles.
constexpr int mostChatting = 2;

constexpr double secondsUntilRepeat = 60;

// The keys of an occasion are its prefix with 0, 1, 2 and so on, up to the first that has no text.
constexpr std::pair<DragonTalkTrigger, std::string_view> talkPrefixMap[] = {
    {common, "keepers_talk_sights_"},
    {tired, "keepers_talk_tired_"},
    {helloWorld, "keepers_talk_birth_"},
    {jobStart, "keepers_talk_harvest_"},
    {wakeUp, "keepers_talk_awake_"},
    {tutorialHardcode, "keepers_talk_tutorial_"},
    {happy, "keeper_talk_happy_"},
    {compliment, "keeper_talk_compliment_"},
    {KO_not_available, "keeper_talk_KO_not_available_"},
    {KO_cant_be_fixed, "keeper_talk_KO_not_fix_"},
};

bool HasText(const std::string& key) {
    return !Loc::inst->model.FindString(key, Loc::CurrentLang()).value_or("").empty();
}

}  // namespace

WORLD_CONTROLLER(DragonTalkController)

void DragonTalkController::Prepare() {
    for (const auto& [occasion, prefix] : talkPrefixMap) {
        std::vector<std::string>& keys = lines[occasion];
        const auto nextKey = [&] { return fmt::format("{}{}", prefix, keys.size()); };
        while (HasText(nextKey())) keys.push_back(nextKey());
    }
    if (AppManager::features->IsFeatureEnabled(App::Features::KeepersSpeech))
        tapLines = AppManager::speechManager->GetRandomList();

    GameEntityLabelsController& labels = *manager->Get<GameEntityLabelsController>();
    untilDisposed += labels.ShowEvent.Subscribe([this](GameEntity& entity, GameLabel label) {
        if (label == GameLabel::speech) MakeBusy(entity);
    });
    untilDisposed += labels.HideEvent.Subscribe([this](GameEntity& entity, GameLabel label) {
        if (label == GameLabel::speech) MakeFree(entity);
    });
}

void DragonTalkController::Activate() {
    BaseGameController::Activate();
    const auto remark = [this](DragonTalkTrigger occasion) {
        return [this, occasion](GameEntity& keeper) {
            if (NumBusyItems() < mostChatting && keeper.view && keeper.view->IsOnScreen()) Speak(occasion, keeper);
        };
    };
    whileActive += manager->Get<FreeFlyController>()->FreeFlyerArrivedEvent.Subscribe(remark(common));
    whileActive += manager->staminaController->CreatureTryingToRestEvent.Subscribe(remark(tired));
    whileActive += manager->staminaController->CreatureRestedEvent.Subscribe([=, this](GameEntity& keeper) {
        // One that was thrown out of bed has not slept well.
        if (manager->staminaController->HasSomeEnergy(keeper)) remark(wakeUp)(keeper);
    });
    whileActive += manager->Get<UserInteractionController>()->JobStartedEvent.Subscribe(
        [this](GameEntity& keeper) { Speak(jobStart, keeper); });
    whileActive += manager->Get<GuideController>()->ActEvent.Subscribe(
        [=](GameEntity& keeper, const GuidanceScenario& order) { remark(order.dragonTalkTrigger)(keeper); });
    whileActive += layer->EntityCreatedLateEvent.Subscribe([this](GameEntity& entity) {
        if (speakOnCreate && manager->GameStarted() && entity.description.category == EntityCategory::Creature)
            StartRoutine(Greet(&entity));
    });
}

// Those who hatch together greet in turn. Whose turn does not come soon says nothing. One that three friends have grown
// into is no newcomer.
Routine DragonTalkController::Greet(Ref<GameEntity> keeper) {
    co_await GameSeconds(greetingDelay);
    const auto end = clocks.game + greetingPatience;
    while (NumBusyItems() > 0) {
        if (clocks.game >= end) co_return;
        co_await NextFrame();
    }
    if (!keeper || !keeper->view || !keeper->view->Visible()) co_return;
    Speak(keeper->description.level > 1 ? happy : helloWorld, *keeper);
}

bool DragonTalkController::OnMessage(const Message& message, GameEntity& entity) {
    if (message != EntityMessage::tap) return false;
    if (tapLines && EntityFilter::Keepers().CheckEntity(entity)) {
        Speak(onTap, entity);
        if (entity.view) entity.view->PlayRunning(AnimatorRunningBool::Harvesting);
    }
    return true;
}

bool DragonTalkController::WasJustSaid(const std::string& key) const {
    const GameMoment* last = saidAt.Find(key);
    return last && clocks.game < *last + secondsUntilRepeat;
}

std::optional<std::string> DragonTalkController::ChooseLine(DragonTalkTrigger occasion) {
    if (occasion == onTap) {
        constexpr int mostDraws = 20;
        std::string key = tapLines->GetRandomValue();
        for (int draws = 1; draws < mostDraws && WasJustSaid(key); ++draws) key = tapLines->GetRandomValue();
        if (key.empty()) return "";
        if (WasJustSaid(key)) return {};
        saidAt[key] = clocks.game;
        return Loc::Optional(key);
    }
    std::vector<std::string>& keys = *lines.Find(occasion);
    if (keys.empty()) return "";
    // One of the half that was said longest ago goes to the end.
    const auto justSaid = std::ranges::find_if(keys, [this](const std::string& key) { return WasJustSaid(key); });
    const int choices = std::min(static_cast<int>(justSaid - keys.begin()), static_cast<int>(keys.size() + 1) / 2);
    if (choices == 0) return {};
    const auto next = keys.begin() + Random::Cosmetic().Range(0, choices);
    std::rotate(next, next + 1, keys.end());
    saidAt[keys.back()] = clocks.game;
    return Loc::Str(keys.back());
}

// The labels themselves stay silent under a scenario's bubble, and while the world loads.
void DragonTalkController::Speak(DragonTalkTrigger occasion, GameEntity& speaker) {
    if (IsEntityBusy(speaker) || (occasion == onTap && !tapLines)) return;
    std::optional<std::string> line = ChooseLine(occasion);
    if (line && line->empty()) line = speaker.metaData->name;
    if (line && !line->empty())
        manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::speech, speaker, *std::move(line));
}

}  // namespace Game
