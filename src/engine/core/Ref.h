#pragma once

#include <cstdint>
#include <memory>
#include <typeinfo>
#include <vector>

// Things that may vanish while others still know them: scene objects, components, entities, running routines.
// Whoever keeps one beyond the current call keeps a Ref to it, which answers none once the thing is gone.
class Referable {
public:
    Referable();
    virtual ~Referable() { Expire(); }
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;

    // From now on every reference answers none.
    void Expire();

    // The number of living things, for tests that look for leaks.
    static int LiveCount();

private:
    template <class>
    friend class Ref;

    // A plain array that is never freed, because static events are made before main and destroyed after it.
    static std::uint32_t* generations;
    std::uint32_t slot;  // 0 once expired
};

// Throws std::logic_error. It takes the type of a pointer, so that the class may still be incomplete.
[[noreturn]] void FailForEmptyRef(const std::type_info& pointerType);

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(T* thing) {
        const Referable* identity = thing;
        if (!identity || !identity->slot) return;
        this->thing = thing;
        slot = identity->slot;
        generation = Referable::generations[slot];
    }
    template <class Derived>
        requires std::is_convertible_v<Derived*, T*>
    Ref(const Ref<Derived>& other) : thing(other.Get()), slot(other.slot), generation(other.generation) {}

    T* Get() const { return Referable::generations[slot] == generation ? thing : nullptr; }
    // Both throw when it is empty.
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* found = Get();
        if (!found) FailForEmptyRef(typeid(T*));
        return *found;
    }
    explicit operator bool() const { return Get(); }

    // By identity, so that a reference is still found in a list when its thing is gone.
    bool operator==(const Ref& other) const { return slot == other.slot && generation == other.generation; }
    std::size_t Hash() const { return slot; }

private:
    template <class>
    friend class Ref;

    T* thing = nullptr;
    std::uint32_t slot = 0;
    std::uint32_t generation = 0;
};

template <class T>
struct std::hash<Ref<T>> {
    std::size_t operator()(const Ref<T>& reference) const { return reference.Hash(); }
};

// Takes a thing out of the game. References answer none at once; the memory stays until the end of the frame,
// because the thing's own code may be what is running.
void Retire(std::unique_ptr<Referable> thing);
void FreeRetired();
