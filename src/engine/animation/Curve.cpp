/*
 * Evaluates curves and converts them from and to text. A curve without keys is a single ease over
 * 0 to 1; one with keys finds the two around a time and joins them by an ease or by their slopes.
 * FromText reads the keys first and then fills in the slopes that were left out, so Evaluate finds
 * finished numbers.
 */
#include "engine/animation/Curve.h"

#include <fmt/format.h>

#include <cctype>

#include "engine/core/Math.h"

#define GLM_ENABLE_EXPERIMENTAL
#include <glm/gtx/easing.hpp>

namespace {

// In the order of Ease.
float (*const eases[])(const float&) = {
    glm::linearInterpolation<float>, [](const float&) { return 0.f; }, glm::sineEaseIn<float>,
    glm::sineEaseOut<float>,         glm::sineEaseInOut<float>,        glm::quadraticEaseIn<float>,
    glm::quadraticEaseOut<float>,    glm::quadraticEaseInOut<float>,   glm::cubicEaseIn<float>,
    glm::cubicEaseOut<float>,        glm::cubicEaseInOut<float>,       glm::quinticEaseIn<float>,
    glm::quinticEaseOut<float>,      glm::quinticEaseInOut<float>,     glm::circularEaseIn<float>,
    glm::circularEaseOut<float>,     glm::circularEaseInOut<float>,    glm::backEaseIn<float>,
    glm::backEaseOut<float>,         glm::backEaseInOut<float>,        glm::elasticEaseOut<float>,
    glm::bounceEaseOut<float>,
};
// Eased indexes the table by the enum, so the two must have the same size.
static_assert(std::size(eases) == static_cast<int>(Ease::OutBounce) + 1);

// The pieces are views into the text, which must outlive them. Several separators in a row count
// as one, so no piece is empty.
std::vector<std::string_view> Pieces(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> pieces;
    for (std::size_t at = 0; (at = text.find_first_not_of(separators, at)) != text.npos; at += pieces.back().size())
        pieces.push_back(text.substr(at, text.find_first_of(separators, at) - at));
    return pieces;
}

// The slopes of a key that names none are NAN.
Curve::Key ReadKey(std::string_view text) {
    const auto words = Pieces(text, " \n");
    if (words.size() < 2 || words.size() > 4) throw DataError(fmt::format("'{}' is no key of a curve", text));
    Curve::Key key{.inTangent = NAN, .outTangent = NAN};
    ReadText(key.time, words[0]);
    ReadText(key.value, words[1]);
    if (words.size() == 3) ReadText(key.ease.emplace(), words[2]);
    if (words.size() == 4) {
        ReadText(key.inTangent, words[2]);
        ReadText(key.outTangent, words[3]);
    }
    return key;
}

// Level at peaks and in valleys, and elsewhere gentle enough not to overshoot the neighbours.
float SmoothSlope(const std::vector<Curve::Key>& keys, std::size_t place) {
    const auto slopeTo = [&](std::size_t to) {
        return (keys[to].value - keys[to - 1].value) / (keys[to].time - keys[to - 1].time);
    };
    if (keys.size() == 1) return 0;
    // The first and the last key have one neighbour and take the slope of that stretch.
    if (place == 0) return slopeTo(1);
    if (place + 1 == keys.size()) return slopeTo(place);
    const float before = slopeTo(place), after = slopeTo(place + 1);
    // The harmonic mean leans towards the gentler side: slopes 1 and 3 give 1.5, not 2. Past the
    // sign test both have the same sign, so their sum is not 0.
    return before * after <= 0 ? 0 : 2 * before * after / (before + after);
}

}  // namespace

// The ends are exact whatever the function gives there, which is also how Step gets to 1.
float Eased(Ease ease, float share) { return share <= 0 ? 0 : share >= 1 ? 1 : eases[static_cast<int>(ease)](share); }

float Curve::Evaluate(float time) const {
    if (keys.empty()) return Eased(ease, time);
    // The first key later than the time, so at a key's own time that key is already the one to
    // start from.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return next->value;
    const Key& from = next[-1];
    if (next == keys.end()) return from.value;

    const float span = next->time - from.time, t = (time - from.time) / span;
    if (next->ease) return LerpUnclamped(from.value, next->value, Eased(*next->ease, t));
    // What the slopes add to a smooth step between the values; they are per unit of time, hence
    // the span. For "0 0 0 3, 1 1 0 0" at 0.5 the step gives 0.5 and the bend 0.25 * 3 * 0.5 =
    // 0.375, together 0.875.
    const float bend = span * t * (1 - t) * (from.outTangent * (1 - t) - next->inTangent * t);
    return LerpUnclamped(from.value, next->value, t * t * (3 - 2 * t)) + bend;
}

std::string Curve::ToText() const {
    if (keys.empty()) return WriteText(typeOf<Ease>, &ease);
    std::string text;
    for (const Key& key : keys) {
        text += fmt::format("{}{} {} ", text.empty() ? "" : ", ", key.time, key.value);
        // Smooth keys are written with the slopes worked out for them: "0 0, 1 1" comes back as "0
        // 0 1 1, 1 1 1 1".
        text += key.ease ? WriteText(typeOf<Ease>, &*key.ease) : fmt::format("{} {}", key.inTangent, key.outTangent);
    }
    return text;
}

void Curve::FromText(std::string_view text) {
    *this = {};
    if (text.empty() || std::isalpha(static_cast<unsigned char>(text[0]))) return ReadText(ease, text);
    for (const std::string_view piece : Pieces(text, ",")) {
        const Key key = ReadKey(piece);
        // Equal times are refused too, since SmoothSlope divides by the gap between two keys.
        if (!keys.empty() && key.time <= keys.back().time) throw DataError("the keys of a curve go forward in time");
        keys.push_back(key);
    }
    // Waits until all keys are read, as a slope depends on both neighbours. A key with an ease
    // gets slopes as well, for the way to the next key may start with its outTangent.
    for (std::size_t i = 0; i < keys.size(); ++i)
        if (std::isnan(keys[i].inTangent)) keys[i].inTangent = keys[i].outTangent = SmoothSlope(keys, i);
}
