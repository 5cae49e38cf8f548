/*
 * Follows the animations of entity views from start to end: which of them interrupt, refuse or
 * finish one another, what happens to them on hidden or removed entities, and how keepers fly,
 * sleep and turn. Playing an animation gives back an awaiter. The fixture hands that to a small
 * coroutine, which writes a line into a shared list once the animation is over and so records both
 * the outcome and the order of the endings. The tests let time pass between the calls and compare
 * position, scale, clip or that list.
 */
#include "app/GameTime.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/KeeperView.h"
#include "game/views/keepers/LookAtUserController.h"
#include "tests/support/ViewTest.h"

using namespace Game;

namespace {

struct EntityViewAnimationTest : ViewTest {
    EntityViewAnimationTest() { board.Start("a plain . ."); }

    // Waits until the animation is over in whichever way, then asks whether it ran to its end.
    // Both parameters are taken by value, because the coroutine goes on after the call that
    // started it has returned.
    Routine Await(std::string name, EntityAnimationAwaiter animation) {
        co_await animation.TaskStopped();
        answers.push_back(name + (co_await animation.TaskCompleted() ? " completed" : " stopped"));
    }
    void Watch(std::string name, EntityAnimationAwaiter animation) { routines.StartRoutine(Await(name, animation)); }

    Lines answers;
    // Declared after the answers, so it is destroyed before them and no routine outlives the list
    // it writes to.
    RoutineHolder routines;
};

TEST_F(EntityViewAnimationTest, AMoveLeavesAMoveWhereItIsAndAnythingElseFinishesIt) {
    GameEntity& entity = board.First("a");
    Watch("first", entity.view->MoveTo({2, 0, 0}, 1, Ease::Linear));
    Wait(0.5);
    Watch("second", entity.view->MoveTo({3, 0, 0}, 1));
    // The first move is linear and covers 2 cells in a second, so it stands at 1 after half of it.
    // The second one must start from there instead of jumping to the first target.
    EXPECT_NEAR(entity.Position().x, 1, 1e-4);
    EXPECT_FALSE(entity.view->IsNotMoving());

    entity.view->PlaySelectionAnimation();
    // An animation of another kind sends the move to its target at once, so x is 3 without a
    // further frame. The move still answers as stopped, since it did not play to its end.
    EXPECT_EQ(entity.Position().x, 3);
    EXPECT_TRUE(entity.view->IsNotMoving());
    EXPECT_EQ(answers, (Lines{"first stopped", "second stopped"}));
    Wait(1);
    EXPECT_NEAR(entity.view->View()->Scale(), 1, 1e-5);
}

TEST_F(EntityViewAnimationTest, ANewbornGrowsWhileItFliesButWhatIsLoadedIsJustThere) {
    // Things that come with the drawing count as loaded and must not play the growth of something
    // newly made.
    EXPECT_FALSE(board.First("plain").view->View()->EntityTweenAnimator().HasAnimations());
    GameEntity& born = board.Put("plain", {2, 0});
    Watch("move", born.view->MoveTo({3, 0, 0}, 0.5f));
    // Two frames are enough to see both at work: the scale is still well below 1 while the
    // position has already left 2.
    Step(2);
    EXPECT_LT(born.view->View()->Scale(), 0.8f);
    EXPECT_GT(born.Position().x, 2);
    Wait(1);
    EXPECT_EQ(born.view->View()->Scale(), 1);
    EXPECT_EQ(answers, Lines{"move completed"});
}

TEST_F(EntityViewAnimationTest, WhatIsRefusedIsAnsweredAtOnce) {
    using Make = std::function<EntityViewAnimation()>;
    const Make born = [] { return EntityViewAnimationBorn(); };
    const Make pulse = [] { return EntityViewAnimationStartMergeReady({}); };
    // Each pair holds an animation that is running and one that must be turned down meanwhile.
    // They are functions, so every call to Play gets a fresh animation.
    const std::pair<Make, Make> cases[] = {
        {born, born},
        {pulse, pulse},
        {EntityViewAnimationSelection, EntityViewAnimationTapExtract},
        {[] { return EntityViewAnimationDisappear(DisappearType::Purchase); }, EntityViewAnimationSelection},
    };
    // All cases use the same entity with no wait between them, so each running animation must be
    // accepted over the one before it. The order of the table matters, and the disappearance comes
    // last because it takes the view away.
    for (const auto& [running, refused] : cases) {
        ViewComponent& view = *board.First("a").view;
        const EntityAnimationAwaiter first = view.Play(running());
        // A refusal shows as an awaiter that has already stopped when it is returned, and the
        // animation in progress must not notice.
        EXPECT_TRUE(view.Play(refused()).HasStopped());
        EXPECT_FALSE(first.HasStopped());
    }
}

TEST_F(EntityViewAnimationTest, ARemovedEntityAlwaysGoesInTheEnd) {
    const std::function<void(GameEntity&)> nothing = [](GameEntity&) {};
    const std::function<void(GameEntity&)> hide = [](GameEntity& entity) { entity.view->SetVisible(false); };
    const std::function<void(GameEntity&)> vanish = [](GameEntity& entity) {
        entity.view->PlayDestroyAnimation(DisappearType::Disappear);
    };
    // What is done before the removal, what is done after it, and whether the entity outlives the
    // call. A visible one stays for its animation, even if it is hidden halfway. One that was
    // hidden or was already vanishing is gone at once.
    const std::tuple<decltype(nothing), decltype(nothing), bool> cases[] = {
        {nothing, nothing, true}, {nothing, hide, true}, {hide, nothing, false}, {vanish, nothing, false}};
    for (const char* type : {"a", "plain", "keeper"}) {
        for (const auto& [before, after, lingers] : cases) {
            // The reference turns false when the entity is gone, which is how the test can go on
            // asking after the removal.
            const Ref entity = &board.Put(type, {2, 0});
            before(*entity);
            entity->RemoveWithAnimation();
            ASSERT_EQ(bool(entity), lingers) << type;
            if (entity) after(*entity);
            // Longer than the removal animation of each of the three types, so an entity still
            // there afterwards would have stayed for good.
            Wait(1.5);
            EXPECT_FALSE(entity) << type;
        }
    }
}

TEST_F(EntityViewAnimationTest, OnAHiddenViewItWaitsUntilThatIsShownOrGone) {
    GameEntity& entity = board.First("a");
    entity.view->SetVisible(false);
    Watch("shown", entity.view->MoveTo({2, 0, 0}, 0.1f));
    Wait(1);
    // The move takes 0.1 seconds and a whole second has passed, so only being hidden can have held
    // it back.
    EXPECT_EQ(entity.Position().x, 0);
    entity.view->SetVisible(true);
    Wait(0.2);

    entity.view->SetVisible(false);
    Watch("gone", entity.view->PlaySplash());
    // The splash still waits for the view to be shown. Removing the entity has to answer it as
    // stopped, or whoever awaits it would wait for ever.
    entity.Remove();
    EXPECT_EQ(answers, (Lines{"shown completed", "gone stopped"}));
}

TEST_F(EntityViewAnimationTest, EveryAnimationEndsWithTheViewAsItWas) {
    GameEntity& entity = board.First("a");
    GameEntityView& view = *entity.view->View();
    const EntityViewAnimation all[] = {
        EntityViewAnimationSplash(),
        EntityViewAnimationBought(),
        EntityViewAnimationAppearFromMist(),
        EntityViewAnimationBorn(true),
        EntityViewAnimationTapExtract(),
        EntityViewAnimationKeyObjectReward({3, 0, 0}, {0, 0, 0}, 0),
        EntityViewAnimationDrop(board.First("plain").view->CarryContainer(), view),
    };
    // Puts the drawn bounds and the red part of the colour offset into one string. Three decimals
    // keep tiny rounding differences out of the comparison. Something must be drawn, as the bounds
    // are used without a test.
    const auto looks = [&] {
        const Rect drawn = *BoundsOfTree(entity.Object());
        return fmt::format("{:.3f} {:.3f} {:.3f} {:.3f} {}", drawn.min.x, drawn.min.y, drawn.max.x, drawn.max.y,
                           view.ShaderProxy().ColorOffset().r);
    };
    // Taken once, before the loop. Whatever one animation leaves behind therefore also fails the
    // checks of those after it.
    const std::string before = looks();
    for (const EntityViewAnimation& animation : all) {
        Watch("it", entity.view->Play(animation));
        Step(5);
        // Proves that the animation was visible at all. Without it, one that did nothing would
        // pass the check for leaving no trace.
        EXPECT_NE(looks(), before);
        Wait(1.2);
        EXPECT_EQ(looks(), before);
        // Empties the list while comparing it, so each round starts without the answer of the
        // round before.
        EXPECT_EQ(std::exchange(answers, {}), Lines{"it completed"});
    }
}

TEST_F(EntityViewAnimationTest, ThePulseLeansTowardsTheRootUntilItIsStopped) {
    GameEntity& entity = board.First("a");
    entity.view->StartMergeReadyAnimation({3, 0, 0});
    Wait(1.8);
    // The root is 3 cells away and the thing leans a tenth of that towards it, which is 0.3.
    EXPECT_NEAR(entity.Position().x, 0.3f, 1e-3);
    EXPECT_NEAR(entity.view->View()->Scale(), 1.2f, 1e-3);
    entity.view->StopMergeReadyAnimation();
    // Stopping is not instant: the animation still counts while the thing goes back to its place
    // and size, and is over 0.2 seconds later.
    EXPECT_TRUE(entity.view->HasMergeAnimation());
    Wait(0.2);
    EXPECT_FALSE(entity.view->HasMergeAnimation());
    EXPECT_NEAR(entity.Position().x, 0, 1e-4);
    EXPECT_EQ(entity.view->View()->Scale(), 1);
}

TEST_F(EntityViewAnimationTest, AKeeperFliesWhileItIsToldToAndSleepsOnOutOfSight) {
    GameEntity& keeper = board.Put("keeper", {2, 0});
    const KeeperRenderer& model = *keeper.Object().FirstInTree<KeeperRenderer>();
    Step();
    EXPECT_EQ(model.clip, "appear");
    Wait(3);
    // The call holds for the coming frame only and has to be repeated in each. After the single
    // step without it further down, the keeper is idle again.
    for (int frame = 0; frame < 3; ++frame, Step()) keeper.view->PlayRunning(AnimatorRunningBool::Moving);
    EXPECT_TRUE(keeper.view->Animator().IsPlaying(AnimatorRunningBool::Moving));
    EXPECT_EQ(model.clip, "fly");
    Step();
    EXPECT_EQ(model.clip, "idle");

    keeper.view->Animator().SetBool(AnimatorBool::IsSleeping, true);
    // Hiding and showing must not reset the animator, or the keeper would wake up or appear anew.
    keeper.view->SetVisible(false);
    keeper.view->SetVisible(true);
    Step();
    EXPECT_EQ(model.clip, "sleep");
}

TEST_F(EntityViewAnimationTest, AKeeperTurnsToWhereItLooks) {
    GameEntity& keeper = board.Put("keeper", {2, 0});
    // The keeper stands at (2, 0), so the target (3, -1) lies at (1, -1) from it and gives 50. The
    // opposite direction (-1, 1) gives -50, and (-1, -1), between the two, gives 0.
    const std::pair<Vector3, float> cases[] = {{{3, -1, 0}, 50}, {{1, 1, 0}, -50}, {{1, -1, 0}, 0}, {{2, -1, 0}, 40}};
    for (const auto& [target, angle] : cases) {
        keeper.view->LookAt(target);
        Wait(2);
        EXPECT_NEAR(keeper.Object().FirstInTree<KeeperRenderer>()->angle, angle, 0.1f);
    }
    // A dialog does not freeze it in the middle of a turn.
    keeper.view->LookAt({1, -1, 0});
    App::GameTime::AddTimeLock(this);
    Wait(2);
    App::GameTime::RemoveTimeLock(this);
    EXPECT_NEAR(keeper.Object().FirstInTree<KeeperRenderer>()->angle, 0, 0.1f);

    keeper.view->LookAt({3, 0, 0});
    keeper.view->LookMoreAtCamera();
    // Read from the direction the keeper wants to look in and not from its model, so no time has
    // to pass for the turn.
    EXPECT_NEAR(Rotation3dAnimator::GetCameraRelativeAngle(keeper.view->lookDirection), -40, 0.01f);
}

TEST_F(EntityViewAnimationTest, AKeeperThatShallLookAgainTurnsItsHeadBackWhileItFliesAway) {
    GameEntity& keeper = board.Put("keeper", {2, 0});
    const DragonLook& head = *Ref(keeper.view->View()->GetExtender<DragonLook>());
    auto& looks = *board.Manager().Get<LookAtUserController>();
    looks.ForceLook(keeper, 9);
    Wait(0.1);
    EXPECT_TRUE(head.lookInCamera);
    // Turns the keeper away while the first look still lasts, then asks for another. Flying has to
    // win over both requests and bring the head back within three frames.
    keeper.view->lookDirection = {0, 1, 0};
    looks.ForceLook(keeper, 9);
    for (int frame = 0; frame < 3; ++frame) {
        keeper.view->PlayRunning(AnimatorRunningBool::Moving);
        Step();
    }
    EXPECT_FALSE(head.lookInCamera);
}

TEST_F(EntityViewAnimationTest, TheKeepersStatesAreAsLongAsTheClipsOfTheirModels) {
    for (const auto [name, state] : AnimationSet::Load("Keeper")->clips) {
        EXPECT_GT(KeeperRenderer::ClipLength(name), 0) << name.Text();
        // A looping clip has no end to wait for, so its state must have length 0. The others must
        // last exactly as long as the clip in the model, or a state would end too early or too
        // late.
        EXPECT_EQ(state.Length(), KeeperRenderer::ClipLoops(name) ? 0 : KeeperRenderer::ClipLength(name))
            << name.Text();
    }
}

}  // namespace
