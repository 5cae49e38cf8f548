#pragma once

#include "engine/ui/RectTransform.h"

namespace UI {

// An item that a list takes back in order to use it again.
class IPoolable {
public:
    virtual void ToPool() = 0;  // called before the item is switched off

protected:
    ~IPoolable() = default;
};

// One behaviour of a piece of the interface: a button's sound, a price, a badge. The features of one object make up a
// UI element. Each has these hooks in place of a component's:
//
//   Init          once, when the object is first active
//   Subscribe     in the element's first frame, when all its features have run Init; later at once when it is enabled
//   Unsubscribe   when it is disabled after a Subscribe; what was added to `whileEnabled` has ended by then
//   OnSendToPool  when the element goes back to its list
//   Dispose       when it is destroyed
class UiElementFeature : public RectComponent, public IPoolable {
public:
    // The feature of exactly this class on the same object, or none.
    template <class T>
    T* Feature() const {
        return FindExactly<T>(Object());
    }

    void ToPool() override;  // for all features of the element

    // Features that show or hide a part of the element override the setter.
    bool FeatureIsActive() const { return featureIsActive; }
    virtual void SetFeatureActive(bool value) { featureIsActive = value; }

    void OnCreated() final;
    void OnEnabled() final;
    void OnStart() final;
    void OnDisabled() final;
    void OnDestroyed() final { Dispose(); }

protected:
    virtual void Init() {}
    virtual void Subscribe() {}
    virtual void Unsubscribe() {}
    virtual void OnSendToPool() {}
    virtual void Dispose() {}

    bool IsSubscribed() const { return subscribed; }
    // Whether Init has run and the object is active, so that the feature can show something at once.
    bool CanShow() const { return initialized && IsActiveInTree(); }
    // Runs before each Subscribe, for a base class to show what it was given while it could not.
    virtual void CatchUp() {}

private:
    bool initialized = false;
    bool started = false;
    bool subscribed = false;
    bool featureIsActive = false;
};

// Stands for a whole element where no single feature does, as the item of a list. Features work without it.
class UiElement : public UiElementFeature {};

}  // namespace UI
