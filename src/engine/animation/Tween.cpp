/*
 * Moves values over time. The Tweens of the current Frame own the running tweens and advance them
 * once per TweenEvent; a Tween is a handle that sets them up and steers them. Advance moves the
 * position, Seek turns it into a loop and a time within it, and Show passes that to the apply
 * function or to the parts of a sequence, which are sought in turn. Reaching an end leads to
 * Arrive and, unless the tween is kept, to End. Callbacks can end or restart tweens on the way, so
 * the code checks gone and target again after them.
 */
#include "engine/animation/Tween.h"

#include "engine/core/Frame.h"

static constexpr double timeSlack = 1e-6;  // twelve sixtieths of a second are a fifth

struct RunningTween : Referable {
    struct Part {
        double at;
        std::unique_ptr<RunningTween> tween;
        bool reached = false;
    };

    // The delay counts once, not per loop: a delay of 0.5 and 3 loops of 2 give 6.5.
    double Duration() const { return loops == Tween::forever ? INFINITY : delay + length * loops; }
    // Exact comparison works because Advance and ShowParts put a time within timeSlack of an end
    // onto that end.
    bool HasArrived() const { return backwards ? position == 0 : position == Duration(); }

    void Advance(double seconds);
    void Seek(double to, bool withCallbacks);
    void Show(double time, bool withCallbacks);
    void ShowParts(double time, bool withCallbacks);
    void Arrive();
    void Stop(bool arrived);
    void End(bool arrived);

    Ref<Referable> target;
    std::function<void(float)> apply;
    std::function<void()> onComplete;
    std::vector<Part> parts;
    std::unique_ptr<Completion> stopped;  // while somebody waits
    Curve ease = Tween::defaultEase;

    double length = 0;  // of one loop
    double delay = 0;
    // Counts from the start over the delay and all loops, unlike shownTime.
    double position = 0;
    double shownTime = 0;  // within the loop
    int loop = 0;
    int loops = 1;
    LoopType loopType = LoopType::Restart;
    int place = -1;  // among the tweens of the frame; the parts of a sequence have none
    bool playing = true;
    bool backwards = false;
    bool kept = false;
    bool unscaled = false;
    bool gone = false;
};

namespace {

class Tweens {
public:
    explicit Tweens(Frame& frame) : stepping(frame.TweenEvent.Subscribe([this] { Step(); })) {}

    static Tweens& Current() { return Frame::Current().Room<Tweens>(); }

    RunningTween& Add() {
        all.push_back(std::make_unique<RunningTween>());
        all.back()->place = static_cast<int>(all.size()) - 1;
        return *all.back();
    }
    // Leaves an empty slot instead of closing the gap, so the places of the others hold while Step
    // or KillAll walks the list.
    std::unique_ptr<RunningTween> Take(RunningTween& tween) { return std::move(all[std::exchange(tween.place, -1)]); }

    std::vector<std::unique_ptr<RunningTween>> all;  // none where one has left since the last step

private:
    void Step() {
        // Callbacks may add tweens and so move the list in memory, hence the index. The count is
        // taken before, so new tweens wait for the next step.
        for (std::size_t i = 0, count = all.size(); i < count; ++i) {
            RunningTween* tween = all[i].get();
            if (tween && !tween->target) tween->End(false);
            else if (tween && tween->playing) tween->Advance(tween->unscaled ? clocks.realDelta : clocks.engineDelta);
        }
        // The gaps are closed after the walk, and then every place must be numbered anew, as Take
        // relies on it.
        if (std::erase(all, nullptr) == 0) return;
        for (std::size_t i = 0; i < all.size(); ++i) all[i]->place = static_cast<int>(i);
    }

    Subscription stepping;
};

// A copy is called, for a callback may replace itself.
void Call(std::function<void()> callback) {
    if (callback) Guard(callback);
}

// A cubic Bezier curve. At 0.5 the four points weigh 1/8, 3/8, 3/8 and 1/8.
Vector3 OnArc(const Vector3* arc, float t) {
    const float rest = 1 - t;
    return arc[0] * (rest * rest * rest) + (arc[1] * rest + arc[2] * t) * (3 * rest * t) + arc[3] * (t * t * t);
}

}  // namespace

