/*
 * Uses the level editor by its panels and its board and checks the terrain, the entities and the
 * world that it would save. The fixture opens a new file with a small square of ground, Pick takes
 * a tool, and taps or strokes apply it. Many tests end by counting the steps of the history, which
 * shows whether an action made one step, several or none. The last test checks the outline of
 * cells without an editor.
 */
#include "editor/inspector/EditorSettingsPanel.h"
#include "editor/tools/EditorInfoLayers.h"
#include "engine/device/Files.h"
#include "engine/input/Input.h"
#include "game/camera/CameraController.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/MistController.h"
#include "game/quests/InteractiveController.h"
#include "game/stage/EnvironmentView.h"
#include "game/views/ground/TilemapDrawer.h"
#include "tests/editor/EditorTest.h"

#include "game/data/EntityDescription.h"

using namespace Editor;
using namespace Game;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

// A new file with healed ground from -3:-3 to 3:3.
struct EditorTools : EditorTest {
    // The index runs by rows: 0 is -3:-3, and 48 gives 48 % 7 - 3 = 3 and 48 / 7 - 3 = 3. Undoing
    // everything leads back to this world with its 49 cells and no further.
    EditorTools() {
        NewFile("a");
        GameWorldConfig world;
        for (int i = 0; i < 49; ++i)
            world.initialState.terrain.models.push_back({.position = {i % 7 - 3, i / 7 - 3, 0}});
        Stage().ImportWorld(std::move(world));
        Play("look 0 0 6");
    }

    void Pick(const std::string& tab, const std::string& tool) {
        Play(fmt::format("gui-click \"{} tab\"; gui-click \"{}\"", tab, tool));
    }
    void Stroke(const std::string& cells) { Play(fmt::format("dragcell {} 0.1 0", cells)); }
    // Dereferences the cell unchecked, so it must exist. Ask HasCell where it may be missing.
    static const CellTerrainModel& At(int x, int y) { return *Terrain().GetCell({x, y, 0}); }

    // Keeps the order of the layer, on which the expected lists depend. A thing that stands off
    // the grid is listed with the cell it snaps to.
    static Lines Things() {
        Lines things;
        for (const GameEntity* entity : Layer().GetEntities()) {
            const Cell cell = entity->layerInteraction->SnapTarget();
            things.push_back(fmt::format("{} {}:{}", entity->Type(), cell.x, cell.y));
        }
        return things;
    }

    // Takes the world back to its oldest snapshot, so whatever a test wants to check about its
    // changes comes before this.
    static int UndoAll() {
        int steps = 0;
        for (; Stage().history.CanUndo(); ++steps) Stage().Undo();
        return steps;
    }
};

