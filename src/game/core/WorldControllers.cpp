#include "framework/modules/Roster.h"
#include "game/core/BaseGameController.h"

namespace Game {
namespace {

struct Place {
    std::string_view name;
    bool onlyShows = false;  // left out of a world without views
};
constexpr bool view = true;

// The order in which controllers are prepared, loaded, updated and saved, and in which entities get their components.
constexpr Place order[] = {
    // Where an entity is.
    {"EntityMetaDataController"},
    {"LayerInteractionController"},
    {"IsometricTransformController"},
    {"GameFieldContentController"},
    {"AirSpaceContentController"},
    {"CellConflictSolver"},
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
    {"RewardFeedback", view},
    {"StorageFeedback", view},
    {"GoodsFeedback", view},
    {"DoubleMergeFeedback", view},
    {"ArrowPointersController", view},
    // The land.
    {"PickController"},
    {"TerrainController"},
    {"LifeForceController"},
    {"MistController"},
    {"MistOpenController"},
    {"MistDialogsController", view},
    {"TerritoriesController"},
    {"TerritoryKeyController"},
    {"KeyObjectRestoreAnimationController"},
    {"LandmarkFeedback", view},
    {"TerritoryDependencyController"},
    {"GateEntityController"},
    {"EntityPayLockController"},
    {"HealPowerController"},
    // What the player does.
    {"ConfirmationController"},
    {"SelectionController"},
    {"TapReactionController"},
    {"UserInteractionController"},
    {"DragController"},
    {"MergeController"},
    {"MergeComboController"},
    {"DoubleMergeContainerController"},
    {"DoubleMergeSpawnController"},
    {"ScoreController"},
    {"HealItemController"},
    {"EntitySaleController"},
    {"EntityMessageTransmitController"},
    {"EntityTimersController"},
    // What entities make and hold.
    {"StorehouseController"},
    {"EntityContainerController"},
    {"EntitySpawnController"},
    {"ManufactureController"},
    {"ProductionController"},
    {"ExtractionController"},
    {"EmptyStorageDestroyerController"},
    {"CurrencyStorageExpanderController"},
    {"CurrencyController"},
    {"GrowToController"},
    {"RainController"},
    {"EntityGeneratorController"},
    // Keepers.
    {"WingsController"},
    {"FreeFlyController"},
    {"FluffController"},
    {"LookAtUserController", view},
    {"WorkersLayoutController"},
    {"RestController"},
    {"CarrierController"},
    {"StaminaController"},
    {"HarvestableController"},
    {"HarvestController"},
    {"ConstructableController"},
    {"EngineeringController"},
    {"FreeBehaviourController"},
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
    {"GameScenarioController"},
    {"GameEntityTracker"},
    {"GameSalesController"},
    {"SaleDialogsController", view},
    {"CrypticTraceController"},
    {"KeepersCountRestrictController"},
    {"AppRaterController"},
    {"OrbController"},
    {"ActivityTrackerController"},
    {"StageAnalyticsController"},
    {"ExperienceController"},
    {"ButterflyController"},
    {"ButterflySpawnerController"},
    {"AlarmClockController"},
    {"AlarmProjectileController"},
    {"GuideController"},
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
        if (manager.HasViews() || !place.onlyShows) add(manager);
    };
    Known().ForEachIn(order, addWanted, &Place::name);
}

}  // namespace Game
