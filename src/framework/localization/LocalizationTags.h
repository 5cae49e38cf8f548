#pragma once

#include <string>

#include "framework/localization/Loc.h"

namespace Orvalib {

// Rewrites the marks of one kind in a text that was looked up. The styles may be none.
using LocalizationTag = std::string (*)(std::string_view text, const StylesMap* styles);

// <title, mark>words</> goes through the texts style_title_default and then style_mark_default, as their {0}. A piece
// ends at the first </> of its line.
std::string LocalizationTagStyle(std::string_view text, const StylesMap* styles);

// Puts what `replace` makes of the word in the place of every mark that has a word behind it, as in "@e:Rose_1".
std::string ReplaceMarkedWords(std::string_view text, std::string_view mark, std::string (*replace)(std::string_view));

}  // namespace Orvalib
