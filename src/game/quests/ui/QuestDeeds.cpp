#include "game/quests/ui/QuestDeeds.h"

#include <ranges>

#include "engine/data/StableSort.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/land/goods/RainController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/quests/GameQuest.h"
#include "game/quests/GameQuestController.h"
#include "game/touch/PickController.h"
#include "game/views/marks/MergeMoves.h"

namespace Game {
namespace {

// Dew wakes what is asleep, but on dead ground only a merge does.
enum class Sleep { Awake, Asleep, Dead };

Sleep SleepOf(const GameEntity& thing) {
    const GameManager& world = *GameManager::current;
    if (!world.gameFieldController->IsEntityLocked(thing)) return Sleep::Awake;
    return world.terrainLayer->IsSuperDry(thing.GetCell()) ? Sleep::Dead : Sleep::Asleep;
}

bool HasHarvest(const GameEntity& thing) {
    const auto* plant = thing.Get<Harvestable>();
    return plant && plant->HasJobPlace();
}

// What lies in a bubble is found there.
GameEntity* WhereToFind(GameEntity* thing) {
    while (GameEntity* holder = GameManager::current->storehouseController->FindHolder(*thing)) thing = holder;
    return thing;
}

// The nearest to the middle of the screen, and rather one that is awake, not harvested bare and in plain sight.
GameEntity* FindNearest(const std::function<bool(const GameEntity&)>& isWanted) {
    const GameManager& world = *GameManager::current;
    const Vector2 middle = StageUtils::CurrentCamera()->GetCentralWorldPoint();
    const auto effort = [&](const GameEntity* thing) {
        const bool isBare = thing->Get<Harvestable>() && !HasHarvest(*thing);
        return std::tuple(SleepOf(*thing), isBare, glm::distance(Vector2(thing->WorldPosition()), middle));
    };
    const auto* landmarks = world.Get<TerritoryKeyController>();  // nobody can work on one that is restored
    Entities things = world.contentLayer->GetEntities([&](const GameEntity& thing) {
        return isWanted(thing) && !world.mistController->IsEntityBusy(thing) && !landmarks->IsEntityBusy(thing);
    });
    if (things.empty()) return nullptr;
    std::ranges::transform(things, things.begin(), WhereToFind);
    std::ranges::sort(things, {}, effort);
    const Sleep best = SleepOf(*things.front());
    const auto seen = std::ranges::find_if(things, [&](const GameEntity* thing) {
        return SleepOf(*thing) == best && world.Get<PickController>()->IsInPlainSight(*thing);
    });
    return seen == things.end() ? things.front() : *seen;
}

GameEntity* FindNearest(const EntityFilter& kind) {
    return FindNearest([&kind](const GameEntity& thing) { return kind.CheckEntity(thing); });
}

bool AsksForHarvest(const GameQuest& quest) {
    return quest.Action() == GameEvent::harvest || quest.Action() == GameEvent::direct_harvest;
}

GameEntity* FindRipe(const GameQuest& quest) {
    const EntityFilter plants = quest.NamesThings() ? quest.CreateFilter() : EntityFilter::Any();
    return FindNearest([&](const GameEntity& thing) {
        return HasHarvest(thing) && SleepOf(thing) != Sleep::Dead && plants.CheckEntity(thing);
    });
}

// The largest that is awake. If all sleep, the largest.
GameEntity* FindPart(const GameQuest& quest) {
    GameEntity* asleep = nullptr;
    for (const EntityType type : PartsFor(quest)) {
        GameEntity* part = FindNearest(EntityFilter(type, false));
        if (part && SleepOf(*part) == Sleep::Awake) return part;
        if (!asleep) asleep = part;
    }
    return asleep;
}

bool IsMade(const GameQuest& quest) {
    return std::ranges::count(std::array{GameEvent::get, GameEvent::collect, GameEvent::merge_spawn},
                              std::string_view(quest.Action())) > 0;
}

bool IsMerged(const GameQuest& quest) {
    return std::ranges::count(std::array{GameEvent::merge, GameEvent::merge3only, GameEvent::merge5},
                              std::string_view(quest.Action())) > 0;
}

bool AsksForFive(const GameQuest& quest) { return quest.Action() == GameEvent::merge5; }

// A level ends with its goal, and the stars that are open then are lost.
bool EndsTheLevel(const GameEntity& part, const GameQuest& star) {
    const GameQuest* goal = GameQuestController::Current()->GetActiveQuest({"main", 0});
    return goal && goal != &star && IsMade(*goal) && part.description.mergeableInto &&
           part.description.mergeableInto->GetPreview() == goal->Preview();
}

// Of all that can be merged now for the quest, five of one kind, or else the kind that has most. Those near to each
// other come first.
std::optional<QuestDeed> FindMerge(const GameQuest& quest, const EntityFilter& kinds) {
    const GameManager& world = *GameManager::current;
    OrderedMap<EntityType, Entities> alike;
    for (GameEntity* thing : world.contentLayer->GetEntities())
        if (kinds.CheckEntity(*thing) && world.mergeController->IsMergeable(*thing) &&
            world.Allows(EntityUse::Merge, *thing) && SleepOf(*thing) == Sleep::Awake &&
            !world.mistController->IsMisted(thing->GetCell()) && !EndsTheLevel(*thing, quest))
            alike[thing->Type()].push_back(thing);

    constexpr int fullMerge = 5;
    const int smallestMerge = AsksForFive(quest) ? fullMerge : 3;
    const auto effort = [](const Entities& group) {
        return std::tuple(-std::ssize(group), !IsAtHand(group), SpreadOf(group).reach);
    };
    Entities best;
    for (const auto& [type, things] : alike) {
        if (std::ssize(things) < smallestMerge) continue;
        Entities group = FindEasiestGroup(things, fullMerge);
        if (best.empty() || effort(group) < effort(best)) best = std::move(group);
    }
    if (best.empty()) return {};
    return QuestDeed{AsksForFive(quest) ? GameArrowType::merge5 : GameArrowType::merge, std::move(best)};
}

// What a dome holds has to be bought first.
EntityTypeList HeldBy(const GameEntity& thing) {
    EntityTypeList held;
    if (const auto* store = thing.description.doubleMergeContainer ? nullptr : thing.Get<Storehouse>())
        for (const auto& [name, storage] : store->storageMap)
            for (const auto& [type, count] : storage.GetEntitiesAmount())
                if (count > 0) held.push_back(type);
    return held;
}

// Nothing is worth opening without room for what comes out, and purple stars open only at home.
bool IsOpenedByTap(const GameEntity& thing) {
    if (!GameManager::current->gameFieldController->HasEmptyCells()) return false;
    if (thing.description.chainType == EntityChainId("PurpleStars") && !StageUtils::IsGarden()) return false;
    const ExtractionController& extraction = *GameManager::current->Get<ExtractionController>();
    return std::ranges::any_of(std::array{EntityMessage::click, EntityMessage::tap}, [&](EntityMessage message) {
        const IEntitySource* goods = extraction.TryGetEntitySource(thing, message);
        return goods && !goods->IsEmpty();
    });
}

// The nearest of these that a tap uses, or opens if it holds something. An empty hive is neither.
GameEntity* FindToUse(const EntityFilter& wanted) {
    return FindNearest([&](const GameEntity& thing) {
        const EntityDescription& kind = thing.description;
        const bool isUsed = kind.healSource > 0 || kind.currencySourceAmount > 0 || kind.rain || kind.alarmClock;
        return wanted.CheckEntity(thing) && SleepOf(thing) == Sleep::Awake && (isUsed || IsOpenedByTap(thing));
    });
}

// What a tap gets out of it, or what grows in its rain. In the garden, clouds are too rare for their own dew.
EntityTypeList GivenByTap(const GameEntity& thing) {
    if (!thing.description.rain) return IsOpenedByTap(thing) ? HeldBy(thing) : EntityTypeList();
    const GameEntity* plant = GameManager::current->Get<RainController>()->FindPlantNear(thing);
    if (!plant && StageUtils::IsGarden()) return {};
    const auto& formula = plant ? plant->description.growTo : thing.description.rainDropFormula;
    return formula ? formula->GetAllPossibleProducts() : EntityTypeList();
}

// The nearest from which a tap gets one of these.
GameEntity* FindToOpen(const EntityFilter& wanted) {
    const auto isWanted = [&](EntityType type) { return wanted.CheckEntityType(type); };
    return FindNearest([&](const GameEntity& thing) {
        return SleepOf(thing) == Sleep::Awake && std::ranges::any_of(GivenByTap(thing), isWanted);
    });
}

// What the quest names, and what merges into it if it is to be made.
EntityFilter WantedBy(const GameQuest& quest) {
    if (!quest.NamesThings()) return {};
    if (!IsMade(quest)) return quest.CreateFilter();
    EntityTypeList wanted = PartsFor(quest);
    wanted.push_back(quest.Preview());
    return EntityFilter(wanted);
}

std::optional<QuestDeed> ToTap(GameEntity* thing) {
    return thing ? std::optional(QuestDeed{GameArrowType::tap, {thing}}) : std::nullopt;
}

// The strongest dew, merges that free it, or what gives it.
std::optional<QuestDeed> FindDew(const GameQuest& quest) {
    const GameManager& world = *GameManager::current;
    const auto takesHeal = [&](Cell cell) { return world.healPowerController->TakesHeal(cell); };
    if (std::ranges::none_of(world.gameFieldController->DryCells(), takesHeal)) return {};
    const Entities dew = world.contentLayer->GetEntities([&](const GameEntity& thing) {
        return thing.description.healSource > 0 && world.Allows(EntityUse::Absorb, thing);
    });
    if (!dew.empty()) return ToTap(std::ranges::max(dew, {}, [](auto* each) { return each->description.healSource; }));
    const auto freesHeal = [](const EntityDescription& kind) { return kind.mergeableSpawnHealPower.max > 0; };
    const auto heals = [](const EntityDescription& kind) { return kind.healSource > 0; };
    const EntityFactory& kinds = EntityFactory::Current();
    if (auto plants = FindMerge(quest, EntityFilter(kinds.GetTypes(freesHeal)))) return plants;
    return ToTap(FindToOpen(EntityFilter(kinds.GetTypes(heals))));
}

// Also an orb or a basket with one in it, or with something that brings one. What is in a chest is settled, and not
// what might be.
bool Brings(const GameEntity& source, const EntityTypeList& wanted) {
    return (!IsOpenedByTap(source) && Brings(source.description, wanted)) ||
           std::ranges::any_of(HeldBy(source), [&](EntityType held) {
               const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(held);
               return std::ranges::count(wanted, held) > 0 || (kind && Brings(*kind, wanted));
           });
}

std::optional<QuestDeed> FindMerge(const GameQuest& quest) {
    if (IsMerged(quest)) return FindMerge(quest, quest.NamesThings() ? quest.CreateFilter() : EntityFilter::Any());
    // What the table shows by name sleeps on the board, and is woken rather than made. What is to be tapped is made
    // when there is none.
    const bool isMissing =
        quest.Action() == GameEvent::tap && quest.NamesThings() && !FindNearest(quest.CreateFilter());
    if (isMissing || (IsMade(quest) && quest.data.entity_to_show.empty()))
        for (const EntityType part : PartsFor(quest))
            if (auto merge = FindMerge(quest, EntityFilter(part, false))) return merge;
    return {};
}

}  // namespace

Spread SpreadOf(const Entities& things) {
    Spread spread;
    for (const GameEntity* thing : things)
        spread.middle += Vector2(thing->WorldPosition()) / static_cast<float>(things.size());
    for (const GameEntity* thing : things)
        spread.reach = std::max(spread.reach, glm::distance(spread.middle, Vector2(thing->WorldPosition())));
    return spread;
}

EntityTypeList PartsOf(EntityType whole) {
    const EntityDescription* made = whole ? EntityFactory::Current().GetEntityDescription(whole) : nullptr;
    const GameEntityChain* chain = made ? EntityFactory::Current().chains.TryGetChain(made->chainType) : nullptr;
    EntityTypeList parts;
    for (int place = chain ? made->level - 1 : -1; place >= 0; --place) parts.push_back(chain->GetTypeByIndex(place));
    return parts;
}

EntityTypeList PartsFor(const GameQuest& quest) {
    EntityTypeList parts = PartsOf(quest.Preview());
    if (!IsMade(quest) || !quest.NamesThings()) return parts;
    const EntityFactory& kinds = EntityFactory::Current();
    const EntityFilter wanted = quest.CreateFilter();
    for (const EntityType whole : kinds.GetTypes())
        if (wanted.CheckEntityType(whole))
            for (const EntityType part : PartsOf(whole))
                if (!wanted.CheckEntityType(part) && std::ranges::count(parts, part) == 0) parts.push_back(part);
    StableSortBy(parts, [&kinds](EntityType part) { return -kinds.GetEntityDescription(part)->level; });
    return parts;
}

bool Brings(const EntityDescription& source, const EntityTypeList& wanted) {
    const auto isWanted = [&](EntityType type) { return std::ranges::count(wanted, type) > 0; };
    const auto gives = [&](const std::optional<DropFormula>& formula) {
        return formula && std::ranges::any_of(formula->GetAllPossibleProducts(), isWanted);
    };
    return std::ranges::any_of(wanted, [&](EntityType type) { return source.preloading.Contains(type); }) ||
           gives(source.harvestableFormula) || gives(source.constructableTo) || gives(source.growTo) ||
           gives(source.rainDropFormula);
}

bool AsksForMerges(const GameQuest& quest) { return IsMade(quest) || IsMerged(quest); }

std::optional<QuestDeed> FindDeed(const GameQuest& quest) {
    if (auto merge = FindMerge(quest)) return merge;
    if (quest.FilterKind() == GameAction::Filter::Cells) return FindDew(quest);
    if (AsksForHarvest(quest)) {
        GameEntity* plant = FindRipe(quest);
        const bool isReady = plant && SleepOf(*plant) == Sleep::Awake;
        return isReady ? std::optional(QuestDeed{GameArrowType::double_tap, {plant}}) : std::nullopt;
    }
    GameEntity* used = quest.Action() == GameEvent::tap ? FindToUse(WantedBy(quest)) : nullptr;
    return ToTap(used ? used : FindToOpen(WantedBy(quest)));
}

GameEntity* FindAsleep(const GameQuest& quest) {
    const EntityFilter wanted = WantedBy(quest);
    return FindNearest(
        [&](const GameEntity& thing) { return wanted.CheckEntity(thing) && SleepOf(thing) == Sleep::Asleep; });
}

std::optional<QuestDeed> FindWaking(const GameQuest& quest) {
    return FindAsleep(quest) ? FindDew(quest) : std::nullopt;
}

GameEntity* FindThing(const GameQuest& quest) {
    using Filter = GameAction::Filter;
    const Filter kind = quest.FilterKind();
    if (kind == Filter::Mist) {
        const MistGenerator* mist = GameManager::current->mistController->TryGetMist(quest.data.filter);
        return mist ? mist->entity : nullptr;
    }
    if (kind == Filter::Territory) {
        const auto* landmarks = GameManager::current->Get<TerritoryKeyController>();
        const TerritoryKey* landmark = landmarks->TryGetTerritoryKey(quest.data.filter);
        return landmark ? landmark->entity : nullptr;
    }
    if (AsksForHarvest(quest))
        if (GameEntity* plant = FindRipe(quest)) return plant;
    if (IsMade(quest) && quest.data.entity_to_show.empty()) return FindPart(quest);
    GameEntity* thing = FindNearest(quest.NamesThings() ? quest.CreateFilter() : EntityFilter(quest.Preview(), false));
    // A part that is tapped in its place would be used up for nothing.
    if ((thing && SleepOf(*thing) != Sleep::Dead) || quest.Action() == GameEvent::tap) return thing;
    GameEntity* part = FindPart(quest);
    return part && SleepOf(*part) == Sleep::Awake ? part : thing;
}

GameEntity* FindSourceOf(const EntityTypeList& wanted) {
    return FindNearest([&](const GameEntity& thing) {
        const bool isPart = std::ranges::count(wanted, thing.Type()) > 0;  // only its merge brings something
        return !isPart && SleepOf(thing) != Sleep::Dead && Brings(thing, wanted);
    });
}

}  // namespace Game
