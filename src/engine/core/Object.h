#pragma once

#include <optional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <unordered_map>

#include "engine/core/Event.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/core/Routine.h"

class SceneObject;
class Sorted;

enum class Phase { FixedUpdate, Update, LateUpdate };

// A part of a scene object: what it looks like, what it does. Its hooks run in this order:
//
//   OnCreated      once, when its object is first active, before whoever added it gets it back
//   OnEnabled      whenever it becomes active
//   OnStart        once, before its first frame, when everything made together with it has been created
//   OnFixedUpdate, OnUpdate, OnLateUpdate   in every frame while active, those active for longest first
//   OnDisabled     whenever it stops being active
//   OnDestroyed    once, if it was ever created
//
// Overriding a hook, in public, is all it takes to be called. A hook may add, move, switch and destroy anything, itself
// included. Routines end when the object becomes inactive, and none starts while it is.
class Component : public Referable, public RoutineHolder {
public:
    SceneObject& Object() const { return *object; }

    // This component as a T, which may be a class or an interface, or none.
    template <class T>
    T* As();

    // The component's own switch. It is active in the tree only while its object is active too.
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return enabled; }
    bool IsActiveInTree() const { return active; }

    void Destroy();

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}
    virtual void OnFixedUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    std::string SourcePath() const override;

protected:
    // The component's subscriptions:  whileEnabled += button->ClickEvent.Subscribe([this] { Close(); });
    Subscriptions whileEnabled{this};    // ends just before OnDisabled
    Subscriptions untilDestroyed{this};  // ends just after OnDestroyed

private:
    friend class SceneObject;
    friend class PhaseList;
    friend void RunPhase(Phase phase);

    bool MayRunRoutines() const override { return IsInPlay(); }
    bool IsInPlay() const;
    void Create();
    void UpdateActive();
    void Start();
    void End();

    SceneObject* object = nullptr;
    unsigned phases = 0;           // a bit for each phase whose hook its type overrides
    int places[3] = {-1, -1, -1};  // in the list of each phase
    bool enabled = true;
    bool active = false;
    bool created = false;
    bool started = false;
    bool destroyed = false;
};

// A node of the scene. It owns its children and its components; destroying it takes all of them along.
class SceneObject : public Referable {
public:
    explicit SceneObject(std::string name) : name(std::move(name)) {}

    std::string name;
    int layer = 0;  // cameras choose by it what they see

    // Position, rotation and scale relative to the parent.
    Vector3 localPosition{};
    float localRotation = 0;
    Vector3 localScale{1};

    Affine LocalToParent() const { return Affine::Of(localPosition, localRotation, localScale); }
    Affine LocalToWorld() const;
    Vector3 Position() const { return LocalToWorld().origin; }
    void SetPosition(Vector3 position);

    SceneObject& AddChild(std::string name);
    SceneObject* Parent() const { return parent; }
    const std::vector<std::unique_ptr<SceneObject>>& Children() const { return children; }
    void SetParent(SceneObject& parent);  // as its last child; its local place stays
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    SceneObject* FindChild(std::string_view path);  // "panel/title"
    std::string Path() const;                       // from below the root, for messages

    // Its own switch; it is active in the tree when all its parents are switched on too.
    void SetActive(bool active);
    bool IsActive() const { return active; }
    bool IsActiveInTree() const;

    // Removes it from the tree at once; the memory is freed at the end of the frame.
    void Destroy();

    template <class T, class... Args>
    T& Add(Args&&... args);

    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }

    // Components are found by class or interface: on this object in the order of addition, then depth first.
    template <class T>
    T* Get() const;
    template <class T>
    T* GetInParents() const;  // this object first
    enum class Inactive { Skip, Include };
    template <class T>
    std::vector<T*> GetInTree(Inactive inactive = Inactive::Skip) const;
    template <class T>
    T* FirstInTree(Inactive inactive = Inactive::Skip) const;

private:
    friend class Component;
    friend class DrawOrder;
    friend class Sorted;

    void Attach(std::unique_ptr<Component> component, unsigned phases);
    void Collect(std::vector<Component*>& found, Inactive inactive) const;
    void UpdateActive();
    void ExpireTree();

    SceneObject* parent = nullptr;
    std::vector<std::unique_ptr<SceneObject>> children;
    std::vector<std::unique_ptr<Component>> components;
    Sorted* firstSorted = nullptr;  // its enabled renderers and groups, so that drawing need not search for them
    bool active = true;
    bool destroyed = false;
};

// The frame calls this at its fixed places. Components that are new start before the phase runs.
void RunPhase(Phase phase);

template <class Class>
constexpr unsigned PhaseBit(Phase phase, void (Class::*)()) {
    // A hook that nobody overrode is still one of Component.
    return std::is_same_v<Class, Component> ? 0 : 1u << static_cast<int>(phase);
}

template <class T, class... Args>
T& SceneObject::Add(Args&&... args) {
    constexpr unsigned phases = PhaseBit(Phase::FixedUpdate, &T::OnFixedUpdate) |
                                PhaseBit(Phase::Update, &T::OnUpdate) | PhaseBit(Phase::LateUpdate, &T::OnLateUpdate);
    auto component = std::make_unique<T>(std::forward<Args>(args)...);
    T& added = *component;
    Attach(std::move(component), phases);
    return added;
}

// A dynamic_cast compares the names of many classes, and building a stage asks some twenty thousand times. All
// components of one class have their T at the same place, so each class is asked only once.
template <class T>
T* Component::As() {
    static std::unordered_map<const std::type_info*, std::optional<std::ptrdiff_t>> offsets;
    char* const start = reinterpret_cast<char*>(this);
    const auto [known, isNew] = offsets.try_emplace(&typeid(*this));
    if (isNew)
        if (T* found = dynamic_cast<T*>(this)) known->second = reinterpret_cast<char*>(found) - start;
    return known->second ? reinterpret_cast<T*>(start + *known->second) : nullptr;
}

template <class T>
T* SceneObject::Get() const {
    for (const auto& component : components)
        if (T* found = component->As<T>()) return found;
    return nullptr;
}

template <class T>
T* SceneObject::GetInParents() const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (T* found = object->Get<T>()) return found;
    return nullptr;
}

template <class T>
std::vector<T*> SceneObject::GetInTree(Inactive inactive) const {
    std::vector<Component*> all;
    Collect(all, inactive);
    std::vector<T*> found;
    for (Component* component : all)
        if (T* match = component->As<T>()) found.push_back(match);
    return found;
}

template <class T>
T* SceneObject::FirstInTree(Inactive inactive) const {
    if (T* found = Get<T>()) return found;
    for (const auto& child : children) {
        if (!child->active && inactive == Inactive::Skip) continue;
        if (T* found = child->FirstInTree<T>(inactive)) return found;
    }
    return nullptr;
}
