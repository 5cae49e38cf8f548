#pragma once

#include <deque>

#include "engine/scene/Template.h"
#include "ui/elements/UiElement.h"

namespace UI {

// An item with nothing to reset.
class SimplePoolable : public Component, public IPoolable {
public:
    void ToPool() override {}
};

// The items of one list, made from a sample that stands in its container: the first T there. Others that stand there
// are the first to be used. Items wait in the container, switched off. FillList and ListScroller are built on it.
template <class T>
class LocalFactory {
public:
    explicit LocalFactory(SceneObject& container) : self(&container) {
        for (T* item : ItemsIn(container, SceneObject::Inactive::Include)) {
            if (sample) pool.push_back(item);
            else sample = item;
            item->Object().SetActive(false);
        }
    }

    // Returns an active item at the end of the list. Throws DataError without a sample.
    T& Create() {
        Ref<T> item;
        for (; !item && !pool.empty(); pool.pop_front()) item = pool.front();
        if (!item && !sample) throw DataError("A list has no sample for its items");
        if (!item) item = Instantiate(sample->Object(), *self).template Get<T>();
        SceneObject& object = item->Object();
        object.SetSiblingIndex(std::ssize(object.Parent()->Children()) - 1);
        object.SetActive(true);
        return *item;
    }

    std::vector<T*> CreateMany(int count) {
        std::vector<T*> items;
        while (std::ssize(items) < count) items.push_back(&Create());
        return items;
    }

    // Does nothing for an item that is in the pool already.
    void Remove(T& item) {
        if (std::ranges::find(pool, Ref<T>(&item)) != pool.end()) return;
        item.ToPool();
        item.Object().SetActive(false);
        pool.push_back(&item);
    }

    void RemoveAll() {
        for (T* item : ItemsIn(*self, SceneObject::Inactive::Skip)) Remove(*item);
    }

    // Forgets its items without destroying them.
    void Dispose() {
        sample = {};
        pool.clear();
    }

    T* Sample() const { return sample.Get(); }

private:
    // A T inside an item is a part of that item.
    static std::vector<T*> ItemsIn(const SceneObject& container, SceneObject::Inactive inactive) {
        std::vector<T*> items;
        for (T* found : container.GetInTree<T>(inactive)) {
            const bool isPart = !items.empty() && IsWithin(found->Object(), items.back()->Object());
            if (!isPart && &found->Object() != &container) items.push_back(found);
        }
        return items;
    }

    Ref<SceneObject> self;
    Ref<T> sample;
    std::deque<Ref<T>> pool;
};

}  // namespace UI
