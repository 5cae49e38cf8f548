#pragma once

#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "ui/elements/DataViews.h"

// Makes a composite view known to templates, with the type of its data and, if it has one, of its context.
//
//     COMPOSITE(ProductCardView, MarketProduct, ProductsTab)
#define COMPOSITE(Name, ...)                                   \
    namespace {                                                \
    struct Name final : ::UI::Composite<__VA_ARGS__>::Type {}; \
    }                                                          \
    COMPONENT(Name)

// Makes a view of one function. A template names it on an object below a composite of the same data, and the function
// gets that object (SceneObject&) or one of its components, the data, and the context if it asks for it. It runs
// whenever the data is set and when the language changes.
//
//     BINDER(ProductCardProductNameView, [](Label& label, const MarketProduct& product) {
//     label.SetText(product.Name()); })
//
// A Subscription or Subscriptions that it returns last until it runs again or the data is cleared.
//
//     BINDER(ProductCardBuyButton, [](Button& button, MarketProduct& product, ProductsTab& tab) {
//         return button.ClickEvent.Subscribe([&] { tab.Buy(product); });
//     })
#define BINDER(Name, ...)                            \
    namespace {                                      \
    constexpr auto bind##Name = +__VA_ARGS__;        \
    struct Name final : ::UI::Binder<bind##Name> {}; \
    }                                                \
    COMPONENT(Name)

namespace UI {

template <class TData, class TContext = void>
struct Composite {
    using Type = UiContextableCompositeView<TData, TContext>;
};
template <class TData>
struct Composite<TData> {
    using Type = UiCompositeView<TData>;
};

// The base class of a binder, read from the parameters of its function.
template <class Result, class Target, class TData>
UiViewWithData<std::remove_cvref_t<TData>>* BinderBase(Result (*)(Target&, TData));
template <class Result, class Target, class TData, class TContext>
UiContextableViewWithData<std::remove_cvref_t<TData>, std::remove_const_t<TContext>>* BinderBase(Result (*)(Target&,
                                                                                                            TData,
                                                                                                            TContext&));

template <auto bind, class Base = std::remove_pointer_t<decltype(BinderBase(bind))>>
class Binder : public Base {
    using TData = std::remove_pointer_t<decltype(std::declval<Base>().Data())>;

    void Init() override {
        this->untilDestroyed += Orvalib::Loc::LangChangeEvent().Subscribe([this] { this->Refresh(); });
    }
    void Dispose() override { kept = {}; }
    void OnClearData() override { kept = {}; }
    void OnSetData(TData& value) override {
        kept = {};
        if constexpr (!requires { this->Context(); }) Run(bind, value);
        else if (this->Context()) Run(bind, value, *this->Context());
    }

    template <class Result, class Target, class... Parameters, class... Arguments>
    void Run(Result (*)(Target&, Parameters...), Arguments&... arguments) {
        if constexpr (std::is_void_v<Result>) bind(Find<Target>(), arguments...);
        else if constexpr (std::is_same_v<Result, Subscription>) kept += bind(Find<Target>(), arguments...);
        else kept = bind(Find<Target>(), arguments...);
    }

    template <class Target>
    Target& Find() const {
        if constexpr (std::is_same_v<Target, SceneObject>) return this->Object();
        else return *Ref<Target>(this->Object().template Get<Target>());  // throws, naming the class that is missing
    }

    Subscriptions kept;
};

}  // namespace UI