TEST_F(EditorTools, AStrokeOfATerrainBrushIsOneStepToUndo) {
    const GameEntity& flower = *Layer().Create("Flowerbed_2", {1, 0, 0});
    Pick("Terrain", "Dry ground");
    Play("gui-type \"heal required\" 4");
    // The stroke runs past the edge at 3:0. The dry brush changes the ground that is there and
    // makes no new cells.
    Stroke("0 0 5 0");
    EXPECT_EQ(At(0, 0).healRequired, 4);
    EXPECT_FALSE(Terrain().HasCell({4, 0, 0}));
    // The flowerbed stands at 1:0, which now needs healing.
    EXPECT_TRUE(flower.view->IsLocked());

    Pick("Terrain", "Draw tiles");
    Play("gui-click sand:0; gui-click \"brush width\" 0.44; tapcell 3 0");
    // 4 + 47 = 51 cells, so the wide brush repainted two of the 49 and added two beyond the edge.
    // The repainted 2:0 keeps its 4 to heal.
    EXPECT_EQ(Play("gui \"sand:0 cells\"; gui \"grass:0 cells\""), (Lines{"4", "47"}));
    EXPECT_EQ(At(2, 0).healRequired, 4);
    EXPECT_EQ(At(5, 0).tileType, Symbol("sand"));

    Pick("Terrain", "Super dry");
    Play("tapcell 0 0; tapcell 1 0; gui-click \"Remove dry\"; tapcell 1 0; gui-click \"Remove tiles\"; tapcell 0 1");
    EXPECT_EQ(EditorInfoLayers::HealLabel(At(0, 0)), "Super \n dry");
    EXPECT_FALSE(flower.view->IsLocked());
    EXPECT_FALSE(Terrain().HasCell({0, 1, 0}));

    // With a tool in hand, a finger draws and the wheel zooms. While Control is held, a finger moves the view.
    CameraController& camera = *Stage().cameraController;
    const Vector3 place = camera.Position();
    const float zoom = camera.Zoom();
    // The tool in hand still removes tiles, so this stroke is a change, which the shortcut then
    // takes back.
    Stroke("0 0 1 0");
    EXPECT_EQ(camera.Position(), place);
    Play("key Control Z");
    Input::Current().TurnWheel(-2);
    Play("wait 0.5");
    EXPECT_GT(camera.Zoom(), zoom);
    Input::Current().TurnWheel(2);
    Play("wait 0.5");

    // Control stays down from here on. The drag makes no step, and so the next undo reaches the
    // removal of 0:1.
    Input::Current().PressKey(Key::Control);
    Stroke("0 0 2 2");
    Play("key Control Z");
    EXPECT_TRUE(Terrain().HasCell({0, 1, 0}));
    // Seven taps and strokes changed the ground, and the shortcut took back two of them.
    EXPECT_EQ(UndoAll(), 5);
    EXPECT_EQ(Terrain().CellsCount(), 49);
}

TEST_F(EditorTools, AStrokeOfOneFrameMissesNoCellOnItsWay) {
    Pick("Terrain", "Dry ground");
    // With no duration the pointer jumps from one end to the other, so the brush has to fill in
    // the cells between.
    Play("dragcell -3 2 3 2 0 0");
    for (int x = -3; x <= 3; ++x) EXPECT_EQ(At(x, 2).healRequired, 1) << x;
}

TEST_F(EditorTools, PaintAllColoursEveryCellInOneStepAndKeepsItsKind) {
    Pick("Terrain", "Draw tiles");
    // The one sand cell takes the new colour but stays sand, which leaves 48 of the 49 cells as
    // grass:2.
    Play("gui-click sand:0; tapcell 0 0; gui-click grass:2; gui-click \"Paint all\"");
    EXPECT_EQ(Play("gui \"grass:2 cells\""), Lines{"48"});
    EXPECT_EQ(At(0, 0).tileType, Symbol("sand"));
    EXPECT_EQ(At(0, 0).colorId, 2);
    EXPECT_EQ(UndoAll(), 2);
}

TEST_F(EditorTools, WhatWasTypedWithoutEnterCountsBeforeAClickOnTheBoard) {
    Pick("Terrain", "Dry ground");
    Play("gui-click \"heal required\"; type 50; tapcell 2 2");
    EXPECT_EQ(At(2, 2).healRequired, 50);

    const GameEntity& basket = *Layer().Create("EggsBasket_1_0", {0, 0, 0});
    Layer().Create("EggsBasket_1_0", {2, 0, 0});
    const std::string storage = (*basket.description.storages.begin()).key;
    Pick("Entities", "Components");
    // The text is typed for the first basket, and then the second is tapped. It must be stored in
    // the first before the selection changes, and it is kept although it is no usable formula.
    Play(fmt::format("tapcell 0 0; gui-click -{}; type Coinn_1; tapcell 2 0; tapcell 0 0; frames 2", storage));
    EXPECT_EQ(basket.Get<Storehouse>()->contentFormulaOverrides[storage], "Coinn_1");
    EXPECT_THAT(Play("gui"), testing::Contains(testing::HasSubstr("cannot use this formula")));
}

