#include "engine/core/Frame.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/core/Task.h"

static constexpr double mostFixedTime = 0.1;  // in one frame; what a hang left behind is not caught up with

Frame::Frame(UnixMoment now) {
    if (current) throw std::logic_error("There is a running game already");
    current = this;
    clocks = {};
    clocks.unixTime = now;
}

Frame::~Frame() {
    QuitEvent.Raise();
    // The latest first: a stage goes before the application that it lives on.
    while (!root.Children().empty()) root.Children().back()->Destroy();
    CollectFinishedTasks(true);
    DeliverLogOfWorkers();
    SaveEvent.Raise();
    FreeRetired();
    while (!roomsInOrder.empty()) {
        const OwnedRoom room = roomsInOrder.back();
        roomsInOrder.pop_back();
        room.destroy(rooms[room.index]);
        rooms[room.index] = nullptr;
        FreeRetired();
    }
    ForgetWaitingRoutines();
    current = nullptr;
}

void Frame::Step(double seconds, UnixMoment now) {
    CollectFinishedTasks(false);
    RunTurn(seconds, now);
}

void Frame::Step(double seconds) {
    CollectFinishedTasks(true);
    constexpr double roundingSlack = 1e-6;  // sixty sixtieths of a second are a whole one
    spareMilliseconds += seconds * 1000;
    const double milliseconds = std::floor(spareMilliseconds + roundingSlack);
    spareMilliseconds -= milliseconds;
    RunTurn(seconds, clocks.unixTime + static_cast<std::int64_t>(milliseconds));
}

void Frame::RunTurn(double seconds, UnixMoment now) {
    clocks.Advance(seconds, now);
    CollectDueRoutines();
    DeliverLogOfWorkers();
    InputEvent.Raise();
    RunFixedSteps();
    RunPhase(Phase::Update);
    ResumeRoutines();
    TweenEvent.Raise();
    AnimationEvent.Raise();
    AnimatedEvent.Raise();
    RunPhase(Phase::LateUpdate);
    SaveEvent.Raise();
    LayoutEvent.Raise();
    DrawEvent.Raise();
    ResumeRoutinesAtEndOfFrame();
    FreeRetired();
}

void Frame::RunFixedSteps() {
    fixedTime = std::min(fixedTime + clocks.engineDelta, mostFixedTime);
    for (; fixedTime >= Clocks::fixedStep; fixedTime -= Clocks::fixedStep) RunPhase(Phase::FixedUpdate);
}

void* Frame::AddRoom(int index, void* room, void (*destroy)(void*)) {
    if (index >= static_cast<int>(rooms.size())) rooms.resize(index + 1);
    roomsInOrder.push_back({index, destroy});
    return rooms[index] = room;
}
