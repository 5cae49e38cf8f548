/*
 * Gathers the parts of a view by walking the object tree, stopping at each descendant that has an
 * owner component.
 */
#include "ui/elements/DataViews.h"

namespace UI {
namespace {

void Collect(ViewParts& found, const SceneObject& object, ViewParts::Test isPart, ViewParts::Test isOwner) {
    // Keeps a composite on the origin from listing itself as its own part.
    for (const auto& component : object.Components())
        if (isPart(*component) && !isOwner(*component)) found.components.push_back(component.get());
    for (const auto& child : object.Children()) {
        const auto& components = child->Components();
        const auto owner = std::ranges::find_if(components, [&](const auto& each) { return isOwner(*each); });
        // Its subtree is skipped, or the parts there would be served twice.
        if (owner != components.end()) found.owners.push_back(owner->get());
        else Collect(found, *child, isPart, isOwner);
    }
}

}  // namespace

ViewParts ViewParts::FindChildren(const SceneObject& origin, Test isPart, Test isOwner) {
    ViewParts found;
    Collect(found, origin, isPart, isOwner);
    return found;
}

}  // namespace UI
