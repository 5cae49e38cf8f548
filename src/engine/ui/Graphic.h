#pragma once

#include "engine/ui/RectTransform.h"

class Painter;

// What a canvas draws in the rectangle of an object, below the object's children. An object has one at most.
class Graphic : public RectPart<Graphic, &RectTransform::Parts::graphic> {
public:
    Color color;
    bool blocksPointer = true;  // a touch on its rectangle reaches nothing behind it

    FIELDS(Graphic, color, blocksPointer)

    virtual float PreferredSize(int axis) = 0;
    virtual void NoteInputs(LayoutInputs& inputs) const = 0;  // what that size depends on
    virtual void Draw(Painter& painter, const Rect& rect, bool muted) = 0;
};