TEST_F(EditorTools, WhatWasTypedWithoutEnterIsSavedByTheShortcutAndAtTheEnd) {
    Play("gui-click \"World tab\"; gui-click \"World bounds width\"; type 9; key Control S");
    EXPECT_FALSE(Stage().IsDirty());
    EXPECT_EQ(Stage().world.bounds.Size().x, 9);
    Play("gui-click \"World bounds width\"; type 12; frames 1");
    // Opens the editor anew while the field still has the unfinished text, so the 12 must have
    // been saved on the way out.
    Open();
    EXPECT_EQ(Stage().world.bounds.Size().x, 12);
}

TEST_F(EditorTools, TheHistoryKeepsTwentySnapshotsAndDropsWhatWasUndone) {
    for (int x = 0; x < 21; ++x) {
        Terrain().UpdateCell({.position = {x, 9, 0}});
        Stage().OnChange();
    }
    // The newest of the twenty snapshots is the current world, so 19 steps can be undone. Of 49 +
    // 21 = 70 cells that leaves 51.
    EXPECT_EQ(UndoAll(), 19);
    EXPECT_EQ(Terrain().CellsCount(), 51);
    Stage().Redo();
    EXPECT_EQ(Terrain().CellsCount(), 52);
    // A change after a redo cuts off the snapshots ahead. Three are left, the oldest, the redone
    // one and this one, and so two steps can be undone.
    Stage().OnChange();
    EXPECT_FALSE(Stage().history.CanRedo());
    EXPECT_EQ(UndoAll(), 2);
}

TEST_F(EditorTools, EntitiesArePlacedSwappedAndErasedButMistStays) {
    for (const char* type : {"Coin_1", "Keeper_1_1", "Mist"}) Layer().Create(type, {0, 0, 0});
    Layer().Create("Coin_2", {2, 0, 0});
    Pick("Entities", "Create entity");
    // The new flowerbed replaces the coin and the keeper at 0:0 but not the mist. At 4:0 there is
    // no ground, so nothing is placed.
    Play("gui-click Flowerbed; gui-click Flowerbed_2; tapcell 0 0; tapcell 4 0");
    EXPECT_THAT(Things(), ElementsAre("Mist 0:0", "Coin_2 2:0", "Flowerbed_2 0:0"));

    Pick("Entities", "Move entity");
    // The flowerbed and the coin change places. The second stroke ends where there is no ground,
    // and the flowerbed stays at 2:0.
    Stroke("0 0 2 0");
    Stroke("2 0 5 0");
    EXPECT_THAT(Things(), ElementsAre("Mist 0:0", "Coin_2 0:0", "Flowerbed_2 2:0"));
    Play("gui-click flying");
    // With "flying" on, the stroke takes the mist, not the coin in the same cell, and leaves it at
    // 4.3 without snapping or needing ground.
    Stroke("0 0 4.3 1");
    EXPECT_NEAR(Layer().GetEntities().at(0)->Position().x, 4.3, 0.05);

    Pick("Entities", "Remove entity");
    // The mist at 4:1 withstands the tool, the flowerbed comes back by the undo, and the coin at
    // 0:0 is the one that goes. The last two clicks hide contents and dryness.
    Play("tapcell 4 1; tapcell 2 0; gui-click Undo; tapcell 0 0; gui-click Contents; gui-click Dry");
    EXPECT_THAT(Things(), ElementsAre("Mist 4:1", "Flowerbed_2 2:0"));
    EXPECT_FALSE(Layer().GetEntities().at(1)->view->Visible());
    EXPECT_FALSE(Stage().Object().FirstInTree<TilemapDrawer>()->Config().dryVisible);
}

