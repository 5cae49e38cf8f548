#include "engine/render/Sprite.h"

#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/data/OrderedMap.h"
#include "engine/data/TypeTable.h"
#include "engine/render/Picture.h"
#include "engine/render/Texture.h"

namespace {

// Those that were asked for. They are copied, because reading them where they lie, between the pixels of all others,
// would keep nearly the whole package in memory. One that no download has replaced stays the same object.
struct KnownPictures {
    const Picture* Learn(Symbol name) {
        if (name.Index() >= std::ssize(pictures)) pictures.resize(name.Index() + 256);
        const auto bytes = Content::Current().Find("Picture", name.Text());
        if (!bytes && !name.IsEmpty()) LogWarning("There is no picture {}", name);
        const Picture* picture = nullptr;
        try {
            if (bytes) picture = Copy(*bytes);
        } catch (const DataError& error) {
            LogError("The picture {}: {}", name, error.what());
        }
        return *(pictures[name.Index()] = picture);
    }

    const Picture* Copy(std::string_view bytes) {
        const Picture* known = copies.Find(bytes.data());
        return known ? known : &copies.Add(bytes.data(), Picture::Read(bytes));
    }

    // Looking for one that is missing goes through all packages.
    bool Has(Symbol name) {
        const bool* known = existing.Find(name);
        return known ? *known : existing.Add(name, Content::Current().Find("Picture", name.Text()).has_value());
    }

    std::vector<std::optional<const Picture*>> pictures;  // by the index of their name
    OrderedMap<const void*, Picture> copies;              // by where they lie in a package
    OrderedMap<Symbol, bool> existing;                    // of those whose existence was asked for
    Subscription forgetting = Content::Current().ChangedEvent.Subscribe([this] {
        pictures.clear();
        existing.Clear();
    });
};

const Picture& OrNothing(const Picture* picture) {
    static const Picture nothing;
    return picture ? *picture : nothing;
}

}  // namespace

Sprite::Sprite(Texture& texture) : texture(&texture) {}

const Picture* Sprite::Find() const {
    if (name.IsEmpty()) return texture ? &static_cast<Texture&>(*texture).AsPicture() : nullptr;
    KnownPictures& known = Frame::Current().Room<KnownPictures>();
    const int index = name.Index();
    return index < std::ssize(known.pictures) && known.pictures[index] ? *known.pictures[index] : known.Learn(name);
}

bool Sprite::Exists(Symbol name) { return Frame::Current().Room<KnownPictures>().Has(name); }

Vector2 Sprite::Size() const { return OrNothing(Find()).size; }

Vector2 Sprite::Pivot() const { return OrNothing(Find()).pivot; }

Borders Sprite::SliceBorders() const { return OrNothing(Find()).borders; }

float Sprite::Overhang() const { return OrNothing(Find()).overhang; }

Rect Sprite::Ink() const {
    const Picture& picture = OrNothing(Find());
    return {(picture.ink.min - picture.pivot) * picture.size, (picture.ink.max - picture.pivot) * picture.size};
}

bool Sprite::Covers(Vector2 fromPivot) const {
    if (!Ink().Contains(fromPivot)) return false;
    const Picture& picture = *Find();
    const Vector2Int patch =
        glm::clamp(Vector2Int((fromPivot / picture.size + picture.pivot) * float{Picture::coverSteps}), 0,
                   Picture::coverSteps - 1);
    return picture.cover[patch.y] >> patch.x & 1;
}
