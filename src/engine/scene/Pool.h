#pragma once

#include <deque>

#include "engine/core/Object.h"
#include "engine/data/OrderedMap.h"
#include "engine/data/Symbol.h"
#include "engine/scene/Template.h"

// Objects of one kind that wait, switched off under a container, to be used again. Whoever is to come back keeps a Ref
// to the list.
class PoolList : public Referable {
public:
    explicit PoolList(SceneObject* poolContainer = nullptr) : poolContainer(poolContainer) {}

    // Takes the object that has waited longest, resets its transform under the parent and activates it; null if there
    // is none.
    SceneObject* TryGet(SceneObject& parent);
    // Without a container the object is destroyed. One that waits already stays as it is.
    void ToPool(SceneObject& object);
    // Destroys the objects that wait in the pool.
    void Clear();

    int Count() const { return static_cast<int>(waiting.size()); }

    Ref<SceneObject> poolContainer;

private:
    std::deque<Ref<SceneObject>> waiting;
};

// The pool of the game, for views, effects, bars, labels and list items alike: a list for each key, which as a rule is
// the name of a template. What is taken from it has the fields that its last user left.
//
//     Spark& spark = pools.Take<Spark>("Spark", parent);
//     pools["Spark"].ToPool(spark.Object());
class PoolsMap {
public:
    explicit PoolsMap(SceneObject* container = nullptr) : container(container) {}

    PoolList& operator[](Symbol key);

    // Takes an object from the pool, or makes one from the template of this name. Throws DataError when there is no
    // template.
    SceneObject& Take(Symbol name, SceneObject& parent);
    template <class T>
    T& Take(Symbol name, SceneObject& parent) {
        if (SceneObject* waiting = (*this)[name].TryGet(parent)) return *waiting->Get<T>();
        return Template::Get(name).Instantiate<T>(parent);
    }

    // Destroys all idle objects and the pools themselves, so objects that are in use have no pool to return to.
    void Clear();

    Ref<SceneObject> container;

private:
    OrderedMap<Symbol, PoolList> lists;
};