void RunningTween::Advance(double seconds) {
    const double to = position + (backwards ? -seconds : seconds);
    if (backwards) Seek(to < timeSlack ? 0 : to, false);
    else Seek(to > Duration() - timeSlack ? Duration() : to, true);
    // A callback during Seek may have ended or paused the tween, which then must not arrive.
    if (!gone && playing && HasArrived()) Arrive();
}

void RunningTween::Seek(double to, bool withCallbacks) {
    const double before = std::exchange(position, to);
    // Within the delay there is nothing to show. Going back into it from later passes this line
    // once, so that the start is shown.
    if (to < delay && before < delay) return;

    const double time = std::max(to - delay, 0.0);
    const bool atEnd = to == Duration();
    // The very end belongs to the last loop: with 3 loops of 2, time 6 would otherwise give loop
    // 3, while the last is 2.
    const int toLoop = atEnd ? loops - 1 : length > 0 ? static_cast<int>(time / length) : 0;
    // Odd loops of a Yoyo run back: 0.5 into loop 1 of length 2 shows 1.5. It reads loop at each
    // call, so it follows the changes below.
    const auto mirrored = [this](double inLoop) {
        return loopType == LoopType::Yoyo && loop % 2 ? length - inLoop : inLoop;
    };
    // The parts of a sequence see every loop to its end, so that none of them is skipped.
    while (!parts.empty() && loop != toLoop && !gone) {
        const bool onwards = loop < toLoop;
        ShowParts(mirrored(onwards ? length : 0), withCallbacks);
        loop += onwards ? 1 : -1;
        // Before a new loop the parts are set back. Time -1 lies before parts that start at 0 or
        // later, so they count as not reached and their callbacks can come again.
        if (loopType == LoopType::Restart) ShowParts(onwards ? -1 : length, false);
    }
    loop = toLoop;
    if (!gone) Show(mirrored(atEnd ? length : time - loop * length), withCallbacks);
}

void RunningTween::Show(double time, bool withCallbacks) {
    if (!target) return;
    // Without a length there is no share to compute; the tween shows its end, or its start when it
    // goes backwards.
    const float share = length > 0 ? static_cast<float>(time / length) : backwards ? 0 : 1;
    // The share is stretched to the curve's last key, so a curve with keys up to 2 also fills the
    // whole length.
    if (apply) Guard([&] { apply(ease.Evaluate(share * ease.EndTime())); });
    else ShowParts(time, withCallbacks);
}

void RunningTween::ShowParts(double time, bool withCallbacks) {
    // Going back, the latest part gives its value up first.
    const bool back = time < std::exchange(shownTime, time);
    for (std::size_t i = 0, count = parts.size(); i < count && !gone && target; ++i) {
        Part& part = parts[back ? count - 1 - i : i];
        RunningTween& tween = *part.tween;
        // For a part at 1 that lasts 2, time 1.5 gives 0.5, and time 4 gives 3, which is cut to
        // its duration of 2.
        const double local = time - part.at;
        const bool reached = local > -timeSlack;
        const double to = local > tween.Duration() - timeSlack ? tween.Duration() : std::max(local, 0.0);
        const bool wasReached = std::exchange(part.reached, reached);
        // A part with nothing new is left alone. Otherwise a finished part would write its end
        // value over that of a later part on the same field, and complete again.
        if (tween.gone || (reached == wasReached && to == tween.position)) continue;
        // Tells a part without length which of its ends to show.
        tween.backwards = !reached;
        tween.Seek(to, withCallbacks);
        // If the part is a sequence, its own parts must count as not reached too; time 0 would
        // leave those at 0 reached.
        if (!reached) tween.ShowParts(-1, false);
        else if (withCallbacks && !back && to == tween.Duration() && tween.target) Call(tween.onComplete);
    }
}

