// What would go wrong only when a template is drawn.

#include "engine/render/LineRenderer.h"
#include "engine/render/text/TextRenderer.h"
#include "engine/ui/Label.h"
#include "tools/packer/pictures/Font.h"
#include "tools/packer/templates/Templates.h"

namespace Pack {
namespace {

bool IsWhole(const MeshRenderer& mesh) {
    const auto isVertex = [&](int index) { return index >= 0 && index < std::ssize(mesh.vertices); };
    return mesh.triangles.size() % 3 == 0 && std::ranges::all_of(mesh.triangles, isVertex);
}

const TemplateCheck check([](Packer& packer, SceneObject& root, const Place& place) {
    for (const Component* component : root.GetInTree<Component>(SceneObject::Inactive::Include)) {
        if (const auto* label = dynamic_cast<const Label*>(component)) RequireGlyphs(packer, label->text, place);
        if (const auto* text = dynamic_cast<const TextRenderer*>(component)) RequireGlyphs(packer, text->text, place);
        if (const auto* mesh = dynamic_cast<const MeshRenderer*>(component); mesh && !IsWhole(*mesh))
            packer.Refuse(place, "a triangle of the mesh '{}' is not three of its vertices", mesh->Object().name);
    }
});

}  // namespace
}  // namespace Pack
