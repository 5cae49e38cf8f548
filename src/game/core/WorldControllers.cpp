#include "game/core/WorldControllers.h"

#include "framework/modules/Roster.h"
#include "game/core/BaseGameController.h"

namespace Game {
namespace {

using enum EntityUse;

struct Place {
    std::string_view name;
    bool onlyShows = false;                       // left out of a world without views
    std::initializer_list<EntityUse> prevents{};  // for the entities that the controller is busy with
};
constexpr bool rule = false, view = true;

// The order in which controllers are prepared, loaded, updated and saved, and in which entities get their components.
constexpr Place order[] = {
    // Where an entity is.
    {"EntityMetaDataController"},
    {"LayerInteractionController"},
    {"IsometricTransformController"},
    {"GameFieldContentController"},
    {"AirSpaceContentController"},
    {"CellConflictSolver", rule, {Drag}},
    {"EntityZoneController"},
    {"EntityMessageController"},
    // What it looks like.
    {"EntityRenderingController", view},
    {"Sorting2DController", view},
    {"Sorting3DController", view},
    {"ShadowsController", view},
    {"VisibilityController", view},
    {"GameEnvironmentController", view},
    {"FxController", view},
    {"CustomFxController", view},
    {"VisualEffectController", view},
    {"ProgressBarsController", view},
    {"GameEntityLabelsController", view},
    {"GameCellLabelsController", view},
    {"EntityHighlightController", view},
    {"GameBubbleController", view},
    {"ConfirmWindowController", view},
    {"PayLockDialogOpener", view},
    {"BoardFeedback", view},
    {"HandFeedback", view},
    {"MergeAdvice", view},
    {"RewardFeedback", view},
    {"StorageFeedback", view},
    {"GoodsFeedback", view},
    {"DoubleMergeFeedback", view},
    {"ArrowPointersController", view, {Cover}},
    {"OneHand", view},
    {"LandHand", view},
    {"MergeRings", view},
    // The land.
    {"PickController"},
    {"TerrainController",
     rule,
     {Drag, Select, Sell, Collect, Absorb, Harvest, Inhabit, Grow, Water, Produce, Manufacture, Extract, Visit, Wake,
      Push}},
    {"LifeForceController"},
    {"MistController",
     rule,
     {Drag, Select, Merge, Sell, Collect, Absorb, Harvest, Inhabit, Grow, Produce, Visit, Wake, Push}},
    {"MistOpenController", rule, {Drag, Command, Roam, Work, Carry, Guide, StayGuide, GoToBed, Sleep}},
    {"MistDialogsController", view},
    {"TerritoriesController"},
    {"TerritoryKeyController", rule, {Select, Sell, Harvest, Visit}},
    {"KeyObjectRestoreAnimationController"},
    {"LandmarkFeedback", view},
    {"TerritoryDependencyController"},
    {"GateEntityController"},
    {"EntityPayLockController"},
    {"HealPowerController"},
    // What the player does.
    {"ConfirmationController"},
    {"SelectionController", rule, {Roam, Carry, StayGuide, GoToBed, Drift}},
    {"TapReactionController"},
    {"UserInteractionController", rule, {Roam, Carry, Guide, StayGuide, GoToBed, Harvest, Grow}},
    {"DragController",
     rule,
     {Sell, Roam, Work, Carry, Guide, ClearMist, GoToBed, Sleep, Harvest, Grow, Water, Produce, Manufacture, Extract,
      Drift}},
    {"MergeController", rule, {Drag, Select, Sell, Roam, Carry, ClearMist, GoToBed, Sleep, Grow, Water, Extract}},
    {"MergeComboController"},
    {"DoubleMergeContainerController"},
    {"DoubleMergeSpawnController"},
    {"ScoreController"},
    {"HealItemController"},
    {"EntitySaleController"},
    {"EntityMessageTransmitController"},
    {"EntityTimersController"},
    // What entities make and hold.
    {"StorehouseController", rule, {Drag,  Select,  Merge,       Sell,    Collect, Absorb,  Roam,
                                    Work,  Guide,   ClearMist,   GoToBed, Harvest, Inhabit, Grow,
                                    Water, Produce, Manufacture, Extract, Visit,   Drift}},
    {"EntityContainerController"},
    {"EntitySpawnController", rule, {Drag, Select, Sell, Roam, Work, Guide, Harvest}},
    {"ManufactureController"},
    {"ProductionController", rule, {Harvest, Push}},
    {"ExtractionController"},
    {"EmptyStorageDestroyerController"},
    {"CurrencyStorageExpanderController"},
    {"CurrencyController"},
    {"GrowToController"},
    {"RainController", rule, {Drag, Select, Sell}},
    {"EntityGeneratorController"},
    // Keepers.
    {"WingsController"},
    {"FreeFlyController"},
    {"FluffController"},
    {"LookAtUserController", view},
    {"WorkersLayoutController"},
    {"RestController", rule, {Select, Merge, Sell, Roam, Work, Guide, GoToBed}},
    {"CarrierController", rule, {Roam, GoToBed}},
    {"StaminaController", rule, {Roam, Guide}},
    {"HarvestableController"},
    {"HarvestController", rule, {Guide}},
    {"ConstructableController"},
    {"EngineeringController", rule, {Guide}},
    {"FreeBehaviourController", rule, {GoToBed}},
    {"DragonTalkController", view},
    {"KeeperFeedback", view},
    {"WakeUpDialogsController", view},
    {"DiscoveryFeedback", view},
    {"DragonBookOpener", view},
    // What watches all of that.
    {"NewShopItemsController"},
    {"GoalsController", view},
    {"GameHintsController"},
    {"TooltipController", view},
    {"LevelHintsController", view},
    {"GameScenarioController"},
    {"GameEntityTracker"},
    {"GameSalesController"},
    {"SaleDialogsController", view},
    {"DiskFullWarning", view},
    {"CrypticTraceController"},
    {"KeepersCountRestrictController", rule, {Roam}},
    {"AppRaterController"},
    {"OrbController"},
    {"ActivityTrackerController"},
    {"StageAnalyticsController"},
    {"ExperienceController"},
    {"ButterflyController"},
    {"ButterflySpawnerController"},
    {"AlarmClockController"},
    {"AlarmProjectileController"},
    {"GuideController", rule, {Roam, Work, Carry, Guide, GoToBed}},
    {"MarketProductsAvailabilityController"},
};

Orvalib::Roster<WorldController::Add>& Known() {
    static Orvalib::Roster<WorldController::Add> known{"WorldControllers.cpp", "WORLD_CONTROLLER"};
    return known;
}

}  // namespace

WorldController::WorldController(std::string_view name, Add add, std::source_location place) {
    Known().enrolled[name] = {add, place};
}

void WorldController::AddAllTo(GameManager& manager) {
    const auto addWanted = [&manager](const Place& place, Add add) {
        if (place.onlyShows && !manager.HasViews()) return;
        BaseGameController* controller = add(manager);
        for (const EntityUse use : place.prevents) manager.locksAgainst[use].push_back(controller);
    };
    Known().ForEachIn(order, addWanted, &Place::name);
}

}  // namespace Game
