#pragma once

#include "engine/core/Object.h"
#include "engine/render/Sprite.h"
#include "framework/localization/Loc.h"

namespace Orvalib {

// Whatever shows the text of a key, so that code can give it another key without knowing its class.
class ILocSync {
public:
    virtual void UpdateValue() = 0;
    void ShowKey(LocalizationKey value) {
        key = std::move(value);
        UpdateValue();
    }

    LocalizationKey key;  // a new one shows with the next UpdateValue

protected:
    ~ILocSync() = default;
};

// Keeps the text or picture of its object in the player's language: from its start on, and after every change. Texts go
// to a Label or a TextRenderer, pictures to an Image or a SpriteRenderer; without one nothing happens.
class BaseLocSync : public Component {
public:
    virtual void UpdateValue() = 0;

    void OnStart() override;

protected:
    void Show(std::string text) const;
    void Show(Sprite picture) const;
};

// In a template:  RichTextLocSync: price_free
class RichTextLocSync : public BaseLocSync, public ILocSync {
public:
    void UpdateValue() override;

    std::string fallback;  // where the tables have nothing
    StylesMap styleOptions;

    FIELDS(RichTextLocSync, key, fallback, styleOptions)
};

// For a text that came with data.
class RichTextLocMapSync : public BaseLocSync {
public:
    void SetLocMap(LocalizationMap texts);
    void UpdateValue() override { Show(Localize(locMap)); }

private:
    LocalizationMap locMap;
};

// A picture from the tables. Where they have none, none is shown.
class SpriteLocSync : public BaseLocSync {
public:
    void UpdateValue() override { Show(Sprite(Loc::Img(key))); }

    std::string key;

    FIELDS(SpriteLocSync, key)
};

// Brings its own pictures. In a language without one, the picture stays as it is.
class SpriteLocalizationComponent : public BaseLocSync {
public:
    Sprite GetSprite() const;  // throws in such a language
    void UpdateValue() override;

    OrderedMap<Locale, Sprite> localizationSpriteMap;

    FIELDS(SpriteLocalizationComponent, localizationSpriteMap)
};

}  // namespace Orvalib
