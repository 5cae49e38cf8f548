#pragma once

#include "engine/core/Event.h"
#include "engine/data/OrderedMap.h"

namespace Game {

// Tells when a set of owners grows to a number, and when it falls below it again.
class Waterline {
public:
    void Add(const void* item);
    void Remove(const void* item);
    bool Contains(const void* item) const { return influence.Contains(item); }

    int Line() const { return line; }
    void SetLine(int newLine);
    bool IsAbove() const { return isAbove; }

    Event<> AboveEvent;
    Event<> BelowEvent;
    Event<> UpdateEvent;  // after either

private:
    void Update();

    OrderedSet<const void*> influence;
    int line = 1;
    bool isAbove = false;
};

}  // namespace Game
