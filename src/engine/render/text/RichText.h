#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/render/Sprite.h"

// A text with its tags taken out: the characters, and how each is to look.
struct RichText {
    struct Manner {
        std::optional<Color> color;
        float scale = 1;  // of the text's size
        int link = -1;
        bool underlined = false;
        Sprite sprite;  // stands in place of the character
    };

    // `size` is what sizes in tags are measured against. Bytes that are no UTF-8 become question marks.
    void Read(std::string_view text, bool withTags, float size);

    std::u32string characters;
    std::vector<Manner> manners;  // one for each character
    std::vector<std::string> links;

private:
    bool Open(std::string_view name, std::string_view value);
    bool Close(std::string_view name);
    bool ReadTag(std::string_view tag);
    void Add(char32_t character);

    float size = 0;
    Manner manner;
    std::vector<std::optional<Color>> colorsBefore;
    std::vector<float> scalesBefore;
};
