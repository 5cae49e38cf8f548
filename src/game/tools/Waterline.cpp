#include "game/tools/Waterline.h"

namespace Game {

void Waterline::Add(const void* item) {
    influence.Add(item);
    Update();
}

void Waterline::Remove(const void* item) {
    influence.Remove(item);
    Update();
}

void Waterline::SetLine(int newLine) {
    if (std::exchange(line, newLine) != newLine) Update();
}

void Waterline::Update() {
    if (isAbove == (influence.Count() >= line)) return;
    isAbove = !isAbove;
    (isAbove ? AboveEvent : BelowEvent).Raise();
    UpdateEvent.Raise();
}

}  // namespace Game
