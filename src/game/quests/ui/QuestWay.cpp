// A tap on a quest's card leads to where the player can go on with it.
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
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/quests/GameQuest.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "levels/StartLevelManager.h"
#include "ui/elements/Binder.h"
#include "ui/tooltips/TooltipSwitcher.h"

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

// Of what merges into this type, the largest that is awake. If all sleep, the largest.
GameEntity* FindPart(EntityType whole) {
    const EntityDescription* made = whole ? EntityFactory::Current().GetEntityDescription(whole) : nullptr;
    const GameEntityChain* chain = made ? EntityFactory::Current().chains.TryGetChain(made->chainType) : nullptr;
    GameEntity* asleep = nullptr;
    for (int place = chain ? made->level - 1 : -1; place >= 0; --place) {
        GameEntity* part = FindNearest(EntityFilter(chain->GetTypeByIndex(place), false));
        if (part && SleepOf(*part) == Sleep::Awake) return part;
        if (!asleep) asleep = part;
    }
    // The egg may still lie in its basket.
    return asleep ? asleep : FindNearest(EntityFilter(EntityFactory::BasketOfKeeper(whole), false));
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
    const bool isMade = std::ranges::count(std::array{GameEvent::get, GameEvent::collect, GameEvent::merge_spawn},
                                           std::string_view(quest.Action())) > 0;
    if (quest.Action() == GameEvent::harvest && !quest.NamesThings())
        if (GameEntity* plant = FindNearest(HasHarvest)) return plant;
    // What the table shows by name sleeps on the board, and is woken rather than made.
    if (isMade && quest.data.entity_to_show.empty()) return FindPart(quest.Preview());
    GameEntity* thing = FindNearest(quest.NamesThings() ? quest.CreateFilter() : EntityFilter(quest.Preview(), false));
    if (thing && SleepOf(*thing) != Sleep::Dead) return thing;
    GameEntity* part = FindPart(quest.Preview());
    return part && SleepOf(*part) == Sleep::Awake ? part : thing;
}

void ShowFromNear(GameEntity& thing) {
    constexpr float near = 5;  // world units above the middle: a thing is as large as a finger
    CameraController& camera = *StageUtils::CurrentCamera();
    camera.MoveTo(thing.WorldPosition());
    camera.ZoomTo(std::min(camera.Zoom(), camera.WidenForUpright(near)));
    GameManager::current->selectionController->TrySelect(thing, SelectionType::tap);
}

// What is done beside the board has a window of its own.
bool TryOpenWindow(const GameQuest& quest) {
    if (quest.Action() == GameEvent::progress) AppManager::startLevelManager->ShowDialog();
    else if (quest.Action() == GameEvent::daily_reward_claimed)
        AppManager::marketManager->ShowMarket({.tab = App::MarketTabId::Daily});
    else if (quest.NamesThings() && quest.CreateFilter().CheckEntityType(App::TimeChestManager::GetTimeChestType(0, 0)))
        AppManager::timeChests->ShowStorage();
    else return false;
    return true;
}

// What is bought, or cannot be had on the board, the shop may sell. Of some things there are none yet.
bool TryLead(const GameQuest& quest) {
    if (GameEntity* thing = quest.Action() == GameEvent::buy_entities ? nullptr : FindThing(quest)) {
        ShowFromNear(*thing);
        return true;
    }
    if (!StageUtils::IsGarden()) return false;
    if (TryOpenWindow(quest)) return true;
    const EntityType type = quest.Preview();
    if (!type || !AppManager::marketManager->IsAvailable(type)) return false;
    const bool isEgg = EntityFilter::KeepersAndEggs().CheckEntityType(type);
    AppManager::marketManager->ShowMarket(
        {.tab = isEgg ? App::MarketTabId::Eggs : App::MarketTabId::Main, .scrollTo = type});
    return true;
}

}  // namespace

BINDER(QuestViewWay, [](Button& button, const GameQuest& quest) {
    return button.ClickEvent.Subscribe([&button, &quest] {
        auto* list = button.Object().GetInParents<UI::TooltipSwitcher>();
        if (!quest.IsComplete() && TryLead(quest) && list) list->HideTooltip();
    });
})

}  // namespace Game
