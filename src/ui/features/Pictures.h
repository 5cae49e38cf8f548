#pragma once

#include "engine/content/AssetName.h"
#include "engine/ui/Image.h"
#include "ui/elements/UiElement.h"

namespace UI {

// Shows one of the large pictures that are in memory only while they are in use.
class SpriteLoaderView : public UiElementFeature {
public:
    Ref<Image> image;
    FIELDS(SpriteLoaderView, image)

    const std::string& SpriteName() const { return spriteName; }
    void SetSpriteName(std::string name);

private:
    void Dispose() override { SetSpriteName({}); }

    std::string spriteName;
};

// Shows one of a palette's `sortedIcons` on the image of its object.
class IconByIndexView : public Component {
public:
    void SetIndex(int index);
    void OnCreated() override { SetIndex(productIndex); }

    TemplateName listConfig;
    FIELDS(IconByIndexView, listConfig, productIndex)

private:
    int productIndex = 0;
};

}  // namespace UI
