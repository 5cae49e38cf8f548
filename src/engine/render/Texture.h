#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/core/Math.h"
#include "engine/core/Ref.h"

class Camera;
struct Picture;
struct TextureContent;

// A picture that is made while the game runs; Sprite(texture) shows it, with the pivot in the middle and a pixel for a
// unit of art. What it shows is settled by the call that fills it, but becomes pixels only when it is first drawn, so
// it needs no window.
class Texture : public Referable {
public:
    Texture();
    ~Texture() override;

    // What all cameras show of these object layers at this moment.
    enum class Blur { No, Yes };
    void CaptureScreen(Blur blur = Blur::No, std::uint32_t cullingMask = ~0u);
    // What one camera shows of these object layers, on a clear ground.
    void Render(const Camera& camera, Vector2Int pixels, std::uint32_t cullingMask);
    // False, and no change, when the bytes are no PNG file.
    bool LoadPng(std::string_view bytes);
    // Four bytes each, multiplied by alpha, in rows from the bottom.
    void LoadPixels(Vector2Int size, std::string pixels);

    Vector2Int Size() const;
    const Picture& AsPicture() const;

private:
    TextureContent& Renew(Vector2Int pixels, Vector2 size);

    std::shared_ptr<TextureContent> content;  // lists that wait to be played keep it too
};
