/*
 * Turns animation sets from content into data that players share, and answers what they ask of it:
 * how long a clip lasts, whether a condition holds, which names are declared. Load reads a set as
 * JSON on the first request and keeps it in a map held by the current Frame, so later requests for
 * that name get the same object. Conditions travel as short texts, which ToText and FromText
 * convert.
 */
#include "engine/animation/AnimationSet.h"

#include <algorithm>
#include <sstream>

#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/data/Json.h"

// In the order of AnimationCondition::Test: ToText indexes it by the enum, and FromText casts a
// position back to one.
static constexpr std::string_view testSigns[] = {"=", "!=", ">", "<"};

static const AssetCheck check(AnimationSet::assetType, AssetCheck::IsJsonOf<AnimationSet>);

// A length above 0 wins, even if keys lie beyond it. Otherwise tracks ending at 0.8 and an event
// at 1.2 give 1.2, and a clip with neither gives 0.
float AnimationClip::Length() const {
    if (length > 0) return length;
    float last = 0;
    for (const auto [field, curve] : tracks) last = std::max(last, curve.EndTime());
    for (const auto [name, time] : events) last = std::max(last, time);
    return last;
}

bool AnimationCondition::HoldsFor(float actual) const {
    switch (test) {
    case Test::Equal: return actual == value;
    case Test::Unequal: return actual != value;
    case Test::Greater: return actual > value;
    case Test::Less: return actual < value;
    }
}

std::string AnimationCondition::ToText() const {
    return fmt::format("{} {} {}", parameter, testSigns[static_cast<int>(test)], value);
}

// One word keeps the default test, unequal to 0. "Progress > 0.5" finds its sign at position 2,
// which is Greater.
void AnimationCondition::FromText(std::string_view text) {
    std::string first, second, third;
    std::istringstream(std::string(text)) >> first >> second >> third;
    if (second.empty()) {
        *this = {first};
    } else if (first == "not" && third.empty()) {
        *this = {second, Test::Equal};
    } else {
        const auto sign = std::ranges::find(testSigns, second);
        if (sign == std::end(testSigns) || third.empty()) throw DataError(fmt::format("'{}' is no condition", text));
        *this = {first, static_cast<Test>(sign - testSigns)};
        ReadText(value, third);
    }
}

std::shared_ptr<const AnimationSet> AnimationSet::Load(Symbol name) {
    struct Loaded : OrderedMap<Symbol, std::shared_ptr<const AnimationSet>> {};
    std::shared_ptr<const AnimationSet>& known = Frame::Current().Room<Loaded>()[name];
    if (known) return known;
    const auto set = std::make_shared<AnimationSet>();
    // The set is stored even when it stayed empty, so a missing one is not looked up again.
    Guard([&] { ReadJson(*set, Content::Current().Get(assetType, name.Text()), name.Text()); });
    return known = set;
}

bool AnimationSet::HasTrigger(Symbol name) const { return std::ranges::count(triggers, name); }

bool AnimationSet::HasParameter(Symbol name) const {
    return HasTrigger(name) || std::ranges::count(bools, name) || std::ranges::count(numbers, name);
}
