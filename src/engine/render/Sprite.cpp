#include "engine/render/Sprite.h"

#include <libdeflate.h>

#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/render/Blocks.h"
#include "engine/render/Picture.h"
#include "engine/render/Texture.h"

namespace {

// Those that were asked for, by the index of their name.
struct KnownPictures {
    const Picture* Learn(Symbol name) {
        if (name.Index() >= std::ssize(pictures)) pictures.resize(name.Index() + 256);
        const auto bytes = Content::Current().Find("Picture", name.Text());
        if (!bytes && !name.IsEmpty()) LogWarning("There is no picture {}", name);
        return *(pictures[name.Index()] = bytes ? &BlockReader(*bytes).One<Picture>() : nullptr);
    }

    std::vector<std::optional<const Picture*>> pictures;
    Subscription forgetting = Content::Current().ChangedEvent.Subscribe([this] { pictures.clear(); });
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

bool Sprite::Exists(Symbol name) { return Content::Current().Find("Picture", name.Text()).has_value(); }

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

std::string Picture::UnpackPixels(int level) const {
    static_assert(sizeof(Picture) % 8 == 0, "the next block follows without a gap");
    BlockReader blocks({reinterpret_cast<const char*>(this + 1), packedBytes});
    std::span<const char> deflated;
    for (int i = 0; i <= level; ++i) deflated = blocks.Next<char>();

    std::string pixels(4 * (slotSize.x >> level) * (slotSize.y >> level), '\0');
    libdeflate_decompressor* decompressor = libdeflate_alloc_decompressor();
    const auto result = libdeflate_deflate_decompress(decompressor, deflated.data(), deflated.size(), pixels.data(),
                                                      pixels.size(), nullptr);
    libdeflate_free_decompressor(decompressor);
    if (result != LIBDEFLATE_SUCCESS) throw DataError("the pixels of a picture are damaged");
    return pixels;
}
