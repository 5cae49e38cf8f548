#include "engine/core/Ref.h"

#include <stdexcept>
#include <utility>

#include "engine/core/TypeIndex.h"

namespace {

struct Slots {
    std::vector<std::uint32_t> generations{0};
    std::vector<std::uint32_t> free;
};

Slots& AllSlots() {
    static Slots& slots = *new Slots();
    return slots;
}

std::uint32_t generationOfNothing = 0;
std::vector<std::unique_ptr<Referable>> retired;

}  // namespace

constinit std::uint32_t* Referable::generations = &generationOfNothing;

Referable::Referable() {
    Slots& slots = AllSlots();
    if (slots.free.empty()) {
        slot = static_cast<std::uint32_t>(slots.generations.size());
        slots.generations.push_back(0);
        generations = slots.generations.data();
    } else {
        slot = slots.free.back();
        slots.free.pop_back();
    }
}

void Referable::Expire() {
    if (!slot) return;
    ++generations[slot];
    AllSlots().free.push_back(std::exchange(slot, 0));
}

int Referable::LiveCount() { return static_cast<int>(AllSlots().generations.size() - 1 - AllSlots().free.size()); }

void FailForEmptyRef(const std::type_info& pointerType) {
    std::string name = ShortClassName(pointerType);
    name.erase(name.find_first_of(" *"));
    throw std::logic_error("an empty Ref<" + name + "> was used");
}

void Retire(std::unique_ptr<Referable> thing) {
    thing->Expire();
    retired.push_back(std::move(thing));
}

void FreeRetired() {
    // A destructor may retire more.
    while (!retired.empty()) std::exchange(retired, {}).clear();
}
