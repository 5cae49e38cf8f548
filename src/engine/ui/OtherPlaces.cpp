/*
 * Exchanges field values of objects when the screen changes its shape. OnUpdate derives the shape
 * from the aspect ratio and, if it is not the one shown, takes back the old difference and applies
 * the new one. The same Swap does both, for each exchange leaves the former value in the
 * Difference; it therefore has to be called in pairs. A FieldChange finds its field by walking the
 * type information along a path, and exchanges the value in packed form.
 */
#include "engine/ui/OtherPlaces.h"

#include <ranges>

#include "engine/core/ComponentClass.h"
#include "engine/data/Text.h"
#include "engine/render/Screen.h"
#include "engine/scene/PackedFields.h"

COMPONENT(OtherPlaces)

namespace {

struct Address {
    const TypeInfo* type = nullptr;
    void* value = nullptr;
};

Address FindField(SceneObject& object, std::string_view path) {
    if (path == "scale") return {&typeOf<Vector3>, &object.localScale};
    if (path == "rotation") return {&typeOf<float>, &object.localRotation};

    const auto words = Split(path, '.');
    const ComponentClass* itsClass = ComponentClass::Find(words.front());
    Address found;
    for (const auto& owned : object.Components())
        if (Component& component = *owned; itsClass && !found.value && typeid(component) == itsClass->id)
            found = {itsClass->type, itsClass->fieldsOf(component)};
    // For "Label.style.size" this steps from the component into style, then into size. Each step
    // needs a record to search, and throws where it finds none.
    for (const std::string_view word : words | std::views::drop(1)) {
        const int place = found.type && found.type->kind == Kind::Record ? found.type->record().Find(word) : -1;
        if (place < 0) throw DataError(fmt::format("'{}' has no {}", object.name, path));
        const FieldInfo& field = found.type->record().fields[place];
        found = {field.type, field.In(found.value)};
    }
    return found;
}

// The present value has to be packed first, since reading the new one overwrites it.
void SwapPacked(const Address& field, std::string& packed) {
    FieldWriter before({});
    before.Value(*field.type, field.value);
    FieldReader(packed).Value(*field.type, field.value);
    packed = std::move(before.bytes);
}

}  // namespace

void FieldChange::Swap() {
    if (!object) return;
    if (field != "active") return SwapPacked(FindField(*object, field), value);
    // Being active is exchanged through a local copy, so that the change goes through SetActive.
    bool active = object->IsActive();
    SwapPacked({&typeOf<bool>, &active}, value);
    object->SetActive(active);
}

void OtherPlaces::OnUpdate() {
    using enum ScreenShape;
    constexpr float widestNarrow = 1.55f;
    const float aspect = Screen::Current().Aspect();
    // An aspect of 0.56 is Upright, 1.33 Narrow and 1.78 Usual.
    const ScreenShape wanted = aspect < 1 ? Upright : aspect < widestNarrow ? Narrow : Usual;
    if (wanted == shown) return;
    // The old shape goes first: both may change the same field, and the new one must store its
    // usual value, not that of the old shape.
    Swap(std::exchange(shown, wanted));
    Swap(wanted);
}

void OtherPlaces::Swap(ScreenShape shape) {
    if (shape == ScreenShape::Usual) return;
    auto& [place, changes] = shape == ScreenShape::Narrow ? narrow : upright;
    if (place) {
        RectTransform& rectangle = Rectangle();
        std::swap(place->anchors, rectangle.anchors);
        std::swap(place->position, rectangle.anchoredPosition);
        std::swap(place->size, rectangle.sizeDelta);
    }
    for (FieldChange& change : changes) change.Swap();
}
