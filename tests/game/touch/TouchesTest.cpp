#include "engine/device/Preferences.h"
#include "tests/support/GameTest.h"

namespace {

// Something that a finger does beside what the player means, or that it must go on doing. The phone has 390 x 844
// pixels, and the cell -2 -5 of a swept garden is in the middle.
struct Case {
    const char* what;
    std::string scene;
    const char* touches;
    const char* question;
    std::string answer;
};

constexpr const char* chosen = "spawn Keeper_5_0 -2 -5; wait 1; tapcell -2 -5";
constexpr const char* notSent = "Keeper_5_0 -2 -5";
constexpr const char* chest = "chest 1; wait 1; click timeChests";
constexpr const char* takeIt = "click round/button; wait 1; quest-done garden_2";  // the next quest can be skipped
constexpr const char* flask = "spawn HealItem_2 -2 -5";
constexpr const char* flowers = "spawn Flowerbed_1 -2 -5; spawn Flowerbed_1 -2 -3; spawn Flowerbed_1 -1 -3";
constexpr const char* apart = "Flowerbed_1 -2 -5, Flowerbed_1 -2 -3, Flowerbed_1 -1 -3";
constexpr const char* shelf =  // it opens at the first card and then leads to one that is new
    "wallet Gem 500; quest-pass garden_1 34; quest-pass garden_2 10; wait 2; key Escape; wait 1; key Escape";
constexpr const char* landmark =  // its sign opens by itself
    "design garden; unmist MistGazebo_01; unmist MistGazebo_02; look 3 2 5";
constexpr const char* plants = "spawn Grass_2 -2 -5; spawn Grass_2 -1 -6; spawn Keeper_1_1 0 -3; wait 3; look -2 -5 12";

const Case cases[] = {
    // Looking around
    {"a swipe after a look at an egg", chosen, "drag 195 300 150 250 0.3", "entities Keeper_5_0", notSent},
    {"a pinch after it", chosen, "pinch 195 300 1.5", "entities Keeper_5_0", notSent},
    {"a swipe that begins on a thing", flowers, "rate 30; dragcell -2 -5 -3 -5 0.2 0", "camera; entities Flowerbed_1",
     std::string("3.33 -1.82 zoom 5.00, ") + apart},
    {"the mouse's other button on a thing", flowers,
     "press 195 422 -2; wait 0.7; move 195 472 -2; move 195 522 -2; wait 0.3; release 195 522 -2",
     "camera; entities Flowerbed_1", std::string("2.12 -1.36 zoom 5.00, ") + apart},
    {"the mouse's other button on a price in the garden", landmark,
     "press 195 160 -2; move 195 210 -2; move 195 260 -2; wait 0.3; release 195 260 -2", "camera; wallet Gem",
     "0.71 3.73 zoom 5.00, 50"},
    {"a drag from a thing where a hand pulls the land",
     "spawn Flowerbed_1 5 3 3; spawn Statue_1 -2 -5 30; arrows merge3 Flowerbed_1; wait 22", "drag 215 290 205 490 0.3",
     "camera", "2.24 -0.18 zoom 5.00"},
    {"a tap on the ground", chosen, "tap 195 300; wait 1", "count Keeper_5_0; entities Keeper_5_0",
     "1, Keeper_5_0 0 -3"},

    // A second tap, on what the first has opened
    {"a piggy bank", "spawn PiggyBank_0 -2 -5; look 0 -3 5", "tap 195 540; wait 0.2; tap 195 540", "wallet Gem", "50"},
    {"a piggy bank, thrice", "spawn PiggyBank_0 -2 -5; look 0 -3 5",
     "tap 195 540; wait 0.3; tap 195 540; wait 0.3; tap 195 540", "wallet Gem", "50"},
    {"a dome", "twin Flowerbed_5 -2 -5; look 0 -3 5", "tap 195 540; wait 0.2; tap 195 540", "wallet Gem", "50"},
    {"a keeper's bed", "spawn CreatureHome_0 -2 -5; spawn Keeper_1_1 -1 -4; wait 1; tire; wait 6; look 0 -3 5",
     "tap 195 540; wait 0.2; tap 195 540", "wallet Gem", "50"},
    {"the map", "screen 844 390", "tap 45 345; wait 0.4; tap 45 345; wait 2; screen 390 844", "stage", "Garden Garden"},
    {"the map, thrice", "screen 844 390",
     "tap 45 345; wait 0.1; tap 45 345; wait 0.1; tap 45 345; wait 2; screen 390 844", "stage", "Garden Garden"},
    {"no energy", "wallet Energy 0; click startLevelBtn", "tap 129 643; wait 0.2; tap 195 543", "wallet Gem", "50"},
    {"no energy, on and on", "screen 500 500; wallet Energy 0; click startLevelBtn",
     "tap 180 428; wait 0.4; tap 180 428; wait 0.4; tap 180 428; wait 0.4; tap 180 428; wait 0.4; tap 180 428",
     "dialogs; wallet Gem", "LevelMapDialog EnergyDialog, 50"},

    // A button in the place of another
    {"Open now for Start", chest, "tap 83 475; wait 0.2; tap 83 475; wait 2; tap 83 475", "wallet Gem", "50"},
    {"Skip for Take it, and Sure", takeIt, "tap 278 264; wait 1.2; tap 278 264; wait 0.4; tap 196 264", "wallet Gem",
     "50"},
    {"Take two for Start", "dialog TimeLevelRewardDialog", "tap 270 543", "wallet Gem", "50"},
    {"More time for Start", "dialog TimeLevelBuyTimeDialog", "tap 270 543", "wallet Gem", "50"},
    {"Take two for Take it", "dialog TimeLevelRewardDialog", "tap 285 548; wait 0.5; tap 270 548",
     "wallet Gem; dialogs", "50, "},
    {"Bring it home for Go on", "screen 844 390; level 2; quest-done main; wait 6",
     "tap 422 336; wait 1.2; tap 422 336", "dialogs", "ChooseRewards"},
    {"a price in gems, on and on towards Sure", "wallet Gem 500; click market",
     "tap 205 440; wait 0.3; tap 205 434; wait 0.3; tap 205 426; wait 0.3; tap 205 418", "wallet Gem", "500"},
    {"Finish now, on and on towards Sure", landmark,
     "tap 195 160; wait 0.3; tap 195 153; wait 0.3; tap 195 145; wait 0.3; tap 195 137", "wallet Gem", "50"},
    {"Finish now right above the lower buttons, and again beside that",
     "design garden; look 3 2 5; wait 0.5; drag 60 300 60 700 0.5 0.3; wait 0.5; drag 60 300 60 520 0.5 0.3; wait 0.5; "
     "unmist MistGazebo_01; unmist MistGazebo_02; wait 1",
     "tap 150 757; wait 1.5; tap 190 757", "wallet Gem", "50"},
    {"Sure, twice", "wallet Gem 500; click market", "tap 205 452; wait 0.6; tap 190 403; wait 0.2; tap 190 403",
     "wallet Gem; dialogs", "380, Market"},
    {"Sure for another landmark", landmark, "tap 195 160; level 1; garden; look 3 2 5; wait 1; click progressBar",
     "labels reworkBarView/tooltip", "Double tap to send keepers, Finish now, 10"},
    {"a flick on a price", "wallet Coin 500; click market", "drag 77 466 77 460 0.1 0; drag 77 466 77 440 0.1 0",
     "wallet Coin", "500"},
    {"a price on a shelf that moves by itself", shelf, "click market; wait 0.4; tap 116 452; wait 0.8; tap 88 403",
     "wallet Gem", "500"},
    {"Sell for another thing",
     "spawn HealItem_2 -2 -5; spawn Flowerbed_2 1 1; spawn Flowerbed_4 3 0; "
     "look 1.6 0.8 5; wait 1; tapcell 1 1",
     "tapcell 3 0; wait 0.1; tap 328 705", "count HealItem_2", "1"},

    // What lies behind
    {"a flask behind a dialog", "spawn HealItem_2 -2 -5; click settings", "tap 368 276; wait 0.1; tap 195 400",
     "dialogs; count HealItem_2", ", 1"},
    {"a button behind a dialog", "click settings", "tap 368 276; wait 0.1; tap 356 75", "dialogs", ""},
    {"a gliding garden", flask, "drag 195 250 195 350 0.1 0; wait 0.1; tap 195 540", "count HealItem_2", "1"},
    {"a garden at rest", flask, "tap 195 400", "count HealItem_2", "0"},
    {"precious dew that no land needs, on and on", "spawn HealItem_3 -2 -5",
     "tap 195 400; wait 0.3; tap 195 400; wait 0.3; tap 195 360", "count HealItem_3", "1"},

    // A drag that is broken off
    {"a palm", flowers, "carry -2 -5 -3 -3; press 300 700 1; release 300 700 1; drop", "entities Flowerbed_1", apart},
    {"a palm on a button, when the finger has come back", flowers,
     "press 195 422; wait 0.1; move 95 322; wait 0.2; move 199 426; wait 0.2; press 345 792 1; wait 0.2; "
     "release 345 792 1; release 199 426",
     "dialogs; entities Flowerbed_1", std::string(", ") + apart},
    {"a call", flowers, "carry -2 -5 -3 -3; away 3; drop", "entities Flowerbed_1", apart},
    {"a turned screen", flowers, "carry -2 -5 -3 -3; screen 844 390; drop; screen 390 844", "entities Flowerbed_1",
     apart},

    {"the result of a merge, as soon as it shows",
     "look -2 -5 6; spawn Flowerbed_1 -2 -5; spawn Flowerbed_1 -2 -4; spawn Flowerbed_1 -1 -2; wait 2",
     "drag 95 324 95 373 0.25 0.05; wait 0.4; drag 95 373 295 373 0.25 0.05", "entities Flowerbed_2",
     "Flowerbed_2 0 -5"},

    // Quick taps
    {"on two things", plants, "tap 195 422; wait 0.1; tap 220 422; wait 0.5", "keepers",
     "Keeper_1_1 0 -4 idles; stamina 4/4"},
    {"on one thing", plants, "tap 195 422; wait 0.1; tap 197 422; wait 0.5", "keepers",
     "Keeper_1_1 -1 -4 harvests; stamina 4/4"},
    {"on an orb", "pack Orb -2 -5 HealItem_2*3",
     "tap 195 390; wait 0.1; tap 195 390; wait 0.1; tap 195 390; wait 0.1; tap 195 390", "count HealItem_2", "3"},

    // What a mouse carries out of the window stays in the world, also if an earlier version has let go of it outside
    {"a bubble out of the window", "pack Orb -2 -5 HealItem_2",
     "press 195 390; wait 0.1; move 195 300; move 9000 9000; release 9000 9000", "entities Orb", "Orb 4 -38 flying"},
    {"a bubble that is there already", "pack Orb 200 -300 Gem_0", "garden", "entities Orb", "Orb 4 -38 flying"},

    // It stays on the last land that it crossed, which may be out of sight by then
    {"a thing that is let go over the sea, and its pointer", "look -14 -1 4; spawn Fruit_4 -14 -1",
     "press 195 410; wait 0.1; move 200 500; wait 0.1; move 250 700; wait 0.1; move 380 800; wait 1.5; "
     "release 380 800; wait 0.5; tap 100 220",
     "camera", "-9.19 -5.94 zoom 5.00"},

    // More fingers
    {"a palm on the garden", "", "press 195 300 1; wait 1; click settings; release 195 300 1", "dialogs",
     "SettingsDialog"},
    {"two thumbs", "spawn Coin_1 -2 -5; spawn Coin_1 -3 -4",
     "press 195 422; press 75 422 1; frames 2; release 195 422; frames 2; release 75 422 1", "count $Coins", "0"},
    {"a trembling finger", "spawn Coin_1 -2 -5", "press 195 422; move 202 422; release 202 422", "count $Coins", "0"},
};

// What a quick or a slow hand means, which has to count at any rate of frames.
const Case deeds[] = {
    {"ten taps on a price", "wallet Coin 10000; click market; wait 1; tap 80 730",
     "tap 77 453; wait 0.1; tap 77 453; wait 0.1; tap 77 453; wait 0.1; tap 77 453; wait 0.1; tap 77 453; wait 0.1; "
     "tap 77 453; wait 0.1; tap 77 453; wait 0.1; tap 77 453; wait 0.1; tap 77 453; wait 0.1; tap 77 453",
     "wallet Coin", "8740"},  // nine homes, each dearer by 20
    {"a price for a button, once more, and Sure", takeIt,
     "tap 278 264; wait 0.9; tap 278 264; wait 0.9; tap 278 264; wait 0.4; tap 196 264", "wallet Gem", "45"},
    {"two taps on a price", "wallet Coin 10000; click market; wait 1; tap 80 730", "tap 77 453; wait 0.3; tap 77 453",
     "wallet Coin", "9940"},
    {"a price on a shelf that has moved by itself, and Sure", shelf,
     "click market; wait 0.8; tap 116 452; wait 0.4; tap 88 403", "wallet Gem", "470"},
    {"a price that the edge cuts, and Sure", "screen 844 390; wallet Gem 500; click market",
     "tap 790 291; wait 1; tap 725 243", "wallet Gem", "455"},
    {"Finish now, and Sure", landmark, "tap 195 160; wait 0.4; tap 195 124", "wallet Gem", "40"},
    {"Finish now, and Sure after some thought", landmark, "tap 195 160; wait 5; tap 195 124", "wallet Gem", "40"},
    {"Finish now without the gems", std::string(landmark) + "; wallet Gem 9", "tap 195 160", "dialogs",
     "NotEnoughGemsDialog"},
    {"a drag to the next cell from afar", "screen 1600 900; " + std::string(flowers) + "; wheel 800 450 -12; wait 1",
     "dragcell -2 -5 -1 -5 0.3 0.1; wait 1; screen 390 844", "entities Flowerbed_1",
     "Flowerbed_1 -1 -5, Flowerbed_1 -2 -3, Flowerbed_1 -1 -3"},
    {"a swipe where the whole garden is in sight",
     "screen 1600 900; " + std::string(flowers) + "; wheel 800 450 -12; wait 1",
     "dragcell -2 -5 2 -5 0.1 0; wait 1; screen 390 844", "entities Flowerbed_1",
     "Flowerbed_1 2 -5, Flowerbed_1 -2 -3, Flowerbed_1 -1 -3"},
    {"a swipe while a lesson holds the camera", std::string(flowers) + "; flag CameraLock",
     "dragcell -2 -5 -3 -5 0.1 0", "entities Flowerbed_1", "Flowerbed_1 -3 -5, Flowerbed_1 -2 -3, Flowerbed_1 -1 -3"},
    {"a swipe as a hand shows", std::string(flowers) + "; arrows merge3 Flowerbed_1; wait 2",
     "dragcell -2 -5 -2 -4 0.1 0", "entities Flowerbed_2", "Flowerbed_2 -2 -4"},
    {"a swipe in a level", "level 2; wait 1", "dragcell -1 1 -1 0 0.1 0", "entities LifeSpring_0",
     "LifeSpring_0 -1 0, LifeSpring_0 0 1 locked, LifeSpring_0 1 0 locked"},
    {"a quick drag with the mouse", flowers, "press 195 422 -1; move 195 472 -1; move 195 522 -1; release 195 522 -1",
     "entities Flowerbed_1", "Flowerbed_1 -3 -6, Flowerbed_1 -2 -3, Flowerbed_1 -1 -3"},
    {"a short way at the edge of the screen, by a finger that drifts outwards", "spawn Flowerbed_1 0 -6",
     "press 375 386; wait 0.1; move 376 386; wait 0.5; move 376 458; wait 0.5; release 376 458", "entities Flowerbed_1",
     "Flowerbed_1 -1 -7"},
    {"a tap beside a thumb that rests", "spawn Coin_1 -2 -5", "press 10 500 5; wait 1; tap 195 422; release 10 500 5",
     "count $Coins", "0"},
    {"a drag beside a thumb that rests on a button", flowers,
     "press 345 792 5; wait 1; dragcell -2 -5 -3 -5 0.3 0.3; release 345 792 5", "dialogs; entities Flowerbed_1",
     ", Flowerbed_1 -3 -5, Flowerbed_1 -2 -3, Flowerbed_1 -1 -3"},
    {"a grab after a flick", flowers, "drag 195 300 195 340 0.1 0; wait 0.3; dragcell -2 -5 -3 -5 0.1 0.05",
     "entities Flowerbed_1", "Flowerbed_1 -3 -5, Flowerbed_1 -2 -3, Flowerbed_1 -1 -3"},
    {"a pinch that begins on a button", flowers,
     "press 345 792; press 195 422 1; move 335 782; move 195 400 1; move 275 722; move 195 280 1; release 195 280 1; "
     "release 275 722",
     "dialogs; entities Flowerbed_1", std::string(", ") + apart},
    {"a dialog's cross", "", "tap 356 75; wait 0.25; tap 368 276", "dialogs", ""},
    {"a slow finger", "spawn Keeper_5_0 -2 -5", "tap 195 422 1; wait 1; tap 195 300 1; wait 1", "entities Keeper_5_0",
     "Keeper_5_0 0 -3"},
};

struct Touches : GameTest, testing::WithParamInterface<std::tuple<Case, int>> {};

TEST_P(Touches, DoWhatTheyMean) {
    const auto& [each, framesPerSecond] = GetParam();
    Play("screen 390 844; start; design restored; unmist; sweep; wallet Gem 50; wallet Coin 0; look -2 -5 5; wait 1");
    Preferences::Current().SetInt("landDrags", 3);  // this player knows how to look around
    Play(fmt::format("{}; wait 1.5; rate {}", each.scene, framesPerSecond));
    Play(std::string(each.touches) + "; wait 2");
    EXPECT_EQ(fmt::format("{}", fmt::join(Play(each.question), ", ")), each.answer);
}

TEST_F(GameTest, ABeginnersSwipeCarriesBecauseTheLessonsShowADrag) {
    Play("screen 390 844; start; design restored; unmist; sweep; spawn Flowerbed_1 -2 -5; look -2 -5 5; wait 1.5");
    EXPECT_EQ(Play("rate 30; dragcell -2 -5 -3 -5 0.1 0; wait 1; entities Flowerbed_1"), Lines{"Flowerbed_1 -3 -5"});
}

const auto nameOf = [](const auto& each) {
    std::string name = std::get<0>(each.param).what;
    std::erase_if(name, [](char letter) { return !std::isalnum(letter); });
    return fmt::format("{}{}", name, std::get<1>(each.param));
};
INSTANTIATE_TEST_SUITE_P(Careless, Touches, testing::Combine(testing::ValuesIn(cases), testing::Values(60)), nameOf);
INSTANTIATE_TEST_SUITE_P(Quick, Touches, testing::Combine(testing::ValuesIn(deeds), testing::Values(60, 30, 10)),
                         nameOf);

}  // namespace