void RunningTween::Arrive() {
    // Whoever waits now has waited for this arrival, even if the callback sends the tween off again.
    const std::unique_ptr<Completion> waiting = std::move(stopped);
    // Cleared before the callback, so that the callback can set a kept tween going again.
    playing = false;
    // Ended before the callback, so a KillAll in there no longer meets it. The members read
    // afterwards require that Retire does not destroy the tween at once. Stop finds nobody
    // waiting, for they were taken out above and hear of it after the callback.
    if (!kept) End(true);
    if (!backwards && target) Call(onComplete);
    if (waiting) waiting->Complete();
}

void RunningTween::Stop(bool arrived) {
    playing = false;
    // The member is emptied before the waiting are told, so whoever waits anew gets a Completion
    // of their own.
    if (const std::unique_ptr<Completion> waiting = std::move(stopped))
        arrived ? waiting->Complete() : waiting->Cancel();
}

void RunningTween::End(bool arrived) {
    // Callbacks may kill a tween that is already ending; the second call does nothing.
    if (std::exchange(gone, true)) return;
    // Parts stay with the sequence that owns them and have no slot to empty.
    if (place >= 0) Retire(Tweens::Current().Take(*this));
    Expire();
    Stop(arrived);
}

// The tween plays without being told to, but applies nothing before the next step, which leaves
// time to set ease, delay and loops on the handle. Negative seconds count as 0.
Tween Tween::Make(Referable& target, float seconds, std::function<void(float)> apply) {
    RunningTween& running = Tweens::Current().Add();
    running.target = &target;
    running.length = std::max(seconds, 0.f);
    running.apply = std::move(apply);
    Tween made;
    made.tween = &running;
    return made;
}

Tween Tween::LocalMove(SceneObject& object, Vector3 position, float seconds) {
    return Field(object, object.localPosition, position, seconds);
}

Tween Tween::Scale(SceneObject& object, Vector3 scale, float seconds) {
    return Field(object, object.localScale, scale, seconds);
}

// Neighbouring arcs share a point, so 7 points make 2 arcs. Each arc is cut into 20 straight steps
// whose distances are added up, so that equal shares cover equal distances however the points are
// spaced.
Tween Tween::Path(Referable& target, const std::vector<Vector3>& points, float seconds,
                  std::function<void(Vector3)> set) {
    if (points.size() % 3 != 1) throw std::invalid_argument("A path is a start and three points for each arc");
    constexpr int stepsPerArc = 20;
    std::vector<Vector3> steps{points[0]};
    std::vector<float> distances{0};
    for (std::size_t arc = 0; arc + 1 < points.size(); arc += 3) {
        for (int step = 1; step <= stepsPerArc; ++step) {
            const Vector3 point = OnArc(&points[arc], static_cast<float>(step) / stepsPerArc);
            distances.push_back(distances.back() + glm::distance(steps.back(), point));
            steps.push_back(point);
        }
    }
    return Make(target, seconds, [steps, distances, set = std::move(set)](float share) {
        // An ease that overshoots, such as OutBack, is held at the ends of the path.
        const float distance = Clamp01(share) * distances.back();
        const std::size_t next = std::ranges::upper_bound(distances, distance) - distances.begin();
        // No step lies beyond the full distance. A path of a single point comes here as well.
        if (next == steps.size()) return set(steps.back());
        set(Lerp(steps[next - 1], steps[next], InverseLerp(distances[next - 1], distances[next], distance)));
    });
}

Tween Tween::Timer(Referable& target, float seconds) { return Make(target, seconds, {}); }
Tween Tween::Sequence(Referable& target) { return Make(target, 0, {}); }

Tween Tween::Insert(float at, Tween part) const {
    // A part without a place already belongs to a sequence or has ended, so there is nothing to
    // take over.
    if (!tween || !part.tween || part.tween->place < 0) return *this;
    // The duration is read now, so the part's delay and loops must be set before it is inserted. A
    // part at 1 that lasts 2 extends a sequence of 2.5 to 3.
    tween->length = std::max(tween->length, at + part.tween->Duration());
    tween->parts.push_back({at, Tweens::Current().Take(*part.tween)});
    return *this;
}

Tween Tween::Append(Tween part) const { return Insert(tween ? static_cast<float>(tween->length) : 0, part); }

