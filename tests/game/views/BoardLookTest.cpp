#include "engine/core/Random.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "framework/localization/Locale.h"
#include "framework/utils/EnumTools.h"
#include "game/camera/CameraController.h"
#include "game/camera/FarLanding.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/HealPowerController.h"
#include "game/land/KeyObjectRestoreAnimationController.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/GameBubbleController.h"
#include "game/views/marks/GameLabels.h"
#include "tests/player/Player.h"
#include "tests/support/GameTest.h"
#include "ui/features/UiEntityView.h"
#include "ui/hud/BaseGameUI.h"

using namespace Game;
namespace EnumTools = Orvalib::EnumTools;

namespace {

struct BoardLook : GameTest {
    static GameManager& World() { return *GameManager::current; }
    static GameEntity& At(int x, int y) { return *World().gameFieldController->GetEntities(Cell(x, y, 0)).at(0); }
    static Rect OnScreen(RectTransform& part) {
        return {part.ScreenPoint(part.LocalRect().min), part.ScreenPoint(part.LocalRect().max)};
    }
    static RectTransform& HudPart(std::string_view path) {
        return *RectTransform::Of(*Ref(UI::BaseGameUI::Current()->hud->Object().FindChild(path)));
    }
};

// Where the whole board would be too small for a finger, one sees as much as the greatest zoom shows.
TEST_F(BoardLook, ALevelShowsItsWholeBoardOnEveryScreenAlsoWhenThatTurnsUnlessItWouldBeTooSmall) {
    for (const auto& [script, isWhole] : {std::pair("screen 1080 2340; start; level 24", false),
                                          {"screen 2340 1080", true},
                                          {"screen 2400 900; level 13", true},
                                          {"screen 1024 768; level 18", true},
                                          {"screen 768 1024", false}}) {
        Play(script);
        Play("wait 0.5");
        const CameraController& camera = *GameStageController::CurrentCamera();
        const Rect view = camera.GetWorldSpaceBounds();
        const Rect inner{view.min + 0.7f, view.max - 0.7f};
        bool all = true;
        for (const auto [cell, model] : World().terrainLayer->GetAllCells())
            all &= model.isDecorative || inner.Contains(World().isometricWorld->GridToGlobal(Vector3(cell)));
        EXPECT_EQ(all, isWhole) << script;
        if (!isWhole) EXPECT_NEAR(camera.Zoom(), *CameraController::TryGetDefaultMaxZoom(), 0.01f) << script;
    }
}

TEST_F(BoardLook, AGardenSeenFromAfarIsSeenFromAsFarAfterTurningThePhoneThereAndBack) {
    Play("screen 1600 900; start; wheel 800 450 -30; wait 2");
    const CameraController& camera = *GameStageController::CurrentCamera();
    const float farthest = camera.Zoom();
    Play("screen 900 1600; wait 1; screen 1600 900; wait 1");
    EXPECT_FLOAT_EQ(camera.Zoom(), farthest);
    Play("screen 900 1600; wheel 450 800 8; wait 2");
    const float near = camera.Zoom();
    Play("screen 1600 900; wait 1");
    EXPECT_LT(camera.Zoom(), near);
}

TEST_F(BoardLook, WhatIsCarriedIsSeenOverEverythingUntilItIsPutDown) {
    Play("start; spawn Keeper_1_1 3 0; spawn Keeper_1_3 -3 -3; wait 1");
    const auto height = [](const GameEntity& entity) {
        return std::pair(entity.view->SortLayer(), entity.view->SortingOrder() + entity.view->SortingOffset());
    };
    const GameEntity &seed = At(-5, 0), &keeper = *World().contentLayer->GetEntities("Keeper_1_3").at(0);
    GameEntity& hatchling = *World().contentLayer->GetEntities("Keeper_1_1").at(0);
    Play("carry -5 0 -4 0 -3 -1; wait 0.4");
    EXPECT_GT(seed.view->View()->body->Object().localPosition.y, 0.5f);
    EXPECT_GT(height(seed), std::max(height(keeper), height(hatchling)));
    Play("drop; wait 1");
    EXPECT_EQ(seed.view->View()->body->Object().localPosition.y, 0);
    EXPECT_EQ(seed.view->SortLayer(), PVSortLayer::Content);
    ASSERT_LT(height(hatchling), height(keeper));
    World().dragController->StartDragging(hatchling, {});
    EXPECT_GT(height(hatchling), height(keeper));
}

TEST_F(BoardLook, AKeeperIsSeenInFrontOfTheLocksOfMists) {
    Play("start; spawn Keeper_1_1 0 0; frames 3");
    const ViewComponent& keeper = *World().contentLayer->GetEntities("Keeper_1_1").at(0)->view;
    const Entities mists = World().contentLayer->GetEntities("Mist");
    ASSERT_GT(mists.size(), 10u);
    for (const GameEntity* mist : mists) {
        EXPECT_EQ(mist->view->SortLayer(), keeper.SortLayer());
        EXPECT_LT(mist->view->SortingOrder(), keeper.SortingOrder());
    }
}

TEST_F(BoardLook, ALabelIsWholeInEveryLanguageWhileAPartOfItsThingIsOnTheScreenAndFadesWithThat) {
    Play("screen 390 844; start; frames 3");
    const Rect screen = Screen::Current().Area();
    for (const auto language : EnumTools::GetValues<Orvalib::Locale>()) {
        if (language == Orvalib::Locale::none) continue;
        Play(fmt::format("language {}; look 0 0 4", EnumTools::NameOf(language)));
        Play("say KODoubleTapToFix 0 0; say butterflyNoTarget 0 0; say storageIsFull 0 0");
        for (const auto& [look, seen] :
             {std::pair("look 1.4 -1.4 4", true), {"look -1.4 1.4 4", true}, {"look 12 -12 4", false}}) {
            Play(fmt::format("{}; frames 2", look));
            const auto labels = World().Object().GetInTree<GameLabelView>();
            EXPECT_THAT(labels, testing::SizeIs(3));
            for (GameLabelView* label : labels) {
                RectTransform& text = label->textField->Rectangle();
                const Vector2 end{text.PreferredSize(0) / 2, 0};
                EXPECT_TRUE(screen.Contains(text.ScreenPoint(-end)) && screen.Contains(text.ScreenPoint(end)))
                    << look << ": " << label->textField->Text();
                EXPECT_EQ(label->textField->color.a, seen ? 1 : 0) << look;
            }
        }
        Play("rate 10; wait 3; rate 60");
    }
}

TEST_F(BoardLook, ThreeThatTouchByTheirCornersGetAWordUnlessTheyMergeMeanwhile) {
    const auto isTold = [] {
        for (const GameLabelView* label : World().Object().GetInTree<GameLabelView>())
            if (label->textField->Text().find("Corners") != std::string::npos) return true;
        return false;
    };
    const std::string drop =
        "sweep; spawn Shell_0 -3 -1; spawn Shell_0 -4 -2; spawn Shell_0 -2 -3; wait 1;"
        "dragcell -2 -3 -5 -3; ";
    Play("start; look -3 -2; " + drop + "wait 0.2; spawn Shell_0 -4 -3; tapcell -4 -3; dragcell -4 -3 -3 -2; wait 0.8");
    EXPECT_FALSE(isTold());
    Play("wait 3; " + drop + "wait 1.2");
    EXPECT_TRUE(isTold());
}

TEST_F(BoardLook, NewsThatComesTogetherCanBeReadAlsoAtTheUpperEdge) {
    Play("screen 390 844; start; frames 3");
    const Rect free = OnScreen(*UI::BaseGameUI::Current()->hud->freeOfButtons);
    for (const char* look : {"look 0 0 6", "look -6 -6 6"}) {
        Play(fmt::format("{}; say noPlace 0 0; say tooTired 0 0; say superDry 0 0; frames 20", look));
        std::vector<Rect> texts;
        for (GameLabelView* label : World().Object().GetInTree<GameLabelView>()) {
            RectTransform& text = label->textField->Rectangle();
            const Vector2 half{text.PreferredSize(0) / 2, text.PreferredSize(1) / 2};
            const Rect own{text.ScreenPoint(-half), text.ScreenPoint(half)};
            for (const Rect& other : texts) EXPECT_FALSE(own.Overlaps(other)) << look << label->textField->Text();
            EXPECT_LE(own.max.y, free.max.y) << look;
            texts.push_back(own);
        }
        EXPECT_EQ(texts.size(), 3u);
        Play("rate 10; wait 3; rate 60");
    }
}

TEST_F(BoardLook, WhatComesOutLandsWhereThePlayerSeesItIfThatIsAsNear) {
    Play("screen 390 844; start; sweep");
    for (const char* look : {"look -4 0 4", "look 0 0 4", "look -2 2 4", "look -2 -2 4"}) {
        Play(fmt::format("sweep; {}; spawn Shell_0 -2 0; frames 2", look));
        const GameEntity& thing = *EntityCreator{.position = Vector3(-2, 0, 0)}.Spawn({"Shell_0"}).result.at(0);
        Play("wait 1");
        const Rect view = GameStageController::CurrentCamera()->GetWorldSpaceBounds();
        EXPECT_TRUE(view.Contains(thing.WorldPosition())) << look;
    }
}

TEST_F(BoardLook, DewHealsWhatThePlayerSeesBeforeWhatIsNearer) {
    Play("screen 390 844; start; look -3 -4 4; frames 2");
    const CameraController& camera = *GameStageController::CurrentCamera();
    ASSERT_FALSE(camera.Sees({2, 1, 0})) << "the dry cell nearest to the dew";
    for (const Cell cell : World().healPowerController->GetCellsToBeHealed({0, 0, 0}, 3))
        EXPECT_TRUE(camera.Sees(cell)) << cell.x << ":" << cell.y;
}

TEST_F(BoardLook, DewDoesNotFlyToAnotherIslandOnlyBecauseThatIsInSight) {
    Play("screen 390 844; start; look -15 5 7; frames 2");
    const Cell from{-15, 1, 0}, beside{-14, -1, 0}, onAnotherIsland{-7, 12, 0};
    const CameraController& camera = *GameStageController::CurrentCamera();
    ASSERT_TRUE(camera.Sees(from) && camera.Sees(onAnotherIsland) && !camera.Sees(beside));
    EXPECT_EQ(World().healPowerController->GetCellsToBeHealed(from, 1), Cells{beside});
}

TEST_F(BoardLook, CloudsThatComeTogetherDoNotHideEachOther) {
    Play("start");
    for (int times = 0; times < 20; ++times) {
        Play("sweep; grant Cloud_0*5; wait 1");
        const Entities clouds = World().contentLayer->GetEntities("Cloud_0");
        ASSERT_EQ(clouds.size(), 5u);
        for (const GameEntity* one : clouds)
            for (const GameEntity* other : clouds)
                if (one != other) EXPECT_GT(glm::distance(one->Position(), other->Position()), 0.6f);
    }
}

TEST_F(BoardLook, AKeeperWorksOnThePlantThatItIsPutDownOver) {
    for (const float height : {0.1f, 0.3f, 0.5f, 0.8f}) {
        Play("start; sweep; spawn Reed_1 0 0; spawn Keeper_1_1 -2 -1; look -1 -1 4; wait 2");
        GameEntity& keeper = *World().contentLayer->GetEntities("Keeper_1_1").at(0);
        const Rect plant = At(0, 0).view->GetBounds();
        const Vector2 on{plant.Center().x, std::lerp(plant.min.y, plant.max.y, height)};
        Play(fmt::format("drag {} {} 0.5 0.2; wait 0.2", Driver::Pixel(keeper.view->GetBounds().Center()),
                         Driver::Pixel(on)));
        EXPECT_TRUE(World().Get<UserInteractionController>()->IsEntityBusy(keeper)) << height;
    }
}

TEST_F(BoardLook, WhatIsPushedAsideStaysInSight) {
    Play("screen 390 844; start; sweep; spawn Shell_0 -2 0; look -2.8 0.8 2; wait 1");
    const CameraController& camera = *GameStageController::CurrentCamera();
    ASSERT_TRUE(camera.Sees({-2, 0, 0}));
    ASSERT_FALSE(camera.Sees({-2, -1, 0})) << "the nearest place, at the right";
    const GameEntity& shell = At(-2, 0);
    World().Get<CellConflictSolver>()->SolveNewEntity(*World().contentLayer->Create("Rock_1", {-2, 0, 0}));
    Play("wait 1");
    EXPECT_NE(shell.GetCell(), Cell(-2, 0, 0));
    EXPECT_TRUE(camera.Sees(shell.GetCell()));
}

TEST_F(BoardLook, ASmallThingSendsNoLargeOneOutOfSight) {
    const std::pair<const char*, bool> newcomers[] = {{"Stone_0", false}, {"FruitTree_5", true}};
    for (const auto& [type, takesPlace] : newcomers) {
        Play("screen 390 844; start; sweep; spawn HealPlant_5 -1 0; look -1 0 3; wait 1");
        GameEntity& plant = *World().contentLayer->GetEntities("HealPlant_5").at(0);
        const Cell place = plant.GetCell();
        Cells inSight = World().gameFieldController->GetEmptyCells();
        std::erase_if(inSight, [](Cell cell) { return !CameraController::Sees(cell); });
        for (const Cell cell : inSight | std::views::drop(1)) World().contentLayer->Create("Rock_1", cell);

        GameEntity& newcomer = *World().contentLayer->Create(type, place);
        World().Get<CellConflictSolver>()->SolveNewEntity(newcomer);
        Play("wait 1");
        EXPECT_EQ(newcomer.GetCell(), takesPlace ? place : inSight.front()) << type;
        EXPECT_EQ(plant.GetCell() == place, !takesPlace) << type;
        EXPECT_EQ(CameraController::Sees(plant.GetCell()), !takesPlace) << type;
    }
}

TEST_F(BoardLook, TheCameraStaysWhereAGiftLandsInSight) {
    const Lines before = Play("start; sweep; look -2 -1 4; wait 1; camera");
    EXPECT_EQ(Play("quest-pass garden_3 2; wait 1; camera"), before);
    EXPECT_EQ(Play("wallet Coin 100; buy creaturehome_0_gold; wait 1; camera"), before);
}

TEST_F(BoardLook, WhatIsSmallIsNotPutBehindATree) {
    Play("start; sweep; spawn Pine_3 -2 -1; spawn Pine_3 -1 -2; spawn Pine_3 0 0; wait 1");
    EntityCreator{.position = Vector3(-1, -1, 0)}.Spawn(EntityTypeList(5, "Coin_0"));
    Play("wait 1");
    for (const GameEntity* coin : World().contentLayer->GetEntities("Coin_0"))
        EXPECT_TRUE(World().Get<PickController>()->IsInPlainSight(*coin));
}

TEST_F(BoardLook, NothingIsPutUnderACloud) {
    const Vector3 from(-1, -1, 0);
    for (const char* type : {"Cloud_0", "Cloud_2"}) {
        Play(fmt::format("start; sweep; spawn {} -1 -1; wait 1", type));
        GameEntity& cloud = *World().contentLayer->GetEntities(EntityType(type)).at(0);
        const Vector2 picture = cloud.view->GetPicture().Center();
        cloud.isometric->SetGroundedPosition(cloud.isometric->GroundedPosition() + from -
                                             World().isometricWorld->GlobalToGrid(Vector3(picture, 0)));
        EntityCreator{.position = from}.Spawn(EntityTypeList(3, "Chest_0"));
        Play("wait 1");
        for (const GameEntity* chest : World().contentLayer->GetEntities("Chest_0"))
            EXPECT_TRUE(World().Get<PickController>()->IsInPlainSight(*chest)) << type;
    }
}

TEST_F(BoardLook, WhatLandsAloneGetsTheSamePlaceAsTheFirstOfMany) {
    Play("start; design restored; sweep; wait 1");
    const GameFieldContentController& field = *World().gameFieldController;
    Random chance(1);
    for (int round = 0; round < 40; ++round) {
        const auto anyCell = [&] { return field.GetEmptyCells()[chance.Range(0, field.EmptyCellCount())]; };
        const Cell from = anyCell(), middle = round % 4 ? from : anyCell();
        Play(fmt::format("spawn Pine_3 {} {}; look {} {} {}", from.x, from.y, middle.x, middle.y, 2 + round % 5));
        for (const int size : {1, 2, 3}) {
            const Cells sorted = field.GetSortedEmptyCells(from).cells;
            const auto first = std::ranges::find_if(
                sorted, [&](Cell cell) { return field.EmptyCellHasEmptyAreaAround({cell, size, size}); });
            EXPECT_EQ(field.FindPlaceFor(FieldArea{{}, size, size}, from), *first) << round;
        }
    }
}

TEST_F(BoardLook, DewWakesWhatItLiesBesideWhereverThatIsOnTheScreen) {
    Play("start; unmist; wait 2");
    HealPowerController& dew = *World().healPowerController;
    Cell shore{};  // from which dry land lies on one side
    for (const Cell cell : World().gameFieldController->GetEmptyCells())
        if (dew.TakesHeal(cell + Cell(1, 0, 0))) shore = cell;
    const Cell beside = dew.GetCellsToBeHealed(shore, 1).at(0);
    ASSERT_LE(std::max(std::abs(beside.x - shore.x), std::abs(beside.y - shore.y)), 1);
    for (int x = -6; x <= 6; ++x)
        for (int y = -6; y <= 6; ++y) {
            Play(fmt::format("look {} {} 4", shore.x + x, shore.y + y));
            EXPECT_EQ(dew.GetCellsToBeHealed(shore, 1).at(0), beside) << x << ", " << y;
        }
}

TEST_F(BoardLook, TheRewardOfALandmarkLandsInSight) {
    Play("screen 390 844; start; sweep; spawn Shell_0 -2 0; look -2.8 0.8 2; wait 1");
    World().Get<KeyObjectRestoreAnimationController>()->SpawnKeyObjectRestoreReward(At(-2, 0), {"Rock_1"});
    EXPECT_TRUE(
        GameStageController::CurrentCamera()->Sees(World().contentLayer->GetEntities("Rock_1").front()->GetCell()));
}

TEST_F(BoardLook, APointerLeadsToWhatHasLandedFarAwayBehindADialog) {
    Play("start; sweep; spawn Shell_0 -2 0; look 12 -12 4; dialog SettingsDialog 0.5");
    FarLanding::LandedFarEvent.Raise({12, -12, 0}, At(-2, 0));
    Play("wait 15; key Escape; wait 1; click container/pointer; wait 1");
    EXPECT_TRUE(GameStageController::CurrentCamera()->Sees({-2, 0, 0}));
}

TEST_F(BoardLook, APointerLeadsToEachThingThatHasLandedFarAwayAlsoIfTheViewHasFlownPastIt) {
    Play("start; sweep; pack Orb 12 -12 Shell_0; pack Orb 0 -1 Shell_0; look -12 10 4; wait 0.1");
    FarLanding::Notice({-12, 10, 0}, World().contentLayer->GetEntities(OrbType::Standard));
    for (const Cell bubble : {Cell(12, -12, 0), Cell(0, -1, 0)}) {
        Play("wait 40; click container/pointer; wait 1.5");
        EXPECT_TRUE(GameStageController::CurrentCamera()->SeesClearly(bubble));
    }
    EXPECT_ANY_THROW(Play("click container/pointer")) << "the player has seen both";
}

TEST_F(BoardLook, APointerLeadsToEachBubbleThatWasLeftOutOfSightOnAnEarlierVisit) {
    Play("start; sweep; pack Orb 12 -12 Shell_0; pack Orb -12 10 Shell_0; look -2 0 4; garden; wait 1");
    for (const Cell bubble : {Cell(-12, 10, 0), Cell(12, -12, 0)}) {
        EXPECT_EQ(Player::Find("pointer/picture")->Get<UI::UiEntityView>()->Entity(), EntityType("Shell_0"));
        Play("click container/pointer; wait 1");
        EXPECT_TRUE(GameStageController::CurrentCamera()->Sees(bubble));
    }
}

TEST_F(BoardLook, APointerLeadsToWhatAKeeperHasCarriedToItsLikeOutOfSight) {
    Play("start; unmist; sweep; spawn FruitTree_4 -2 -2; spawn Fruit_1 10 -8; spawn FruitTree_0 10 -9");
    Play("spawn Keeper_1_1 -2 0; wait 1; look -2 -2 3; wait 1; send -2 -2; wait 18; click container/pointer; wait 1");
    EXPECT_TRUE(GameStageController::CurrentCamera()->Sees({10, -8, 0}));
}

TEST_F(BoardLook, APointerLeadsToAMistThatCanBeLiftedUnderAButton) {
    Play("screen 800 1400; start; spawn Keeper_1_3 0 0; wait 5; look 8 2 5; wait 1; click container/pointer; wait 1");
    EXPECT_TRUE(
        GameStageController::CurrentCamera()->SeesClearly(*World().mistController->TryGetMistCell("MistGazebo_01")));
}

TEST_F(BoardLook, WordsTellThatAMergeHasMadeSomethingBeyondTheScreen) {
    for (const bool isFar : {false, true}) {
        Play("screen 390 844; start; sweep; look -2 -2 5");
        for (int y = 0; y > -5; --y) Play(fmt::format("spawn Shell_0 -2 {}", y));
        Play(fmt::format("spawn Rock_3 -2 0 {}; wait 1", World().gameFieldController->EmptyCellCount()));
        if (isFar) Play("look -2.8 0.8 2; wait 1");
        World().mergeController->TryMergeWithNearest(At(-2, 0));
        Play("wait 1.2");
        ASSERT_EQ(World().contentLayer->GetEntities("Shell_1").size(), 2u);
        EXPECT_EQ(std::ranges::count(Play("labels"), "No room here! Look further off"), isFar);
        if (isFar) Play("click container/pointer");
    }
}

TEST_F(BoardLook, AHandLeadsBackToWhatLiesBeyondTheScreenOrUnderAButton) {
    const auto hand = []() -> const ArrowPointer* {
        for (const ArrowPointer* each : World().Object().GetInTree<ArrowPointer>())
            if (each->view->IsActive()) return each;
        return nullptr;
    };
    const auto rest = [] {  // until it comes
        return CameraController::PlayerKnowsHowToDrag() ? "rate 10; wait 20.5; rate 60" : "wait 4.5";
    };
    for (const char* screen : {"screen 1600 900", "screen 900 1600"}) {
        Play(fmt::format("{}; start; arrows tap Keeper_1_0", screen));
        for (const char* look : {"look 12 12 4", "look -14 -12 4", "look -12 12 4", "look 5 -12 5"}) {
            Play(fmt::format("{}; {}", look, rest()));
            for (int pulls = 0; hand() && !hand()->Root().Target(); ++pulls) {
                ASSERT_LT(pulls, 20) << screen << ", " << look;
                EXPECT_EQ(hand()->words->FirstInTree<Label>()->color.a, 1) << "its words can be read";
                const Vector2 from = hand()->tip->Position();
                const Vector2 way = hand()->tip->FirstInTree<SlidingHand>()->way;
                Play(fmt::format("drag {} {} 0.3; wait 0.1", Driver::Pixel(from), Driver::Pixel(from + way)));
                EXPECT_TRUE(!hand() || hand()->Root().Target()) << "it has been understood";
                Play(rest());
            }
            EXPECT_TRUE(hand()) << screen << ", " << look;
        }
    }
    Play("look 12 12 4; wait 15; tap 450 800; wait 15");
    EXPECT_FALSE(hand()) << "for a player who is busy and has dragged before";
    Play("wait 6");
    EXPECT_TRUE(hand());
    Play("wait 10");
    EXPECT_FALSE(hand()) << "whom nobody follows";
    Play("arrows; arrows tap FlyingHealPlant_0; spawn FlyingHealPlant_0 -12 -12; wait 1");
    EXPECT_FALSE(hand()) << "after something that drifts";
    Play("arrows; arrows tap Keeper_1_0; wait 1");
    EXPECT_TRUE(hand());
    Play("force-max; wait 1");
    EXPECT_FALSE(hand()) << "while a mist calls";
}

TEST_F(BoardLook, ATooltipNearTheEdgeIsOnTheScreenAndNoLargerThanTheInterface) {
    Play("start; sweep; spawn RecyclingPost_0 0 0; look 0 0 3; wait 0.6; tapcell 0 0; wait 0.5");
    const SceneObject* root = &World().Object();
    while (root->Parent()) root = root->Parent();
    const Ref<ProductionTooltipFx> effect = root->FirstInTree<ProductionTooltipFx>();
    RectTransform& tooltip = *RectTransform::Of(*Ref(effect->Object().FindChild("canvas/body/tooltip")));
    const Screen& screen = Screen::Current();
    for (const char* look : {"look 3.3 -3.3 3", "look -3.3 3.3 3", "look -2.5 -2.5 3"}) {
        Play(fmt::format("{}; frames 3", look));
        const Rect local = tooltip.LocalRect(), shown{tooltip.ScreenPoint(local.min), tooltip.ScreenPoint(local.max)};
        EXPECT_TRUE(screen.Area().Contains(shown.min) && screen.Area().Contains(shown.max)) << look;
        EXPECT_LE(shown.Size().x, local.Size().x * screen.PixelsPerInterfaceUnit() + 1) << look;
    }
}

TEST_F(BoardLook, TheBubbleOfALessonCanBeReadWhereverThePlayerLooks) {
    Play("screen 900 1600; start; sweep; spawn Fruit_1 0 0; look 0 0 4; wait 0.6");
    World().Get<GameBubbleController>()->ShowBubble({EntityFilter::Create("Fruit_1"), {"keeper_speech_dew"}}, this);
    Play("wait 0.6");
    const SceneObject* root = &World().Object();
    while (root->Parent()) root = root->Parent();
    const GameBubbleView& view = *root->FirstInTree<GameBubbleView>();
    RectTransform& bubble = *RectTransform::Of(*view.label->Object().Parent());
    for (const char* look : {"look 0 0 4", "look 9 -9 4", "look -9 9 4", "look 9 9 4", "look -9 -9 4"}) {
        Play(fmt::format("{}; frames 3", look));
        const Rect local = bubble.LocalRect(), screen = Screen::Current().Area();
        EXPECT_TRUE(screen.Contains(bubble.ScreenPoint(local.min)) && screen.Contains(bubble.ScreenPoint(local.max)))
            << look;
    }
}

TEST_F(BoardLook, SpeechKeepsClearOfTheGoalBesideTheButtonOfQuests) {
    Play("start; sweep; quest-pass garden_1 1; spawn Shell_0 -2 -1; wait 6");
    RectTransform& goal = HudPart("questsView/progress/rest");
    ASSERT_TRUE(goal.Object().IsActiveInTree());
    GameEntity& speaker = *World().contentLayer->GetEntities("Shell_0").at(0);
    World().Get<GameEntityLabelsController>()->ShowLabel(GameLabel::speech, speaker,
                                                         "Hello there! What is all this? Come and see.");
    RectTransform& bubble =
        *RectTransform::Of(*Ref(World().Object().FirstInTree<GameLabelView>()->textField->Object().Parent()));
    for (const char* look : {"look 0.2 -5.8 4", "look 0.5 -5.5 4", "look 0.8 -5.2 4", "look -0.1 -6.1 4",
                             "look -4.8 -3.2 4; screen 900 1600", "look -4.8 -2.4 4", "look -4 -2.4 4",
                             "look -3.2 -1.6 4; screen 1200 900"}) {
        Play(fmt::format("{}; wait 0.3", look));
        ASSERT_TRUE(bubble.Object().IsActiveInTree());
        EXPECT_EQ(bubble.Object().Get<CanvasGroup>()->alpha, 1) << look;
        EXPECT_FALSE(OnScreen(bubble).Overlaps(OnScreen(goal))) << look;
    }
}

TEST_F(BoardLook, SpeechIsReadAboveTheInfoPanelWhileItsSpeakerIsInSight) {
    Play("start; sweep; spawn Shell_0 -2 -1; wait 6; click infoPanel/showBtn; wait 1");
    const SceneObject& pill = HudPart("aboveRow/infoPanel/panel/nothingSelected").Object();
    ASSERT_TRUE(pill.IsActiveInTree());
    GameEntity& speaker = *World().contentLayer->GetEntities("Shell_0").at(0);
    World().Get<GameEntityLabelsController>()->ShowLabel(GameLabel::speech, speaker, "What is behind this?");
    RectTransform& bubble =
        *RectTransform::Of(*Ref(World().Object().FirstInTree<GameLabelView>()->textField->Object().Parent()));
    for (const char* look : {"screen 1400 800; look 0.5 1.5 4", "screen 900 1600; look 1 2 4"}) {
        Play(fmt::format("{}; wait 0.3", look));
        EXPECT_EQ(bubble.Object().Get<CanvasGroup>()->alpha, 1) << look;
        EXPECT_FALSE(OnScreen(bubble).Overlaps(OnScreen(HudPart("aboveRow/infoPanel/panel/nothingSelected")))) << look;
    }
}

TEST_F(BoardLook, TheProgressOfAQuestFadesOnlyWhereItWouldCoverNewsOverTheBoard) {
    Play("screen 1200 900; start; look -2 -1 4; wait 1; dragcell -2 -2 -2 0 0.5 0.3; wait 0.8");
    const SceneObject& card = HudPart("questsView/progress/card").Object();
    EXPECT_EQ(card.Get<CanvasGroup>()->alpha, 0);
    Play("look 0 2 4; wait 0.3");
    EXPECT_TRUE(card.IsActiveInTree());
    EXPECT_EQ(card.Get<CanvasGroup>()->alpha, 1);
}

TEST_F(BoardLook, TheSignOfALandmarkIsNeverBehindTheHud) {
    Play("screen 900 1600 0 32 0 64; start; unmist MistGreenhouse_01; wait 1");
    const GameEntity& landmark = *World().contentLayer->GetEntities("TerritoryKey_Greenhouse").at(0);
    RectTransform& sign = *RectTransform::Of(*Ref(landmark.view->View()->Object().FindChild("sign/lockedWithInfo")));
    int seen = 0;
    for (float x = 9; x < 16; x += 0.5f) {
        Play(fmt::format("look {} {} 6; wait 0.5", x, -x));
        if (sign.Object().Get<CanvasGroup>()->alpha == 0) continue;
        ++seen;
        for (const char* part : {"questsView/progress/rest", "questsView/round"})
            EXPECT_FALSE(OnScreen(sign).Overlaps(OnScreen(HudPart(part)))) << x << ", " << part;
    }
    EXPECT_THAT(seen, testing::AllOf(testing::Ge(8), testing::Lt(14)));
}

TEST_F(BoardLook, TheChestsStayWhereASignFadesBehindThem) {
    Play("screen 1400 800; start; unmist MistGreenhouse_01; wait 1; look 24 -11 4; wait 0.5");
    const GameEntity& landmark = *World().contentLayer->GetEntities("TerritoryKey_Greenhouse").at(0);
    const SceneObject& sign = *landmark.view->View()->Object().FindChild("sign/lockedWithInfo");
    ASSERT_TRUE(sign.IsActiveInTree());
    EXPECT_EQ(sign.Get<CanvasGroup>()->alpha, 0);
    EXPECT_EQ(HudPart("aboveRow/aboveMap/timeChests").Object().Get<CanvasGroup>()->alpha, 1);
}

TEST_F(BoardLook, SpeechGivesWayToANewerSpeakerThatItHides) {
    Play("start; sweep; spawn Shell_0 -3 -2; spawn Shell_1 -1 0; look -2 -1 4; wait 5");
    const auto say = [this](std::string_view type) {
        World().Get<GameEntityLabelsController>()->ShowLabel(GameLabel::speech,
                                                             *World().contentLayer->GetEntities(type).at(0));
        Play("wait 0.5");
    };
    const auto visible = [] {
        std::vector<bool> all;
        for (const GameLabelView* label : World().Object().GetInTree<GameLabelView>())
            all.push_back(label->textField->Object().Parent()->Get<CanvasGroup>()->alpha > 0);
        return all;
    };
    say("Shell_0");
    EXPECT_EQ(visible(), std::vector{true});
    say("Shell_1");
    EXPECT_EQ(visible(), (std::vector{false, true}));
}

TEST_F(BoardLook, AThingSparklesOnlyWhileItLives) {
    Play("start; unmist MistPond_03; wait 3");
    const auto picture = [] { return dynamic_cast<SpriteRenderer&>(*At(-4, 12).view->View()->body).sprite.ToText(); };
    EXPECT_EQ(picture(), "Gem_0_dry");
    Play("heal -4 12; wait 3");
    EXPECT_EQ(picture(), "Gem_0");
}

TEST_F(BoardLook, APressBetweenStemAndBloomHitsThePlant) {
    Play("start; wait 1");
    GameEntity& bell = At(-4, -2);
    const Vector2 gap = Vector2(bell.WorldPosition()) + Vector2(-0.16f, 0.45f);
    ASSERT_FALSE(static_cast<SpriteRenderer&>(*bell.view->View()->body).Covers(gap));
    EXPECT_EQ(InputTools::GetTouchTarget(InputTools::WorldToScreen(gap)), &bell);
}

TEST_F(BoardLook, APressOnTheSignOfAThingHitsThat) {
    struct Case {
        const char *thing, *sign, *until;
    };
    Play("start; sweep; spawn Keeper_1_1 -4 0; spawn UnbuiltCreatureHome_0 -2 -1; spawn LifeSpring_1 0 -1");
    for (const Case& row : {Case{"UnbuiltCreatureHome_0", "body/hammer/sign", "wait 1"},
                            Case{"LifeSpring_1", "body/goods/bubble", "tire; wait 151"}}) {
        Play(row.until);
        const GameEntity& thing = *World().contentLayer->GetEntities(row.thing).at(0);
        const SceneObject& sign = *thing.view->View()->Object().FindChild(row.sign);
        ASSERT_TRUE(sign.IsActiveInTree()) << row.thing;
        const Vector2 corner = sign.Get<SpriteRenderer>()->Bounds()->Center() + Vector2(0.1f);
        ASSERT_FALSE(static_cast<SpriteRenderer&>(*thing.view->View()->body).Covers(corner)) << row.thing;
        EXPECT_EQ(InputTools::GetTouchTarget(InputTools::WorldToScreen(corner)), &thing) << row.thing;
    }
}

TEST_F(BoardLook, APressBetweenTheColumnsOfTheGazeboHitsItUnlessSomethingShowsThere) {
    Play("start; unmist MistGazebo_01; unmist MistGazebo_02; sweep; spawn Coin_2 -2 -1; wait 1");
    const GameEntity& gazebo = *World().contentLayer->GetEntities("TerritoryKey_Gazebo").at(0);
    const GameEntity& coins = *World().contentLayer->GetEntities("Coin_2").at(0);
    const Vector2 gap = gazebo.view->GetBounds().Center();
    ASSERT_FALSE(static_cast<SpriteRenderer&>(*gazebo.view->View()->body).Covers(gap));
    const auto touched = [&] { return InputTools::GetTouchTarget(InputTools::WorldToScreen(gap)); };
    EXPECT_EQ(touched(), &gazebo);
    const Vector2 above(0, gazebo.view->GetBounds().Size().y);
    EXPECT_NE(InputTools::GetTouchTarget(InputTools::WorldToScreen(gap + above)), &gazebo);

    coins.Object().SetPosition(coins.Object().Position() + Vector3(gap - coins.view->GetBounds().Center(), 0));
    EXPECT_EQ(touched(), &coins);
}

TEST_F(BoardLook, ALargeThingOnDryGroundNeverLooksDeadWhileItsCellsHeal) {
    Play("start; heal 9 -14 100; frames 5; heal 8 -14");
    for (int frame = 0; frame < 40; ++frame, Play("frames 1")) ASSERT_FALSE(At(9, -14).view->IsSuperDry());
}

TEST_F(BoardLook, PointsAreSeenInFrontOfTheKeeperThatEarnedThem) {
    Play("start; spawn Keeper_1_1 0 0; frames 3");
    ScoreFx& points = *World().Get<CustomFxController>()->Create<ScoreFx>();
    points.Play(Vector3(0));
    EXPECT_GT(points.Object().Get<SortingGroup>()->sortingLayer.Index(),
              EngineLayer(World().contentLayer->GetEntities("Keeper_1_1").at(0)->view->SortLayer()).Index());
}

TEST_F(BoardLook, NumbersAtOnePlaceStandAboveEachOther) {
    Play("start");
    for (int i = 0; i < 3; ++i) World().Get<CustomFxController>()->Create<ScoreFx>()->Play(Vector3(-2, -1, 0));
    const std::vector<ScoreFx*> numbers = World().Object().GetInTree<ScoreFx>();
    ASSERT_EQ(numbers.size(), 3u);
    for (const int i : {1, 2})
        EXPECT_GT(numbers[i]->Object().Position().y, numbers[i - 1]->Object().Position().y + 0.25f);
}

TEST_F(BoardLook, WordsOverNeighboursDoNotCoverEachOther) {
    Play(
        "start; sweep; look -2 -1; spawn Shell_0 -2 -1; spawn Shell_0 -1 -2; wait 5; say noPlace -2 -1; say noPlace -1 "
        "-2; frames 2");
    const std::vector<GameLabelView*> labels = World().Object().GetInTree<GameLabelView>();
    ASSERT_EQ(labels.size(), 2u);
    EXPECT_GT(labels[1]->textField->Object().Position().y, labels[0]->textField->Object().Position().y + 0.25f);
}

}  // namespace