TEST_F(EditorTools, ComponentsMakeTheWorldDirtyAndAreClonedAsCopies) {
    const GameEntity& basket = *Layer().Create("EggsBasket_1_0", {0, 0, 0});
    const std::string storage = (*basket.description.storages.begin()).key;
    Pick("Entities", "Components");
    Play("tapcell 0 0");
    EXPECT_FALSE(Stage().IsDirty()) << "it was only looked at";
    Play(fmt::format("gui-type -{} Coin_1*2", storage));
    EXPECT_TRUE(Stage().IsDirty());
    // The empty id is not taken over: the clone below still has "prize".
    Play("gui-click \"Interactive object\"; gui-type id prize; gui-type id \"\"");

    Terrain().UpdateCell({.healRequired = 5, .healSpent = 2, .position = {1, 0, 0}});
    Pick("Terrain", "Select cells");
    Stroke("-1 0 2 0");
    // Counts what is still to be healed: 5 required less 2 spent.
    EXPECT_EQ(Play("tapcell 2 0; gui \"Selected heal count\""), Lines{"3"});
    Play("gui-click \"Clone selection\"; tapcell 0 5");
    EXPECT_THAT(Things(), ElementsAre("EggsBasket_1_0 0:0", "EggsBasket_1_0 0:5"));
    EXPECT_EQ(At(1, 5).healRequired, 5);

    const GameWorldState state = Stage().GetCurrentWorldCopy().initialState;
    // The clone has an id of its own, under which the saved state must hold its own interactive
    // entry and formula.
    const std::string clone = Layer().GetEntities().at(1)->id;
    EXPECT_EQ(state.interactives.map.Find(clone)->id, "prize");
    EXPECT_EQ(*state.entities.storage.map.Find(clone)->contentFormulaOverrides.Find(storage), "Coin_1*2");
}

TEST_F(EditorTools, AWideStrokeSelectsEachCellOnItsWay) {
    for (int x = -3; x <= 3; ++x) Terrain().UpdateCell({.healRequired = 1, .position = {x, 0, 0}});
    Pick("Terrain", "Select cells");
    Play("gui-click \"brush width\" 0.44");
    // The wide brush passes over the same cells several times. They must stay selected and count
    // once, so seven cells that need 1 each give 7.
    Stroke("-3 0 3 0");
    EXPECT_EQ(Play("gui \"Selected heal count\""), Lines{"7"});
}

TEST_F(EditorTools, TestPlayGivesBackTheToolWithWhatItPlacesAndTheView) {
    Pick("Entities", "Create entity");
    Play("gui-click Flowerbed; gui-click Flowerbed_2; look 2 1 3; gui-click \"Test level\"; wait 1; click exit/button");
    // Taps without choosing anything again, so tool and flowerbed must have outlasted the test
    // play.
    Play("wait 1; tapcell 2 1");
    EXPECT_THAT(Things(), ElementsAre("Flowerbed_2 2:1"));
    EXPECT_NEAR(Stage().cameraController->Zoom(), 3, 0.01);
}

TEST_F(EditorTools, WhatIsTypedAboutAThingIsUndoneAndRedone) {
    const GameEntity& basket = *Layer().Create("EggsBasket_1_0", {0, 0, 0});
    const std::string storage = "-" + (*basket.description.storages.begin()).key;
    Pick("Entities", "Components");
    // The field is opened anew for each formula, so the two texts are two steps.
    for (const char* formula : {"Coin_1", "Coin_2"}) Play(fmt::format("tapcell 0 0; gui-type {} {}", storage, formula));
    EXPECT_EQ(Play("gui-click Undo; gui " + storage), Lines{"Coin_1"});
    EXPECT_EQ(Play("gui-click Redo; gui " + storage), Lines{"Coin_2"});
    EXPECT_EQ(UndoAll(), 2);
}

TEST_F(EditorTools, ALargeThingIsHeldWhereItIsTouched) {
    Layer().Create("TerritoryKey_Gazebo", {1, 1, 0});
    Pick("Entities", "Move entity");
    // The thing stands at 1:1 but also covers 0:0. A tap there must not pull it to the pointer,
    // and a drag by one cell moves it by one cell.
    Play("tapcell 0 0");
    EXPECT_THAT(Things(), ElementsAre("TerritoryKey_Gazebo 1:1"));
    Stroke("0 0 1 0");
    EXPECT_THAT(Things(), ElementsAre("TerritoryKey_Gazebo 2:1"));
}

