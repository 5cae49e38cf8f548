#pragma once

#include <typeinfo>

#include "framework/collections/ListExtender.h"

// Maps whose keys are classes. Only the exact class finds a value, never a base of it.
namespace Orvalib {

// A value for each type that the caller names; the default value for any other.
template <class Value>
class TypeDictionary {
public:
    template <class T>
    void Set(Value value) {
        Set(typeid(T), std::move(value));
    }
    template <class T>
    Value Get() const {
        return Get(typeid(T));
    }
    void Set(const std::type_info& type, Value value) { map[&type] = std::move(value); }
    Value Get(const std::type_info& type) const { return GetOrDefault(map, &type); }
    int Count() const { return map.Count(); }

private:
    OrderedMap<const std::type_info*, Value> map;  // within one program a type has one of these
};

// At most one object of each class. It owns none of them.
template <class Base>
class GenericMap {
public:
    GenericMap() = default;
    explicit GenericMap(const std::vector<Base*>& values) {
        for (Base* value : values) Set(*value);
    }

    void Set(Base& value) { byClass.Set(typeid(value), &value); }
    template <class T>
    T* Get() const {
        return static_cast<T*>(byClass.Get(typeid(T)));
    }
    template <class T>
    bool Has() const {
        return byClass.Get(typeid(T));
    }
    int Count() const { return byClass.Count(); }

private:
    TypeDictionary<Base*> byClass;
};

}  // namespace Orvalib
