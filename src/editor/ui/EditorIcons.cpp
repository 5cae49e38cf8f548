#include "editor/ui/EditorIcons.h"

#include "engine/imgui/Widgets.h"

namespace Editor {
namespace {

// A picture of the game, with strokes over it. Their points are on a sheet of 24 by 24.
struct Icon {
    std::string_view name;
    const char* picture;
    std::vector<std::vector<Vector2>> strokes;
    bool erases = false;
};

// clang-format off
const std::vector<Icon>& ToolIconsMap() {
    static const std::vector<std::vector<Vector2>> cross{{{6, 6}, {18, 18}}, {{18, 6}, {6, 18}}};
    static const std::vector<Icon> icons{
        {"Terrain", "", {{{12, 3}, {22, 9}, {12, 15}, {2, 9}, {12, 3}}, {{2, 14}, {12, 20}, {22, 14}}}},
        {"Entities", "", {{{12, 22}, {12, 11}, {14, 5}, {22, 3}, {20, 9}, {12, 11}}, {{12, 15}, {4, 13}, {2, 7}, {10, 9}, {12, 15}}}},
        {"Mist", "", {{{5, 19}, {2, 16}, {3, 12}, {6, 11}, {8, 6}, {12, 4}, {16, 6}, {18, 10}, {22, 13}, {22, 17}, {19, 19}, {5, 19}}}},
        {"Scenery", "", {{{12, 2}, {19, 17}, {5, 17}, {12, 2}}, {{12, 17}, {12, 23}}}},
        {"Quests", "", {{{5, 22}, {5, 3}, {20, 3}, {16, 8}, {20, 13}, {5, 13}}}},
        {"Transfer", "", {{{3, 8}, {21, 8}, {17, 4}}, {{21, 16}, {3, 16}, {7, 20}}}},
        {"World", "", {{{2, 4}, {22, 4}, {22, 20}, {2, 20}, {2, 4}}, {{12, 8}, {12, 16}}, {{8, 12}, {16, 12}}}},
        {"About", "", {{{8, 2}, {16, 2}, {22, 8}, {22, 16}, {16, 22}, {8, 22}, {2, 16}, {2, 8}, {8, 2}}, {{12, 11}, {12, 17}}, {{12, 6}, {12, 8}}}},
        {"DrawTiles", "ground-grass-normal"},
        {"RemoveTiles", "ground-grass-normal", cross, true},
        {"SuperDry", "ground-grass-superdry"},
        {"Dry", "ground-grass-dry"},
        {"RemoveDry", "ground-grass-dry", cross, true},
        {"Select", "", {{{4, 9}, {4, 4}, {9, 4}}, {{15, 4}, {20, 4}, {20, 9}}, {{20, 15}, {20, 20}, {15, 20}}, {{9, 20}, {4, 20}, {4, 15}}}},
        {"Clone", "", {{{4, 4}, {16, 4}, {16, 16}, {4, 16}, {4, 4}}, {{20, 8}, {20, 20}, {8, 20}}}},
        {"CreateEntity", "Flowerbed_2"},
        {"RemoveEntity", "Flowerbed_2", cross, true},
        {"AddToOrb", "Orb"},
        {"DragnDrop", "", {{{12, 2}, {12, 22}}, {{2, 12}, {22, 12}}, {{9, 5}, {12, 2}, {15, 5}}, {{9, 19}, {12, 22}, {15, 19}}, {{5, 9}, {2, 12}, {5, 15}}, {{19, 9}, {22, 12}, {19, 15}}}},
        {"MistGenerator", "mist-lock-closed"},
        {"MistGeneratorErase", "mist-lock-closed", cross, true},
        {"DrawMist", "mist-1"},
        {"Environment", "Pine_4"},
    };
    return icons;
}
// clang-format on

}  // namespace

void DrawIcon(std::string_view name, const Rect& rect, bool selected) {
    const auto icon = std::ranges::find(ToolIconsMap(), name, &Icon::name);
    if (icon == ToolIconsMap().end()) return;
    Gui::Picture(icon->picture, rect, {1, 1, 1, selected ? 1 : 0.5f});
    const ImU32 color = icon->erases ? Gui::Colors::bad : selected ? Gui::Colors::accent : Gui::Colors::faint;
    ImDrawList& list = *ImGui::GetWindowDrawList();
    for (const std::vector<Vector2>& stroke : icon->strokes) {
        for (const Vector2 point : stroke) {
            const Vector2 at = rect.min + point / 24.f * rect.Size();
            list.PathLineTo({at.x, at.y});
        }
        list.PathStroke(ImGui::GetColorU32(color), 0, icon->erases ? 2.5f : 1.6f);
    }
}

}  // namespace Editor
