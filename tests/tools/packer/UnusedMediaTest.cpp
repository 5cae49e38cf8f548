// Every picture and every sound is named by the game's code or by its content.

#include <gmock/gmock.h>

#include <regex>
#include <unordered_set>

#include "tests/fixtures/TempFolder.h"
#include "tools/packer/Packer.h"

namespace {

// The list of all sound effects is no use of them, and neither is a button of the gallery.
bool OnlyListsSounds(std::string_view file) {
    return file.ends_with("/Sfx.h") || file.ends_with("/GallerySounds.yaml");
}

void AddWords(const std::string& text, std::unordered_set<std::string>& words) {
    const char* word = text.c_str();
    for (const char* letter = word; *letter; ++letter) {
        if (std::isalnum(static_cast<unsigned char>(*letter)) || *letter == '_' || *letter == '-') continue;
        if (letter > word) words.emplace(word, letter);
        word = letter + 1;
    }
    words.emplace(word);
}

TEST(Media, EachPictureAndSoundIsUsed) {
    Pack::Packer project(ProjectFolder());
    std::unordered_set<std::string> words;
    for (const auto& [folder, extension] :
         {std::pair{"src", ".cpp"}, {"src", ".h"}, {"tools/packer", ".cpp"}, {"content", ".yaml"}, {"content", ".txt"}})
        for (const std::string& file : project.List(folder, extension))
            if (!OnlyListsSounds(file)) AddWords(project.Read(file), words);

    std::vector<std::string> unused;
    // The variants of a sound, and the ruin of a landmark, are found by the name before their ending.
    const auto check = [&](const std::string& file, const std::regex& ending) {
        const std::string name = Pack::NameOf(file);
        if (!words.contains(name) && !words.contains(std::regex_replace(name, ending, ""))) unused.push_back(name);
    };
    const std::regex number("_[0-9]+$"), ruined("_ruined$");
    for (const std::string& file : project.List("content/sounds", ".ogg")) check(file, number);
    for (const std::string& file : project.List("content/pictures", ".svg"))
        if (!Pack::NameOf(file).starts_with("scene-")) check(file, ruined);
    EXPECT_THAT(unused, testing::IsEmpty());
}

}  // namespace
