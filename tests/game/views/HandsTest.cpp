/*
 * Checks that the hands which point at things are placed so that a slightly inaccurate finger
 * still reaches the right one. Each test drives a running game through scripted commands on an
 * upright screen, has a hand shown, and projects its tip to screen coordinates. It then asks the
 * same lookups that serve touches what lies there. One helper brings a hand into view, another
 * probes the surroundings of its tip and returns the names of the wrong hits, so an empty set
 * means success.
 */
#include <set>

#include "app/AppManager.h"
#include "engine/ui/Canvas.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/land/HealPowerController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/MergePhantomAnimator.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using App::AppManager;

namespace {

// Hands over things, on phones held upright.
struct HandsTest : GameTest, testing::WithParamInterface<std::string_view> {
    // Locked things and things off the ground are left out. The set holds a type once, however
    // many of it stand on the board.
    static OrderedSet<EntityType> AwakeTypes() {
        OrderedSet<EntityType> types;
        for (const GameEntity* thing : World().contentLayer->GetEntities())
            if (thing->IsOnGround() && !World().gameFieldController->IsEntityLocked(*thing)) types.Add(thing->Type());
        return types;
    }

    // Looks from so far at what a hint for things of this type points at. Gives the hand, if there is one to see.
    const ArrowPointer* PointAt(EntityType type, int zoom) {
        // A dialog would lie over the board, so this repeats until none is left, with half a
        // second after each attempt.
        for (; AppManager::dialogManager->HasDialog(); Play("wait 0.5")) AppManager::dialogManager->HideAll();
        World().arrowsController->ShowArrows(type, GameArrowType::tap, this);
        // The first request is there to learn which entity the hint picks. There must be at least
        // one, as the access throws on an empty list.
        const Cell cell = World().arrowsController->GetLockedEntities().at(0)->GetCell();
        Play(fmt::format("look {} {} {}", cell.x, cell.y, zoom));
        // A hand that showed before the view jumped would look for a free place only half a second later.
        World().arrowsController->ShowArrows(type, GameArrowType::tap, this);
        Play("frames 2");
        // Arrows without a target, of the other kind or with a hidden view are passed over. The
        // caller takes a null result as no hand to judge, not as a failure.
        for (const ArrowPointer* arrow : GameStageController::current->Object().GetInTree<ArrowPointer>())
            if (arrow->Root().Target() && arrow->isHand && arrow->view->IsActive()) return arrow;
        return nullptr;
    }

    // What a finger hits that comes down up to 12 pixels beside the tip of a hand, other than the hand's thing.
    static std::set<std::string> FoundBeside(const SceneObject& hand, const GameEntity* thing) {
        constexpr int missesBy = 12;
        const Vector2 tip = InputTools::WorldToScreen(hand.Position());
        std::set<std::string> found;
        for (int x = -missesBy; x <= missesBy; x += 3)
            for (int y = -missesBy; y <= missesBy; y += 3) {
                // Cuts the square grid down to a circle. The point (9, 6) gives 81 + 36 = 117 and
                // stays, while (12, 3) gives 153, which is more than 144, and is skipped.
                if (x * x + y * y > missesBy * missesBy) continue;
                const Vector2 point = tip + Vector2(x, y);
                const GameEntity* touched = World().Get<PickController>()->FindTarget(point);
                // The interface is asked first and counts as a wrong hit even where the right
                // thing lies beneath it. Without a cover, an empty lookup is noted as ground.
                if (const SceneObject* cover = Canvases::Current().ObjectAt(point)) found.insert(cover->Path());
                else if (touched != thing) found.insert(touched ? touched->Type().ToString() : "ground");
            }
        return found;
    }
};

TEST_P(HandsTest, AFingerThatMissesTheTipOfAHandByALittleHitsItsThing) {
    Play(fmt::format("screen {}; start; unmist", GetParam()));
    for (const char* design : {"garden", "restored"}) {
        Play(fmt::format("design {}", design));
        // Wakes the land, so that more types pass the filter above and get a hand.
        World().healPowerController->ForceHealAllCells();
        Play("wait 3");
        int hands = 0;
        const OrderedSet<EntityType> types = AwakeTypes();
        for (const EntityType type : types)
            for (const int zoom : {5, 12}) {
                if (const ArrowPointer* hand = PointAt(type, zoom)) {
                    ++hands;
                    EXPECT_THAT(FoundBeside(*hand->tip, hand->Root().Target()), testing::IsEmpty())
                        << design << ": " << type.ToString();
                }
                // Withdraws the hint also when no hand was visible, so that the next type starts
                // without the arrows of this one.
                World().arrowsController->HideArrows(this);
            }
        // Guards against a test that passes because nothing was probed. With 10 types there are 20
        // chances, and more than 15 of them must have shown a hand.
        EXPECT_GT(hands, types.Count() * 3 / 2) << "the others lie under the interface";
    }
}

TEST_P(HandsTest, AHandLeavesWhatComesToStandBeforeItsThing) {
    Play(fmt::format("screen {}; start; sweep; look -2 -1 6; spawn HealPlant_1 -2 0; frames 2", GetParam()));
    World().arrowsController->ShowArrows("HealPlant_1", GameArrowType::tap, this);
    // The hive is put there after the hand has settled. The hand must notice the newcomer and move
    // to a spot where its own thing is touched.
    Play("wait 1; spawn Hive_3 -3 -1; wait 2");
    const ArrowPointer& hand = *GameStageController::current->Object().FirstInTree<ArrowPointer>();
    const Vector2 tip = InputTools::WorldToScreen(hand.tip->Position());
    EXPECT_EQ(InputTools::FindTouchTarget(tip, *World().gameFieldController), hand.Root().Target());
}

TEST_P(HandsTest, AFingerThatMissesTheHandOfAGhostByALittleTakesTheThingThatItShows) {
    Play(fmt::format("screen {}; start; look -2 -1", GetParam()));
    CameraController& camera = *GameStageController::CurrentCamera();
    camera.SetZoom(camera.WidenForUpright(4.6f));  // as in the first lesson
    const MergePhantomAnimator ghosts(World(), EntityType("Keeper_1_0"), {{-3, 0, 0}, {-1, 0, 0}}, {-2, 0, 0});
    const auto hands = World().Object().GetInTree<MergePhantomFx>();
    // Ends the test if there is not exactly one, since the first is used below without a further
    // check.
    ASSERT_EQ(hands.size(), 1u);
    // The touch is judged by what really stands on the board, here the first entity in this cell,
    // because the ghosts merely show a movement.
    const GameEntity* egg = World().gameFieldController->GetEntities(Cell(-2, -2, 0)).at(0);
    EXPECT_THAT(FoundBeside(hands[0]->hand->Object(), egg), testing::IsEmpty());
}

// Every test above runs once for each size. The text goes unchanged into the screen command.
INSTANTIATE_TEST_SUITE_P(Phones, HandsTest, testing::Values("360 640", "390 844"));

}  // namespace
