#include "game/quests/GameQuestController.h"

#include <algorithm>
#include <ranges>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/Product.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/land/money/EntitySaleController.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestManager.h"
#include "game/stage/GameStageController.h"

using namespace App;

namespace Game {
namespace {

constexpr double presentDelay = 2.5;  // seconds, for which the reward is seen alone
constexpr int longestChain = 10'000;  // only a damaged save has come further

bool IsStage(GameLevelType kinds) {
    const GameLevelType stage = StageUtils::CurrentLevelType();
    return stage != GameLevelType::None && HasFlag(kinds, stage);
}

void Report(std::string_view name, const GameQuest& quest, Orvalib::OAEventParameters parameters) {
    if (!IsStage(GameLevelType::Garden | GameLevelType::EventLocation)) return;
    PVAnalyticsEvent event(name, std::move(parameters));
    event["id"] = quest.UID().ToString();
    event.Send();
}

// Completes a running quest for gems, and takes its reward.
class SkipQuestProduct final : public InGameProduct {
public:
    explicit SkipQuestProduct(const GameQuest& quest)
        : InGameProduct("QuestSkip", quest.SkipPrice()), uid(quest.UID()) {}

    bool IsStillOffered() const override {
        const GameQuestController* quests = GameQuestController::Current();
        return quests && quests->GetQuestState(uid) == GameQuestState::Active;
    }
    void Apply() override { GameQuestController::Current()->ForceComplete(uid); }
    std::string_view Action() const override { return "QuestSkip"; }
    Orvalib::OAEventParameters GetDescription() const override { return {{"quest", uid.ToString()}}; }

private:
    const GameQuestUID uid;
};

// How many things must be there to go on with the quest. A tap may use each up.
int ThingsNeededFor(const GameQuest& quest) {
    if (quest.Action() == GameEvent::harvest) return 1;
    if (quest.Action() == GameEvent::merge) return 3;
    return quest.Action() == GameEvent::tap ? quest.target - quest.Progress() : 0;
}

bool Needs(const GameQuest& quest, const GameEntity& thing) {
    const int needed = ThingsNeededFor(quest);
    if (needed == 0 || !quest.NamesThings()) return false;
    const EntityFilter kinds = quest.CreateFilter();
    const auto isOneOfThem = [&](const GameEntity& other) {
        return kinds.CheckEntity(other) && (quest.Action() != GameEvent::harvest || other.Get<Harvestable>()) &&
               !GameManager::current->gameFieldController->IsEntityLocked(other);
    };
    return isOneOfThem(thing) && std::ssize(GameManager::current->contentLayer->GetEntities(isOneOfThem)) <= needed;
}

std::vector<GameQuestChain> ChainsOf(const GameStageConfig& stage) {
    if (stage.IsGarden()) return AppManager::questManager->GetGardenQuests();
    if (stage.IsEventLocation()) return stage.World()->quests;
    const auto* level = dynamic_cast<const GameLevelConfig*>(&stage);
    if (!level) return {};

    std::vector<GameQuestChain> chains{stage.World()->mainQuest};
    if (!AppManager::profile->IsRace(*level)) std::ranges::copy(stage.World()->quests, std::back_inserter(chains));
    return chains;
}

bool IsStar(EntityType type) {
    return type.ToString().starts_with("Star_") || type.ToString().starts_with("PurpleStar_");
}

// What comes last is placed first, so where room is short the things land and the stars go into the orb.
EntityTypeList WithStarsFirst(const EntityTypeList& types) {
    EntityTypeList ordered;
    std::ranges::copy_if(types, std::back_inserter(ordered), IsStar);
    std::ranges::remove_copy_if(types, std::back_inserter(ordered), IsStar);
    return ordered;
}

}  // namespace

COMPONENT(GameQuestController)

GameQuestController* GameQuestController::Current() {
    return GameStageController::current ? GameStageController::current->quests : nullptr;
}

bool GameQuestController::HasEnded() {
    const GameQuestController* quests = Current();
    return quests && quests->ended;
}

// ---- Loading and saving ----

void GameQuestController::Init(GameStageConfig& stage) {
    currentStage = &stage;
    chains = ChainsOf(stage);
    std::erase_if(chains, [](const GameQuestChain& chain) {
        if (chain.quests.empty()) LogWarning("Empty quest chain: {}", chain.id);
        return chain.quests.empty();
    });

    // A world that ends removes its entities, which is none of the player's doing.
    untilDestroyed += StageUtils::WorldExitEvent.Subscribe([this](GameStageController&) {
        End();
        StopRoutines();
    });
}

void GameQuestController::LoadFrom(const GameWorldState& saved) {
    state = saved.quests;
    for (auto [id, chain] : state.progress) {
        chain.chainProgress = std::clamp(chain.chainProgress, 0, longestChain);
        // Earlier saves tell it in this way, but for the first quest of a chain.
        chain.awaitsClaim |= chain.chainProgress > 0 && !chain.questRewardReceived;
    }
    ProgressUpdateEvent.Raise();
}

void GameQuestController::SaveInto(GameWorldState& saved) { saved.quests = state; }

void GameQuestController::Play() {
    if (disabled) return;
    running = true;
    std::vector<GameQuest*> completeAtStart;
    for (const GameQuestChain& chain : chains) {
        const bool isNew = !state.progress.Contains(chain.id);
        const QuestChainState saved = state.progress[chain.id];
        if (saved.chainProgress >= chain.Length()) continue;
        GameQuestData data = chain.quests[saved.chainProgress];
        // What was fulfilled stays so, also when the table asks for more now.
        if (saved.awaitsClaim && saved.questProgress > 0) data.count = std::min(data.count, saved.questProgress);
        GameQuest& quest = StartQuest(data, saved.questProgress, isNew);
        if (quest.IsComplete()) completeAtStart.push_back(&quest);
    }
    playing = true;
    UpdateProfile();
    for (GameQuest* quest : completeAtStart) SettleIfStuck(*quest);
}

void GameQuestController::UpdateProfile() const {
    if (currentStage->IsGarden()) AppManager::profile->SetQuestsDone(GetQuestsProgress().done);
}

void GameQuestController::End() {
    ended = true;
    for (GameQuest* quest : activeQuests) quest->Dispose();
}

// ---- Questions ----

const GameQuestChain* GameQuestController::FindRunningChain(std::string_view id) const {
    const auto chain = std::ranges::find(chains, id, &GameQuestChain::id);
    return running && chain != chains.end() && state.progress.Contains(id) ? &*chain : nullptr;
}

GameQuest* GameQuestController::GetActiveQuest(const GameQuestUID& uid) const {
    const auto quest = std::ranges::find(activeQuests, uid, &GameQuest::UID);
    return quest == activeQuests.end() ? nullptr : *quest;
}

GameQuestState GameQuestController::GetQuestState(const GameQuestUID& uid) const {
    const GameQuestChain* chain = FindRunningChain(uid.ChainId);
    if (!chain || uid.Index < 0 || uid.Index >= chain->Length()) return GameQuestState::Unknown;

    const int current = state.progress.Find(uid.ChainId)->chainProgress;
    if (uid.Index > current) return GameQuestState::Inactive;
    const GameQuest* quest = uid.Index == current ? GetActiveQuest(uid) : nullptr;
    if (!quest) return GameQuestState::ReceivedReward;
    return quest->IsComplete() ? GameQuestState::Completed : GameQuestState::Active;
}

bool GameQuestController::IsAskedBefore(const GameQuest& quest) const {
    if (!currentStage->IsGarden() || quest.IsComplete()) return false;
    const auto asksTheSame = [&](const GameQuest* other) {
        return !other->IsComplete() && other->Action() == quest.Action() && other->data.filter == quest.data.filter;
    };
    // Both count the same deeds, so the one that is ahead stays ahead.
    auto same = activeQuests | std::views::filter(asksTheSame);
    const auto shown = std::ranges::max_element(same, {}, &GameQuest::Progress);
    return shown != same.end() && *shown != &quest;
}

bool GameQuestController::IsChainComplete(std::string_view chainId) const {
    const GameQuestChain* chain = FindRunningChain(chainId);
    return chain && state.progress.Find(chainId)->chainProgress >= chain->Length();
}

bool GameQuestController::GetAllChainsAreComplete() const {
    return std::ranges::all_of(chains, [this](const GameQuestChain& chain) {
        return !FindRunningChain(chain.id) || IsChainComplete(chain.id);
    });
}

GameQuestController::Tally GameQuestController::GetQuestsProgress() const {
    Tally tally;
    for (const GameQuestChain& chain : chains) tally.total += chain.Length();
    for (const auto [id, chain] : state.progress) tally.done += chain.chainProgress;
    return tally;
}

bool GameQuestController::HasRewardToReceive(const GameQuest& quest) const {
    const QuestChainState* chain = state.progress.Find(quest.Chain());
    return quest.HasRewards() && quest.IsComplete() && chain && chain->chainProgress == quest.Index() &&
           !chain->questRewardReceived;
}

bool GameQuestController::HasRewardToClaim() const {
    return std::ranges::any_of(activeQuests, [this](const GameQuest* quest) { return HasRewardToReceive(*quest); });
}

// ---- The life of a quest ----

GameQuest& GameQuestController::StartQuest(const GameQuestData& data, int progress, bool isNew) {
    StartedQuest& entry = started.emplace_back(AppManager::questManager->CreateQuest(data, *currentStage));
    GameQuest& quest = *entry.quest;
    const auto chainOf = [this](const GameQuest* each) { return FindRunningChain(each->Chain()); };
    activeQuests.insert(std::ranges::upper_bound(activeQuests, chainOf(&quest), {}, chainOf), &quest);

    entry.whileCounting += quest.StartEvent.Subscribe([this, &quest](auto&) { QuestStartEvent.Raise(quest); });
    entry.whileCounting += quest.UpdateEvent.Subscribe([this, &quest](auto&) { OnQuestUpdate(quest); });
    entry.whileCounting += quest.CompleteEvent.Subscribe([this, &entry](auto&, bool whileStarting) {
        entry.whileCounting.Clear();
        OnQuestComplete(*entry.quest, whileStarting);
    });
    // Whoever sells what the story needs would stand still, for days perhaps.
    if (currentStage->IsGarden() && !quest.IsSkippable())
        entry.whileCounting += GameManager::current->Get<EntitySaleController>()->NeededEvent.Subscribe(
            [&quest](const GameEntity& thing, bool& isNeeded) { isNeeded |= Needs(quest, thing); });
    quest.Start(progress);

    if (isNew)
        Report(AEvent::QuestGot, quest,
               {{"reward", quest.RewardPreview()},
                {"skippable", quest.IsSkippable()},
                {"target", quest.data},
                {"progress", quest.Progress()}});
    return quest;
}

void GameQuestController::OnQuestUpdate(GameQuest& quest) {
    state.progress[quest.Chain()].questProgress = quest.ActualProgress();
    StageUtils::SaveWorld();
    QuestUpdateEvent.Raise(quest);
}

void GameQuestController::OnQuestComplete(GameQuest& quest, bool whileStarting) {
    QuestChainState& chain = state.progress[quest.Chain()];
    chain.questRewardReceived = !currentStage->IsGarden();
    chain.awaitsClaim = currentStage->IsGarden();
    QuestCompleteEvent.Raise(quest);
    StageUtils::SaveWorld();
    if (playing)
        Report(AEvent::QuestComplete, quest,
               {{"reward", quest.RewardPreview()}, {"target", quest.data}, {"skipped", quest.Skipped()}});

    if (currentStage->IsGarden() || whileStarting) return;
    SpawnRewards(quest);
    if (IsStage(GameLevelType::EventLocation | GameLevelType::EditorTestLevel)) PassToNextQuest(quest, true);
}

// The island has no claims, so a quest that was complete as it started would hold up its chain for ever.
void GameQuestController::SettleIfStuck(GameQuest& quest) {
    if (!currentStage->IsEventLocation() || !quest.IsComplete()) return;
    SpawnRewards(quest);
    PassToNextQuest(quest, true);
}

void GameQuestController::SpawnRewards(const GameQuest& quest) {
    const EntityTypeList rewards = WithStarsFirst(quest.RollRewards());
    if (rewards.empty()) return;

    const EntityCreator creator{
        .useOrbForLefts = true, .useOrbType = OrbType::QuestReward, .useSpecialCreationAnimation = true};
    RewardsSpawnedEvent.Raise(rewards, creator.Spawn(rewards));
    Report(AEvent::QuestReward, quest, {{"content", rewards}});
}

void GameQuestController::PassToNextQuest(GameQuest& quest, bool present) {
    const int next = quest.Index() + 1;
    state.progress[quest.Chain()] = {.chainProgress = next, .questProgress = 0, .questRewardReceived = true};
    QuestRewardReceivedEvent.Raise(quest);
    ProgressUpdateEvent.Raise();
    std::erase(activeQuests, &quest);
    quest.Dispose();

    const GameQuestChain& chain = *FindRunningChain(quest.Chain());
    GameQuest* following = next < chain.Length() ? &StartQuest(chain.quests[next], 0, true) : nullptr;
    if (!following) QuestChainCompleteEvent.Raise(chain.id);
    UpdateProfile();
    StageUtils::SaveWorld();

    if (!following) return;
    if (present) StartRoutine(PresentLater(following));
    SettleIfStuck(*following);
}

Routine GameQuestController::PresentLater(Ref<GameQuest> quest) {
    co_await Seconds(presentDelay);
    co_await Until([] { return TouchInput::Current().IsHandAtRest(); });
    if (GetActiveQuest(quest->UID()) && !quest->IsComplete() && !IsAskedBefore(*quest)) PresentQuestEvent.Raise(*quest);
}

// ---- What the player does ----

// The reward lands in the same step in which the chain moves on, and one save holds both.
void GameQuestController::ClaimReward(const GameQuestUID& uid, QuestRewardClaimReason reason) {
    GameQuest* quest = GetActiveQuest(uid);
    if (!quest || !quest->IsComplete()) return;
    if (std::exchange(state.progress[uid.ChainId].questRewardReceived, true)) return;
    SpawnRewards(*quest);
    PassToNextQuest(*quest, reason == QuestRewardClaimReason::ClaimPressed);
}

void GameQuestController::ClaimCompletedReward(QuestRewardClaimReason reason) {
    if (!HasRewardToClaim()) return;
    for (const GameQuest* quest : GetActiveQuests()) {
        if (GetQuestState(quest->UID()) != GameQuestState::Completed) continue;
        ClaimReward(quest->UID(), reason);
        if (reason == QuestRewardClaimReason::ClaimPressed) return;
    }
}

void GameQuestController::Skip(const GameQuestUID& uid) {
    if (GetQuestState(uid) != GameQuestState::Active) return;
    IProduct::WantedEvent.Raise(std::make_shared<SkipQuestProduct>(*GetActiveQuest(uid)));
}

void GameQuestController::ForceComplete(const GameQuestUID& uid) {
    GameQuest* quest = GetActiveQuest(uid);
    if (!quest) return;
    quest->ForceComplete();
    ClaimReward(uid, QuestRewardClaimReason::ClaimPressed);
}

}  // namespace Game
