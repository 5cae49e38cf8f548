#pragma once

#include <memory>
#include <type_traits>

#include "engine/core/Ref.h"

namespace UI {

// The T that a view shows, or none. Views of a T fit together however their caller holds it:
//
//   a pointer or a Ref     is followed. A Referable may vanish; anything else must outlive the view's use of it
//   a shared_ptr           is kept alive
//   a value                is copied, unless it has an identity (Referable, polymorphic or not copyable)
template <class T>
class ViewData {
public:
    ViewData() = default;
    ViewData(std::nullptr_t) {}
    // Views hand out a plain T& so that they can subscribe to its events.
    ViewData(const T* pointer) : thing(const_cast<T*>(pointer)) {
        if constexpr (std::is_base_of_v<Referable, T>) alive = thing;
    }
    template <class Held>
    ViewData(const Ref<Held>& reference) : ViewData(reference.Get()) {}
    template <class Held>
    ViewData(const std::unique_ptr<Held>& owner) : ViewData(owner.get()) {}
    template <class Held>
    ViewData(std::shared_ptr<Held> shared) : ViewData(shared.get()) {
        kept = std::move(shared);
    }
    ViewData(const T& value) {
        if constexpr (std::is_polymorphic_v<T> || !std::is_copy_constructible_v<T>) *this = &value;
        else *this = std::make_shared<T>(value);
    }

    T* Get() const {
        if constexpr (std::is_base_of_v<Referable, T>) return alive ? thing : nullptr;
        else return thing;
    }

private:
    T* thing = nullptr;
    Ref<Referable> alive;
    std::shared_ptr<const void> kept;
};

// SubjectOf<Ref<GameQuest>> is GameQuest; likewise for the other ways to hold it.
template <class Holder>
struct Subject : std::type_identity<Holder> {};
template <class T>
struct Subject<T*> : std::remove_const<T> {};
template <class T>
struct Subject<Ref<T>> : std::remove_const<T> {};
template <class T>
struct Subject<std::shared_ptr<T>> : std::remove_const<T> {};
template <class T>
struct Subject<std::unique_ptr<T>> : std::remove_const<T> {};
template <class Holder>
using SubjectOf = typename Subject<std::remove_cvref_t<Holder>>::type;

}  // namespace UI
