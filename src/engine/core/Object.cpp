#include "engine/core/Object.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/core/TypeIndex.h"

// The active components of one phase, in the order in which they became active.
class PhaseList {
public:
    using Hook = void (Component::*)();
    PhaseList(Phase phase, Hook hook) : phase(static_cast<int>(phase)), hook(hook) {}

    void Add(Component& component) {
        if (!(component.phases & 1u << phase)) return;
        component.places[phase] = static_cast<int>(members.size());
        members.push_back(&component);
    }

    // Leaves a gap, since the list may be walked right now.
    void Remove(Component& component) {
        int& place = component.places[phase];
        if (place < 0) return;
        members[std::exchange(place, -1)] = nullptr;
        hasGaps = true;
    }

    // Whoever joins during the walk waits for the next one.
    void Run() {
        for (std::size_t i = 0, count = members.size(); i < count; ++i)
            if (Component* component = members[i]) Guard([&] { (component->*hook)(); }, component);
        if (std::exchange(hasGaps, false)) CloseGaps();
    }

private:
    void CloseGaps() {
        std::erase(members, nullptr);
        for (std::size_t i = 0; i < members.size(); ++i) members[i]->places[phase] = static_cast<int>(i);
    }

    const int phase;
    const Hook hook;
    std::vector<Component*> members;
    bool hasGaps = false;
};

template <class T>
static std::unique_ptr<T> Take(std::vector<std::unique_ptr<T>>& owners, const T& thing) {
    const auto place = std::ranges::find(owners, &thing, &std::unique_ptr<T>::get);
    std::unique_ptr<T> taken = std::move(*place);
    owners.erase(place);
    return taken;
}

static PhaseList phaseLists[] = {
    {Phase::FixedUpdate, &Component::OnFixedUpdate},
    {Phase::Update, &Component::OnUpdate},
    {Phase::LateUpdate, &Component::OnLateUpdate},
};
static std::vector<Ref<Component>> starting;

void RunPhase(Phase phase) {
    for (std::size_t i = 0; i < starting.size(); ++i)  // a start may create more
        if (Component* component = starting[i].Get()) component->Start();
    starting.clear();

    phaseLists[static_cast<int>(phase)].Run();
}

void Component::SetEnabled(bool enabled) {
    this->enabled = enabled;
    UpdateActive();
}

void Component::Destroy() {
    if (destroyed) return;
    End();
    Retire(Take(object->components, *this));
}

std::string Component::SourcePath() const { return object->Path() + ": " + ShortClassName(typeid(*this)); }

bool Component::IsInPlay() const { return !destroyed && object->IsActiveInTree(); }

void Component::Create() {
    if (created || !IsInPlay()) return;
    created = true;
    Guard([this] { OnCreated(); }, this);
}

void Component::UpdateActive() {
    if (active != (enabled && IsInPlay())) {
        active = !active;
        if (active) {
            if (started)
                for (PhaseList& list : phaseLists) list.Add(*this);
            else starting.push_back(this);
            Guard([this] { OnEnabled(); }, this);
        } else {
            for (PhaseList& list : phaseLists) list.Remove(*this);
            whileEnabled.Clear();
            Guard([this] { OnDisabled(); }, this);
        }
    }
    if (HasRoutines() && !IsInPlay()) StopRoutines();
}

void Component::Start() {
    if (started || !active) return;
    started = true;
    for (PhaseList& list : phaseLists) list.Add(*this);
    Guard([this] { OnStart(); }, this);
}

void Component::End() {
    destroyed = true;
    UpdateActive();
    if (std::exchange(created, false)) Guard([this] { OnDestroyed(); }, this);
    whileEnabled.Clear();
    untilDestroyed.Clear();
    StopRoutines();
    Expire();
}

SceneObject& SceneObject::AddChild(std::string name) {
    SceneObject& child = *children.emplace_back(std::make_unique<SceneObject>(std::move(name)));
    child.parent = this;
    return child;
}

void SceneObject::SetParent(SceneObject& next) {
    if (destroyed) return;
    for (const SceneObject* above = &next; above; above = above->parent)
        if (above == this) throw std::logic_error(Path() + " cannot be moved into itself");
    next.children.push_back(Take(parent->children, *this));
    parent = &next;
    UpdateActive();
}

int SceneObject::SiblingIndex() const {
    const auto& siblings = parent->children;
    return static_cast<int>(std::ranges::find(siblings, this, &std::unique_ptr<SceneObject>::get) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    if (destroyed) return;
    auto& siblings = parent->children;
    std::unique_ptr<SceneObject> self = Take(siblings, *this);
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), std::move(self));
}

SceneObject* SceneObject::FindChild(std::string_view path) {
    if (path.empty()) return this;
    const std::size_t slash = path.find('/');
    for (const auto& child : children)
        if (child->name == path.substr(0, slash))
            return slash == path.npos ? child.get() : child->FindChild(path.substr(slash + 1));
    return nullptr;
}

std::string SceneObject::Path() const { return parent && parent->parent ? parent->Path() + '/' + name : name; }

Affine SceneObject::LocalToWorld() const { return parent ? parent->LocalToWorld() * LocalToParent() : LocalToParent(); }

void SceneObject::SetPosition(Vector3 position) {
    localPosition = parent ? parent->LocalToWorld().Inverse().Point(position) : position;
}

void SceneObject::SetActive(bool active) {
    if (this->active == active) return;
    this->active = active;
    UpdateActive();
}

bool SceneObject::IsActiveInTree() const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (!object->active || object->destroyed) return false;
    return true;
}

void SceneObject::Destroy() {
    if (destroyed) return;
    destroyed = true;
    std::unique_ptr<SceneObject> self = Take(parent->children, *this);
    UpdateActive();
    // What a hook moved elsewhere, back to its pool for one, lives on.
    std::vector<Component*> left;
    Collect(left, Inactive::Include);
    for (Component* component : left) component->End();
    ExpireTree();
    Retire(std::move(self));
}

void SceneObject::Attach(std::unique_ptr<Component> component, unsigned phases) {
    Component& added = *components.emplace_back(std::move(component));
    added.object = this;
    added.phases = phases;
    added.Create();
    added.UpdateActive();
}

void SceneObject::Collect(std::vector<Component*>& found, Inactive inactive) const {
    if (!active && inactive == Inactive::Skip) return;
    for (const auto& component : components) found.push_back(component.get());
    for (const auto& child : children) child->Collect(found, inactive);
}

void SceneObject::UpdateActive() {
    // Hooks may change the tree, so a copy is walked. Nothing in it is freed before the end of the frame.
    std::vector<Component*> all;
    Collect(all, Inactive::Include);
    for (Component* component : all) component->Create();
    for (Component* component : all) component->UpdateActive();
}

void SceneObject::ExpireTree() {
    Expire();
    for (const auto& child : children) child->ExpireTree();
}
