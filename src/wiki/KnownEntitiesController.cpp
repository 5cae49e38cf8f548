#include "wiki/KnownEntitiesController.h"

#include <algorithm>
#include <ranges>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityFactory.h"
#include "game/land/KeyObjectRestoreAnimationController.h"
#include "game/land/TerrainController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "scenarios/GameScenarioController.h"
#include "ui/dialogs/NarrativeDialog.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

void CountDiscoveries(GameEventHandler& handler) {
    handler.On(AppManager::knownEntitiesController->NewEntityDiscoveredEvent,
               [&handler](GameEntity& entity) { handler.CountIfMatches(entity); });
}

// Counts once when the player knows something of the kind already.
void CheckAnyDiscovered(GameEventHandler& handler) {
    handler.CountIf(AppManager::knownEntitiesController->KnowsAny(handler.entities));
}

const GameActionSources sources{{GameEvent::entity_discovered, CountDiscoveries, CheckAnyDiscovered}};

}  // namespace

APP_MODULE(KnownEntitiesController, knownEntitiesController, resourceProvider)

void KnownEntitiesMap::Add(const EntityDescription& description) {
    if (description.chainType) map[description.chainType].push_back(description.entityType);
}

void KnownEntitiesMap::Remove(const EntityDescription& description) {
    EntityTypeList* types = map.Find(description.chainType);
    if (types && std::erase(*types, description.entityType) > 0 && types->empty()) map.Remove(description.chainType);
}

EntityType KnownEntitiesMap::TryGetFirstEntity(EntityChainId chain) const {
    const EntityTypeList* types = map.Find(chain);
    if (!types) return {};
    return *std::ranges::min_element(
        *types, {}, [](EntityType type) { return EntityFactory::Current().GetEntityDescription(type)->indexInChain; });
}

int KnownEntitiesMap::GetKnownEntities(EntityChainId chain) const {
    const EntityTypeList* types = map.Find(chain);
    return types ? static_cast<int>(types->size()) : 0;
}

// ---- Start ----

Routine KnownEntitiesController::Init() {
    BuildMaps();
    untilDestroyed += GameStageController::WorldStartEvent.Subscribe(
        [this](GameStageController& stage) { Follow(*stage.gameManager); });
    isInitialized = true;
    co_return;
}

// Saved types that the catalogue no longer has stay in the lists, for they may come back.
void KnownEntitiesController::BuildMaps() {
    for (const EntityType type : Saved().knownEntities) known.Add(type);
    for (const auto [type, description] : EntityFactory::Current().Descriptions()) {
        if (known.Contains(type)) knownEntitiesMap.Add(description);
        else if (description.wikiEntityConfig.initiallyKnown) AddKnown(description);
        if (IsNewlyDiscovered(type) && ShouldTrack(type)) newEntitiesMap.Add(description);
    }
    // Albums of earlier builds lack the gifts of which they know a size.
    for (const auto [type, description] : EntityFactory::Current().Descriptions())
        if (known.Contains(type) && !ShouldTrack(type)) AddCard(description);
}

// ---- Questions ----

bool KnownEntitiesController::ShouldTrack(EntityType type) {
    const EntityFactory& catalogue = EntityFactory::Current();
    const EntityDescription* description = catalogue.GetEntityDescription(type);
    return description && description->wikiEntityConfig.showInWiki && catalogue.TryGetChain(type);
}

bool KnownEntitiesController::IsInAlbum(const EntityDescription& description) const {
    const WikiEntityConfig& card = description.wikiEntityConfig;
    return card.showInWiki && !(card.onlyIfKnown && IsUnknown(description));
}

bool KnownEntitiesController::IsUnknown(const EntityDescription& description) const {
    return !known.Contains(description.entityType);
}

bool KnownEntitiesController::KnowsAny(const EntityFilter& filter) const {
    return std::ranges::any_of(Saved().knownEntities, [&](EntityType type) { return filter.CheckEntityType(type); });
}

bool KnownEntitiesController::IsNewlyDiscovered(EntityType type) const {
    return std::ranges::count(Saved().newEntities, type) > 0;
}

EntityType KnownEntitiesController::GetNewEntity() const {
    const EntityTypeList& newer = Saved().newEntities;
    const auto newest = std::find_if(newer.rbegin(), newer.rend(), ShouldTrack);
    return newest == newer.rend() ? EntityType() : *newest;
}

