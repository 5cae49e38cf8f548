#include "engine/ui/Layout.h"
#include "tools/packer/templates/Templates.h"

// The short ways to write a rectangle; content/templates/interface/README.md tells them.
namespace Pack {
namespace {

// [ANCHORS, X, Y, WIDTH, HEIGHT], of which the anchors and the size may be left out.
void ReadPlace(const YamlFile& file, const YAML::Node& list, Anchors& anchors, Vector2& position, Vector2& size) {
    if (!list.IsSequence() || list.size() < 2 || list.size() > 5)
        return file.Refuse(list, "a rectangle is [anchors, x, y, width, height]");
    const std::size_t first = list.size() % 2;
    if (first == 1) file.Read(anchors, list[0]);
    position = {file.As<float>(list[first]), file.As<float>(list[first + 1])};
    if (list.size() >= 4) size = {file.As<float>(list[first + 2]), file.As<float>(list[first + 3])};
}

const Shorthand rect("rect", [](const YamlFile& file, const YAML::Node& value, SceneObject& object) {
    auto& rectangle = GetOrAdd<RectTransform>(object);
    ReadPlace(file, value, rectangle.anchors, rectangle.anchoredPosition, rectangle.sizeDelta);
});

template <std::optional<RectPlace> OtherPlaces::* member>
void ReadOtherPlace(const YamlFile& file, const YAML::Node& value, SceneObject& object) {
    const auto& rectangle = GetOrAdd<RectTransform>(object);
    RectPlace place{.anchors = rectangle.anchors, .size = rectangle.sizeDelta};
    ReadPlace(file, value, place.anchors, place.position, place.size);
    GetOrAdd<OtherPlaces>(object).*member = place;
}

const Shorthand narrow("narrow", ReadOtherPlace<&OtherPlaces::narrow>);
const Shorthand upright("upright", ReadOtherPlace<&OtherPlaces::upright>);

const Shorthand size("size", [](const YamlFile& file, const YAML::Node& value, SceneObject& object) {
    GetOrAdd<RectTransform>(object).sizeDelta =
        value.IsScalar() ? Vector2(file.As<float>(value)) : file.As<Vector2>(value);
});

const Shorthand fill("fill", [](const YamlFile& file, const YAML::Node& value, SceneObject& object) {
    const float all = value.IsScalar() ? file.As<float>(value) : 0;
    const Padding margin = value.IsScalar() ? Padding{all, all, all, all} : file.As<Padding>(value);
    auto& rectangle = GetOrAdd<RectTransform>(object);
    rectangle.anchors = {{0, 0}, {1, 1}};
    rectangle.pivot = Vector2(0.5f);
    rectangle.sizeDelta = -Vector2(margin.Sum(0), margin.Sum(1));
    rectangle.anchoredPosition = Vector2(margin.left - margin.right, margin.bottom - margin.top) / 2.f;
});

}  // namespace
}  // namespace Pack
