/*
 * Tests the effects that are played on entities and cells: where they stand, how they are sorted,
 * when they report their end, and how they are used again from their pools. The first two tests
 * set up a bare effect by hand. The others have the world's effect controllers create theirs, then
 * compare how many are shown and how many were made. An effect ends through its own time, a pause,
 * a deselection or the removal of its entity, and events and completion callbacks record this.
 */
#include "game/views/effects/FxController.h"

#include "app/GameTime.h"
#include "framework/utils/EnumTools.h"
#include "game/touch/SelectionController.h"
#include "game/views/SortingControllers.h"
#include "game/views/effects/CustomFx.h"
#include "tests/support/EffectsTest.h"

using namespace Game;
using namespace testing;

namespace {

struct Effects : EffectsTest {
    GameEffect& NewEffect() { return object.AddChild("effect").Add<GameEffect>(); }
};

// Compares positions by distance, since they are sums of floats. The conversion lets a test write
// the expected point as any vector type that fits.
MATCHER_P(IsNear, other, "") { return glm::distance(arg, Vector3(other)) < 0.001f; }

TEST_F(Effects, StandInTheMiddleOfTheirEntityAndFollowIt) {
    GameEntity& house = board.First("house");
    GameEffect& effect = NewEffect();
    // Set before the target, because the first position is read right after that without a frame
    // between.
    effect.follow = effect.canHasPivotOffset = effect.Grounded = effect.Snapping = true;
    effect.SetTarget(&house);
    EXPECT_THAT(effect.Position(), IsNear(Vector3(4.5f, 1.5f, 0)));

    // The house rises by 1.5, but the effect is grounded: its z has to stay 0.
    house.SetPosition({2.5f, 3.5f, 1.5f});
    EXPECT_THAT(effect.Position(), IsNear(Vector3(1.5f, 3.5f, 0)));

    house.Remove();
    EXPECT_FALSE(effect.Object().IsActive());
    EXPECT_EQ(effect.Target(), nullptr);
}

TEST_F(Effects, AreSortedInTheLayerAndRowOfTheirEntity) {
    GameEntity& bird = board.Put("bird", {2, 1});
    GameEffect& effect = NewEffect();
    // Chosen before the target, so it is in force when the layer and order are taken from the
    // entity.
    effect.Sorting = GameEffect::Sort::Relative_front;
    effect.SetTarget(&bird);
    EXPECT_EQ(effect.Object().Get<SortingGroup>()->sortingLayer, EngineLayer(PVSortLayer::Air));
    // The front variant lies 4 above the order that belongs to the place of the bird.
    EXPECT_EQ(effect.GetSortingOrder(), Sorting2DController::GetOrder(bird.WorldPosition()) + 4);
}

TEST_F(Effects, OfEveryTypeEndAndAllButFireworksAreUsedAgain) {
    const auto types = Orvalib::EnumTools::GetValues<GameFxType>();
    std::vector<GameFxType> ended;
    const Subscription ends =
        World().fxController->EntityFxEndEvent.Subscribe([&](GameEntity&, GameFxType type) { ended.push_back(type); });
    // The first round fills the pools and the second has to live on them.
    for (int round = 0; round < 2; ++round) {
        for (const GameFxType type : types) World().fxController->ShowFx(type, board.First("a"));
        Step(2);
        EXPECT_THAT(Shown<SimpleFx>(), SizeIs(types.size()));
        Wait(3.2);
        // Each type must report its end exactly once. The exchange clears the list for the next
        // round.
        EXPECT_THAT(std::exchange(ended, {}), UnorderedElementsAreArray(types));
        // The same number after both rounds means that the second left nothing extra behind. The
        // one that is missing is the firework, which is not kept.
        EXPECT_EQ(Made<SimpleFx>(), std::ssize(types) - 1);
    }
}

TEST_F(Effects, WhoseEntityGoesAnswerAndReturnToTheirPool) {
    int ends = 0;
    const Subscription listening =
        World().fxController->PointFxEndEvent.Subscribe([&](Vector3, GameFxType) { ++ends; });
    World().fxController->ShowFx(GameFxType::appearance_epic, board.First("b"));
    board.First("b").Remove();
    // Removing the entity has to give the answer by itself: no time has passed in which the effect
    // could have ended normally.
    EXPECT_EQ(ends, 1);

    World().fxController->ShowFx(GameFxType::appearance_epic, board.First("a"));
    EXPECT_THAT(Shown<SimpleFx>(), SizeIs(1));
    // Still one after a second effect of the same type, so the one from the removed entity was
    // taken from the pool.
    EXPECT_EQ(Made<SimpleFx>(), 1);
}

TEST_F(Effects, AScoreHoldsDuringAPauseAndComesBackWithoutItsOldListeners) {
    CustomFxController& effects = *World().Get<CustomFxController>();
    ScoreFx* score = effects.Create<ScoreFx>();
    int completions = 0;
    score->OnComplete([&] {
        ++completions;
        // Gives the score back to its pool from within its own completion callback, which the
        // controller has to withstand.
        effects.Remove(*score);
    });
    score->Play(Vector3());
    {
        const Contribution pause = App::GameTime::HoldTimeLock(this);
        // Longer than the 2.7 seconds in which the score completes below, so it would have ended
        // here if the pause did not hold it.
        Wait(3);
        EXPECT_EQ(completions, 0);
    }
    Wait(2.7);
    EXPECT_EQ(completions, 1);

    // The rest of the test makes sense only if the pool returns the very same object.
    ASSERT_EQ(effects.Create<ScoreFx>(), score);
    score->Play(Vector3());
    EXPECT_EQ(score->group->alpha, 1);
    Wait(2.7);
    // The second run is over, yet the count has not moved: the listener from the first run was
    // dropped on the way through the pool.
    EXPECT_EQ(completions, 1);
}

TEST_F(Effects, AnArrowStaysForItsTimeAndATooltipWhileItsEntityIsSelected) {
    GameEntity& thing = board.First("a");
    World().selectionController->TrySelect(thing, SelectionType::tap);
    Lines ended;
    const auto play = [&](BaseFx& fx, const char* name, GameEntity& target) {
        // The name is captured by value because it is a parameter that is gone when the callback
        // runs. The list lives in the test and may be captured by reference.
        fx.OnComplete([&ended, name] { ended.push_back(name); });
        fx.Play(target);
    };
    CustomFxController& effects = *World().Get<CustomFxController>();
    GoalArrowFx& arrow = *effects.Create<GoalArrowFx>();
    arrow.SetTime(1);
    play(arrow, "arrow", thing);
    play(*effects.Create<ProductionTooltipFx>(), "selected", thing);
    play(*effects.Create<ProductionTooltipFx>(), "other", board.First("b"));
    // The arrow's second is over by now, but it needs a little more to leave. The tooltip on the
    // thing that is not selected has closed meanwhile.
    Wait(1.3);
    EXPECT_THAT(ended, ElementsAre("other"));
    Wait(0.4);
    EXPECT_THAT(ended, ElementsAre("other", "arrow"));
    World().selectionController->Deselect();
    Step(2);
    EXPECT_THAT(ended, ElementsAre("other", "arrow", "selected"));
}

TEST_F(Effects, APhantomGlidesAgainAndAgainUntilItIsRemoved) {
    MergePhantomFx& phantom = *World().Get<CustomFxController>()->Create<MergePhantomFx>();
    phantom.SetEntityType("a");
    phantom.SetTargetCell({3, 0, 0});
    phantom.Play(Vector3());
    EXPECT_EQ(phantom.spriteRenderer->sprite, Sprite("Rock_0"));

    int arrivals = 0;
    bool there = false;
    for (int frames = 0; frames < 240; ++frames) {
        Step();
        const bool near = phantom.Root().Position().x > 2.9f;
        // Counts only the frame in which the phantom comes near. For far, near, near, far, near
        // the old value is false twice where the new one is true, which makes 2.
        arrivals += !std::exchange(there, near) && near;
    }
    EXPECT_EQ(arrivals, 2);

    World().Get<CustomFxController>()->Remove(phantom);
    Wait(1);
    // A second after the removal the sprite must be opaque, so no fade may go on in the pool or be
    // left for the next user.
    EXPECT_EQ(phantom.spriteRenderer->color.a, 1);
}

}  // namespace
