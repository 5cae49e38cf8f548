#include "editor/tools/EditorInfoLayers.h"

#include "editor/stage/LevelEditorController.h"
#include "editor/tools/EditorTool.h"
#include "engine/core/Random.h"
#include "engine/render/Camera.h"
#include "engine/render/Painter.h"
#include "engine/render/Screen.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/TextHash.h"
#include "game/land/MistController.h"
#include "game/tools/CellsMap.h"
#include "game/views/ground/TilemapDrawer.h"

using namespace Game;

namespace Editor {
namespace {

constexpr Color gridColor{0, 0, 0, 0.16f}, black{0, 0, 0, 1}, red{1, 0, 0, 1};
constexpr Color boundsColor{1, 67 / 255.f, 4 / 255.f, 1};
constexpr float thin = 0.02f, thick = 0.2f;
constexpr float leastPointsForLabels = 40;  // of a world unit; further out they would only hide the board

float PointsPerUnit() { return Camera::Main()->PixelsPerUnit() / Screen::Current().pixelsPerPoint; }

Vector2 OnBoard(Vector2 gridPoint) { return IsometricWorld::current->GridToGlobal(Vector3(gridPoint, 0)); }

// One that would be thinner than a pixel is paler instead.
void DrawLine(Painter& painter, Vector2 from, Vector2 to, Color color, float startWidth, float endWidth) {
    if (from == to) return;
    const float pixel = 1 / painter.PixelsPerUnit();
    const Vector2 way = glm::normalize(to - from), across(-way.y / 2, way.x / 2);
    const Vector2 start = across * std::max(startWidth, pixel), end = across * std::max(endWidth, pixel);
    color.a *= std::min(1.f, endWidth / pixel);
    painter.DrawQuad({}, {{{from - start}, {to - end}, {to + end}, {from + start}}}, {.color = color});
}

// Draws the four sides clockwise from the upper left corner. Each begins and ends with the given widths.
void DrawFrame(Painter& painter, const Rect& rect, Color color, float startWidth, float endWidth) {
    const Vector2 corners[] = {{rect.min.x, rect.max.y}, rect.max, {rect.max.x, rect.min.y}, rect.min};
    for (int i = 0; i < 4; ++i) DrawLine(painter, corners[i], corners[(i + 1) % 4], color, startWidth, endWidth);
}

void FillCell(Painter& painter, Cell cell, Color color) {
    const auto corners = IsometricWorld::current->GridToGlobal(Rect::Around(Vector2(cell), Vector2(0.92f)));
    painter.DrawQuad({}, {{{corners[0]}, {corners[1]}, {corners[2]}, {corners[3]}}}, {.color = color});
}

// The cells that the screen touches, and more.
CellRect VisibleCells(const Painter& painter) {
    const Rect view = painter.VisibleRect();
    const auto onGrid = [](float x, float y) { return IsometricWorld::current->GlobalToGrid({x, y, 0}); };
    return {{FloorToInt(onGrid(view.min.x, view.min.y).x), FloorToInt(onGrid(view.max.x, view.min.y).y)},
            {CeilToInt(onGrid(view.max.x, view.max.y).x) + 1, CeilToInt(onGrid(view.min.x, view.max.y).y) + 1}};
}

}  // namespace

// A corner is the end of a piece where an odd number of the four cells around it are in the set.
std::vector<std::pair<Vector2Int, Vector2Int>> OutlineOf(const Cells& cells) {
    CellsMap map;
    map.SetCells(cells);
    const auto isBreakPoint = [&](Vector2Int at) {
        return map.HasCell(at.x - 1, at.y - 1) ^ map.HasCell(at.x - 1, at.y) ^ map.HasCell(at.x, at.y - 1) ^
               map.HasCell(at.x, at.y);
    };
    const CellRect area = map.Area();
    std::vector<std::pair<Vector2Int, Vector2Int>> lines;
    for (const int along : {0, 1}) {
        const int across = 1 - along;
        std::optional<Vector2Int> start;
        Vector2Int at;
        for (at[across] = area.min[across]; at[across] <= area.max[across]; ++at[across])
            for (at[along] = area.min[along]; at[along] <= area.max[along]; ++at[along]) {
                if (!isBreakPoint(at)) continue;
                if (start) lines.emplace_back(*std::exchange(start, {}), at);
                else start = at;
            }
    }
    return lines;
}

// What colours cells lies under the things that stand on them.
struct GroundMarks : Renderer {
    void Draw(Painter& painter) override { Object().Get<EditorInfoLayers>()->DrawGround(painter); }
};

void EditorInfoLayers::OnCreated() {
    sortingLayer = SortingLayer::Named("Content");
    sortingOrder = std::numeric_limits<int>::max();
    Object().Add<GroundMarks>().sortingLayer = SortingLayer::Named("Floor");
}

void EditorInfoLayers::OnToggleSwitched(Layers layer, bool visible) {
    on[static_cast<int>(layer)] = visible;
    if (layer == Layers::Contents) {
        for (GameEntity* entity : context.world.contentLayer->GetEntities())
            if (entity->view) entity->view->SetVisible(visible);
    } else if (layer == Layers::SuperDry || layer == Layers::Dry) {
        TilemapDrawer& tilemap = *context.editor.Object().FirstInTree<TilemapDrawer>();
        TilemapDrawerConfig config = tilemap.Config();
        config.superDryVisible = IsOn(Layers::SuperDry);
        config.dryVisible = IsOn(Layers::Dry);
        tilemap.Draw(context.terrainLayer, std::move(config));
    }
}

std::string EditorInfoLayers::HealLabel(const CellTerrainModel& cell) {
    if (cell.superDry) return "Super \n dry";
    if (cell.isDecorative) return "Decorative";
    return cell.HealLeft() < 1 ? "" : std::to_string(cell.HealLeft());
}

// It comes from the id, so a zone looks the same at each start.
Color EditorInfoLayers::ColorOfZone(const std::string& id) const {
    Random random(static_cast<std::uint32_t>(TextHash(id)));
    const float red = random.Range(0.1f, 1.f), green = random.Range(0.1f, 1.f), blue = random.Range(0.1f, 1.f);
    return Color(red, green, blue).WithAlpha(id == context.SelectedMist ? 1 : 0.7f);
}

void EditorInfoLayers::DrawGround(Painter& painter) {
    if (IsOn(Layers::Mist))
        for (const MistGenerator* mist : context.world.mistController->GetItems()) {
            const Color color = ColorOfZone(mist->entity->id);
            for (const Cell cell : mist->GetInfluence()) FillCell(painter, cell, color);
        }
    if (context.gizmos.selection)
        for (const Cell cell : context.selection) FillCell(painter, cell, {1, 1, 1, 0.65f});
}

void EditorInfoLayers::Draw(Painter& painter) {
    if (IsOn(Layers::Grid)) DrawGrid(painter);
    if (IsOn(Layers::GridCenter))
        for (const Vector2 corner : {Vector2(0.5f, 0.5f), Vector2(0.5f, -0.5f)})
            DrawLine(painter, OnBoard(-corner), OnBoard(corner), black, thin, thin);
    DrawFrame(painter, context.editor.world.bounds, boundsColor, thick, thick);

    if (IsOn(Layers::HealRequired) && PointsPerUnit() >= leastPointsForLabels) {
        const Rect view = painter.VisibleRect();
        for (const auto [cell, model] : context.terrainLayer.GetAllCells())
            if (const Vector2 middle = OnBoard(Vector2(cell)); view.Contains(middle))
                DrawLabel(painter, HealLabel(model), middle, model.superDry || model.isDecorative ? 9 : 12);
    }
    if (IsOn(Layers::Mist))
        for (const MistGenerator* mist : context.world.mistController->GetItems())
            DrawLabel(painter, fmt::format("{} ({})", mist->name, mist->power),
                      OnBoard(Vector2(mist->entity->GetCell())) + Vector2(0, 0.3f), 12);
    DrawGizmos(painter);
}

void EditorInfoLayers::DrawGrid(Painter& painter) const {
    const CellRect cells = VisibleCells(painter);
    const Vector2 min = Vector2(cells.min) - 0.5f, max = Vector2(cells.max) - 0.5f;
    for (int row = 0; row <= cells.Size().y; ++row)
        DrawLine(painter, OnBoard(min + Vector2(0, row)), OnBoard({max.x, min.y + row}), gridColor, thin, thin);
    for (int column = 0; column <= cells.Size().x; ++column)
        DrawLine(painter, OnBoard(min + Vector2(column, 0)), OnBoard({min.x + column, max.y}), gridColor, thin, thin);
}

void EditorInfoLayers::DrawGizmos(Painter& painter) const {
    // Seen from close by, its wide ends would hide what it outlines.
    const float wide = std::min(thick, 6 / PointsPerUnit());
    for (const auto& [from, to] : OutlineOf(context.gizmos.brush))
        DrawLine(painter, OnBoard(Vector2(from) - 0.5f), OnBoard(Vector2(to) - 0.5f), red, thin, wide);
    if (context.gizmos.frame) DrawFrame(painter, *context.gizmos.frame, red, thin, wide);
}

// The text has the same size on the screen at every zoom.
void EditorInfoLayers::DrawLabel(Painter& painter, const std::string& text, Vector2 center, float size) {
    if (text.empty()) return;
    TextLayout& layout = labels[text];
    layout.Set(text, {.size = size, .richText = false, .lineSpacing = 1}, {});
    const Affine board = painter.transform;
    painter.transform = board * Affine::Of({center, 0}, 0, Vector3(1 / PointsPerUnit()));
    painter.Draw({}, Rect::Around({}, layout.Bounds().Size() + Vector2(8, 4)), {.color = {0.12f, 0.13f, 0.16f, 0.8f}});
    painter.DrawText(layout, -layout.Bounds().Center());
    painter.transform = board;
}

}  // namespace Editor
