#include "tools/packer/worlds/WorldText.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "engine/data/Types.h"
#include "game/data/DataLimits.h"

namespace Pack {
namespace {

template <class Vector>
Vector ReadPair(std::string_view word) {
    const std::vector<std::string_view> parts = Split(word, ':');
    if (parts.size() != 2) throw DataError(fmt::format("'{}' is not x:y", word));
    Vector pair;
    ReadText(pair.x, parts[0]);
    ReadText(pair.y, parts[1]);
    return pair;
}

std::string_view WordOf(const TextLine& line, std::size_t word) {
    if (word >= line.words.size()) throw DataError("the line is too short");
    return line.words[word];
}

}  // namespace

float TextLine::Number(std::size_t word) const {
    float number = 0;
    ReadText(number, WordOf(*this, word));
    return number;
}

Vector2 TextLine::Point(std::size_t word) const { return ReadPair<Vector2>(WordOf(*this, word)); }

Vector2Int TextLine::Cell(std::size_t word) const {
    const auto cell = ReadPair<Vector2Int>(WordOf(*this, word));
    Game::DataLimits::CheckCell({cell, 0});
    return cell;
}

void ReadLines(Packer& packer, const std::string& file, const std::function<void(const TextLine& line)>& read) {
    const std::string text = packer.Read(file);
    for (int number = 0; const std::string_view written : Split(text, '\n')) {
        TextLine line{.text = std::string(written.substr(0, written.find_first_of("#\r"))), .place = {file, ++number}};
        for (const std::string_view word : Split(line.text, ' '))
            if (!word.empty()) line.words.emplace_back(word);
        try {
            if (!line.words.empty()) read(line);
        } catch (const DataError& error) {
            packer.Refuse(line.place, "{}", error.what());
        }
    }
}

WorldText::WorldText(Packer& packer, const std::string& file) {
    const auto addTo = [](std::vector<Item>& items, bool onCells) {
        return [&items, onCells](const TextLine& line) {
            for (std::size_t word = 1; word < line.words.size(); ++word)
                items.push_back({line.words[0], onCells ? Vector2(line.Cell(word)) : line.Point(word), line.place});
        };
    };
    const auto fill = [this](Grid& grid) { return [this, &grid](const TextLine& line) { ReadGrid(grid, line); }; };
    const struct {
        std::string_view name;
        bool isGround;
        std::function<void(const TextLine& line)> read;
    } sections[] = {{"[camera]", false, [this](const TextLine& line) { ReadCamera(line); }},
                    {"[land]", true, fill(land)},
                    {"[mist]", true, fill(mist)},
                    {"[ground]", true, fill(ground)},
                    {"[things]", false, addTo(things, true)},
                    {"[goals]", false, addTo(goals, true)},
                    {"[scenery]", false, addTo(scenery, false)}};

    auto section = std::end(sections);
    ReadLines(packer, file, [&](const TextLine& line) {
        const bool isHead = line.text.starts_with('[');
        if (isHead) section = std::ranges::find(sections, line.words[0], [](const auto& known) { return known.name; });
        else if (section == std::end(sections) && !hasSoundGround) return;  // that section was refused
        try {
            if (section == std::end(sections))
                throw DataError(fmt::format("a world has no section '{}'", line.words[0]));
            if (!isHead) section->read(line);
        } catch (const DataError&) {
            hasSoundGround &= section != std::end(sections) && !section->isGround;
            throw;
        }
    });
}

void WorldText::ReadCamera(const TextLine& line) {
    if (line.words[0] == "start") {
        cameraStart = {line.Number(1), line.Number(2), line.Number(3)};
    } else if (line.words[0] == "bounds") {
        bounds.min = {line.Number(1), line.Number(2)};
        bounds.max = bounds.min + Vector2(line.Number(3), line.Number(4));
    } else if (line.words[0] == "far") {
        farthestZoom = line.Number(1);
    } else {
        throw DataError("the camera has start, bounds and far");
    }
}

void WorldText::ReadGrid(Grid& grid, const TextLine& line) {
    if (line.words[0] == "x") {
        left = RoundToInt(line.Number(1));
        return;
    }
    const std::size_t bar = line.text.find('|');
    if (bar == line.text.npos) throw DataError("a row of a grid begins with its y and a |");
    Vector2Int cell{left, 0};
    ReadText(cell.y, line.text.substr(0, bar));
    for (const char letter : line.text.substr(bar + 1)) {
        Game::DataLimits::CheckCell({cell, 0});
        if (letter != ' ' && grid.Contains(cell)) throw DataError("this row is written twice");
        if (letter != ' ') grid[cell] = {letter, line.place};
        ++cell.x;
    }
}

}  // namespace Pack