TEST_F(EditorTools, NoSignOfALandmarkIsInTheWayOfABrush) {
    Layer().Create("TerritoryKey_Gazebo", {-1, -1, 0});
    Pick("Terrain", "Super dry");
    // The taps follow the diagonal across the landmark at -1:-1, and each must reach the ground
    // beneath.
    for (int step = -3; step <= 3; ++step) {
        Play(fmt::format("tapcell {0} {0}", step));
        EXPECT_EQ(EditorInfoLayers::HealLabel(At(step, step)), "Super \n dry") << step;
    }
}

TEST_F(EditorTools, ATileFileCarriesALargeThingIntoAnotherWorld) {
    const GameEntity& home = *Layer().Create("TerritoryKey_Gazebo", {0, 0, 0});
    // In a single cell the thing would not show whether a large one is carried over whole.
    ASSERT_GT(home.description.size.x, 1);
    Play("gui-click \"Transfer tab\"; gui-click \"brush width\" 0.56; gui-click \"brush height\" 0.56; tapcell 0 0");
    // The second saving under the same name is held back with a notice, and giving the name once
    // more confirms it.
    Play("gui-click Save@2; gui-type Answer home; gui-click Save@2; gui-type Answer home; frames 2");
    EXPECT_THAT(Play("gui"), testing::Contains(testing::HasSubstr("home.tiles exists already")));
    Play("gui-type Answer home");
    // Empties the world, so that what is found at the end can only come from the file.
    Stage().ImportWorld({});
    Play("gui-click \"Paste terrain\"; gui-click \"Paste content\"; gui-click Load@2; gui-type Answer missing");
    EXPECT_EQ(log.TakeErrors().size(), 1u);
    // The largest 32-bit integer: adding any positive offset to it would overflow. The file has to
    // be refused whole, which leaves the world unchanged and not dirty.
    WriteFile(data.path / "Assets/far.tiles", R"([{"cell": {"x": 2147483647, "y": 0, "z": 0}, "terrain": {}}])");
    Play("gui-click Load@2; gui-type Answer far");
    EXPECT_THAT(log.TakeErrors(), ElementsAre(testing::HasSubstr("2147483647:0 is too far away")));
    EXPECT_FALSE(Stage().IsDirty());
    Play("gui-click Load@2; gui-type Answer home");
    EXPECT_THAT(Things(), ElementsAre("TerritoryKey_Gazebo 0:0"));
    // The brush of 5 by 5 cells has saved 25.
    EXPECT_EQ(Terrain().CellsCount(), 25);
    EXPECT_TRUE(Stage().IsDirty());
}

TEST_F(EditorTools, MistZonesNeverOverlapAndGoWithTheirLastCell) {
    const MistController& zones = *Stage().gameManager->mistController;
    Pick("Mist", "Create mist");
    // The second tap on 2:0 makes no second zone there, so the zone at 0:0 is number 1 in the
    // list.
    Play("tapcell 2 0; tapcell 2 0; tapcell 0 0; gui-click \"Draw mist\"");
    Stroke("0 0 3 0");
    Stroke("0 0 1 0");
    // The stroke passed 2:0, but that cell belongs to the other zone and stays with it. Drawing
    // again over its own cells removes none.
    EXPECT_THAT(zones.GetItems().at(1)->GetInfluence(),
                UnorderedElementsAre(Cell(0, 0, 0), Cell(1, 0, 0), Cell(3, 0, 0)));

    Play(
        "gui-choose \"Mist names\" MistGazebo_02; gui-type \"Mist name@2\" MistGazebo_02; gui \"Territory not found\"");
    EXPECT_EQ(Stage().GetCurrentWorldCopy().initialState.territories.at(0).name, "Gazebo");
    Play("gui-click Draw/Erase");
    // Erases the last cells of the second zone, and its mist goes with them.
    Stroke("0 0 3 0");
    EXPECT_THAT(Things(), ElementsAre("Mist 2:0"));
    Play("gui-click \"Remove mist\"; tapcell 1 0; tapcell 2 0");
    EXPECT_EQ(zones.NumItems(), 0);
    EXPECT_EQ(UndoAll(), 6);
}

