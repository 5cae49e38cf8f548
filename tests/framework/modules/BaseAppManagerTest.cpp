#include "framework/modules/BaseAppManager.h"

#include "framework/assets/ContentTrial.h"
#include "framework/modules/IPlayerAwaiter.h"
#include "tests/engine/core/CoreTest.h"
#include "tests/support/GameTest.h"

using namespace Orvalib;

namespace {

struct Module : BaseAppModule {
    Module(double seconds, std::vector<BaseAppModule*> needs) : seconds(seconds) {
        Dependencies = [needs = std::move(needs)] { return needs; };
    }
    void Prepare() override { Note("prepare " + Object().name); }
    Routine Init() override {
        Note("init " + Object().name);
        if (seconds > 0) co_await Seconds(seconds);
        isInitialized = seconds >= 0;
    }
    const double seconds;  // below zero it fails
};

struct Host : BaseAppManager {
    void OnNoModulesInitInProgress() override { Note("idle"); }
};

struct BaseAppManagerTest : CoreTest {
    Module* Add(const char* name, double seconds, std::vector<BaseAppModule*> needs = {}) {
        return &object.AddChild(name).Add<Module>(seconds, std::move(needs));
    }
};

TEST_F(BaseAppManagerTest, ModulesStartWhenThoseTheyNeedAreReady) {
    Module* profile = Add("profile", 0.25);
    Add("music", 0.5, {Add("saves", 0)});
    Add("sales", 0, {profile});
    Host& host = object.Add<Host>();
    EXPECT_EQ(seen, (Lines{"prepare profile", "prepare saves", "prepare music", "prepare sales", "init profile",
                           "init saves"}));
    EXPECT_EQ(Step(), Lines{"init music"}) << "one with dependencies begins a frame later, even if none is missing";
    host.forcePause = true;
    EXPECT_EQ(Step(), Lines{});
    EXPECT_EQ(Step(1), Lines{"idle"}) << "those that had begun end, but none may begin";
    host.forcePause = false;
    EXPECT_EQ(Step(), (Lines{"init sales", "idle"}));
}

TEST_F(BaseAppManagerTest, ADependencyThatDoesNotExistIsAnErrorAndItsModuleNeverStarts) {
    const Module* music = Add("music", 0, {nullptr});
    object.Add<Host>();
    Step(1);
    EXPECT_EQ(log.TakeErrors(), Lines{"music (Module) depends on a module that does not exist"});
    EXPECT_FALSE(music->IsInitialized());
}

TEST_F(BaseAppManagerTest, AModuleThatThrowsHasNotStartedAndContentOnTrialGivesWay) {
    struct Broken : BaseAppModule {
        Routine Init() override {
            co_await NextFrame();
            throw std::runtime_error("broken");
        }
    };
    ContentTrial::Current().Begin("list", false);
    object.AddChild("sounds").Add<Broken>();
    object.Add<Host>();
    Step();
    EXPECT_THAT(log.TakeErrors(),
                testing::ElementsAre(testing::StartsWith("broken"), "module init error: sounds (Broken)",
                                     "The downloaded content is refused: sounds (Broken) does not start"));
    EXPECT_TRUE(ContentTrial::Current().IsRefused());
}

TEST_F(BaseAppManagerTest, WhoWaitsForEverIsNamedEveryTenSeconds) {
    Add("dialogs", 0, {Add("profile", 0), Add("sounds", -1)});
    object.Add<Host>();
    EXPECT_EQ(log.TakeErrors(), Lines{"module init error: sounds (Module)"});
    for (int round = 0; round < 2; ++round) {
        Step(9);
        EXPECT_EQ(log.TakeWarnings(), Lines{});
        Step(1);
        EXPECT_EQ(log.TakeWarnings(), (Lines{"sounds is not initialized, waits for the end of its own Init",
                                             "dialogs is not initialized, waits for sounds"}));
    }
}

TEST_F(BaseAppManagerTest, WhoWaitsOnlyForThePlayerIsNotNamed) {
    struct Question : Module, IPlayerAwaiter {
        Question() : Module(1000, {}) {}
        bool AwaitsPlayer() const override { return true; }
    };
    Module* consent = &object.AddChild("consent").Add<Question>();
    Add("offers", 0, {Add("store", 0, {consent})});
    Add("mail", 0, {consent, Add("sounds", 1000)});
    object.Add<Host>();
    Step(11);
    EXPECT_EQ(log.TakeWarnings(), (Lines{"sounds is not initialized, waits for the end of its own Init",
                                         "mail is not initialized, waits for consent, sounds"}));
}

TEST_F(BaseAppManagerTest, AVersionCodeHasThreeDigitsForEachFurtherPart) {
    for (const auto& [version, code] : {std::pair{"0.9.12", 9012}, {"2.10", 2010}, {"7", 7}})
        EXPECT_EQ(BaseAppManager::GetVersionCode(version), code);
}

TEST_F(BaseAppManagerTest, AComponentFindsOrMakesThePartsItNeeds) {
    struct Lamp : Component {};
    BaseComponent& house = object.Add<BaseComponent>();
    Ref<Lamp> any, porch, found;
    house.RequireChild(any);
    house.RequireChildWithName(porch, "porch");
    house.RequireChildWithName(found, "porch");
    EXPECT_EQ(any->Object().name, "Lamp");
    EXPECT_TRUE(porch != any && found == porch);
    house.RequireChildWithName(any, "hall");
    EXPECT_EQ(any->Object().name, "hall");
    EXPECT_EQ(&house.RequireComponent<Lamp>(), &house.RequireComponent<Lamp>());
}

using DemoApplicationTest = GameTest;

TEST_F(DemoApplicationTest, StartsItsModulesInTheSameFramesOnEveryRun) {
    options.scene = "none";
    EXPECT_EQ(Play("demo-modules"),
              (Lines{"frame 0: saves", "frame 0: backend", "frame 1: hints", "frame 31: summary", "frame 47: resources",
                     "frame 108: texts", "frame 108: config", "frame 108: sounds", "frame 109: profile",
                     "frame 116: purchases", "frame 121: dialogs", "frame 123: shop"}));
}

}  // namespace
