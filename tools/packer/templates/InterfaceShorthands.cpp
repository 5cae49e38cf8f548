#include "engine/core/ComponentClass.h"
#include "engine/core/ScopeExit.h"
#include "engine/data/Text.h"
#include "engine/scene/PackedFields.h"
#include "engine/ui/Layout.h"
#include "engine/ui/OtherPlaces.h"
#include "tools/packer/templates/Templates.h"

// The short ways to write a rectangle; content/templates/interface/README.md tells them.
namespace Pack {
namespace {

// [ANCHORS, X, Y, WIDTH, HEIGHT], of which the anchors and the size may be left out.
void ReadPlace(const YamlFile& file, const YamlNode& list, Anchors& anchors, Vector2& position, Vector2& size) {
    const std::size_t first = list.size() % 2;
    // Numbers without anchors come in pairs.
    if (!list.IsSequence() || list.size() < 2 || list.size() > 5 || (first == 1 && TryParseInt(list[0].Scalar())))
        return file.Refuse(list, "a rectangle is [anchors, x, y, width, height], of which anchors and size may miss");
    if (first == 1) file.Read(anchors, list[0]);
    position = {file.As<float>(list[first]), file.As<float>(list[first + 1])};
    if (list.size() >= 4) size = {file.As<float>(list[first + 2]), file.As<float>(list[first + 3])};
}

const Shorthand rect("rect", [](const YamlFile& file, const YamlNode& value, SceneObject& object) {
    auto& rectangle = GetOrAdd<RectTransform>(object);
    ReadPlace(file, value, rectangle.anchors, rectangle.anchoredPosition, rectangle.sizeDelta);
});

const Shorthand size("size", [](const YamlFile& file, const YamlNode& value, SceneObject& object) {
    GetOrAdd<RectTransform>(object).sizeDelta =
        value.IsScalar() ? Vector2(file.As<float>(value)) : file.As<Vector2>(value);
});

const Shorthand fill("fill", [](const YamlFile& file, const YamlNode& value, SceneObject& object) {
    const float all = value.IsScalar() ? file.As<float>(value) : 0;
    const Padding margin = value.IsScalar() ? Padding{all, all, all, all} : file.As<Padding>(value);
    auto& rectangle = GetOrAdd<RectTransform>(object);
    rectangle.anchors = {{0, 0}, {1, 1}};
    rectangle.pivot = Vector2(0.5f);
    rectangle.sizeDelta = -Vector2(margin.Sum(0), margin.Sum(1));
    rectangle.anchoredPosition = Vector2(margin.left - margin.right, margin.bottom - margin.top) / 2.f;
});

// Reads the value of `narrow` or `upright`: a rectangle, or a map of all that differs on such a screen.
struct ShapeReader {
    const YamlFile& file;
    SceneObject& object;
    OtherPlaces::Difference OtherPlaces::* shape;

    void Read(const YamlNode& node) const {
        // Values are read into an object of their own, so that the real one keeps its usual ones.
        SceneObject& scratch = object.AddChild("scratch");
        const ScopeExit remove([&] { scratch.Destroy(); });
        if (!node.IsMap()) return ReadRectangle("rect", node, scratch);
        for (const auto& [name, value] : file.EntriesOf(node)) {
            const std::string& key = name.Scalar();
            if (key == "rect" || key == "size" || key == "fill") ReadRectangle(key, value, scratch);
            else if (key == "active") Change(*object.Parent(), key, file.As<bool>(value));
            else if (key == "rotation") Change(object, key, file.As<float>(value));
            else if (key == "scale")
                Change(object, key, value.IsScalar() ? Vector3(file.As<float>(value)) : file.As(value, Vector3(1)));
            else ReadComponent(key, value, scratch);
        }
    }

    void ReadRectangle(const std::string& key, const YamlNode& node, SceneObject& scratch) const {
        const auto& usual = GetOrAdd<RectTransform>(object);
        if (!scratch.Get<RectTransform>()) Copy(scratch.Add<RectTransform>(), usual);
        (*Shorthand::All().Find(key))(file, node, scratch);
        const auto& other = *scratch.Get<RectTransform>();
        (GetOrAdd<OtherPlaces>(object).*shape).place =
            RectPlace{other.anchors, other.anchoredPosition, other.sizeDelta};
    }

    void ReadComponent(const std::string& name, const YamlNode& node, SceneObject& scratch) const {
        const ComponentClass* itsClass = ComponentClass::Find(name);
        if (!itsClass || !itsClass->type || !node.IsMap())
            return file.Refuse(node, "'{}' is no component with a map of fields", name);
        ReadFields(name, *itsClass->type, itsClass->fieldsOf(itsClass->add(scratch)), node);
    }

    // Records change field by field.
    void ReadFields(const std::string& path, const TypeInfo& type, void* value, const YamlNode& node) const {
        if (type.kind != Kind::Record || !node.IsMap()) {
            file.Read(type, value, node);
            return Change(object, path, type, value);
        }
        for (const auto& [field, inner] : node.Fields(type.record()))
            ReadFields(fmt::format("{}.{}", path, field->name), *field->type, field->In(value), inner);
    }

    template <class T>
    void Change(SceneObject& holder, const std::string& field, const T& value) const {
        Change(holder, field, typeOf<T>, &value);
    }

    void Change(SceneObject& holder, const std::string& field, const TypeInfo& type, const void* value) const {
        auto& changes = (GetOrAdd<OtherPlaces>(holder).*shape).changes;
        std::erase_if(changes,
                      [&](const FieldChange& old) { return old.object == Ref(&object) && old.field == field; });
        FieldWriter packed({});
        packed.Value(type, value);
        changes.push_back({&object, field, packed.bytes});
    }
};

template <OtherPlaces::Difference OtherPlaces::* shape>
void ReadShape(const YamlFile& file, const YamlNode& value, SceneObject& object) {
    ShapeReader{file, object, shape}.Read(value);
}

const Shorthand narrow("narrow", ReadShape<&OtherPlaces::narrow>);
const Shorthand upright("upright", ReadShape<&OtherPlaces::upright>);

// Trying each change, there and back, finds those for a component that the object lacks.
const TemplateCheck check([](Packer& packer, SceneObject& root, const Place& place) {
    for (const OtherPlaces* places : root.GetInTree<OtherPlaces>(SceneObject::Inactive::Include))
        for (const OtherPlaces::Difference* shape : {&places->narrow, &places->upright})
            for (FieldChange change : shape->changes) {
                try {
                    change.Swap();
                    change.Swap();
                } catch (const DataError& error) {
                    packer.Refuse(place, "on another shape of screen: {}", error.what());
                }
            }
});

}  // namespace
}  // namespace Pack
