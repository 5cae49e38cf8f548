// A tap on a quest's card leads to where the player can go on with it.
#include "game/quests/ui/QuestWay.h"

#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/market/MarketManager.h"
#include "engine/ui/Button.h"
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
#include "game/land/TerrainController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/merge/MergeController.h"
#include "game/quests/GameQuest.h"
#include "game/quests/GameQuestController.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "levels/StartLevelManager.h"
#include "ui/elements/Binder.h"
#include "ui/tooltips/TooltipSwitcher.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/ui/WikiManager.h"

using App::AppManager;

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

// The nearest to the middle of the screen, and rather one that is awake, not harvested bare and in plain sight.
GameEntity* FindNearest(const std::function<bool(const GameEntity&)>& isWanted) {
    const GameManager& world = *GameManager::current;
    const Vector2 middle = StageUtils::CurrentCamera()->GetCentralWorldPoint();
    const auto effort = [&](const GameEntity* thing) {
        const bool isBare = thing->Get<Harvestable>() && !HasHarvest(*thing);
        return std::tuple(SleepOf(*thing), isBare, glm::distance(Vector2(thing->WorldPosition()), middle));
    };
    Entities things = world.contentLayer->GetEntities(
        [&](const GameEntity& thing) { return isWanted(thing) && !world.mistController->IsMisted(thing.GetCell()); });
    if (things.empty()) return nullptr;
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

// What merges into this type, step by step, the largest first.
EntityTypeList PartsOf(EntityType whole) {
    const EntityDescription* made = whole ? EntityFactory::Current().GetEntityDescription(whole) : nullptr;
    const GameEntityChain* chain = made ? EntityFactory::Current().chains.TryGetChain(made->chainType) : nullptr;
    EntityTypeList parts;
    for (int place = chain ? made->level - 1 : -1; place >= 0; --place) parts.push_back(chain->GetTypeByIndex(place));
    return parts;
}

// The largest that is awake. If all sleep, the largest.
GameEntity* FindPart(EntityType whole) {
    GameEntity* asleep = nullptr;
    for (const EntityType type : PartsOf(whole)) {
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

Vector2 MiddleOf(const Entities& things) {
    Vector2 sum{};
    for (const GameEntity* thing : things) sum += Vector2(thing->WorldPosition());
    return sum / static_cast<float>(things.size());
}

float FarthestFrom(Vector2 middle, const Entities& things) {
    float farthest = 0;
    for (const GameEntity* thing : things)
        farthest = std::max(farthest, glm::distance(middle, Vector2(thing->WorldPosition())));
    return farthest;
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
Entities FindMerge(const GameQuest& quest, const EntityFilter& kinds) {
    const GameManager& world = *GameManager::current;
    OrderedMap<EntityType, Entities> alike;
    for (GameEntity* thing : world.contentLayer->GetEntities())
        if (kinds.CheckEntity(*thing) && world.mergeController->IsMergeable(*thing) &&
            SleepOf(*thing) == Sleep::Awake && !world.mistController->IsMisted(thing->GetCell()) &&
            !EndsTheLevel(*thing, quest))
            alike[thing->Type()].push_back(thing);

    constexpr int fullMerge = 5;
    const int smallestMerge = AsksForFive(quest) ? fullMerge : 3;
    const auto effort = [](const Entities& group) {
        return std::tuple(-std::ssize(group), !ArrowPointersController::IsAtHand(group),
                          FarthestFrom(MiddleOf(group), group));
    };
    Entities best;
    for (const auto& [type, things] : alike) {
        if (std::ssize(things) < smallestMerge) continue;
        Entities group = ArrowPointersController::FindEasiestGroup(things, fullMerge);
        if (best.empty() || effort(group) < effort(best)) best = std::move(group);
    }
    return best;
}

// The things whose merge brings the quest on; none if there are too few.
Entities FindMerge(const GameQuest& quest) {
    if (std::ranges::count(std::array{GameEvent::merge, GameEvent::merge3only, GameEvent::merge5},
                           std::string_view(quest.Action())) > 0)
        return FindMerge(quest, quest.NamesThings() ? quest.CreateFilter() : EntityFilter::Any());
    // What the table shows by name sleeps on the board, and is woken rather than made.
    if (IsMade(quest) && quest.data.entity_to_show.empty())
        for (const EntityType part : PartsOf(quest.Preview()))
            if (Entities group = FindMerge(quest, EntityFilter(part, false)); !group.empty()) return group;
    return {};
}

EntityTypeList HeldBy(const GameEntity& thing) {
    EntityTypeList held;
    if (const auto* store = thing.Get<Storehouse>())
        for (const auto& [name, storage] : store->storageMap)
            for (const auto& [type, count] : storage.GetEntitiesAmount())
                if (count > 0) held.push_back(type);
    return held;
}

// Nothing comes out without room for it, and purple stars open only at home.
bool IsOpenedByTap(const GameEntity& thing) {
    if (!GameManager::current->gameFieldController->HasEmptyCells()) return false;
    if (thing.description.chainType == EntityChainId("PurpleStars") && !StageUtils::IsGarden()) return false;
    const ExtractionController& extraction = *GameManager::current->Get<ExtractionController>();
    return std::ranges::any_of(std::array{EntityMessage::click, EntityMessage::tap}, [&](EntityMessage message) {
        const IEntitySource* goods = extraction.TryGetEntitySource(thing, message);
        return goods && !goods->IsEmpty();
    });
}

// The nearest from which a tap gets one of these. With `isUsed`, one that is tapped itself will do.
GameEntity* FindToTap(const EntityFilter& wanted, bool isUsed) {
    const auto isWanted = [&](EntityType type) { return wanted.CheckEntityType(type); };
    return FindNearest([&](const GameEntity& thing) {
        if (SleepOf(thing) != Sleep::Awake) return false;
        const bool isOpened = IsOpenedByTap(thing);
        if (isUsed && isWanted(thing.Type()) && (isOpened || thing.description.healSource > 0)) return true;
        return isOpened && std::ranges::any_of(HeldBy(thing), isWanted);
    });
}

// What the quest names, and what merges into it if it is to be made.
EntityFilter WantedBy(const GameQuest& quest) {
    if (!quest.NamesThings()) return {};
    if (!IsMade(quest)) return quest.CreateFilter();
    EntityTypeList wanted = PartsOf(quest.Preview());
    wanted.push_back(quest.Preview());
    return EntityFilter(wanted);
}

std::optional<QuestDeed> ToMerge(const Entities& group, const GameQuest& quest) {
    if (group.empty()) return {};
    return QuestDeed{AsksForFive(quest) ? GameArrowType::merge5 : GameArrowType::merge, group};
}

std::optional<QuestDeed> ToTap(GameEntity* thing) {
    return thing ? std::optional(QuestDeed{GameArrowType::tap, {thing}}) : std::nullopt;
}

// The strongest dew, merges that free it, or what gives it.
std::optional<QuestDeed> FindDew(const GameQuest& quest) {
    const GameManager& world = *GameManager::current;
    const auto takesHeal = [&](Cell cell) { return world.healPowerController->TakesHeal(cell); };
    if (std::ranges::none_of(world.gameFieldController->DryCells(), takesHeal)) return {};
    const Entities dew = world.contentLayer->GetEntities(
        [](const GameEntity& thing) { return thing.description.healSource > 0 && SleepOf(thing) == Sleep::Awake; });
    if (!dew.empty()) return ToTap(std::ranges::max(dew, {}, [](auto* each) { return each->description.healSource; }));
    const auto freesHeal = [](const EntityDescription& kind) { return kind.mergeableSpawnHealPower.max > 0; };
    const auto heals = [](const EntityDescription& kind) { return kind.healSource > 0; };
    const EntityFactory& kinds = EntityFactory::Current();
    const Entities plants = FindMerge(quest, EntityFilter(kinds.GetTypes(freesHeal)));
    return plants.empty() ? ToTap(FindToTap(EntityFilter(kinds.GetTypes(heals)), false)) : ToMerge(plants, quest);
}

GameEntity* FindThing(const GameQuest& quest) {
    using Filter = GameAction::Filter;
    const GameAction* action = GameEvent::Find(quest.Action());
    const Filter kind = action ? action->filter : Filter::Name;
    if (kind == Filter::Mist) {
        const MistGenerator* mist = GameManager::current->mistController->TryGetMist(quest.data.filter);
        return mist ? mist->entity : nullptr;
    }
    if (kind == Filter::Territory) {
        const auto* landmarks = GameManager::current->Get<TerritoryKeyController>();
        const TerritoryKey* landmark = landmarks->TryGetTerritoryKey(quest.data.filter);
        return landmark ? landmark->entity : nullptr;
    }
    if (quest.Action() == GameEvent::harvest && !quest.NamesThings())
        if (GameEntity* plant = FindNearest(HasHarvest)) return plant;
    if (IsMade(quest) && quest.data.entity_to_show.empty()) return FindPart(quest.Preview());
    GameEntity* thing = FindNearest(quest.NamesThings() ? quest.CreateFilter() : EntityFilter(quest.Preview(), false));
    if (thing && SleepOf(*thing) != Sleep::Dead) return thing;
    GameEntity* part = FindPart(quest.Preview());
    return part && SleepOf(*part) == Sleep::Awake ? part : thing;
}

void LookAt(Vector2 place, float reach) {
    constexpr float near = 5;  // world units above the middle: a thing is as large as a finger
    CameraController& camera = *StageUtils::CurrentCamera();
    camera.MoveTo(Vector3(place, 0));
    camera.ZoomTo(std::min(camera.Zoom(), camera.WidenForUpright(std::max(near, reach))));
}

// What sleeps cannot be selected, and tells what wakes it.
void ShowFromNear(GameEntity& thing) {
    LookAt(Vector2(thing.WorldPosition()), 0);
    GameManager::current->selectionController->TrySelect(thing, SelectionType::tap);
    GameManager::current->Get<TerrainController>()->ShowWhatWakes(thing);
}

// A hand and rings show how they come together. If they do already, for a hint, that goes on.
void ShowMerge(const Entities& group, bool atOnce) {
    constexpr float cameraSeconds = 0.6f, seconds = 12, margin = 2;
    const Vector2 middle = MiddleOf(group);
    LookAt(middle, FarthestFrom(middle, group) + margin);
    GameManager::current->selectionController->Deselect();
    ArrowPointersController& arrows = *GameManager::current->arrowsController;
    if (arrows.HasArrows(*group.front())) return;
    arrows.ShowArrows({.type = atOnce ? GameArrowType::merge5 : GameArrowType::merge,
                       .filter = EntityFilter(group.front()->Type(), false),
                       .delay = cameraSeconds,
                       .maxEntities = static_cast<int>(group.size()),
                       .duration = seconds},
                      GameQuestController::Current());
}

// Whether keepers, a tap or time get one of these out of it.
bool Brings(const EntityDescription& source, const EntityTypeList& wanted) {
    const auto isWanted = [&](EntityType type) { return std::ranges::count(wanted, type) > 0; };
    const auto gives = [&](const std::optional<DropFormula>& formula) {
        return formula && std::ranges::any_of(formula->GetAllPossibleProducts(), isWanted);
    };
    return std::ranges::any_of(wanted, [&](EntityType type) { return source.preloading.Contains(type); }) ||
           gives(source.harvestableFormula) || gives(source.constructableTo) || gives(source.growTo) ||
           gives(source.rainDropFormula);
}

// Also an orb or a basket with one in it, or with something that brings one.
bool Brings(const GameEntity& source, const EntityTypeList& wanted) {
    return Brings(source.description, wanted) || std::ranges::any_of(HeldBy(source), [&](EntityType held) {
               const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(held);
               return std::ranges::count(wanted, held) > 0 || (kind && Brings(*kind, wanted));
           });
}

// Won levels give chests.
void ShowChests() {
    if (AppManager::timeChests->DepositsCount() > 0) AppManager::timeChests->ShowStorage();
    else AppManager::startLevelManager->ShowDialog();
}

// What is done beside the board has a window of its own.
bool TryOpenWindow(const GameQuest& quest) {
    if (quest.Action() == GameEvent::progress) AppManager::startLevelManager->ShowDialog();
    else if (quest.Action() == GameEvent::daily_reward_claimed)
        AppManager::marketManager->ShowMarket({.tab = App::MarketTabId::Daily});
    else if (quest.NamesThings() && quest.CreateFilter().CheckEntityType(App::TimeChestManager::GetTimeChestType(0, 0)))
        ShowChests();
    else return false;
    return true;
}

bool TryOpenShop(const EntityTypeList& wanted) {
    const auto ware =
        std::ranges::find_if(wanted, [](EntityType type) { return AppManager::marketManager->IsAvailable(type); });
    if (ware == wanted.end()) return false;
    const bool isEgg = EntityFilter::KeepersAndEggs().CheckEntityType(*ware);
    AppManager::marketManager->ShowMarket(
        {.tab = isEgg ? App::MarketTabId::Eggs : App::MarketTabId::Main, .scrollTo = *ware});
    return true;
}

// Where a thing comes from of which there is none: a plant or a chest that holds it, the shop, the chests of won
// levels. The album tells at least what it is.
bool TryLeadToSource(EntityType type) {
    if (!type) return false;
    EntityTypeList wanted = PartsOf(type);
    wanted.insert(wanted.begin(), type);
    GameEntity* source =
        FindNearest([&](const GameEntity& thing) { return SleepOf(thing) != Sleep::Dead && Brings(thing, wanted); });
    if (source) {
        ShowFromNear(*source);
        return true;
    }
    if (!StageUtils::IsGarden()) return false;
    if (TryOpenShop(wanted)) return true;
    const auto isChest = [&](const EntityDescription& source) {
        return App::TimeChestManager::IsTimeChest(source.entityType) && Brings(source, wanted);
    };
    if (!EntityFactory::Current().GetTypes(isChest).empty()) ShowChests();
    else if (App::KnownEntitiesController::ShouldTrack(type)) AppManager::wikiManager->ShowEntity(type);
    else return false;
    return true;
}

bool TryLead(const GameQuest& quest) {
    if (quest.Action() == GameEvent::dialog_open) {  // all such quests ask for the album
        AppManager::wikiManager->ShowWiki();
        return true;
    }
    const bool isBought = quest.Action() == GameEvent::buy_entities;
    if (const Entities group = FindMerge(quest); !group.empty()) {
        ShowMerge(group, AsksForFive(quest));
        return true;
    }
    if (GameEntity* thing = isBought ? nullptr : FindThing(quest)) {
        ShowFromNear(*thing);
        return true;
    }
    if (StageUtils::IsGarden() && (TryOpenWindow(quest) || (isBought && TryOpenShop({quest.Preview()})))) return true;
    return TryLeadToSource(quest.Preview());
}

}  // namespace

std::optional<QuestDeed> FindDeed(const GameQuest& quest) {
    if (const Entities group = FindMerge(quest); !group.empty()) return ToMerge(group, quest);
    if (GameEvent::Find(quest.Action())->filter == GameAction::Filter::Cells) return FindDew(quest);
    return ToTap(FindToTap(WantedBy(quest), quest.Action() == GameEvent::tap));
}

std::optional<QuestDeed> FindWaking(const GameQuest& quest) {
    const EntityFilter wanted = WantedBy(quest);
    const auto sleeps = [&](const GameEntity& thing) {
        return wanted.CheckEntity(thing) && SleepOf(thing) == Sleep::Asleep;
    };
    return FindNearest(sleeps) ? FindDew(quest) : std::nullopt;
}

BINDER(QuestViewWay, [](Button& button, const GameQuest& quest) {
    return button.ClickEvent.Subscribe([&button, &quest] {
        auto* list = button.Object().GetInParents<UI::TooltipSwitcher>();
        if (!quest.IsComplete() && TryLead(quest) && list) list->HideTooltip();
    });
})

}  // namespace Game
