/*
 * Plays clips by writing their curves into bound fields, and steps only the players that have
 * something to do. Begin sets up a clip and its bindings; Advance moves the time, lets Show write
 * the values and then raises the events passed. Writing a field or raising an event can start
 * another clip, so clipsBegun is compared before going on with the old one.
 */
#include "engine/animation/AnimationPlayer.h"

#include "engine/core/Frame.h"

// In seconds. It absorbs rounding, so that a step ending just short of a clip's end counts as
// having reached it.
static constexpr double timeSlack = 1e-5;

// The players that have something to do.
class AwakePlayers {
public:
    explicit AwakePlayers(Frame& frame) : stepping(frame.AnimationEvent.Subscribe([this] { Step(); })) {}

    std::vector<Ref<AnimationPlayer>> players;

private:
    void Step() {
        // Who is woken by another's clip takes its step in the same frame.
        for (std::size_t i = 0; i < players.size(); ++i) {
            AnimationPlayer* player = players[i].Get();
            if (!player) continue;
            // Cleared before the step, so that afterwards it tells only of a Wake during it.
            bool goesOn = player->woken = false;
            if (player->IsActiveInTree())
                Guard([&] { goesOn = player->Step(static_cast<float>(clocks.engineDelta) * player->speed); });
            player->awake = goesOn || player->woken;
            // The slot is emptied, not erased, to keep the places valid while the loop runs.
            if (!player->awake) players[i] = {};
        }
        std::erase_if(players, [](const Ref<AnimationPlayer>& player) { return !player; });
    }

    Subscription stepping;
};

const AnimationSet& AnimationPlayer::Animations() const {
    if (!set && !animations.IsEmpty()) set = AnimationSet::Load(animations);
    static const AnimationSet empty;
    return set ? *set : empty;
}

void AnimationPlayer::SetAnimations(std::shared_ptr<const AnimationSet> newSet) {
    // Comes first, as the bindings hold pointers to names and curves of the old set.
    RestoreFields();
    bindings.clear();
    set = std::move(newSet);
    Wake();
}

void AnimationPlayer::Wake() {
    woken = true;
    if (IsActiveInTree() && !std::exchange(awake, true)) Frame::Current().Room<AwakePlayers>().players.push_back(this);
}

AnimationPlayer::Binding& AnimationPlayer::Bind(const std::string& name) {
    for (Binding& binding : bindings)
        if (*binding.name == name) return binding;
    Binding& binding = bindings.emplace_back(&name);
    try {
        // The rest value is read once, before a clip first moves the field. A name that fails
        // keeps its empty binding, so it is logged once and not tried again.
        binding.rest = binding.field.emplace(Object(), name).Get();
    } catch (const DataError& error) {
        LogError("Animations '{}' on {}: {}", animations, Object().Path(), error.what());
    }
    return binding;
}

void AnimationPlayer::Begin(Symbol name, float normalizedTime, float blendSeconds, bool restoring) {
    current = name;
    clip = Animations().clips.Find(name);
    length = clip->Length();
    time = normalizedTime * length;
    fresh = normalizedTime == 0;
    blendLeft = blendLength = blendSeconds;
    ++clipsBegun;

    for (Binding& binding : bindings) {
        binding.curve = nullptr;
        // Fields the new clip lacks go back to rest only if restoring; otherwise they stay as they
        // are.
        binding.moves = binding.moves && restoring;
    }
    for (const auto [field, curve] : clip->tracks) {
        Binding& binding = Bind(field);
        binding.curve = &curve;
        binding.moves = binding.field.has_value();
    }
    for (Binding& binding : bindings)
        if (binding.moves) binding.blendFrom = binding.field->Get();
    Wake();
}

void AnimationPlayer::Advance(float seconds) {
    // Events are due after "before", so a fresh start goes slightly below 0 to include one at 0.
    const double before = std::exchange(fresh, false) ? -timeSlack : time;
    time = std::max(time + seconds, 0.0);
    if (!clip->loop && time > length - timeSlack) time = length;
    blendLeft = blendLeft - std::abs(seconds) < timeSlack ? 0 : blendLeft - std::abs(seconds);
    const int begun = clipsBegun;
    Show();
    if (begun == clipsBegun) RaiseEvents(before, time);
}

void AnimationPlayer::Show() {
    const float at = static_cast<float>(clip->loop && length > 0 ? std::fmod(time, length) : time);
    const float share = IsBlending() ? Eased(Ease::InOutSine, 1 - blendLeft / blendLength) : 1;
    // Switching an object may start another clip, which adds bindings.
    for (std::size_t i = 0; i < bindings.size(); ++i) {
        Binding& binding = bindings[i];
        if (!binding.moves) continue;
        const float value = binding.curve ? binding.curve->Evaluate(at) : binding.rest;
        // Decided before Set, which may add bindings and so invalidate the reference. A field
        // without a curve gets its rest value once more when the blend ends, then is left alone.
        binding.moves = binding.curve || share < 1;
        binding.field->Set(share < 1 ? Lerp(binding.blendFrom, value, share) : value);
    }
}

void AnimationPlayer::RaiseEvents(double from, double to) {
    if (clip->events.IsEmpty()) return;
    // Keeps the events alive if a handler replaces the set.
    const auto held = set;
    const int begun = clipsBegun;
    for (const auto [name, at] : clip->events) {
        // The latest turn not after "to": with length 1, an event at 0.2 and a step from 0.9 to
        // 1.3, it is due at 1.2 and raised.
        const double due = clip->loop && length > 0 ? at + std::floor((to - at) / length) * length : at;
        if (from < due && due <= to && begun == clipsBegun) ClipEvent.Raise(name);
    }
}

void AnimationPlayer::RestoreFields() {
    clip = nullptr;
    current = {};
    time = length = blendLeft = 0;
    ++clipsBegun;
    for (std::size_t i = 0; i < bindings.size(); ++i) {
        bindings[i].curve = nullptr;
        if (std::exchange(bindings[i].moves, false)) bindings[i].field->Set(bindings[i].rest);
    }
}
