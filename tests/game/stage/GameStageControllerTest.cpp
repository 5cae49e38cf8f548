/*
 * Runs the whole game through scripted commands and checks what of a world, the purse and pending
 * rewards survives leaving, quitting, killing, failed saves and damaged save text. Most tests take
 * a fingerprint of the garden, end or leave the game in some way, and compare the fingerprint
 * after the next start. Others edit the stored slots between starts, or hook controllers and
 * listeners into the running stage.
 */
#include "game/stage/GameStageController.h"

#include <unistd.h>

#include <random>
#include <set>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/content/Content.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/persistence/SaveFileHandler.h"
#include "game/core/BaseGameController.h"
#include "game/core/GameManager.h"
#include "game/core/GameWorldState.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/TechEntities.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/player/ProfileManager.h"
#include "levels/GardenController.h"
#include "tests/fixtures/Board.h"
#include "tests/support/GameTest.h"
#include "tests/support/RunningDriver.h"

using namespace Game;
using testing::Contains;

namespace {

// Stage() looks up the current controller on every call, because going to a level or restarting
// changes which one that is.
struct Stages : GameTest {
    static GameStageController& Stage() { return *GameStageController::current; }

    // Each with what it holds.
    static Lines Orbs() {
        Lines orbs;
        for (const Orb* orb : Stage().gameManager->contentLayer->GetItems<Orb>()) {
            // Gives one line for each orb, such as "Orb: Coin_1 Coin_2". The tests compare whole
            // lists, so the order of orbs and of their contents counts.
            orbs.push_back(orb->entity->Type().ToString() + ':');
            for (const EntityType type : orb->entity->Get<Storehouse>()->First()->FirstPackPreview())
                orbs.back() += ' ' + type.ToString();
        }
        return orbs;
    }

    // Changes the JSON of a slot before the next start has read the world, and gives the slot's new text.
    static std::string Edit(const std::string& id, std::string_view from, std::string_view to) {
        // The expectation makes a test fail here when the saved JSON no longer contains the text
        // to replace, instead of passing on an unedited slot. The result is read straight from the
        // preferences, so it is the slot as stored and can be compared with the files kept aside.
        const Orvalib::SaveFileHandler slot(id);
        EXPECT_THAT(slot.Load().value(), testing::HasSubstr(from));
        slot.Save(ReplaceAll(slot.Load().value(), from, to));
        return Preferences::Current().GetString(id);
    }

