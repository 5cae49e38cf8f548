#pragma once

#include <bitset>
#include <string>
#include <variant>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Math.h"
#include "engine/data/Types.h"
#include "engine/input/Sight.h"

class Frame;

// Escape is also the back key of a phone.
ENUM(Key, Escape, Enter, Tab, Space, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown, Control,
     Shift, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z)

// Fingers, mouse and keys. The window or a script tells it what happens at any time; the game hears of it at the
// beginning of the next frame, in the same order. When the application loses the focus, all touches are cancelled and
// all keys let go.
class Input {
public:
    explicit Input(Frame& frame);
    static Input& Current();

    // The position of the mouse or of the first finger; after a release, the last one.
    Vector2 PointerPosition() const { return pointer; }
    bool IsPointerHeld() const { return !touches.empty(); }
    // Real seconds since a finger went down, moved or lifted, on the board or the interface. One that lies still may
    // tremble.
    double SecondsSinceTouch() const { return clocks.real - touchedAt; }

    bool IsHeld(Key key) const { return held[static_cast<int>(key)]; }
    // Whether the key was pressed in this frame. Auto-repeat does not count.
    bool WentDown(Key key) const { return wentDown[static_cast<int>(key)]; }
    // Like WentDown, but consumes the press. Subscribe to DeliveredEvent to ask before all updates.
    bool TakeKey(Key key);
    // The arrows and W, A, S, D: each axis -1, 0 or 1.
    Vector2 Axes() const;

    // While a text field has the focus, keys only raise TypingKeyEvent; they count neither as held nor as pressed.
    void SetTyping(bool typing);
    bool IsTyping() const { return typing; }
    Event<Key, bool> TypingKeyEvent;    // with whether Control is held; also when the key repeats
    Event<std::string_view> TextEvent;  // UTF-8

    // TouchInput makes gestures of the touches on the board. What lies there, its listeners say.
    TouchOverlay* overlay = nullptr;
    Event<Vector2, Seen&> BoardLookEvent;
    Event<const Touch&> BoardTouchEvent;
    Event<Vector2, float> BoardWheelEvent;
    Event<> DeliveredEvent;  // once a frame, after all of the above

    // Whether a finger that came down there now would mean what it hits.
    bool HasSeen(Vector2 point) { return Aimed({.position = point}).meant; }
    // Whoever uncovers or covers the whole screen calls this.
    void RenewSight() { sight.Renew(); }
    // Whoever opens something over the whole screen calls this, too. See Sight.
    void NoteCover(bool mayBeAnAnswer) { sight.NoteCover(mayBeAnAnswer); }

    // For the window and for scripts. Moving a pointer that is not pressed is hovering.
    void Press(int id, Vector2 position);
    void Move(int id, Vector2 position);
    void Release(int id, Vector2 position);
    void TurnWheel(float notches);  // away from the player is above 0
    void PressKey(Key key);
    void ReleaseKey(Key key);
    void Type(std::string text);

private:
    struct Wheel {
        float notches;
    };
    struct KeyChange {
        Key key;
        bool down;
    };
    using Report = std::variant<Touch, Wheel, KeyChange, std::string>;
    using Keys = std::bitset<static_cast<int>(Key::Z) + 1>;

    void DeliverQueue();
    void Deliver(const Touch& report);
    void Deliver(Wheel wheel);
    void Deliver(KeyChange change);
    void Deliver(const std::string& text);
    Touch Aimed(Touch touch);
    void PinchIfTwo(Touch& moving);
    void PassOn(const Touch& touch);
    void NoteIfBusy(Touch& finger);
    Seen Look(Vector2 point);
    Seen LookAtBoard(Vector2 point);
    void LetGo();

    std::vector<Report> queue;
    std::vector<Touch> touches;       // the oldest first
    RealMoment touchedAt{-INFINITY};  // no finger has been down yet
    Sight sight;
    Vector2 pointer{};
    Keys held, wentDown;
    bool typing = false;
    bool controlHeld = false;
    Subscriptions subscriptions;
};
