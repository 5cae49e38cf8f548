#pragma once

#include "engine/ui/Label.h"
#include "game/data/EntityType.h"
#include "ui/elements/UiElement.h"

namespace UI {

// One tooltip that serves many places: it is told where to stand and what to say.
template <class T>
class DynamicTooltip : public UiElementFeature {
public:
    void SetData(T value) {
        data = std::move(value);
        OnSetData(data);
    }

protected:
    virtual void OnSetData(const T&) {}

    // Moves it exactly onto the source but keeps its own parent, so that no mask around the source cuts it.
    void PlaceAt(const SceneObject& source) const {
        if (RectTransform* rectangle = RectTransform::Of(source)) rectangle->Place();
        RectTransform& own = RectTransform::Require(Object());
        own.nudge = {};  // its last place may have pushed it away from an edge
        own.Place();
        Object().SetPosition({Vector2(source.Position()), Object().Position().z});
    }

    T data{};
};

struct TooltipLocation {
    Ref<SceneObject> source;
};

class DynamicLocationTooltip : public DynamicTooltip<TooltipLocation> {
    void OnSetData(const TooltipLocation& value) override;
};

struct NameAndDescription {
    Ref<SceneObject> source;  // none: the tooltip stays where it is
    std::string name, description;
};

class NameAndDescriptionTooltip : public DynamicTooltip<NameAndDescription> {
public:
    Ref<Label> nameText, descriptionText;
    FIELDS(NameAndDescriptionTooltip, nameText, descriptionText)

    void Explain(Game::EntityType thing, SceneObject& source);

private:
    void OnSetData(const NameAndDescription& value) override;
};

}  // namespace UI
