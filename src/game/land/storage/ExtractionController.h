#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/EntitySource.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

ENUM(ExtractionCause, autoSpawn, userHarvest, remove)

// How things come out of an entity. It follows from the description, and is never saved.
struct Extractor : GameEntityComponent {
    struct Rule {
        bool IsAutomatic() const { return !row->message && !row->extractBeforeRemove; }

        GameEntity* entity = nullptr;
        const ExtractionProperties* row = nullptr;
        IEntitySource* source = nullptr;
        std::optional<float> countdown;  // seconds until an automatic one gives its next pack
    };

    std::vector<Rule> rules;  // in the order of the table
    Subscription beforeRemove;
};

// Takes a pack out of a storage and puts it on the board: on a message such as a click, by itself, or as its entity is
// removed. What finds no room goes back inside or into an orb. All of it happens in one step, so a save never sees a
// pack half way.
class ExtractionController : public GameSystem<Extractor>, public IEntityMessageHandler {
public:
    // True when the entity has a rule for the message, whether or not anything came out.
    bool OnMessage(const Message& message, GameEntity& entity) override;
    bool SimulateMessage(const Message& message, GameEntity& entity) { return OnMessage(message, entity); }

    // The source from which this message would extract, or none.
    IEntitySource* TryGetEntitySource(const GameEntity& entity, EntityMessage message) const;
    bool HasAutoExtractRules(const GameEntity& entity) const;

    void Extract(const Extractor::Rule& rule, ExtractionCause cause, std::optional<EntityMessage> message = {});

    void Prepare() override;
    void OnWorldUpdate() override;

    float AirDropPositionNoise = 1.5f;  // cells

    Event<GameEntity&, ExtractionCause, std::optional<EntityMessage>> ExtractionEvent;
    // After it, if nothing of the pack has gone back inside for want of room: a chest is opened once, in however many
    // taps.
    Event<GameEntity&, ExtractionCause> PackOutEvent;
    // For the views: the rule that ran, and the entities that came out, in the order in which they were placed.
    Event<const Extractor::Rule&, const Entities&> SpilledEvent;
    Event<GameEntity&> StillInProductionEvent;  // it was asked too early

private:
    struct Spill {
        Entities placed;
        EntityTypeList goods;
        bool isWhole = true;  // nothing went back inside
    };

    bool HasComponent(const EntityDescription& description) const override { return !description.extractors.empty(); }
    void OnItemAdded(Extractor& extractor) override;
    void OnItemRemoved(Extractor& extractor) override;

    const Extractor::Rule* FindRule(const GameEntity& entity, EntityMessage message) const;
    Spill IntoOrb(const Extractor::Rule& rule, EntityPack pack) const;
    Spill OntoBoard(const Extractor::Rule& rule, EntityPack pack, ExtractionCause cause) const;
    float NoiseOf(const Extractor::Rule& rule) const { return rule.row->usePositionNoise ? AirDropPositionNoise : 0; }
    void ExtractBeforeRemove(const Extractor& extractor);

    std::vector<Extractor::Rule*> automatic;
    EntitiesLockObserver locks;
};

}  // namespace Game
