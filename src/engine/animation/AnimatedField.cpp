/*
 * Turns the name of a track into an address and a form, then reads and writes what is there as a
 * float. The part before a colon finds the child, and a capital letter after it tells a
 * component's field from one of the object itself. Component fields are looked up in the type
 * information alone, so Check can judge a name without any such component at hand. Get and Set
 * rely on the form chosen while binding to cast the address back to its true type.
 */
#include "engine/animation/AnimatedField.h"

#include <fmt/format.h>

#include "engine/core/ComponentClass.h"

namespace {

// Takes the first word off "SpriteRenderer.color.a".
std::string_view NextWord(std::string_view& rest) {
    // "SpriteRenderer.color.a" gives "SpriteRenderer" and leaves "color.a". The last word has no
    // dot behind it, so the min keeps the cut within the text.
    const std::string_view word = rest.substr(0, rest.find('.'));
    rest.remove_prefix(std::min(word.size() + 1, rest.size()));
    return word;
}

// Without a colon, find gives npos, and npos + 1 wraps to 0, so the whole name comes back. The
// constructor takes that equality to mean the root itself.
std::string_view AfterPath(std::string_view name) { return name.substr(name.find(':') + 1); }
bool NamesComponent(std::string_view field) { return !field.empty() && field[0] >= 'A' && field[0] <= 'Z'; }

struct ComponentField {
    explicit ComponentField(std::string_view name) {
        std::string_view rest = name;
        owner = ComponentClass::Find(NextWord(rest));
        if (!owner) throw DataError(fmt::format("'{}' names no component", name));
        if (rest == "enabled") return;

        // Goes down one record per word and adds up the offsets: for "color.a" that of color, then
        // that of a within it. An unknown word, or one behind a plain value, leaves no type and
        // ends the loop.
        for (type = owner->type; type && !rest.empty();) {
            const int place = type->kind == Kind::Record ? type->record().Find(NextWord(rest)) : -1;
            if (place >= 0) offset += type->record().fields[place].offset;
            type = place >= 0 ? type->record().fields[place].type : nullptr;
        }
        // A name that stops at a whole record is refused here too.
        if (type != &typeOf<float> && type != &typeOf<bool> && (!type || type->kind != Kind::Integer))
            throw DataError(fmt::format("'{}' names no number or switch", name));
    }

    const ComponentClass* owner;
    const TypeInfo* type = nullptr;  // none for the component's own switch
    std::size_t offset = 0;
};

}  // namespace

AnimatedField::AnimatedField(SceneObject& root, std::string_view name) {
    const std::string_view field = AfterPath(name);
    SceneObject* object = field == name ? &root : root.FindChild(name.substr(0, name.find(':')));
    if (!object) throw DataError(fmt::format("'{}' names no child", name));
    if (NamesComponent(field)) BindToComponent(*object, field);
    else BindToObject(*object, field);
}

// A component's name passes even if the object to be animated lacks that component; only binding
// finds that out. Object fields are tried on a throwaway object.
void AnimatedField::Check(std::string_view name) {
    SceneObject anyObject("");
    if (NamesComponent(AfterPath(name))) ComponentField{AfterPath(name)};
    else AnimatedField(anyObject, AfterPath(name));
}

void AnimatedField::BindToObject(SceneObject& object, std::string_view field) {
    // Each address must have exactly the type that Get and Set cast to for its form.
    const std::tuple<std::string_view, Form, void*> fields[] = {
        {"x", Form::Float, &object.localPosition.x},    {"y", Form::Float, &object.localPosition.y},
        {"z", Form::Float, &object.localPosition.z},    {"rotation", Form::Float, &object.localRotation},
        {"scale.x", Form::Float, &object.localScale.x}, {"scale.y", Form::Float, &object.localScale.y},
        {"scale", Form::Scale, &object.localScale},     {"active", Form::Active, &object},
    };
    const auto found = std::ranges::find(fields, field, [](const auto& row) { return std::get<0>(row); });
    if (found == std::end(fields)) throw DataError(fmt::format("'{}' is no field of an object", field));
    std::tie(std::ignore, form, address) = *found;
    owner = &object;
}

void AnimatedField::BindToComponent(SceneObject& object, std::string_view name) {
    const ComponentField field(name);
    for (const auto& held : object.Components()) {
        Component& component = *held;
        // The exact class is needed, a derived one does not match; of several, the first is taken.
        if (typeid(component) != field.owner->id) continue;
        owner = &component;
        type = field.type;
        form = !type                    ? Form::Enabled
               : type == &typeOf<float> ? Form::Float
               : type == &typeOf<bool>  ? Form::Bool
                                        : Form::Integer;
        // Offsets count from what fieldsOf returns, not from the component's own address.
        if (type) address = static_cast<char*>(field.owner->fieldsOf(component)) + field.offset;
        else address = &component;
        return;
    }
    throw DataError(fmt::format("'{}' has no {}", object.name, field.owner->name));
}

float AnimatedField::Get() const {
    if (!owner) return 0;
    switch (form) {
    case Form::Float: return *static_cast<float*>(address);
    // One number stands for the scale, so {2, 3, 1} reads as 3, and writing 3 makes it {3, 3, 1}.
    case Form::Scale: return static_cast<Vector3*>(address)->y;
    case Form::Bool: return *static_cast<bool*>(address);
    case Form::Integer: return static_cast<float>(GetInteger(*type, address));
    case Form::Active: return static_cast<SceneObject*>(address)->IsActive();
    case Form::Enabled: return static_cast<Component*>(address)->IsEnabled();
    }
}

void AnimatedField::Set(float value) const {
    if (!owner) return;
    switch (form) {
    case Form::Float: *static_cast<float*>(address) = value; break;
    case Form::Scale: *static_cast<Vector3*>(address) = {value, value, 1}; break;
    // Switches turn on above one half, so a blend from 0 to 1 flips them midway.
    case Form::Bool: *static_cast<bool*>(address) = value > 0.5f; break;
    case Form::Integer: SetInteger(*type, address, RoundToInt(value)); break;
    case Form::Active: static_cast<SceneObject*>(address)->SetActive(value > 0.5f); break;
    case Form::Enabled: static_cast<Component*>(address)->SetEnabled(value > 0.5f); break;
    }
}
