// A tap on a quest's card leads to where the player can go on with it.
#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/Tools.h"
#include "economy/purchases/MarketProduct.h"
#include "engine/ui/Button.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/land/TerrainController.h"
#include "game/quests/GameQuest.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/ui/QuestDeeds.h"
#include "game/touch/SelectionController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/GameLabels.h"
#include "hints/Tooltip.h"
#include "levels/StartLevelManager.h"
#include "ui/elements/Binder.h"
#include "ui/tooltips/TooltipSwitcher.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/ui/WikiManager.h"

using App::AppManager;

namespace Game {
namespace {

void LookAt(Vector2 place, float reach) {
    constexpr float near = 5;  // world units above the middle: a thing is as large as a finger
    CameraController& camera = *StageUtils::CurrentCamera();
    const float whole = camera.WidenForUpright(reach), farthest = camera.WidenForUpright(std::max(near, reach));
    camera.MoveTo(Vector3(place, 0));
    camera.ZoomTo(std::clamp(camera.Zoom(), whole, farthest));
}

// What sleeps cannot be selected, and tells what wakes it. A plant that has been harvested bare says so.
void ShowFromNear(GameEntity& thing) {
    const GameManager& world = *GameManager::current;
    LookAt(Vector2(thing.WorldPosition()), 0);
    world.selectionController->TrySelect(thing, SelectionType::tap);
    world.Get<TerrainController>()->ShowWhatWakes(thing);
    const auto* plant = thing.Get<Harvestable>();
    if (plant && !plant->HasJobPlace() && plant->WorkersCount() == 0 &&
        !world.gameFieldController->IsEntityLocked(thing))
        world.Get<GameEntityLabelsController>()->ShowLabel(GameLabel::stillInProduction, thing);
}

// The hand of a hint makes way for that of a quest. That of a lesson goes on.
bool IsFreeForHand(const GameEntity* thing) {
    ArrowPointersController& arrows = *GameManager::current->arrowsController;
    if (const auto* hint = arrows.TryGetResponsibleObject<App::Tooltip>(*thing)) arrows.HideArrows(hint);
    return !arrows.HasArrows(*thing);
}

// A hand shows the tap that opens it, or the double tap that sends a keeper there.
void AskFor(GameArrowType gesture, GameEntity& thing) {
    constexpr float seconds = 10;
    const auto* plant = thing.Get<Harvestable>();
    const GameManager& world = *GameManager::current;
    const bool isReady = gesture == GameArrowType::tap ? !world.arrowsController->IsInVain(thing, gesture)
                                                       : plant && plant->HasJobPlace();
    if (isReady && !world.gameFieldController->IsEntityLocked(thing) && IsFreeForHand(&thing))
        world.arrowsController->ShowArrows({&thing}, gesture, seconds, GameQuestController::Current());
}

// A hand and rings show how they come together.
void ShowMerge(const QuestDeed& merge) {
    constexpr float secondsForEach = 6, margin = 2;
    const Spread spread = SpreadOf(merge.things);
    LookAt(spread.middle, spread.reach + margin);
    GameManager::current->selectionController->Deselect();
    if (!std::ranges::all_of(merge.things, IsFreeForHand)) return;
    const float seconds = secondsForEach * static_cast<float>(merge.things.size());
    GameManager::current->arrowsController->ShowArrows(merge.things, merge.gesture, seconds,
                                                       GameQuestController::Current());
}

void Show(const QuestDeed& deed) {
    if (deed.things.size() > 1) return ShowMerge(deed);
    ShowFromNear(*deed.things.front());
    AskFor(deed.gesture, *deed.things.front());
}

// Won levels give chests. One that has come home waits in a bubble.
void ShowChests() {
    const auto isChest = [](const EntityDescription& kind) {
        return App::TimeChestManager::IsTimeChest(kind.entityType);
    };
    if (GameEntity* bubble = FindSourceOf(EntityFactory::Current().GetTypes(isChest))) {
        ShowFromNear(*bubble);
        AskFor(GameArrowType::tap, *bubble);
    } else if (AppManager::timeChests->DepositsCount() > 0) AppManager::timeChests->ShowStorage();
    else AppManager::startLevelManager->ShowNextNumberedLevel();
}

// What is done beside the board has a window of its own.
bool TryOpenWindow(const GameQuest& quest) {
    if (quest.Action() == GameEvent::progress) AppManager::startLevelManager->ShowNextNumberedLevel();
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

// Of these, what can be bought now without gems: nobody has to spend them to go on.
EntityTypeList SoldWithoutGems(EntityTypeList wanted) {
    App::MarketProducts products = AppManager::marketManager->GetShownProducts();
    std::erase_if(products, [](App::MarketProduct* each) {
        const bool isEarned = each->price.currency != App::CurrencyType::Gem && !each->price.IsRealMoney();
        return !isEarned || !App::Tools::EnoughQuests(*each) || !each->IsRefillableInStock();
    });
    std::erase_if(wanted, [&products](EntityType type) {
        return std::ranges::none_of(products, [type](const auto* each) { return each->entities.Contains(type); });
    });
    return wanted;
}

EntityTypeList WithParts(EntityType type) {
    EntityTypeList wanted = PartsOf(type);
    wanted.insert(wanted.begin(), type);
    return wanted;
}

// A plant or a chest that holds one of these, or brings it.
bool TryShowSource(const EntityTypeList& wanted, bool hasToBeAwake) {
    GameEntity* source = FindSourceOf(wanted);
    if (!source || (hasToBeAwake && GameManager::current->gameFieldController->IsEntityLocked(*source))) return false;
    ShowFromNear(*source);
    AskFor(GameArrowType::double_tap, *source);
    return true;
}

// Where a thing comes from of which there is none: the board, the shop, the chests of won levels. The album tells at
// least what it is.
bool TryLeadToSource(EntityType type) {
    if (!type) return false;
    const EntityTypeList wanted = WithParts(type);
    if (TryShowSource(wanted, false)) return true;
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

// Three keepers that sleep or work merge later: nobody has to buy more.
bool AreSomeOnlyBusy(const EntityTypeList& parts) {
    constexpr int smallestMerge = 3;
    const GameManager& world = *GameManager::current;
    return std::ranges::any_of(parts, [&world](EntityType type) {
        return std::ranges::count_if(world.contentLayer->GetEntities(type), [&world](const GameEntity* part) {
                   return !world.gameFieldController->IsEntityLocked(*part);
               }) >= smallestMerge;
    });
}

bool TryLead(const GameQuest& quest) {
    GameManager::current->arrowsController->HideArrows(GameQuestController::Current());  // those of another card
    if (quest.Action() == GameEvent::dialog_open) {  // all such quests ask for the album
        AppManager::wikiManager->ShowWiki();
        return true;
    }
    const bool isBought = quest.Action() == GameEvent::buy_entities;
    std::optional<QuestDeed> deed = isBought ? std::nullopt : FindDeed(quest);
    if (!deed && !StageUtils::IsGarden() && (deed = FindWaking(quest)))
        GameManager::current->Get<TerrainController>()->ShowWhatWakes(*FindAsleep(quest));  // the dew goes there
    if (deed) {
        Show(*deed);
        return true;
    }
    if (GameEntity* thing = isBought ? nullptr : FindThing(quest)) {
        const bool areTooFew =
            AsksForMerges(quest) && !GameManager::current->gameFieldController->IsEntityLocked(*thing);
        const EntityTypeList more = WithParts(quest.Preview());
        if (areTooFew && TryShowSource(more, true)) return true;
        if (areTooFew && StageUtils::IsGarden() && !AreSomeOnlyBusy(PartsFor(quest)) &&
            TryOpenShop(SoldWithoutGems(more)))
            return true;
        ShowFromNear(*thing);
        if (quest.Action() == GameEvent::territory_key_revived) AskFor(GameArrowType::double_tap, *thing);
        else if (quest.Action() == GameEvent::tap && !thing->description.extractors.empty())  // no empty hive
            AskFor(GameArrowType::tap, *thing);
        return true;
    }
    if (StageUtils::IsGarden() && (TryOpenWindow(quest) || (isBought && TryOpenShop({quest.Preview()})))) return true;
    return TryLeadToSource(quest.Preview());
}

}  // namespace

BINDER(QuestViewWay, [](Button& button, const GameQuest& quest) {
    return button.ClickEvent.Subscribe([&button, &quest] {
        auto* list = button.Object().GetInParents<UI::TooltipSwitcher>();
        if (!quest.IsComplete() && TryLead(quest) && list) list->HideTooltip();
    });
})

}  // namespace Game