TEST_F(EditorTools, SceneryAndWorldSettingsAreStepsOnlyWhenTheyChangeTheWorld) {
    Pick("Scenery", "Scenery parts");
    Play("gui-click Remove; gui-click Add; gui-type order 7");
    const EnvironmentPartView& part = *Stage().environment->GetParts().at(0);
    const Vector3 before = part.Object().Position();
    // At this view a drag of 75 pixels moves the part by one unit.
    Play("tap 800 445; drag 800 445 875 445 0.1 0");
    EXPECT_NEAR(part.Object().Position().x - before.x, 1, 0.01);
    EXPECT_EQ(Stage().GetCurrentWorldCopy().environment.parts.at(0).order, 7);

    // The typed zoom is not part of the world until it is applied to the camera, and then it is
    // limited to 200.
    Play("gui-click Save; gui-click \"World tab\"; gui-type \"Camera Zoom\" 500");
    EXPECT_FALSE(Stage().IsDirty());
    Play("gui-click \"apply to camera\"; gui-type \"World bounds width\" 12; gui-type \"World bounds x\" -5");
    const GameWorldConfig world = Stage().GetCurrentWorldCopy();
    EXPECT_EQ(world.initialState.camera.zoom, 200);
    // The left edge is at -5 and the width is 12, so the right edge is at 7.
    EXPECT_EQ(world.bounds, (Rect{{-5, -9}, {7, 9}}));
    // The steps are the added part, its order, its move, the applied camera, the width and the x.
    // The Remove and the typed zoom add none.
    EXPECT_EQ(UndoAll(), 6);
}

TEST_F(EditorTools, QuestsAreNumberedAnewAndTheirFiltersComposedByClicks) {
    Play("gui-click \"Quests tab\"; gui-click \"+ Quest\"; gui-click \"+ Quest\"; gui-type Count@2 5000");
    // Removes the first quest, so the second becomes main/0. Its typed count of 5000 has been
    // limited to 1000.
    Play("gui-click \"Remove Quest\"; gui-choose Action merge; gui-click \"+ Chain\"; gui-click \"+ Chain\"");
    Play("gui-click Filter...; gui-type search FLOWERBED; gui-click Flowerbeds; gui-click Flowerbed_1; gui-click OK");
    // The second dialog drops a type but is cancelled, so the filter stays as the first dialog
    // left it.
    Play("gui-click Filter...; gui-click \"Flowerbed_1 ×\"; gui-click Cancel");
    const GameQuestData& quest = Stage().world.mainQuest.quests.at(0);
    EXPECT_EQ(fmt::format("{} {} {} {}", quest.UID().ToString(), quest.action, quest.count, quest.filter),
              "main/0 merge 1000 Flowerbed_1,$Flowerbeds");
    EXPECT_EQ(Stage().world.quests.at(1).id, "Quest_2");
    // Two quests, the count, the removal, the action, two chains and one confirmed filter make
    // eight.
    EXPECT_EQ(UndoAll(), 8);

    EntityFilterEditorDialog dialog;
    // Text that goes into the dialog must come out unchanged, even with a comma at its end.
    for (const char* filter : {"", "a,$b,#c:2", "$berries:3", "#berries", "#berries:2+", "a,"}) {
        dialog.SetValue(filter);
        EXPECT_EQ(dialog.GetValue(), filter);
    }
    dialog.SetValue("#c:2+");
    // The group that is there already keeps its "2+", and the new one starts with level 1.
    for (const char* group : {"c", "d"}) dialog.AddItem(EntityFilterEditorDialog::Kind::Group, group);
    EXPECT_EQ(dialog.GetValue(), "#c:2+,#d:1");
    EXPECT_EQ(dialog.Results(EntityFilterEditorDialog::Kind::Type).size(), 15u);
}

