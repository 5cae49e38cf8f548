/*
 * Drives the production lines of the producers, one pass per world update. Board and lock events
 * raise boardVersion, and a producer whose lines found nothing at the present version is skipped
 * until it rises; the lines use the same number to keep their search results. Lines write into the
 * saved records of their item, and start with the first update, or at once for producers added
 * later. Removal just marks a producer, and the next pass erases it.
 */
#include "game/land/goods/ProductionController.h"

#include <algorithm>
#include <ranges>

#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/data/TextHash.h"

namespace Game {
namespace {

bool IsWaiting(const ProductionLine& line) { return line.CurrentState() == ProductionLine::State::Expectation; }
bool IsProducing(const ProductionLine& line) { return line.CurrentState() == ProductionLine::State::Producing; }

}  // namespace

WORLD_CONTROLLER(ProductionController)

void ProductionController::Prepare() {
    locks.AddDependencies(manager->LocksAgainst(EntityUse::Produce));
    WatchBoard();
}

// What flies is neither a resource nor in the way, so sparks and keepers wake no line.
void ProductionController::WatchBoard() {
    const auto onGround = [this](GameEntity& entity, auto&...) { boardVersion += entity.description.InLayer(); };
    LayerInteractionController& places = *manager->Get<LayerInteractionController>();
    for (auto* event : {&places.ItemAddedEvent, &places.ItemRemovedEvent})
        untilDisposed += event->Subscribe([onGround](LayerInteractionComponent& item) { onGround(*item.entity); });
    for (auto* event : {&places.SnapTargetChangedEvent, &places.LayerChildChangedEvent, &places.SizeUpdateEvent})
        untilDisposed += event->Subscribe(onGround);
    // The controller's own locks count too: when a line frees a resource, the lines of other
    // producers have to search again.
    for (auto* event : {&locks.OnLocked, &locks.OnUnlocked, &OnLocked, &OnUnlocked})
        untilDisposed += event->Subscribe(onGround);
}

void ProductionController::Activate() {
    GameSystem::Activate();
    fieldController->RegisterMapper(mapper);
}

void ProductionController::Deactivate() {
    fieldController->UnregisterMapper(mapper);
    mapper.Clear();
    // The cleared mapper makes earlier results stale, so the lines must search anew after the next
    // activation.
    ++boardVersion;
    GameSystem::Deactivate();
}

// The mapper uses this as its filter. Black lists matter as much as white ones, since a line has
// to notice what forbids its work.
bool ProductionController::IsAnyProductionDependFrom(const GameEntity& entity) const {
    for (const EntityDescription* type : producerTypes)
        for (const auto [name, row] : type->productionConfigs)
            if (row.whiteListFilter.CheckEntity(entity) || row.blackListFilter.CheckEntity(entity)) return true;
    return false;
}

// Saved lines of rows that the table no longer has are dropped.
void ProductionController::UpdateProperties(ProductionItem& item, const EntityDescription& description) {
    const auto saved = std::exchange(item.productionProcessMap, {});
    for (const auto [name, row] : description.productionConfigs) {
        const ProductionProcess* before = saved.Find(TextHash(name));
        const bool wasSaved = before && before->controllerState;
        // Each row gets a controllerState here, which OnItemAdded dereferences without a check.
        item.productionProcessMap[TextHash(name)] = wasSaved ? *before : ProductionProcess{StateControllerState()};
    }
}

void ProductionController::OnItemAdded(ProductionItem& item) {
    GameEntity& entity = *item.entity;
    Producer& producer = *producers.emplace_back(std::make_unique<Producer>(&entity));
    for (const auto [name, row] : entity.description.productionConfigs)
        producer.lines.emplace_back(*this, entity, row, *item.productionProcessMap[TextHash(name)].controllerState);
    if (!producerTypes.Contains(&entity.description)) {
        // A new type changes the answers of IsAnyProductionDependFrom, so a mapper in use has to
        // be synchronised.
        producerTypes.Add(&entity.description);
        if (IsActive()) fieldController->Sync(mapper);
    }
    if (started) std::ranges::for_each(producer.lines, &ProductionLine::Start);
}

void ProductionController::OnItemRemoved(ProductionItem& item) {
    for (const auto& producer : producers) {
        if (producer->entity != item.entity) continue;
        std::ranges::for_each(producer->lines, &ProductionLine::Stop);
        producer->entity = nullptr;
        hasRemovedProducers = true;
    }
}

// By now the resources that saved lines have claimed exist too.
void ProductionController::OnFirstUpdate() {
    started = true;
    for (const auto& producer : producers)
        if (producer->entity) std::ranges::for_each(producer->lines, &ProductionLine::Start);
}

void ProductionController::OnWorldUpdate() {
    if (std::exchange(hasRemovedProducers, false))
        std::erase_if(producers, [](const auto& producer) { return !producer->entity; });
    // The count is taken beforehand and the access is by index, because a line may create
    // producers during the pass and make the vector grow. The new ones run from the next pass on.
    for (std::size_t i = 0, count = producers.size(); i < count; ++i)
        if (producers[i]->idleAt != boardVersion) Run(*producers[i]);
}

void ProductionController::Run(Producer& producer) {
    if (!producer.entity) return;
    if (locks.IsLocked(*producer.entity)) {
        // No line runs while the producer is locked, so its timers stand still; an unlock on the
        // ground raises the version and wakes it.
        producer.idleAt = boardVersion;
        return;
    }
    std::vector<ProductionLine>& lines = producer.lines;
    const bool wasProducing = std::ranges::any_of(lines, IsProducing);
    // The condition is worked out anew for each line: of three waiting lines, once the last has
    // begun, the other two get false. A line may also remove the producer, hence the check of
    // entity.
    for (ProductionLine& line : lines | std::views::reverse)
        if (producer.entity) line.Run(std::ranges::all_of(lines, IsWaiting));

    // So chance decides which of the waiting lines is next.
    if (!wasProducing && std::ranges::any_of(lines, IsProducing)) Orvalib::Shuffle(lines);
    if (std::ranges::all_of(lines, [this](const ProductionLine& line) { return line.IsIdleAt(boardVersion); }))
        producer.idleAt = boardVersion;
}

// Use the pointer at once and do not keep it: Run shuffles the lines in place, after which the
// same address may hold another row.
const ProductionLine* ProductionController::TryGetProducingLine(const GameEntity& entity) const {
    const auto producer = std::ranges::find(producers, &entity, &Producer::entity);
    if (producer == producers.end()) return nullptr;
    const auto line = std::ranges::find_if((*producer)->lines, IsProducing);
    return line == (*producer)->lines.end() ? nullptr : &*line;
}

bool ProductionController::OnMessage(const Message& message, GameEntity& entity) {
    if (message != EntityMessage::click || !HasItem(entity)) return false;
    ClickedEvent.Raise(entity);
    return true;
}

}  // namespace Game
