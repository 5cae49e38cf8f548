#include "engine/core/ComponentClass.h"

#include <unordered_map>

static OrderedMap<std::string, const ComponentClass*>& Classes() {
    static OrderedMap<std::string, const ComponentClass*> classes;
    return classes;
}

// The game is one program without shared libraries of its own, so each class has one type_info.
static std::unordered_map<const std::type_info*, const ComponentClass*>& ClassesById() {
    static std::unordered_map<const std::type_info*, const ComponentClass*> classes;
    return classes;
}

void ComponentClass::Register() const {
    if (Classes().Contains(name)) throw std::logic_error("Two components are called " + std::string(name));
    Classes().Add(name, this);
    ClassesById().emplace(&id, this);
}

const ComponentClass* ComponentClass::Find(std::string_view name) {
    const auto* found = Classes().Find(name);
    return found ? *found : nullptr;
}

const ComponentClass* ComponentClass::Find(const std::type_info& id) {
    const auto found = ClassesById().find(&id);
    return found == ClassesById().end() ? nullptr : found->second;
}
