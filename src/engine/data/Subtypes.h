#pragma once

#include <memory>

#include "engine/data/TypeTable.h"

// A std::unique_ptr as a field. It may hold one of several classes, which the file tells apart by the member "type".
// Their base class lists them:
//
//     const SubtypesOf<Reward>& Reward::Subtypes() {
//         static const SubtypesOf<Reward> all{SubtypeOf<Reward, CoinReward>("coins"), ...};
//         return all;
//     }
template <class Base>
struct SubtypesOf : std::vector<Subtype> {
    using std::vector<Subtype>::vector;
};

template <class Base, class T>
Subtype SubtypeOf(std::string_view name) {
    return {name, &typeOf<T>, &typeid(T), []() -> void* { return static_cast<Base*>(new T()); }};
}

// Both throw when it is not in the list.
const Subtype& FindSubtype(const std::vector<Subtype>& subtypes, std::string_view name);
const Subtype& FindSubtype(const std::vector<Subtype>& subtypes, const std::type_info& id);

// Derived classes inherit the list, but a pointer to one of them cannot hold the others.
template <class T>
concept HasSubtypes = requires(const SubtypesOf<T>*& list) { list = &T::Subtypes(); };

template <class T>
inline constexpr TypeInfo typeOf<std::unique_ptr<T>> = [] {
    using Pointer = std::unique_ptr<T>;
    TypeInfo type{.kind = Kind::Optional, .size = sizeof(Pointer), .element = &typeOf<T>};
    type.at = [](void* held, std::size_t) -> void* { return static_cast<Pointer*>(held)->get(); };
    type.clear = [](void* held) { static_cast<Pointer*>(held)->reset(); };
    type.add = [](void* held, std::string_view name) -> void* {
        T* made;
        if constexpr (HasSubtypes<T>) made = static_cast<T*>(FindSubtype(T::Subtypes(), name).create());
        else made = new T();
        static_cast<Pointer*>(held)->reset(made);
        return made;
    };
    if constexpr (HasSubtypes<T>) {
        type.subtype = [](const void* object) -> const Subtype& {
            return FindSubtype(T::Subtypes(), typeid(*static_cast<const T*>(object)));
        };
    }
    return type;
}();
