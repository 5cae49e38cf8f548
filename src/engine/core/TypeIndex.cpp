#include "engine/core/TypeIndex.h"

#include <cxxabi.h>

#include <cstdlib>
#include <mutex>
#include <typeindex>
#include <unordered_map>

// Also those of template arguments: "App::Box<Game::Egg>" is "Box<Egg>".
static std::string WithoutNamespaces(std::string name) {
    constexpr std::string_view anonymous = "(anonymous namespace)::";
    for (std::size_t at; (at = name.find(anonymous)) != name.npos;) name.erase(at, anonymous.size());
    for (std::size_t colons; (colons = name.find("::")) != name.npos;) {
        const std::size_t begin = name.find_last_of("<, ", colons) + 1;
        name.erase(begin, colons + 2 - begin);
    }
    return name;
}

const std::string& ShortClassName(const std::type_info& type) {
    static std::mutex mutex;
    static auto& names = *new std::unordered_map<std::type_index, std::string>();
    const std::lock_guard lock(mutex);
    std::string& name = names[type];
    if (name.empty()) {
        char* full = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
        name = WithoutNamespaces(full ? full : type.name());
        std::free(full);
    }
    return name;
}
