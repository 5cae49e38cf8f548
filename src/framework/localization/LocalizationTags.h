#pragma once

#include <functional>
#include <string>

#include "framework/localization/Loc.h"

namespace Orvalib {

// The text of a key, with what stands for its {0}.
using TagLookup = std::function<std::string(const std::string& key, std::string_view insert)>;

// Replaces the marks of one kind in a text by other texts. The styles may be none.
using LocalizationTag = std::string (*)(std::string_view text, const StylesMap* styles, const TagLookup& lookUp);

// <title, mark>words</> goes through the texts style_title_default and then style_mark_default, as their {0}. A piece
// ends at the first </> of its line.
std::string LocalizationTagStyle(std::string_view text, const StylesMap* styles, const TagLookup& lookUp);

// A mark with a word behind it becomes the text of that word in lower case with the ending: "@e:Rose_1" is rose_1_name.
std::string ReplaceMarkedWords(std::string_view text, std::string_view mark, std::string_view ending,
                               const TagLookup& lookUp);

}  // namespace Orvalib
