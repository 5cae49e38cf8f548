#include "engine/core/ComponentClass.h"

static OrderedMap<std::string, const ComponentClass*>& Classes() {
    static OrderedMap<std::string, const ComponentClass*> classes;
    return classes;
}

void ComponentClass::Register() const {
    if (Classes().Contains(name)) throw std::logic_error("Two components are called " + std::string(name));
    Classes().Add(name, this);
}

const ComponentClass* ComponentClass::Find(std::string_view name) {
    const auto* found = Classes().Find(name);
    return found ? *found : nullptr;
}

const ComponentClass* ComponentClass::Find(const std::type_info& id) {
    for (const auto [name, each] : Classes())
        if (each->id == id) return each;
    return nullptr;
}
