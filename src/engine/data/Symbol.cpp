#include "engine/data/Symbol.h"

#include <mutex>

#include "engine/data/OrderedMap.h"

Symbol::Symbol(std::string_view text) {
    if (text.empty()) return;
    static std::mutex mutex;
    static auto& entries = *new OrderedMap<std::string, Entry>();  // never destroyed: statics hold symbols
    const std::lock_guard lock(mutex);
    entry = entries.Find(text);
    if (!entry) entry = &entries.Add(text, {std::string(text), entries.Count() + 1});
}

const std::string& Symbol::Text() const {
    static const std::string empty;
    return entry ? entry->text : empty;
}
