/*
 * Checks what an event does when its handlers change it, when it dies before a subscription, and
 * how an OwnerMap announces its composed value. Handlers note their calls in seen, whose order is
 * compared at the end.
 */
#include "engine/core/OwnerMap.h"
#include "tests/engine/core/CoreTest.h"

namespace {

using EventTest = CoreTest;

TEST_F(EventTest, HandlersMayChangeTheEventDuringARaise) {
    Event<int> event;
    std::vector<Subscription> added;
    Subscription second;
    int depth = 0;
    const Subscription first = event.Subscribe([&](int value) {
        Note("first " + std::to_string(value));
        // Only the outer call goes past this line, which keeps the nested Raise(2) from recursing
        // without end.
        if (depth++) return;
        second.End();
        added.push_back(event.Subscribe([](int value) { Note("added " + std::to_string(value)); }));
        event.Raise(2);
        throw std::runtime_error("broken");
    });
    second = event.Subscribe([](int) { Note("second"); });
    Subscription third = event.Subscribe([&](int value) {
        Note("third " + std::to_string(value));
        third.End();
    });
    event.Raise(1);
    // "third" ends itself at value 2, so the outer raise no longer calls it with 1. "added" came
    // during raise 1 and hears only 2.
    EXPECT_EQ(seen, (Lines{"first 1", "first 2", "third 2", "added 2"}));
    EXPECT_EQ(log.TakeErrors(), Lines{"broken"});
}

TEST_F(EventTest, ASubscriptionMayOutliveItsEvent) {
    auto event = std::make_unique<Event<>>();
    const Subscription kept = event->Subscribe([] {});
    event.reset();
}

TEST_F(EventTest, AComposedValueChangesOnlyWithItsOwners) {
    OwnerMap<int, std::bit_and<>> filter(0b111);
    const Subscription changed = filter.ChangedEvent.Subscribe([](int value) { Note(std::to_string(value)); });
    const int dialog = 0, lesson = 0;
    {
        const Contribution held = filter.Hold(&dialog, 0b011);
        // Together with dialog's 0b011 this still gives 3, so nothing is announced; 0b110 next
        // gives 2.
        filter.Set(&lesson, 0b011);
        filter.Set(&lesson, 0b110);
    }
    // The Contribution already withdrew dialog's value at the brace above, giving 6, so this
    // changes nothing.
    filter.Remove(&dialog);
    filter.Remove(&lesson);
    EXPECT_EQ(seen, (Lines{"3", "2", "6", "7"}));
}

}  // namespace
