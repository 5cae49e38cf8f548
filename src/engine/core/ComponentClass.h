#pragma once

#include <string_view>

#include "engine/core/Object.h"
#include "engine/data/MathFields.h"
#include "engine/data/Types.h"

// Makes a component known to templates and scenes under the name of its class. The line stands in the component's
// source file, inside its namespace; what templates may set is in its FIELDS, if it has any.
//
//     COMPONENT(SpriteRenderer)
#define COMPONENT(Type) static const ComponentClass componentClassOf##Type(#Type, std::type_identity<Type>());

class ComponentClass {
public:
    template <class T>
    ComponentClass(std::string_view name, std::type_identity<T>) : name(name), id(typeid(T)) {
        add = [](SceneObject& object) -> Component& { return object.Add<T>(); };
        fieldsOf = [](Component& component) -> void* { return &static_cast<T&>(component); };
        if constexpr (requires(const T& component) { component.DescribeFields(); }) type = &typeOf<T>;
        Register();
    }

    static const ComponentClass* Find(std::string_view name);
    static const ComponentClass* Find(const std::type_info& id);

    std::string_view name;
    const std::type_info& id;
    const TypeInfo* type = nullptr;  // none without fields
    Component& (*add)(SceneObject& object);
    void* (*fieldsOf)(Component& component);  // the address from which the offsets of `type` count

private:
    void Register() const;
};
