#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/Image.h"
#include "framework/utils/Ranges.h"
#include "ui/elements/UiElement.h"

// The features that draw the player's eye to an element.
namespace UI {

// Sets the bool "highlighted" of its animator or, without one, switches its content on.
class UiHighlightView : public UiElementFeature {
public:
    Ref<Animator> animator;
    Ref<SceneObject> content;
    FIELDS(UiHighlightView, Optional(animator), Optional(content))

    bool Highlighted() const { return highlighted; }
    void SetHighlighted(bool value);

private:
    void Subscribe() override { UpdateView(); }
    void UpdateView();

    bool highlighted = false;
};

// Leads from an element to its highlight, which may lie anywhere below it.
class UiHighlightEffect : public UiElementFeature {
public:
    Ref<UiHighlightView> view;
    FIELDS(UiHighlightEffect, Optional(view))

    bool Highlighted() const { return view && view->Highlighted(); }
    void SetHighlighted(bool value) {
        if (view) view->SetHighlighted(value);
    }
};

// A band of light that sweeps over an image now and then.
class ImageFlareEffect : public UiElementFeature {
public:
    Ref<Image> maskReference;
    bool playing = false;
    Orvalib::FloatRange timeInterval{3, 3};  // seconds between two sweeps
    bool playImmediately = true;

    FIELDS(ImageFlareEffect, maskReference, playing, timeInterval, playImmediately)

    void SetPlaying(bool value);

private:
    void Subscribe() override { SetPlaying(playing); }
    void Unsubscribe() override { StopRoutine(sweeping); }
    Routine Sweep();

    RoutineRef sweeping;
};

}  // namespace UI
