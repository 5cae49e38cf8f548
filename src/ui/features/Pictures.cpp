/*
 * Puts sprites on images, loaded by name from the sprite storage or picked by index from a
 * palette.
 */
#include "ui/features/Pictures.h"

#include "app/AppManager.h"
#include "app/assets/SpriteStorage.h"
#include "engine/core/ComponentClass.h"
#include "ui/elements/Palette.h"

using App::AppManager;

namespace UI {

COMPONENT(SpriteLoaderView)
COMPONENT(IconByIndexView)

void SpriteLoaderView::SetSpriteName(std::string name) {
    // An equal name must stop here, so that loads and unloads stay paired; Dispose passes an empty
    // name to release the last one.
    if (name == spriteName) return;
    // The storage is gone before the last scene is.
    if (!spriteName.empty() && AppManager::spriteStorage) AppManager::spriteStorage->UnloadImage(spriteName);
    spriteName = std::move(name);
    if (!spriteName.empty())
        AppManager::spriteStorage->LoadImage(spriteName, [this](Sprite loaded) { image->sprite = loaded; });
}

void IconByIndexView::SetIndex(int index) {
    productIndex = index;
    Ref(Object().Get<Image>())->sprite = Palette::Get(listConfig).GetIconFor(index);
}

}  // namespace UI
