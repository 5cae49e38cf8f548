#pragma once

#include "game/core/GameSystem.h"
#include "game/core/board/CellEntityMapper.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"
#include "game/land/goods/ProductionLine.h"

namespace Game {

// Workshops and their like: producers that turn what lies in their zone into goods. A producer has one line for each
// production row of its type, and only one of them works at a time. Meanwhile the producer and its resource are busy.
class ProductionController : public GameSystem<ProductionItem>, public IEntityMessageHandler {
public:
    // The line of this entity that is producing now, or none.
    const ProductionLine* TryGetProducingLine(const GameEntity& entity) const;
    // Whether a line of some producer of this world has the entity on its white or black list.
    bool IsAnyProductionDependFrom(const GameEntity& entity) const;

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void Activate() override;
    void OnFirstUpdate() override;
    void OnWorldUpdate() override;
    void Deactivate() override;

    // Every start is followed by an end, also when the producer is removed.
    Event<const ProductionLine&> ProducingStartedEvent, ProducingEndedEvent;
    Event<Cell> SpawnedEvent;  // a result was put on the board around this cell
    Event<GameEntity&> ClickedEvent;

private:
    friend class ProductionLine;

    struct Producer {
        GameEntity* entity = nullptr;  // none once it is removed
        std::uint64_t idleAt = 0;      // the version of the board at which no line had anything to do
        std::vector<ProductionLine> lines;
    };

    bool HasComponent(const EntityDescription& description) const override {
        return !description.productionConfigs.IsEmpty();
    }
    void UpdateProperties(ProductionItem& item, const EntityDescription& description) override;
    void OnItemAdded(ProductionItem& item) override;
    void OnItemRemoved(ProductionItem& item) override;

    void WatchBoard();
    void Run(Producer& producer);

    // A line may remove its own producer or create others, so producers never move in memory and are erased only
    // between passes.
    std::vector<std::unique_ptr<Producer>> producers;
    bool hasRemovedProducers = false;
    bool started = false;

    OrderedSet<const EntityDescription*> producerTypes;
    CellEntityMapper mapper{[this](const GameEntity& entity) { return IsAnyProductionDependFrom(entity); }};
    EntitiesLockObserver locks;      // of producers and of resources
    std::uint64_t boardVersion = 1;  // rises with every change that could alter what a line finds
};

}  // namespace Game
