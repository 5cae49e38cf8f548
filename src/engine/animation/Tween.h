#pragma once

#include <functional>

#include "engine/animation/Curve.h"
#include "engine/core/Object.h"

struct RunningTween;

enum class LoopType { Restart, Yoyo };

// Takes a value from here to there over some seconds of engine time, which runs on under a time lock.
//
//     Tween::Scale(coin, Vector3(0), 0.3f).SetEase(Ease::InBack).OnComplete([this] { Collect(); });
//     const bool arrived = co_await Tween::LocalMove(coin, home, 1.4f);
//
// A tween plays from the next tween step on, and is gone when it has reached its end, was killed, or its target is
// gone: whatever its callbacks use must live as long as the target. This class is only a handle: it may be copied,
// dropped, and used when the tween is gone, which does nothing.
class Tween {
public:
    static constexpr int forever = -1;
    static constexpr Ease defaultEase = Ease::OutQuad;

    Tween() = default;

    // `set` gets values from `from` to `to`: numbers, vectors or colours. To aim a tween anew on its way, let it run
    // from 0 to 1 between two members.
    template <class T, class Set>
    static Tween Value(Referable& target, T from, T to, float seconds, Set set) {
        return Make(target, seconds, [=](float share) mutable { set(Between(from, to, share)); });
    }
    // Like Value, but starts from what `get` gives when the tween starts, which in a sequence may be much later.
    template <class T, class Get, class Set>
    static Tween To(Referable& target, Get get, Set set, T to, float seconds) {
        return Make(target, seconds, [=, from = std::optional<T>()](float share) mutable {
            if (!from) from = get();
            set(Between(*from, to, share));
        });
    }
    // A field of the target:  Tween::Field(image, image.color.a, 0.f, 0.2f)
    template <class T>
    static Tween Field(Referable& target, T& field, std::type_identity_t<T> to, float seconds) {
        return To(target, [&field] { return field; }, [&field](const T& value) { field = value; }, to, seconds);
    }
    static Tween LocalMove(SceneObject& object, Vector3 position, float seconds);
    static Tween Scale(SceneObject& object, Vector3 scale, float seconds);
    // Along cubic Bezier arcs, at even speed but for the ease: a start, then two controls and an end for each arc.
    static Tween Path(Referable& target, const std::vector<Vector3>& points, float seconds,
                      std::function<void(Vector3)> set);
    static Tween Timer(Referable& target, float seconds);

    // Plays the tweens that are put into it, which are its own from then on. An empty one ends in the next step.
    static Tween Sequence(Referable& target);
    Tween Insert(float at, Tween part) const;
    Tween Append(Tween part) const;  // when all before it have ended
    Tween Join(Tween part) const;    // together with the one before
    Tween AppendInterval(float seconds) const;
    Tween AppendCallback(std::function<void()> callback) const;

    Tween SetEase(Curve ease) const;  // the whole of the curve, however long it is
    Tween SetDelay(float seconds) const;
    Tween SetLoops(int count, LoopType type = LoopType::Restart) const;  // there and back are two
    Tween SetUnscaled() const;                                           // on real time
    Tween Keep() const;  // at either end it pauses, and can be played again, instead of being deleted
    Tween OnComplete(std::function<void()> callback) const;  // at its end, not when it comes back to its start

    void PlayForward() const;
    void PlayBackwards() const;
    void Pause() const;
    // Jumps to the end, with all callbacks on the way. One that loops for ever has no end and stays where it is.
    void Complete() const;
    void Kill(bool complete = false) const;
    static void KillAll(const Referable& target, bool complete = false);

    bool IsActive() const;   // not gone
    float Duration() const;  // with delay and loops

    // Awaiting goes on inside the call that stops the tween, and gives true if it arrived, false if it was paused or
    // killed on its way. One that does not play is not waited for.
    struct Awaiter {
        Ref<RunningTween> tween;
        std::optional<Completion::Awaiter> stop = {};

        bool await_ready() const;
        void await_suspend(Routine::Handle handle);
        bool await_resume() const;
    };
    Awaiter operator co_await() const { return {tween}; }

private:
    static Tween Make(Referable& target, float seconds, std::function<void(float share)> apply);

    template <class T>
    static T Between(const T& from, const T& to, float share) {
        return share == 1 ? to : LerpUnclamped(from, to, share);
    }

    Ref<RunningTween> tween;
};