TEST_F(EditorTools, TheInspectorSaysWhyAQuestOrTheMistBrushWouldNotWork) {
    // The rows build on each other, so their order matters. Each gives commands, a text, and
    // whether the panel shows that text afterwards.
    const std::tuple<const char*, const char*, bool> steps[] = {
        {"gui-click \"Quests tab\"; gui-click \"+ Quest\"", "Choose an action", true},
        {"gui-choose Action get", "Choose an action", false},
        {"gui-type Filter Coin_1,", "cannot read this filter", true},
        {"gui-type Filter $Flowerbeds:x", "cannot read this filter", true},
        {"gui-type Filter $Flowerbeds:2+", "cannot read this filter", false},
        {"gui-click \"Mist tab\"; gui-click \"Draw mist\"", "Create a mist first", true},
        {"gui-click \"Create mist\"; tapcell 0 0; tapcell 2 0; gui-click \"Draw mist\"", "Pick the zone", false},
        {"gui-click Undo", "Pick the zone", true}};
    // The two frames let the panel draw itself with the new state before it is read.
    for (const auto& [commands, text, shown] : steps) {
        Play(fmt::format("{}; frames 2", commands));
        EXPECT_EQ(testing::Value(Play("gui"), testing::Contains(testing::HasSubstr(text))), shown) << commands;
    }
}

TEST_F(EditorTools, AnEntityBagTakesTheLowerOfTwoEqualRows) {
    struct Bag : ToolWindow {
        void OnGui() override {
            ImGui::SetNextWindowPos({500, 100});
            ImGui::SetNextWindowSize({300, 400});
            ImGui::Begin("bag");
            // Drawn every frame, but the count grows only in frames in which the panel reports a
            // change.
            changes += EditorSettingsPanel::DrawEntityBag(rows);
            ImGui::End();
        }
        EditorSettingsPanel::EntityBagRows rows;
        int changes = 0;
    };
    Bag& bag = Stage().Object().Add<Bag>();
    // Both rows start with the same entity and the amount 1. In the lower row -1 changes nothing
    // and +1 makes it 2, while the amount typed next goes to the upper row.
    Play("frames 2; gui-click \"+ Entity\"; gui-click \"+ Entity\"; gui-click -1@2; gui-click +1@2");
    Play("gui-type Amount 7");
    EXPECT_EQ(bag.rows.at(0).second, 7);
    const auto value = EditorSettingsPanel::ToBag(bag.rows);
    // Equal rows become one entry with the lower amount of 2, neither the 7 above it nor their
    // sum.
    EXPECT_EQ(value.Count(), 1);
    EXPECT_EQ((*value.begin()).value, 2);
    // Two added rows, the +1 and the typed amount.
    EXPECT_EQ(bag.changes, 4);
}

TEST(EditorGizmo, OutlinesTheUnionOfTheCells) {
    // Shared edges vanish and edges in one line join, so a block of four has 4 lines like a single
    // cell, and an L of three has 6. Two cells that touch at a corner have 8 edges, of which two
    // pairs join, which leaves 6.
    const std::pair<Cells, std::size_t> cases[] = {{{}, 0},
                                                   {{{0, 0, 0}}, 4},
                                                   {{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}}, 4},
                                                   {{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, 6},
                                                   {{{0, 0, 0}, {1, 1, 0}}, 6}};
    for (const auto& [cells, lines] : cases) EXPECT_EQ(OutlineOf(cells).size(), lines) << cells.size();
}

}  // namespace
