#pragma once

#include "ui/elements/UiElement.h"
#include "ui/elements/ViewData.h"

// Views that are bound to data. A card is a composite view: it hands one value to all views of that type below it.
// Most of those are binders (Binder.h); derive from these classes only for a view with a life of its own.
namespace UI {

// Shows one TData. What it is given while it is switched off is shown when it is switched on.
template <class TData>
class UiViewWithData : public UiElementFeature {
public:
    TData* Data() const { return data.Get(); }

    // Setting the same value shows it again; null only clears the view.
    void SetData(ViewData<TData> value) {
        data = std::move(value);
        setOnEnable = !CanShow();
        if (!setOnEnable) Apply();
    }
    void Refresh() { SetData(data); }
    void ClearData() {
        data = {};
        setOnEnable = false;
        OnClearData();
    }

protected:
    virtual void OnSetData(TData&) {}
    virtual void OnClearData() {}  // the place to stop listening to the data

    ViewData<TData> data;

private:
    void Apply() {
        if (const ViewData<TData> shown = data; shown.Get()) OnSetData(*shown.Get());
        else OnClearData();
    }
    void CatchUp() override {
        if (std::exchange(setOnEnable, false)) Apply();
    }

    bool setOnEnable = false;
};

// A view that wants to know where it stands: its list, its tab, its dialog. The context outlives the view.
template <class TContext>
class IContextable {
public:
    virtual void SetContext(TContext* value) = 0;

protected:
    ~IContextable() = default;
};

// The components on an object and below it for which `isPart` holds, depth first. The search does not enter a
// descendant that has a part for which `isOwner` holds: that one goes to `owners` and finds its own parts.
struct ViewParts {
    using Test = bool (*)(Component& component);
    static ViewParts FindChildren(const SceneObject& origin, Test isPart, Test isOwner);

    template <class T>
    static bool Is(Component& component) {
        return dynamic_cast<T*>(&component);
    }

    std::vector<Ref<Component>> components, owners;
};

// Hands its data to every view of a TData on its object and below it: first to the plain ones, then to the composites,
// which pass it on. It looks for them once, when it is created.
template <class TData>
class UiCompositeView : public UiViewWithData<TData> {
protected:
    void OnSetData(TData&) override {
        ForEachPart([this](UiViewWithData<TData>& part) { part.SetData(this->data); });
    }
    void OnClearData() override {
        ForEachPart([](UiViewWithData<TData>& part) { part.ClearData(); });
    }
    void Init() override {
        parts = ViewParts::FindChildren(this->Object(), ViewParts::Is<UiViewWithData<TData>>,
                                        ViewParts::Is<UiCompositeView>);
    }
    void OnSendToPool() override { this->ClearData(); }

private:
    template <class Action>
    void ForEachPart(Action action) {
        for (const auto* list : {&parts.components, &parts.owners})
            for (const Ref<Component>& part : *list)
                if (part) Guard([&] { action(static_cast<UiViewWithData<TData>&>(*part)); }, part.Get());
    }

    ViewParts parts;
};

// A composite that also hands a context down. Set the context before the data.
template <class TData, class TContext>
class UiContextableCompositeView : public UiCompositeView<TData>, public IContextable<TContext> {
public:
    void SetContext(TContext* value) override {
        if (!contextables)
            contextables = ViewParts::FindChildren(this->Object(), ViewParts::Is<IContextable<TContext>>,
                                                   ViewParts::Is<UiContextableCompositeView>);
        for (const auto* list : {&contextables->owners, &contextables->components})
            for (const Ref<Component>& part : *list)
                if (part) dynamic_cast<IContextable<TContext>&>(*part).SetContext(value);
    }

private:
    std::optional<ViewParts> contextables;
};

template <class TData, class TContext>
class UiContextableViewWithData : public UiViewWithData<TData>, public IContextable<TContext> {
public:
    TContext* Context() const { return context; }
    void SetContext(TContext* value) override {
        context = value;
        OnContextSet();
    }

protected:
    virtual void OnContextSet() {}  // also when it is taken away

    TContext* context = nullptr;
};

template <class TContext>
class UiContextableView : public UiElementFeature, public IContextable<TContext> {
public:
    TContext* Context() const { return context; }
    void SetContext(TContext* value) override {
        context = value;
        if (context) OnContextSet();
    }

protected:
    virtual void OnContextSet() = 0;

    TContext* context = nullptr;
};

}  // namespace UI