int KnownEntitiesController::ChainsWithNewEntities(const ChainFilter& filter) const {
    int count = 0;
    for (const auto [chain, types] : newEntitiesMap.map) count += !filter || filter(chain);
    return count;
}

// ---- Discovering ----

void KnownEntitiesController::Follow(GameManager& world) {
    whileInWorld.Clear();
    deferredDiscoverEntities.Clear();
    for (auto* event : {&world.contentLayer->EntityCreatedEvent, &world.gameFieldController->EntityUnlockedEvent})
        whileInWorld += event->Subscribe([this, &world](GameEntity& entity) { OnEntityCreated(world, entity); });

    auto& keys = *world.Get<TerritoryKeyController>();
    whileInWorld += keys.TerritoryKeyUpdatedStateEvent.Subscribe(
        [this, &world, &keys](const std::string& territory, TerritoryKeyState state) {
            if (state == TerritoryKeyState::Revived)
                OnEntityCreated(world, *keys.TryGetTerritoryKey(territory)->entity);
        });

    auto& landmarks = *world.Get<KeyObjectRestoreAnimationController>();
    whileInWorld += landmarks.RewardsComingEvent.Subscribe([this](const EntityTypeList& rewards) {
        for (const EntityType type : rewards) DeferShowingDiscoveredLabel(type);
    });
    whileInWorld +=
        landmarks.RewardLandedEvent.Subscribe([this](GameEntity& reward) { ExecuteDeferredDiscoveredLabel(reward); });
}

void KnownEntitiesController::AddKnown(const EntityDescription& description) {
    known.Add(description.entityType);
    Change().knownEntities.push_back(description.entityType);
    knownEntitiesMap.Add(description);
}

// A size of a gift has no card of its own. It looks like the gift, so it brings that one's.
const EntityDescription* KnownEntitiesController::AddCard(const EntityDescription& met) {
    const EntityDescription* card = &met;
    if (!ShouldTrack(met.entityType)) {
        card = EntityFactory::Current().GetEntityDescription(met.view);
        if (!card || card->chainType != met.chainType || !ShouldTrack(met.view) || !IsUnknown(*card)) return nullptr;
        AddKnown(*card);
    }
    Change().newEntities.push_back(card->entityType);
    newEntitiesMap.Add(*card);
    return card;
}

void KnownEntitiesController::OnEntityCreated(GameManager& world, GameEntity& entity) {
    if (GameQuestController::HasEnded()) return;  // what a won level lays down by itself was not achieved
    if (!IsUnknown(entity.description) || world.Get<TerrainController>()->IsEntityBusy(entity)) return;
    AddKnown(entity.description);
    NewEntityDiscoveredEvent.Raise(entity);
    const EntityDescription* card = AddCard(entity.description);
    if (!card) return;

    const EntityType type = card->entityType;
    if (!world.gameScenarioController->HasFlag(WorldFlag::WikiLocked) && !deferredDiscoverEntities.Contains(type))
        AnnounceEvent.Raise(entity);
    NewWikiEntityDiscoveredEvent.Raise(type);
    RaiseUpdates(entity.ChainType());
}

// What is known already, or has no card, has no label to wait for.
void KnownEntitiesController::DeferShowingDiscoveredLabel(EntityType type) {
    if (!known.Contains(type) && ShouldTrack(type)) deferredDiscoverEntities.Add(type);
}

void KnownEntitiesController::ExecuteDeferredDiscoveredLabel(GameEntity& entity) {
    if (deferredDiscoverEntities.Remove(entity.Type())) AnnounceEvent.Raise(entity);
}

void KnownEntitiesController::OnNewEntityShown(EntityType type) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    if (description) newEntitiesMap.Remove(*description);
    std::erase(Change().newEntities, type);
    NewEntityShownEvent.Raise(type);
    RaiseUpdates(description ? description->chainType : EntityChainId());
}

void KnownEntitiesController::RaiseUpdates(EntityChainId chain) {
    ChainUpdateEvent.Raise(chain);
    UpdateEvent.Raise();
}

Routine KnownEntitiesController::PlayTutorial(std::function<void()> callback) {
    co_await AppManager::dialogManager->Ask<UI::NarrativeDialog>({.messages = {"tutorial_trigger_wiki"}}, UI::Above);
    Change().tutorialShown = true;
    if (callback) callback();
}

}  // namespace App
