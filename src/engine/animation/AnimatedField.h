#pragma once

#include <string_view>

#include "engine/core/Object.h"

struct TypeInfo;

// One number, switch or whole number that a track of a clip moves. Its name is the path of a child with a colon, if it
// is not the animated object itself, and then one of
//
//     x, y, z, rotation, scale, scale.x, scale.y, active
//     Component.enabled, Component.field, Component.field.member
class AnimatedField {
public:
    // Both constructors throw DataError for an unknown name; only the first can name fields of child objects.
    AnimatedField(SceneObject& root, std::string_view name);
    static void Check(std::string_view name);

    // Once the field's owner is destroyed, Get gives 0 and Set does nothing.
    float Get() const;
    void Set(float value) const;

private:
    enum class Form { Float, Scale, Bool, Integer, Active, Enabled };

    void BindToObject(SceneObject& object, std::string_view field);
    void BindToComponent(SceneObject& object, std::string_view field);

    Ref<Referable> owner;
    void* address = nullptr;
    const TypeInfo* type = nullptr;  // of a whole number
    Form form = Form::Float;
};
