#pragma once

#include <memory>
#include <type_traits>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/core/TypeIndex.h"

// The running game: the scene, and one turn of it after the other. There is one at a time; without a window, a test or
// a tool steps it on virtual time.
class Frame {
public:
    // Virtual time begins on Monday, 4 May 2026, at noon UTC.
    static constexpr UnixMoment virtualStart{1'777'896'000'000};

    explicit Frame(UnixMoment now = virtualStart);
    ~Frame();

    static Frame& Current() { return *current; }
    static bool Exists() { return current; }

    SceneObject& Root() { return root; }

    // Runs one frame with the time that the device's clocks report.
    void Step(double seconds, UnixMoment now);
    // Virtual time: this much of it passes, and workers have done all they were given.
    void Step(double seconds);

    // What exists once in a running game and outlives the scene: the tweens, the sound device, the store. It is made at
    // the first call, from the frame if it takes one, and goes after the scene, the latest first. Such state is never
    // a global, so one game after the other can run in one process.
    template <class T>
    T& Room();

    // The phases of a frame for other rooms, in this order; components and routines run in between.
    Event<> InputEvent;
    Event<> TweenEvent;
    Event<> AnimationEvent;
    Event<> AnimatedEvent;  // animated values were applied
    Event<> SaveEvent;      // also once more at the very end, when the scene is gone
    Event<> LayoutEvent;
    Event<> DrawEvent;

    // Events of the application, raised between two frames.
    Event<bool> PauseEvent;  // true: it goes to the background
    Event<bool> FocusEvent;  // false: its window is minimised. Turning to another window does not count.
    Event<> QuitEvent;       // the scene is still whole

    int targetFrameRate = 60;
    bool quitRequested = false;

private:
    struct OwnedRoom {
        int index;
        void (*destroy)(void* room);
    };

    void RunTurn(double seconds, UnixMoment now);
    void RunFixedSteps();
    void* AddRoom(int index, void* room, void (*destroy)(void* room));

    static inline Frame* current = nullptr;

    SceneObject root{"root"};
    double fixedTime = 0;
    double spareMilliseconds = 0;  // of virtual time, less than one
    std::vector<void*> rooms;      // by type
    std::vector<OwnedRoom> roomsInOrder;
};

template <class T>
T& Frame::Room() {
    const int index = TypeIndex<Frame>::Of<T>();
    if (index < static_cast<int>(rooms.size()) && rooms[index]) return *static_cast<T*>(rooms[index]);
    T* room;
    if constexpr (std::is_constructible_v<T, Frame&> && !std::is_aggregate_v<T>) room = new T(*this);
    else room = new T();
    return *static_cast<T*>(AddRoom(index, room, [](void* made) { delete static_cast<T*>(made); }));
}
