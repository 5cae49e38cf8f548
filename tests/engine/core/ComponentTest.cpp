/*
 * Checks that a component's subscriptions follow two lifetimes: those in untilDestroyed last until
 * destruction, while those in whileEnabled pause when its object is inactive. The handlers write
 * to the fixture's heard list. Ring raises the bell once and empties the list, so one expectation
 * sees one raise.
 */
#include "tests/support/FrameTest.h"

namespace {

struct Listener : Component {
    Listener(Event<>& bell, Lines& heard) : bell(bell), heard(heard) {}
    void OnCreated() override {
        untilDestroyed += bell.Subscribe([this] { heard.push_back("alive"); });
    }
    void OnEnabled() override {
        whileEnabled += bell.Subscribe([this] { heard.push_back("enabled"); });
    }
    void ListenWithoutFriend() {
        untilDestroyed += bell.Subscribe([this] { heard.push_back(friendOf->name); });
    }

    Event<>& bell;
    Lines& heard;
    Ref<SceneObject> friendOf;
};

struct ComponentTest : FrameTest {
    Lines Ring() {
        bell.Raise();
        return std::exchange(heard, {});
    }

    Event<> bell;
    Lines heard;
    // Must stay below bell: adding the component to an active object runs OnCreated, which
    // subscribes to it.
    Listener& listener = object.AddChild("ear").Add<Listener>(bell, heard);
};

TEST_F(ComponentTest, ItsSubscriptionsEndWithItsSwitchAndWithItsLife) {
    EXPECT_EQ(Ring(), (Lines{"alive", "enabled"}));
    object.SetActive(false);
    EXPECT_EQ(Ring(), Lines{"alive"});
    object.SetActive(true);
    EXPECT_EQ(Ring(), (Lines{"alive", "enabled"}));
    object.Destroy();
    EXPECT_EQ(Ring(), Lines{});
}

TEST_F(ComponentTest, UsingAnEmptyRefIsLoggedWithItsTypeAndThePathOfTheObject) {
    listener.ListenWithoutFriend();
    EXPECT_EQ(Ring(), (Lines{"alive", "enabled"}));
    // friendOf was never set, so the third handler fails before its push_back, and the other two
    // are still heard.
    EXPECT_EQ(log.TakeErrors(), Lines{"an empty Ref<SceneObject> was used (in object/ear: Listener)"});
}

}  // namespace
