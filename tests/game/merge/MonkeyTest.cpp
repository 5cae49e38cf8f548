#include <map>

#include "app/AppManager.h"
#include "app/GameTime.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityCreator.h"
#include "game/land/HealItemController.h"
#include "game/merge/MergeController.h"
#include "game/touch/SelectionController.h"
#include "game/views/effects/BaseFx.h"
#include "tests/support/GameTest.h"
#include "tests/support/Monkey.h"
#include "tests/support/ViewTest.h"

using namespace Game;
using testing::IsEmpty;

namespace {

// A small board that is kept crowded, with an account of all that should be on it.
struct MonkeyOnABoard : ViewTest, testing::WithParamInterface<int> {
    MonkeyOnABoard() {
        catalogue.AddChain("Birds", {"f", "F"});
        for (const char* type : {"f", "F"}) catalogue[type].flying = true;
        for (const char* type : {"A", "AA", "B", "BB", "c", "rock", "f", "F", "Orb"}) catalogue[type].view = "Rock_0";
        catalogue["BB"].size = {2, 2};
        catalogue["rock"].draggable = false;
        catalogue["a"].mergeableSpawnHealPower = {1, 1};
        catalogue["b"].healSource = 1;
        board.beforeInit = [this](GameManager&) { subscriptions.Clear(); };
        board.Start(R"(
            a   a   b   .   A   a:2 a:9
            .   b   B   a   +   +   A:3
            B   a   .   b   +   house b!
            B   rock A  .   a   c   .:4
            a:5 B:5 .   b   .~  _   .# )");
        board.Put("f", {1, 1});
        expected = Census();
        Watch();
    }
    ~MonkeyOnABoard() override { subscriptions.Clear(); }

    std::map<std::string, int> Census() const {
        std::map<std::string, int> census = expected;
        for (auto& [type, count] : census) count = 0;
        for (const GameEntity* entity : board.Layer().GetEntities(IsThing)) ++census[entity->Type().ToString()];
        return census;
    }

    void Watch() {
        stage = &ShowStage();
        // Outside a real stage nobody keeps the camera from following a drag.
        stage->GetInTree<CameraController>().at(0)->SetAllowInteraction(false);
        subscriptions += World().mergeController->MergeEvent.Subscribe([this](const MergeResultInfo& merge) {
            ++merges;
            expected[merge.fromEntityDescription.entityType.ToString()] -= merge.usedCount;
            for (const auto* drops : {&merge.drop, &merge.bonusDrop})
                for (const EntityType type : drops->ToPlainList()) ++expected[type.ToString()];
        });
        subscriptions += World().Get<HealItemController>()->ItemTapEvent.Subscribe(
            [this](HealSource& dew) { --expected[dew.entity->Type().ToString()]; });
    }

    // What else may happen in the game meanwhile.
    void Interfere() {
        for (const char* type : {"a", "a", "b", "f"})
            if (monkey.OnceIn(12) && board.Count(type) < 12) Add(type);
        if (monkey.OnceIn(60)) Remove(monkey.Any(IsThing));
        if (monkey.OnceIn(30)) Remove(monkey.Any([](const GameEntity& one) { return one.Level() > 0; }));
        if (monkey.OnceIn(80))
            Remove(monkey.Any([](const GameEntity& one) { return World().mergeController->IsEntityBusy(one); }));
        if (GameEntity* any = monkey.OnceIn(50) ? monkey.Any(IsThing) : nullptr)
            World().mergeController->StartRoutine(World().mergeController->MergeAny(any, 3));
        if (GameEntity* any = monkey.OnceIn(100) ? monkey.Any(IsThing) : nullptr) Pack(*any);
        if (GameEntity* chosen = World().selectionController->CurrentTarget();
            chosen && IsThing(*chosen) && monkey.OnceIn(80))
            Pack(*chosen);
    }

    void Reload() {
        stage->Destroy();
        board.Reload();
        Watch();
    }

    static void Pack(GameEntity& entity) {
        EntityCreator{.position = Vector3(2, 2, 0)}.SpawnOrb({LazyEntity::Create(entity)});
    }

    void Add(EntityType type) {
        const std::optional<Cell> cell = board.Field().TryGetRandomEmptyCell();
        if (cell) board.Put(type, Vector2Int(*cell)), ++expected[type.ToString()];
    }

    void Remove(GameEntity* entity) {
        if (!entity) return;
        --expected[entity->Type().ToString()];
        if (monkey.OnceIn(2)) entity->Remove();
        else entity->RemoveWithAnimation();
    }

    Monkey monkey{GetParam()};
    SceneObject* stage = nullptr;
    std::map<std::string, int> expected;
    int merges = 0;
    Subscriptions subscriptions;
};

struct MonkeyInTheGame : GameTest, testing::WithParamInterface<int> {};

}  // namespace

TEST_P(MonkeyOnABoard, LosesNothingDoublesNothingAndLeavesNothingHeld) {
    // Short bursts, for more play would tidy up after a fault.
    for (int round = 0; round < 30; ++round) {
        for (int frames = 0; frames < 15 || !monkey.OnceIn(20); ++frames) {
            monkey.Play();
            Interfere();
            frame.Step(0.05);
            ASSERT_EQ(Census(), expected) << "round " << round << board.Text();
        }
        const std::string before = board.Text();
        const bool reloads = monkey.OnceIn(4);
        if (reloads) Reload();
        monkey.Rest();
        for (int frames = 0; frames < 20 || (frames < 200 && !Disorder().empty()); ++frames) frame.Step(0.1);
        ASSERT_THAT(Disorder(), IsEmpty())
            << "round " << round << (reloads ? ", loaded from" : ", from") << before << "\nto" << board.Text();
    }

    for (int frames = 0; frames < 100; ++frames) frame.Step(0.1);
    const auto objects = board.Layer().Object().GetInTree<GameEntity>(SceneObject::Inactive::Include);
    EXPECT_EQ(objects.size(), board.Layer().Count());
    EXPECT_THAT(World().Object().GetInTree<BaseFx>(), IsEmpty());
    EXPECT_GT(merges, 5);
}

TEST_P(MonkeyInTheGame, FindsEveryStageInOrderHoweverItWasLeft) {
    Monkey monkey(GetParam());
    Play("start");
    for (const char* then : {"", "garden", "away 60", "level 2", "", "garden"}) {
        for (int frames = 0; frames < 100; ++frames) {
            monkey.Play();
            Frame::Current().Step(0.05);
        }
        App::GameTime::RemoveTimeLock(&monkey);
        if (then == std::string_view("level 2")) monkey.Rest();  // its goal would wait for the finger to lift
        Play(then);
        monkey.Rest();
        for (int frames = 0; frames < 60; ++frames) Frame::Current().Step(0.1);
        ASSERT_THAT(Disorder(), IsEmpty()) << "after " << then;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyOnABoard, testing::ValuesIn(Monkey::Seeds()), testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyInTheGame, testing::ValuesIn(Monkey::Seeds()), testing::PrintToStringParamName());
