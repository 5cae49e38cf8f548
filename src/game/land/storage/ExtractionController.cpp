#include "game/land/storage/ExtractionController.h"

#include <algorithm>
#include <ranges>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/GameTime.h"
#include "engine/core/Random.h"
#include "game/camera/FarLanding.h"
#include "game/core/EntityCreator.h"
#include "game/core/board/EntityZoneController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/GameTools.h"
#include "game/data/TextHash.h"
#include "game/land/storage/StorehouseController.h"
#include "game/touch/ConfirmationController.h"

using namespace App;

namespace Game {
namespace {

float DrawCountdown() { return Random::Global().Range(0.5f, 0.75f); }

// A workshop with a tooltip says so itself.
bool TellsOfItsManufacture(const EntityDescription& description) {
    for (const auto [name, production] : description.productionConfigs)
        if (production.showTooltip) return false;
    return !description.manufactures.IsEmpty();
}

}  // namespace

WORLD_CONTROLLER(ExtractionController)

void ExtractionController::Prepare() {
    locks.AddDependencies(manager->LocksAgainst(EntityUse::Extract));
    locks.AddDependency(ExternalDependencies());
}

void ExtractionController::OnItemAdded(Extractor& extractor) {
    GameEntity& entity = *extractor.entity;
    const std::vector<ExtractionProperties>& rows = entity.description.extractors;
    for (const ExtractionProperties& row : rows)
        extractor.rules.push_back(
            {&entity, &row, &manager->storehouseController->GetSource(entity, TextHash(row.storage))});
    for (Extractor::Rule& rule : extractor.rules)
        if (rule.IsAutomatic()) automatic.push_back(&rule);
    if (std::ranges::any_of(rows, &ExtractionProperties::extractBeforeRemove))
        extractor.beforeRemove =
            entity.BeforeRemoveEvent.Subscribe([this, &extractor](GameEntity&) { ExtractBeforeRemove(extractor); });
}

void ExtractionController::OnItemRemoved(Extractor& extractor) {
    extractor.beforeRemove.End();
    std::erase_if(automatic, [&](const Extractor::Rule* rule) { return rule->entity == extractor.entity; });
}

// Of two rows for one message the later holds.
const Extractor::Rule* ExtractionController::FindRule(const GameEntity& entity, EntityMessage message) const {
    if (const Extractor* extractor = GetItem(entity))
        for (const Extractor::Rule& rule : extractor->rules | std::views::reverse)
            if (rule.row->message == message) return &rule;
    return nullptr;
}

bool ExtractionController::OnMessage(const Message& message, GameEntity& entity) {
    const Extractor::Rule* rule = FindRule(entity, message.type);
    if (!rule) return false;
    const auto extract = [=, this, type = message.type](GameEntity&) {
        Extract(*rule, ExtractionCause::userHarvest, type);
    };
    // A chest gives all at once, and is used up.
    if (rule->row->forceExtract) manager->Get<ConfirmationController>()->RequestConfirmation(entity, extract);
    else extract(entity);
    return true;
}

IEntitySource* ExtractionController::TryGetEntitySource(const GameEntity& entity, EntityMessage message) const {
    const Extractor::Rule* rule = FindRule(entity, message);
    return rule ? rule->source : nullptr;
}

bool ExtractionController::HasAutoExtractRules(const GameEntity& entity) const {
    const Extractor* extractor = GetItem(entity);
    return extractor && std::ranges::any_of(extractor->rules, &Extractor::Rule::IsAutomatic);
}

// Whoever hears of an extraction may remove entities, and their rules with them.
void ExtractionController::OnWorldUpdate() {
    for (std::size_t left = automatic.size(); left > 0; left = std::min(left - 1, automatic.size())) {
        Extractor::Rule& rule = *automatic[left - 1];
        if (rule.source->IsEmpty()) continue;
        rule.countdown = (rule.countdown ? *rule.countdown : DrawCountdown()) - GameTime::DeltaTime();
        if (*rule.countdown >= 0) continue;
        rule.countdown = DrawCountdown();
        Extract(rule, ExtractionCause::autoSpawn);
    }
}

// It gives up its cells first, for they may be the only free ones.
void ExtractionController::ExtractBeforeRemove(const Extractor& extractor) {
    extractor.entity->layerInteraction->SetLayerChild(false);
    for (const Extractor::Rule& rule : extractor.rules)
        if (rule.row->extractBeforeRemove) Extract(rule, ExtractionCause::remove);
}

void ExtractionController::Extract(const Extractor::Rule& rule, ExtractionCause cause,
                                   std::optional<EntityMessage> message) {
    GameEntity& entity = *rule.entity;
    if (entity.destroyed || locks.IsLocked(entity)) return;
    std::optional<EntityPack> pack = rule.source->TryExtract();
    if (!pack) {
        if (TellsOfItsManufacture(entity.description)) StillInProductionEvent.Raise(entity);
        return;
    }
    const bool inOrb = rule.row->packInOrb;
    const Spill spill = inOrb ? IntoOrb(rule, std::move(*pack)) : OntoBoard(rule, std::move(*pack), cause);
    if (spill.placed.empty()) return;

    SpilledEvent.Raise(rule, spill.placed);
    if (rule.row->message) FarLanding::Notice(entity.GetCell(), spill.placed);
    ExtractionEvent.Raise(entity, cause, message);
    if (spill.isWhole) PackOutEvent.Raise(entity, cause);
    PVAnalyticsEvent(AEvent::extraction,
                     {{"reason", cause}, {"item", entity}, {"orb", inOrb}, {"entities", spill.goods}})
        .Send();
}

ExtractionController::Spill ExtractionController::IntoOrb(const Extractor::Rule& rule, EntityPack pack) const {
    const EntityCreator creator{.position =
                                    GameTools::RandomGroundedPositionAround(rule.entity->GetCell(), NoiseOf(rule))};
    const SpawnResult spawned = creator.SpawnOrb(pack);
    if (!spawned.lefts.empty()) rule.source->Restore(spawned.lefts);
    return {spawned.result, TypesOf(pack)};
}

ExtractionController::Spill ExtractionController::OntoBoard(const Extractor::Rule& rule, EntityPack pack,
                                                            ExtractionCause cause) const {
    GameEntity& entity = *rule.entity;
    const ExtractionProperties& row = *rule.row;
    const EntityCreator creator{
        .position = entity.GetCell(),
        .altitude = entity.isometric->Altitude(),
        .dropArea = row.zone.empty() ? std::nullopt
                                     : manager->Get<EntityZoneController>()->TryGetArea(entity, TextHash(row.zone)),
        .airDropPositionNoise = NoiseOf(rule),
        .useOrbForLefts = row.forceExtract,
        .useSpecialCreationAnimation = row.useSpecialAnimation,
        .causeParams = {&entity, cause == ExtractionCause::userHarvest}};
    SpawnResult spawned = creator.Spawn(std::move(pack));
    const bool isWhole = spawned.lefts.empty();
    if (!isWhole) rule.source->Restore(std::move(spawned.lefts));
    return {spawned.result, TypesOf(PackOf(spawned.result)), isWhole};
}

}  // namespace Game