    Lines KeptAside() const {
        Lines texts;
        std::error_code none;
        // With an error code, a folder that does not exist yet gives an empty list instead of an
        // exception.
        for (const auto& file : std::filesystem::directory_iterator(data.path / "unreadable", none))
            texts.push_back(ReadFile(file));
        return texts;
    }
};

TEST_F(Stages, TheGardenIsAsItWasLeftHoweverThePlayerGoes) {
    // Changes the garden under a saving mask and returns its fingerprint. The mask is reset before
    // returning, so that the way out tried next can save the change.
    const auto change = [&] {
        Play("start");
        Stage().persistence->SetSavingMask(SaveRequestType::Nothing);
        const std::string changed = Play("bustle 1").back();
        Stage().persistence->ResetSavingMask();
        return changed;
    };
    std::string changed = change();
    EXPECT_EQ(Play("level 1; leave; fingerprint").back(), changed);

    changed = change();
    Quit();
    EXPECT_EQ(Play("fingerprint").back(), changed);

    changed = change();
    // The save has to be made while the player is away, since the game is killed afterwards.
    Play("away 60");
    Kill();
    EXPECT_EQ(Play("fingerprint").back(), changed);

    changed = change();
    // Nothing is left or paused here, so a save must come by itself within 5.1 seconds.
    Play("wait 5.1");
    Kill();
    EXPECT_EQ(Play("fingerprint").back(), changed);
}

TEST_F(Stages, AllRequestsOfAFrameAreOneSaveAndTheMaskDropsSome) {
    // SaveTo runs as part of saving the world, so its calls count the saves.
    struct Counter : BaseGameController {
        void SaveTo(GameWorldState&) override { ++saves; }
        int saves = 0;
    };
    Play("start");
    Counter& counter = *Stage().gameManager->AddController<Counter>();
    const auto savesAfter = [&](SaveRequestType type) {
        // All ten requests fall before the next frame. The exchange also sets the count back to 0
        // for the next call.
        for (int i = 0; i < 10; ++i) Stage().Save(type);
        Play("frames 3");
        return std::exchange(counter.saves, 0);
    };
    EXPECT_EQ(savesAfter(SaveRequestType::Game), 1);
    Stage().persistence->SetSavingMask(SaveRequestType::Scenario);
    EXPECT_EQ(savesAfter(SaveRequestType::Game), 0);
    EXPECT_EQ(savesAfter(SaveRequestType::Scenario), 1);
    // A request of type Nothing still gets through a mask of Scenario, unlike one of type Game.
    EXPECT_EQ(savesAfter(SaveRequestType::Nothing), 1);
}

TEST_F(Stages, AWorldThatCannotBeSavedKeepsItsLastWholeSaveWithThePurseOfThatTime) {
    // Throwing from one controller makes the save of the whole world fail, until a test clears the
    // flag.
    struct Failing : BaseGameController {
        void SaveTo(GameWorldState&) override {
            if (fails) throw std::runtime_error("no save");
        }
        bool fails = true;
    };
    // The controller is added to the manager of the current world, so it has to be added again
    // after each restart.
    const auto breakSaving = [&]() -> Failing& { return *Stage().gameManager->AddController<Failing>(); };
    const Lines whole = Play("start; wallet Coin 5; bustle 1; frames 2; fingerprint; wallet Coin");
    const auto state = [&] { return Play("fingerprint; wallet Coin"); };

    breakSaving();
    Play("wallet Coin 6; bustle 3; frames 2");
    Quit();
    // The purse was 6 when the game quit, but it comes back as 5 together with the garden of that
    // time: a newer purse beside an older garden would give coins without what was paid for them,
    // or the reverse.
    EXPECT_EQ(state(), (Lines{whole.front(), "5"}));

    Failing& failing = breakSaving();
    Play("wallet Coin 7; bustle 1");
    // Once the controller stops throwing, the next save must succeed and carry the changes made
    // while saving failed.
    failing.fails = false;
    Play("bustle 1; frames 2");
    const Lines mended = state();
    Kill();
    EXPECT_EQ(state(), mended);

    breakSaving();
    // The failing controller stays behind with the garden. The level can save, so the purse of 8
    // lasts, while the garden is still the mended one.
    Play("wallet Coin 8; level 1; frames 2");
    Kill();
    EXPECT_EQ(Play("start; leave; fingerprint; wallet Coin"), (Lines{mended.front(), "8"}));
    EXPECT_THAT(log.TakeErrors(), Contains("The world Garden cannot be saved: its last whole save stays"));
}

TEST_F(Stages, ASaveIsKeptAsideBeforeALoadDropsAnythingOfIt) {
    Play("start; spawn Shell_4 0 0; garden");
    Start();
    EXPECT_EQ(KeptAside(), Lines{});
    // Renaming the key "map" leaves Shell_4 without data it needs, so the next load drops it. The
    // copy kept aside must equal the whole edited text, which is only possible if it is made
    // before anything is dropped.
    const std::string garden = Edit("Garden", R"("layerInteraction":{"map":{)", R"("layerInteraction":{"none":{)");
    Play("start");
    EXPECT_THAT(log.TakeErrors(), Contains("Exclude broken entity from save file: Shell_4"));
    EXPECT_EQ(KeptAside(), Lines{garden});
}

TEST_F(Stages, WildNumbersInASaveAreBounded) {
    Play("start; wallet Coin 3; garden; frames 1");
    Edit("profile", R"("levelRewards":{"keys":[],"values":[]})",
         R"("levelRewards":{"keys":["Coin_0"],"values":[2147483647]})");
    Edit("profile", R"("sessionNumber":1)", R"("sessionNumber":2147483647)");
    Edit("sessionTracker", R"("index":1)", R"("index":2147483647)");
    Preferences::Current().SetInt("loadingTooltips", INT_MAX);
    Start();
    // The garden is edited after Start() and before "stage", which is when the world gets read.
    Edit("Garden", R"("size":{"x":2,"y":2})", R"("size":{"x":2147483647,"y":2})");
    Edit("Garden", R"("SnapTarget":{"x":1,)", R"("SnapTarget":{"x":-2147483648,)");
    Edit("Garden", R"("position":{"x":2,)", R"("position":{"x":2147483647,)");
    Edit("Garden", R"("timestamp":1777)", R"("timestamp":-9223371777)");
    EXPECT_EQ(Play("stage; frames 5; wallet Coin"), (Lines{"Garden Garden", "3"}));
    EXPECT_THAT(log.TakeErrors(),
                testing::AllOf(testing::SizeIs(4), testing::Each(testing::HasSubstr("out of range"))));
    // Three slots were edited, profile, sessionTracker and Garden, however many numbers were
    // changed in each.
    EXPECT_EQ(KeptAside().size(), 3u);
}

TEST_F(Stages, AGardenUnderItsOldNameMovesWithTheFirstSave) {
    const std::string played = Play("bustle 2; frames 2; fingerprint").back();
    Quit();
    Start();
    Preferences& store = Preferences::Current();
    // Puts the save back under the lower-case key and removes the new one, so the garden can only
    // be found under its old name.
    store.SetString("garden", store.GetString("Garden"));
    store.DeleteKey("Garden");

    EXPECT_EQ(Play("fingerprint").back(), played);
    // The first load reads the old key. This save has to write the new key and delete the old one
    // before the kill.
    Stage().Save(SaveRequestType::AutoSaving);
    Play("frames 1");
    Kill();
    EXPECT_EQ(Play("fingerprint").back(), played);
    EXPECT_FALSE(Preferences::Current().HasKey("garden"));
}

TEST_F(Stages, RewardsWonElsewhereLieInOrbsAndOutliveAKill) {
    using enum App::ProfileManager::RewardSource;
    Play("level 1");
    App::ProfileManager& profile = *App::AppManager::profile;
    profile.AddRewardEntity("Coin_0", 3, Level);
    profile.AddRewardEntities(EntityTypeList{"TimeChest_0_0", "Coin_1", "TimeChest_1_0"}, LevelExtra);
    profile.AddRewardEntity("Coin_2", 2, LocationEvent);
    // Grouping depends on the source: three Coin_0 of a level share one orb, the extras are split
    // into chests and the rest, and each coin of a location event gets an orb of its own.
    const Lines orbs{"RewardOrb: Coin_0 Coin_0 Coin_0", "TimeChestOrb: TimeChest_0_0 TimeChest_1_0", "Orb: Coin_1",
                     "LocationEventOrb: Coin_2", "LocationEventOrb: Coin_2"};

    // Once before they are handed out, once in the first frame after, and once when nothing is left to hand out.
    Play("frames 1");
    Kill();
    Play("start; leave");
    for (int kills = 0; kills < 2; ++kills) {
        // The lists must match exactly, so a reward saved both as pending and in an orb would show
        // up twice, and one saved in neither place would be missing.
        EXPECT_EQ(Orbs(), orbs);
        Play("frames 1");
        Kill();
        Play("start");
    }
    EXPECT_EQ(Orbs(), orbs);
}

TEST_F(Stages, WhatANewDesignHasNoRoomForWaitsInAnOrbUntilThereIs) {
    // The design is swapped while the player is in a level, so that it is already in place when
    // the garden is loaded on return.
    const auto visit = [&](std::string_view drawing) {
        Play("level 1");
        App::ResourcesProvider::LevelFactory->Garden().SetWorld({.initialState = Board::Design(drawing)});
        Play("leave; frames 2");
        Stage().Validate();
    };
    Play("level 1");
    // Without the old save, the next visit builds the garden from the initial design with its
    // three coins.
    Orvalib::PersistenceManager::Clear({"Garden"});
    visit("Coin_0 Coin_1 Coin_2");
    // The second visit with the same design must not add another orb or repeat the coins.
    for (int visits = 0; visits < 2; ++visits) {
        visit("Coin_0");
        EXPECT_EQ(Orbs(), Lines{"Orb: Coin_1 Coin_2"});
    }

    visit(". . .");
    const GameManager& world = *Stage().gameManager;
    // Room alone does not empty the orb: it takes a click, after which all three coins stand on
    // the free cells under their first ids.
    world.messages->SendMessage(EntityMessage::click, *world.contentLayer->GetEntities(OrbType::Standard).at(0));
    Play("wait 2");
    for (const char* id : {"Coin_0@0,0", "Coin_1@1,0", "Coin_2@2,0"})
        EXPECT_THAT(world.gameFieldController->GetEntities({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}),
                    Contains(world.contentLayer->GetEntity(id)));
}

TEST_F(Stages, TheGardensScoreIsKeptInTheProfile) {
    const auto earn = [&] { Stage().gameManager->terrainLayer->CellUnlockedEvent.Raise({}); };
    Play("start");
    earn();
    const int once = App::AppManager::profile->Score();
    Play("level 1");
    earn();
    Play("leave");
    earn();
    EXPECT_GT(once, 0);
    // Three cells are unlocked, but the one in the level does not count, which leaves twice the
    // score of one. The check above keeps this from passing as 0 equals 0.
    EXPECT_EQ(App::AppManager::profile->Score(), 2 * once);
}

TEST_F(Stages, AWorldIsEnteredAndLeftOnce) {
    Lines heard;
    const auto note = [&](GameStageController& stage) {
        heard.push_back(fmt::format("{} {}", stage.PersistenceKey(), GameStageController::IsWorldActive()));
    };
    const Subscription entering = GameStageController::WorldEnterEvent.Subscribe(note);
    const Subscription leaving = GameStageController::WorldExitEvent.Subscribe(note);
    Play("level 1");
    Stage().ExitWorld();
    Stage().ExitWorld();
    // The garden is entered and left, then the level. The world still counts as active while the
    // exit listeners run, and the second ExitWorld() only warns.
    EXPECT_EQ(heard, (Lines{"Garden true", "Garden true", "level_1 true", "level_1 true"}));
    EXPECT_THAT(log.TakeWarnings(), Contains("Double world exit").Times(1));
}

TEST_F(Stages, TheGardensOwnEnterListenersAreDroppedWhenItIsLeft) {
    Start();
    int first = 0, second = 0;
    // This subscription object lives until the end of the test, so its count stays at 1 only
    // because leaving the garden drops the listener; otherwise the second entry would make it 2.
    const Subscription early = GardenController::WorldEnterEvent().Subscribe([&] { ++first; });
    Play("level 1");
    EXPECT_FALSE(GardenController::Current);
    const Subscription late = GardenController::WorldEnterEvent().Subscribe([&] { ++second; });
    Play("leave; garden");
    EXPECT_EQ(GardenController::Current.Get(), &Stage());
    EXPECT_EQ(std::pair(first, second), std::pair(1, 1));
}

// Each run changes and saves the garden in every frame, and tells what it looked like. The next must open one of these.
TEST_F(Stages, KilledAtAnyMomentTheGardenOpensAsOneOfItsSaves) {
    std::mt19937 chance(std::random_device{}());
    Lines sinceLastOpened;
    std::set<std::string> opened;
    for (int run = 0; run < 6; ++run) {
        // Every run uses the same data folder. Its first line is the garden as opened, and the
        // following ones come from the changes.
        RunningDriver game(data.path, run, "fingerprint; bustle 100000");
        const std::string found = game.ReadLine();
        ASSERT_NE(found, "");
        if (run > 0) EXPECT_THAT(sinceLastOpened, Contains(found));
        // Opening a garden that an earlier run already opened means that nothing saved in between
        // was kept.
        EXPECT_TRUE(opened.insert(found).second) << "a whole run was lost";

        sinceLastOpened.clear();
        for (int frames = 4 + chance() % 6; frames > 0; --frames) sinceLastOpened.push_back(game.ReadLine());
        // A pause of up to 50 milliseconds lets the kill fall at any point of a frame, also in the
        // middle of a save.
        usleep(chance() % 50'000);
        game.Kill();
        // The game may have written and saved more states before it died, so the remaining lines
        // must be read too, or a valid save would look unknown to the next run.
        for (std::string line; !(line = game.ReadLine()).empty();) sinceLastOpened.push_back(line);
    }
}

}  // namespace
