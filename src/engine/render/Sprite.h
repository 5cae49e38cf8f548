#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/data/Symbol.h"

struct Picture;
class Texture;

// Pictures are measured in the units of their SVG files. A canvas takes these as they are; on the board a cell of
// 120 x 72 of them is the diagonal of one world unit wide.
constexpr float artPerUnit = 84.852814f;

struct Borders {
    float left = 0, bottom = 0, right = 0, top = 0;
};

// A picture, by the name of its file in content/pictures without folder and ending: "Coin_1", "ui-panel". It is a small
// value, and all that it tells is known without a window. One that is empty or missing draws nothing and has no size.
class Sprite {
public:
    Sprite() = default;
    Sprite(Symbol name) : name(name) {}
    Sprite(const char* name) : name(name) {}
    explicit Sprite(Texture& texture);  // for as long as that lives

    static constexpr const char* nameKind = "picture";  // the packer refuses names without a picture
    static bool Exists(Symbol name);                    // using a missing one is worth a warning; asking is not

    Symbol Name() const { return name; }
    bool IsEmpty() const { return *this == Sprite(); }
    explicit operator bool() const { return Find(); }

    // In units of art.
    Vector2 Size() const;
    Vector2 Pivot() const;  // as shares of the size, from the lower left
    Borders SliceBorders() const;
    float Overhang() const;  // how far rim and shadow reach beyond the rectangle that a layout knows
    Rect Ink() const;        // what is not transparent, seen from the pivot
    bool Covers(Vector2 fromPivot) const;

    const Picture* Find() const;

    bool operator==(const Sprite&) const = default;
    std::string ToText() const { return name.Text(); }
    void FromText(std::string_view text) { *this = Symbol(text); }

private:
    Symbol name;
    Ref<Referable> texture;
};
