#pragma once

#include <optional>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "framework/localization/LocalizationKey.h"
#include "ui/tooltips/TooltipSwitcher.h"

namespace Game {
class GameEntity;
}

namespace UI {

// The power of one keeper, as a number that a tooltip explains.
class UiLifeForceView : public Component {
public:
    Ref<Label> label;
    Ref<Button> tooltipButton;  // both optional
    Ref<CommonTooltipView> tooltipView;
    FIELDS(UiLifeForceView, label, Optional(tooltipButton), Optional(tooltipView))

    // It hides itself for what has no power.
    void SetEntity(const Game::GameEntity* entity);

    Event<CommonTooltipView&> TooltipSummonedEvent;

    void OnEnabled() override;
};

// Writes the power of all keepers beside what something asks for: "13/20".
class RequiredLifeForceText : public Component {
public:
    Ref<Label> label;
    bool autoUpdate = false;          // it follows the power while it is enabled
    Orvalib::LocalizationKey locKey;  // {0} the power, {1} what is asked
    std::string customFormat;         // if set, in place of the key's text
    FIELDS(RequiredLifeForceText, label, autoUpdate, locKey, customFormat)

    void OnEnabled() override;

protected:
    virtual bool HasData() const = 0;
    virtual int GetRequiredLifeForce() const = 0;
    virtual Orvalib::LocalizationKey GenerateLocKey(const Orvalib::LocalizationKey& baseKey) const { return baseKey; }
    void UpdateView() const;
};

// The same for a view that is bound to whatever asks: a landmark, an event.
template <class TData>
class AbstractRequiredLifeForceTextView : public RequiredLifeForceText {
public:
    void SetData(TData value) {
        data = std::move(value);
        UpdateView();
    }

protected:
    bool HasData() const final { return data.has_value(); }

    std::optional<TData> data;
};

}  // namespace UI
