#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/content/AssetName.h"
#include "engine/core/Object.h"

// A tree of objects with their components, to be made any number of times: a view, a dialog, a whole scene. They are
// written as YAML under content/templates and content/scenes; the README there tells how.
class Template {
public:
    static constexpr const char* assetType = "Template";

    // Looks a template up in the content. Templates live until the game ends.
    static const Template* Find(Symbol name);
    // Throws DataError when there is none.
    static const Template& Get(Symbol name);

    // Serialises a tree, with only the fields that differ from a new component's. Throws DataError for a component that
    // templates do not know.
    static std::string Pack(const SceneObject& root);

    // Packed bytes, which must outlive it. Throws DataError.
    Template(Symbol name, std::string_view bytes);
    ~Template();

    // Every field of the whole tree is set before the first OnCreated.
    SceneObject& Instantiate(SceneObject& parent) const;
    // Makes the tree switched off, so that the caller may set more fields before any hook runs.
    SceneObject& InstantiateInactive(SceneObject& parent) const;

    // Gives the T on its root; throws DataError, and makes nothing, when there is none.
    template <class T>
    T& Instantiate(SceneObject& parent) const;

    bool IsRootActive() const;

    const Symbol name;

private:
    [[noreturn]] void FailForMissingComponent(SceneObject& made, const std::type_info& type) const;

    struct Plan;
    std::unique_ptr<const Plan> plan;
};

// Copies objects that are in the scene, such as the sample item of a list: all components that templates know, with
// their fields. References into the tree point into the copy, others stay. The copy is switched as the original is.
SceneObject& Instantiate(const SceneObject& original, SceneObject& parent);

template <class T>
T& Template::Instantiate(SceneObject& parent) const {
    SceneObject& made = InstantiateInactive(parent);
    T* component = made.Get<T>();
    if (!component) FailForMissingComponent(made, typeid(T));
    made.SetActive(IsRootActive());
    return *component;
}
