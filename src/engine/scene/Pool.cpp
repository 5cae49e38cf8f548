/*
 * Keeps used objects switched off under a container and hands them out again, first in, first out.
 * PoolsMap holds a list for each key and turns to the template of that name when its list has
 * nothing left.
 */
#include "engine/scene/Pool.h"

#include <algorithm>

static void MoveToOrigin(SceneObject& object, SceneObject& parent) {
    object.localPosition = {};
    object.localRotation = 0;
    object.localScale = Vector3(1);
    object.SetParent(parent);
}

SceneObject* PoolList::TryGet(SceneObject& parent) {
    while (!waiting.empty()) {
        SceneObject* object = waiting.front().Get();
        waiting.pop_front();
        if (!object) continue;  // it went with the container
        MoveToOrigin(*object, parent);
        object->SetActive(true);
        return object;
    }
    return nullptr;
}

void PoolList::ToPool(SceneObject& object) {
    // Switching off may run hooks that destroy the object, and this Ref then tells below.
    const Ref<SceneObject> returned = &object;
    object.SetActive(false);
    if (!poolContainer) return object.Destroy();
    const bool mayWait = object.Parent() == poolContainer.Get();
    if (!returned || (mayWait && std::ranges::find(waiting, returned) != waiting.end())) return;
    MoveToOrigin(object, *poolContainer);
    waiting.push_back(returned);
}

void PoolList::Clear() {
    // The list is emptied first, so a hook that touches the pool cannot disturb the loop.
    for (const Ref<SceneObject>& object : std::exchange(waiting, {}))
        if (object) object->Destroy();
}

PoolList& PoolsMap::operator[](Symbol key) {
    PoolList& list = lists[key];
    list.poolContainer = container;
    return list;
}

SceneObject& PoolsMap::Take(Symbol name, SceneObject& parent) {
    SceneObject* waiting = (*this)[name].TryGet(parent);
    return waiting ? *waiting : Template::Get(name).Instantiate(parent);
}

void PoolsMap::Clear() {
    for (auto [key, list] : lists) list.Clear();
    lists.Clear();
}
