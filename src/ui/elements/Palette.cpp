#include "ui/elements/Palette.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/scene/Template.h"

namespace UI {
namespace {

// Outside the scene, because a view may still show a price while the scene ends.
struct LoadedPalettes {
    OrderedMap<Symbol, Ref<Palette>> byName;
    SceneObject holder{"Palettes"};
};

}  // namespace

COMPONENT(Palette)

const Palette& Palette::Get(Symbol name) {
    auto& loaded = Frame::Current().Room<LoadedPalettes>();
    Ref<Palette>& palette = loaded.byName[name];
    if (!palette) palette = &Template::Get(name).Instantiate<Palette>(loaded.holder);
    return *palette;
}

Sprite Palette::GetSprite(std::string_view key) const {
    const Sprite* found = sprites.Find(key);
    return found ? *found : Sprite();
}

Sprite Palette::GetIconFor(int index) const {
    return sortedIcons.empty() ? Sprite() : sortedIcons[std::clamp<int>(index, 0, std::ssize(sortedIcons) - 1)];
}

}  // namespace UI
