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

OrderedMap<std::string, WorldController::Add>& Known() {
    static OrderedMap<std::string, WorldController::Add> known;
    return known;
}

}  // namespace

WorldController::WorldController(std::string_view name, Add add) { Known()[name] = add; }

bool WorldController::HasPlace(std::string_view name) { return std::ranges::count(order, name, &Place::name) > 0; }

void WorldController::AddAllTo(GameManager& manager) {
    for (const auto& [name, onlyShows] : order) {
        const Add* add = Known().Find(name);
        if (!add) LogError("WorldControllers.cpp names {}, but no WORLD_CONTROLLER does", name);
        else if (manager.HasViews() || !onlyShows) (*add)(manager);
    }

    for (auto [name, add] : Known())
        if (!HasPlace(name)) LogError("{} has no place in the order of WorldControllers.cpp", name);
}

}  // namespace Game
