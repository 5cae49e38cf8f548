#include "scenarios/scripts/TutorialSets.h"

#include "app/AppManager.h"
#include "game/player/ProfileManager.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "scenarios/TutorialManager.h"
#include "tests/support/GameTest.h"

using namespace App;

namespace {

// Saves hold the positions of steps, so a script whose length changes has broken them.
TEST(TutorialSetsTest, EachSetHasItsScriptsAtTheirLengths) {
    const char* const lessons[] = {
        "Garden_1", "MarketTutorial_2",      "DragonBookTutorial",    "UnlockLevelsTutorial", "QuestTutorial",
        "level_1",  "before_garden_level_2", "before_garden_level_4", "before_garden_level_6"};
    const struct {
        const char* set;
        std::size_t scripts, steps;
        std::vector<std::size_t> mainSteps;
    } cases[] = {
        {"regularBalance", 29, 222, {62, 10, 23, 2, 12}},
        {"balance_april_2021", 32, 229, {57, 12, 23, 3, 12}},
        {"balance_md", 34, 236, {49, 12, 25, 10, 3, 12}},
        {"no_basket_just_eggs", 35, 241, {49, 12, 25, 10, 3, 12}},
        {"no_basket_just_eggs_v2", 37, 260, {49, 25, 18, 10, 3, 12}},
        {"new_balance_with_fade", 32, 229, {57, 12, 23, 3, 12}},
        {"dialogues_tutorial", 33, 222, {43, 10, 22, 9, 4, 12}},
        {"levels_before_garden", 39, 272, {27, 12, 22, 9, 4, 10, 16, 11, 15}},
        {"camera_on_T2_key_object", 35, 244, {49, 12, 25, 10, 3, 12}},
        {"levels_before_garden_v2", 39, 272, {31, 12, 22, 9, 4, 10, 10, 15, 10}},
        {"tutorial_accents", 35, 256, {61, 12, 25, 10, 3, 12}},
        {"tutorial_accents_camera_fly", 35, 256, {61, 12, 25, 10, 3, 12}},
        {"no_basket_just_eggs_accents", 39, 285, {61, 25, 18, 10, 3, 12}},
        {"goals", 40, 295, {61, 25, 18, 10, 3, 12}},
    };
    for (const auto& [set, scripts, steps, mainSteps] : cases) {
        const std::vector<GameScenarioConfig> built = BuildTutorialSet(set);
        OrderedMap<std::string, std::size_t> lengths;
        std::size_t all = 0;
        for (const GameScenarioConfig& script : built) all += lengths[script.name] = script.actions.size();
        EXPECT_EQ(built.size(), scripts) << set;
        EXPECT_EQ(lengths.Count(), static_cast<int>(scripts)) << set << " has a name twice";
        std::vector<std::size_t> found;
        for (const char* lesson : lessons)
            if (const std::size_t* length = lengths.Find(lesson)) found.push_back(*length);
        EXPECT_EQ(found, mainSteps) << set;
        EXPECT_EQ(all, steps) << set;
    }
    std::size_t outside = 0;
    for (const GameScenarioConfig& script : BuildScriptsOutsideSets()) outside += script.actions.size();
    EXPECT_EQ(outside, 34u) << "the lessons of no set";
}

struct TutorialManagerTest : GameTest {
    TutorialManagerTest() { options.config = R"({"tutorial": true})"; }
    static std::vector<int> VersionsOf(std::string_view name) {
        std::vector<int> versions;
        for (const GameScenarioConfig* config : AppManager::scenarios->GetScenarios({"garden"}))
            if (config->name == name) versions.push_back(config->version);
        return versions;
    }
};

TEST_F(TutorialManagerTest, TheShippedSetGetsTheLessonOnDomesAndADialogueInPlaceOfItsSecondScript) {
    Play("start");
    const auto scripts = AppManager::tutorials->GetTutorialsList();
    EXPECT_EQ(scripts.size(), 42u);
    EXPECT_EQ(scripts.back()->name, "DoubleMergeContainerTutorial");
    EXPECT_EQ(VersionsOf("Garden_2"), std::vector{1});
    EXPECT_FALSE(AppManager::profile->NewAprilBalance());
}

TEST_F(TutorialManagerTest, AnUnknownSetFallsBackAndItsScriptDisplacesTheDialogue) {
    Play("tutorial-set unknown; start");
    EXPECT_EQ(AppManager::tutorials->GetTutorialsList().size(), 29u);
    EXPECT_TRUE(AppManager::tutorials->IsIndicatedBalance("unknown"));
    EXPECT_EQ(VersionsOf("Garden_2"), std::vector{0});
}

}  // namespace