Tween Tween::Join(Tween part) const {
    return Insert(tween && !tween->parts.empty() ? static_cast<float>(tween->parts.back().at) : 0, part);
}

// Moves the end alone; the gap appears because Append starts the next part there.
Tween Tween::AppendInterval(float seconds) const {
    if (tween) tween->length += seconds;
    return *this;
}

// The callback hangs on a timer of no length, so ShowParts calls it when the sequence passes it
// going forward.
Tween Tween::AppendCallback(std::function<void()> callback) const {
    return tween && tween->target ? Append(Timer(*tween->target, 0).OnComplete(std::move(callback))) : *this;
}

Tween Tween::SetEase(Curve ease) const {
    if (tween) tween->ease = std::move(ease);
    return *this;
}

Tween Tween::SetDelay(float seconds) const {
    if (tween) tween->delay = seconds;
    return *this;
}

Tween Tween::SetLoops(int count, LoopType type) const {
    if (!tween) return *this;
    // A count of 0 plays once, a negative one without end.
    tween->loops = count < 0 ? forever : std::max(count, 1);
    tween->loopType = type;
    return *this;
}

Tween Tween::SetUnscaled() const {
    if (tween) tween->unscaled = true;
    return *this;
}

Tween Tween::Keep() const {
    if (tween) tween->kept = true;
    return *this;
}

Tween Tween::OnComplete(std::function<void()> callback) const {
    if (tween) tween->onComplete = std::move(callback);
    return *this;
}

void Tween::PlayForward() const {
    if (!tween) return;
    tween->backwards = false;
    // A resting tween starts only if it has some way to go; at its end it stays as it is.
    tween->playing = tween->playing || !tween->HasArrived();
}

void Tween::PlayBackwards() const {
    if (!tween) return;
    tween->backwards = true;
    tween->playing = tween->playing || !tween->HasArrived();
}

// Whoever waits for the tween is cancelled, not held until it plays on.
void Tween::Pause() const {
    if (tween) tween->Stop(false);
}

void Tween::Complete() const {
    RunningTween* running = tween.Get();
    // An endless tween has no end to jump to.
    if (!running || std::isinf(running->Duration())) return;
    running->backwards = false;
    // A kept tween that rests at its end must not call onComplete a second time.
    if (!running->playing && running->HasArrived()) return;
    running->Seek(running->Duration(), true);
    if (!running->gone) running->Arrive();
}

void Tween::Kill(bool complete) const {
    // The handle may be a member that a callback sets anew.
    const Tween killed = *this;
    // Arriving already ends a tween that is not kept. The End below serves kept and endless ones,
    // and a kill without completion.
    if (complete) killed.Complete();
    if (killed.tween) killed.tween->End(false);
}

void Tween::KillAll(const Referable& target, bool complete) {
    const auto& all = Tweens::Current().all;
    // By index and with a fixed count, as Kill empties slots and callbacks may add tweens. Parts
    // are not in this list; a sequence is judged by its own target.
    for (std::size_t i = 0, count = all.size(); i < count; ++i) {
        if (!all[i] || all[i]->target.Get() != &target) continue;
        Tween found;
        found.tween = all[i].get();
        found.Kill(complete);
    }
}

bool Tween::IsActive() const { return tween && tween->target; }
float Tween::Duration() const { return tween ? static_cast<float>(tween->Duration()) : 0; }

// A tween at rest is not waited for, nor is a part, as its sequence moves it by Seek, which
// completes no wait.
bool Tween::Awaiter::await_ready() const { return !tween || !tween->playing || tween->place < 0; }

void Tween::Awaiter::await_suspend(Routine::Handle handle) {
    // All who wait share one Completion, made for the first of them.
    if (!tween->stopped) tween->stopped = std::make_unique<Completion>();
    stop.emplace(Completion::Awaiter{*tween->stopped}).await_suspend(handle);
}

// Without a wait the answer is whether the tween stands at its end; an empty handle gives false.
bool Tween::Awaiter::await_resume() const { return stop ? stop->completed : tween && tween->HasArrived(); }
