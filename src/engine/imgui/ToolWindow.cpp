/*
 * Once a frame, a host component in the scene feeds ImGui its input, runs OnGui of the enabled
 * windows and renders; later it draws the result with the game's painter. Presses, key strokes and
 * text wait in one queue, from which a frame takes a single entry. The labelled items and the
 * paint callbacks are rebuilt in each frame, and the draw lists refer to the callbacks by number.
 * ImGui counts in points from the upper left corner, the screen in pixels from the lower left, so
 * positions are converted through the shared scale.
 */
#include "engine/imgui/ToolWindow.h"

#include <SDL_keyboard.h>
#include <imgui/imgui.h>
#include <imgui/imgui_internal.h>

#include <deque>
#include <variant>

#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/device/Clipboard.h"
#include "engine/imgui/Widgets.h"
#include "engine/input/Input.h"
#include "engine/render/Painter.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/PointerRouter.h"

namespace {

constexpr float fontSize = 18;  // from ascender to descender
// Sorting orders of the host; RunFrame picks one each frame.
constexpr int belowDialogsOrder = -10, aboveDialogsOrder = 50;

// The value of our Key serves directly as the index into io.KeysDown, both in KeyMap and in
// FeedInput, so it must stay below the size of that array.
constexpr std::pair<ImGuiKey, Key> keys[] = {
    {ImGuiKey_Tab, Key::Tab},       {ImGuiKey_LeftArrow, Key::Left},
    {ImGuiKey_UpArrow, Key::Up},    {ImGuiKey_RightArrow, Key::Right},
    {ImGuiKey_Home, Key::Home},     {ImGuiKey_DownArrow, Key::Down},
    {ImGuiKey_End, Key::End},       {ImGuiKey_Backspace, Key::Backspace},
    {ImGuiKey_Enter, Key::Enter},   {ImGuiKey_Delete, Key::Delete},
    {ImGuiKey_Escape, Key::Escape}, {ImGuiKey_Space, Key::Space},
    {ImGuiKey_A, Key::A},           {ImGuiKey_C, Key::C},
    {ImGuiKey_V, Key::V},           {ImGuiKey_X, Key::X},
    {ImGuiKey_Y, Key::Y},           {ImGuiKey_Z, Key::Z},
};

// Runs ImGui for the enabled tool windows: gives it the input before the interface gets any, and draws what it made.
class ToolWindows final : private TouchOverlay {
public:
    static ToolWindows& Current() { return Frame::Current().Room<ToolWindows>(); }
    ToolWindows();
    ~ToolWindows();

    void Add(ToolWindow& window);
    void Remove(ToolWindow& window);
    void RunFrame();
    void Draw(Painter& painter);
    ImGuiWindow* WindowAt(Vector2 screenPoint) const;
    void EndTyping();

    struct Painting {
        Rect rect;
        std::function<void(Painter&, const Rect&)> paint;
    };
    std::vector<Painting> paintings;  // a texture id is a place in this list, counted from 1; 0 is the font
    std::vector<Gui::Item> items;
    // Zero until the first RunFrame; WindowAt checks for that before FromScreen divides by it.
    float scale = 0;  // pixels for a point

private:
    struct Button {
        Vector2 position;
        bool down;
    };
    struct KeyStroke {
        Key key;
        bool control;
    };

    std::optional<Seen> Look(Vector2 point) override;
    void BeginTouch(const Touch& touch) override;
    void FollowTouch(const Touch& touch) override;
    bool TakeWheel(Vector2 position, float notches) override;

    // A canvas object at the point goes before the tool windows, unless one of them asked to be
    // above the dialogs.
    bool IsCovered(Vector2 screenPoint) const { return !aboveDialogs && Canvases::Current().ObjectAt(screenPoint); }
    // Turns y over as well: with a screen 1000 pixels high and a scale of 2, a y of 900 becomes 50
    // points from the top.
    ImVec2 FromScreen(Vector2 point) const { return {point.x / scale, (Screen::Current().Size().y - point.y) / scale}; }
    void BuildFonts();
    void FeedInput();
    void SetTyping(bool value);
    void DrawTriangles(Painter& painter, const ImDrawList& list, const ImDrawCmd& command);

    // Created before the constructor's body runs, which already needs a current context for GetIO.
    ImGuiContext* const context = ImGui::CreateContext();
    Texture fontTexture;
    std::vector<Ref<ToolWindow>> windows;
    Ref<Renderer> host;
    bool aboveDialogs = false;

    // The overlay that was in place before this one. It must not be null, since whatever misses
    // the tool windows is passed on to it directly.
    TouchOverlay* below = nullptr;
    // The touch that acts as ImGui's mouse button, from its press to its end.
    std::optional<int> finger;
    // ImGui sees one state a frame, so what came together waits its turn.
    std::deque<std::variant<Button, KeyStroke, std::string>> waiting;
    // What Input was last told. Keys and text are queued only while it is true, so keys meant for
    // the game do not reach ImGui.
    bool typing = false;
    Subscriptions subscriptions;
};

// Gives ImGui's frame a place among the scene's updates, and its picture a place in the sorting
// order.
class ToolWindowsHost : public Renderer {
public:
    void OnUpdate() override { ToolWindows::Current().RunFrame(); }
    void Draw(Painter& painter) override { ToolWindows::Current().Draw(painter); }
};

ToolWindows::ToolWindows() {
    ImGuiIO& io = ImGui::GetIO();
    // Without these names ImGui writes no settings or log file.
    io.IniFilename = io.LogFilename = nullptr;
    for (const auto& [theirs, ours] : keys) io.KeyMap[theirs] = static_cast<int>(ours);
    io.SetClipboardTextFn = [](void*, const char* text) { Clipboard::SetText(text); };
    io.GetClipboardTextFn = [](void*) {
        // Static, because ImGui reads the returned pointer after this function has ended.
        static std::string text;
        return (text = Clipboard::Text()).c_str();
    };
    Gui::ApplyStyle();

    PointerRouter::Current();
    Input& input = Input::Current();
    // From here on touches and the wheel come here first. The destructor puts the former overlay
    // back.
    below = std::exchange(input.overlay, static_cast<TouchOverlay*>(this));
    subscriptions += input.TypingKeyEvent.Subscribe([this](Key key, bool control) {
        if (typing) waiting.emplace_back(KeyStroke{key, control});
    });
    subscriptions += input.TextEvent.Subscribe([this](std::string_view text) {
        if (typing) waiting.emplace_back(std::string(text));
    });
    // A field still being edited hands over its text before the game quits.
    subscriptions += Frame::Current().QuitEvent.Subscribe([this] { EndTyping(); });
}

ToolWindows::~ToolWindows() {
    Input::Current().overlay = below;
    ImGui::DestroyContext(context);
}

void ToolWindows::Add(ToolWindow& window) {
    windows.push_back(&window);
    // One host serves all windows, so a second window, or one enabled before the host is gone,
    // uses the one that is there.
    if (host) return;
    Canvases::Current().InterfaceCamera();
    SceneObject& object = Frame::Current().Root().AddChild("ToolWindows");
    object.layer = ObjectLayer::UI;
    host = &object.Add<ToolWindowsHost>();
    host->sortingLayer = SortingLayer::Named("UI");
}

// The host goes on for one frame without windows, in which ImGui forgets them.
void ToolWindows::Remove(ToolWindow& window) {
    // Also clears out references whose window no longer exists.
    std::erase_if(windows, [&](const Ref<ToolWindow>& each) { return !each || each.Get() == &window; });
}

// The order matters: the scale and the fonts must be settled before NewFrame, since ImGui locks
// the font atlas until the frame ends, and the input must be in place because NewFrame evaluates
// it.
void ToolWindows::RunFrame() {
    float zoom = 1;
    aboveDialogs = false;
    for (const Ref<ToolWindow>& window : windows) {
        // The largest zoom wins, and never less than 1: windows with 1 and 1.5 are both drawn at
        // 1.5.
        zoom = std::max(zoom, window->zoom);
        aboveDialogs |= window->aboveDialogs;
    }
    host->sortingOrder = aboveDialogs ? aboveDialogsOrder : belowDialogsOrder;
    // With a zoom of 1.5 and 2 pixels for a point the scale is 3. The fonts are rebuilt only when
    // it changes, which includes the first frame, as it starts at 0.
    if (const float wanted = zoom * Screen::Current().pixelsPerPoint; std::exchange(scale, wanted) != wanted)
        BuildFonts();

    FeedInput();
    items.clear();
    paintings.clear();
    ImGui::NewFrame();
    // Runs over a copy, since OnGui may enable or disable windows and so change the list. The
    // check for null is for a window that an earlier one has destroyed.
    for (const Ref<ToolWindow>& window : std::vector(windows)) {
        if (window && window->IsActiveInTree()) Guard([&] { window->OnGui(); }, window.Get());
        ImGui::ErrorCheckEndFrameRecover(nullptr);  // closes what an exception has left open
    }
    ImGui::Render();
    // Read after the windows have run, this is the wish of the current frame; io.WantTextInput
    // would show it only after the next NewFrame.
    SetTyping(!windows.empty() && context->WantTextInputNextFrame == 1);
    // If the last window was disabled during this very frame, it may have listed items already.
    // The host then stays for another frame, which runs empty and clears them.
    if (windows.empty() && items.empty()) host->Object().Destroy();
}

void ToolWindows::SetTyping(bool value) {
    if (std::exchange(typing, value) != value) Input::Current().SetTyping(value);
}

// The field hands over its text in a frame of its own, so what the press then does to the game already knows it.
void ToolWindows::EndTyping() {
    // Input that still waits belongs to the field, so it goes in first, one entry a frame: three
    // waiting entries take three runs. A run may also destroy the host, hence the checks.
    if (!typing) return;
    while (host && !waiting.empty()) RunFrame();
    // In the run that follows, the field finds itself inactive, and TextField then writes its
    // draft to the value.
    ImGui::ClearActiveID();
    if (host) RunFrame();
}

void ToolWindows::BuildFonts() {
    ImGuiIO& io = ImGui::GetIO();
    io.Fonts->Clear();
    io.Fonts->Flags |= ImFontAtlasFlags_NoMouseCursors;
    // Glyphs are baked at their real pixel size and scaled back for the layout: at a scale of 3
    // they are 54 pixels high but still count as 18 points.
    io.FontGlobalScale = 1 / scale;
    ImFontConfig config;
    // The bytes belong to Content, so the atlas must not free them.
    config.FontDataOwnedByAtlas = false;
    config.OversampleH = 1;
    config.PixelSnapH = true;
    // The order is relied on: the first font is ImGui's default, and Bold and Section in
    // Widgets.cpp fetch the second as Fonts[1].
    for (const char* name : {"plain", "bold"}) {
        const std::string_view file = Content::Current().Get("ToolFont", name);
        io.Fonts->AddFontFromMemoryTTF(const_cast<char*>(file.data()), static_cast<int>(file.size()), fontSize * scale,
                                       &config, io.Fonts->GetGlyphRangesCyrillic());
    }
    unsigned char* alpha = nullptr;
    Vector2Int size;
    io.Fonts->GetTexDataAsAlpha8(&alpha, &size.x, &size.y);
    std::string pixels(4 * size.x * size.y, '\0');
    // Repeats each alpha byte in all four channels, which is white premultiplied by its alpha: 128
    // becomes 128, 128, 128, 128.
    for (std::size_t i = 0; i < pixels.size(); i += 4) std::memset(&pixels[i], alpha[i / 4], 4);
    fontTexture.LoadPixels(size, std::move(pixels));
}

// ---- Input ----

ImGuiWindow* ToolWindows::WindowAt(Vector2 screenPoint) const {
    if (windows.empty() || scale == 0 || IsCovered(screenPoint)) return nullptr;
    // ImGui keeps its windows from back to front, so the search from the end finds the topmost.
    // Child windows are in the list too, and one may be the result.
    for (int i = context->Windows.Size - 1; i >= 0; --i) {
        ImGuiWindow* window = context->Windows[i];
        const bool takesInput = window->Active && !window->Hidden && !(window->Flags & ImGuiWindowFlags_NoMouseInputs);
        if (takesInput && window->OuterRectClipped.Contains(FromScreen(screenPoint))) return window;
    }
    return nullptr;
}

// A press beside an open list only closes that; one beside a field ends the typing and goes on to the game.
std::optional<Seen> ToolWindows::Look(Vector2 point) {
    const bool closesPopup = !windows.empty() && !context->OpenPopupStack.empty() && !IsCovered(point);
    // Naming itself as the thing hit is how BeginTouch later knows the touch for its own.
    if (closesPopup || WindowAt(point)) return Seen{.thing = this, .onOverlay = true};
    return below->Look(point);
}

void ToolWindows::BeginTouch(const Touch& touch) {
    if (touch.hit.thing != this) {
        EndTyping();
        return below->BeginTouch(touch);
    }
    // ImGui has one mouse here, so further fingers on the windows do nothing while one is down.
    if (finger) return;
    finger = touch.id;
    waiting.emplace_back(Button{touch.position, true});
}

void ToolWindows::FollowTouch(const Touch& touch) {
    // An empty `finger` differs from every id, so whatever is not followed here goes on to the
    // overlay below.
    if (finger != touch.id) return below->FollowTouch(touch);
    // Moves need no entry, as FeedInput reads the pointer's position each frame.
    if (touch.phase == TouchPhase::Moved) return;
    finger.reset();
    // A touch that did not end normally is released far off the screen, so that no widget takes it
    // for a click.
    waiting.emplace_back(Button{touch.phase == TouchPhase::Ended ? touch.position : Vector2(-1e4f), false});
}

bool ToolWindows::TakeWheel(Vector2 position, float notches) {
    if (!WindowAt(position)) return below->TakeWheel(position, notches);
    ImGui::GetIO().MouseWheel += notches;
    return true;
}

void ToolWindows::FeedInput() {
    ImGuiIO& io = ImGui::GetIO();
    const Vector2 size = Screen::Current().Size() / scale, pointer = Input::Current().PointerPosition();
    io.DisplaySize = {size.x, size.y};
    // ImGui demands a time step above zero, even when the engine's clock has stood still.
    io.DeltaTime = std::max(static_cast<float>(clocks.engineDelta), 0.001f);
    // While the pointer is held for something else, or a dialog covers it, ImGui is told there is
    // no mouse, so nothing lights up. A drag that began in a tool window keeps its position.
    const bool isElsewhere = !io.MouseDown[0] && (Input::Current().IsPointerHeld() || IsCovered(pointer));
    io.MousePos = isElsewhere ? ImVec2(-FLT_MAX, -FLT_MAX) : FromScreen(pointer);
    // A key is down for one frame only, whereas MouseDown keeps its state until the release comes
    // out of the queue.
    std::ranges::fill(io.KeysDown, false);
    io.KeyCtrl = false;
    io.KeyShift = SDL_GetModState() & KMOD_SHIFT;
    if (waiting.empty()) return;

    if (const auto* button = std::get_if<Button>(&waiting.front())) {
        // Uses the place of the press itself, since the pointer may have moved while the entry
        // waited.
        io.MousePos = FromScreen(button->position);
        io.MouseDown[0] = button->down;
    } else if (const auto* stroke = std::get_if<KeyStroke>(&waiting.front())) {
        io.KeysDown[static_cast<int>(stroke->key)] = true;
        io.KeysDownDuration[static_cast<int>(stroke->key)] = -1;  // a new press, also right after the last
        io.KeyCtrl = stroke->control;
    } else {
        io.AddInputCharactersUTF8(std::get<std::string>(waiting.front()).c_str());
    }
    waiting.pop_front();
}

// ---- Drawing ----

void ToolWindows::Draw(Painter& painter) {
    const ImDrawData* data = ImGui::GetDrawData();
    if (!data || windows.empty()) return;
    // The painter's y goes up, so a point is drawn at its negative y below the upper left corner.
    const Vector2 half = Canvas::ScreenSize() / 2.f;
    // Maps points to canvas units, with the origin at the upper left corner.
    const Affine points = Affine::Of({-half.x, half.y, 0}, 0, Vector3(scale / Canvas::PixelsPerUnit()));
    // Turning y over swaps the edges: a span from 20 to 50 becomes -50 to -20.
    const auto upright = [](Vector2 min, Vector2 max) { return Rect{{min.x, -max.y}, {max.x, -min.y}}; };
    for (const ImDrawList* list : std::span(data->CmdLists, data->CmdListsCount))
        for (const ImDrawCmd& command : list->CmdBuffer) {
            // Set anew for each command, because a paint callback gets the same painter and may
            // change it.
            painter.transform = points;
            const ImVec4 clip = command.ClipRect;
            painter.PushClip(upright({clip.x, clip.y}, {clip.z, clip.w}));
            if (const auto place = reinterpret_cast<std::uintptr_t>(command.TextureId)) {
                const Painting& painting = paintings.at(place - 1);
                if (command.ElemCount > 0) painting.paint(painter, upright(painting.rect.min, painting.rect.max));
            } else {
                DrawTriangles(painter, *list, command);
            }
            painter.PopClip();
        }
}

// Two triangles that share an edge the way ImGui writes its rectangles go out as one quad.
void ToolWindows::DrawTriangles(Painter& painter, const ImDrawList& list, const ImDrawCmd& command) {
    const Sprite font(fontTexture);
    const auto corner = [&](ImDrawIdx index) {
        const ImDrawVert& vertex = list.VtxBuffer[index];
        const ImVec4 color = ImGui::ColorConvertU32ToFloat4(vertex.col);
        return Painter::Corner{
            {vertex.pos.x, -vertex.pos.y}, {vertex.uv.x, vertex.uv.y}, {color.x, color.y, color.z, color.w}};
    };
    const ImDrawIdx* at = list.IdxBuffer.Data + command.IdxOffset;
    for (const ImDrawIdx* end = at + command.ElemCount; at < end;) {
        // ImGui writes a rectangle as the corners 0 1 2, 0 2 3, so the sixth index is the fourth
        // corner. A lone triangle goes out as a quad whose last corner is repeated.
        const bool isQuad = end - at >= 6 && at[3] == at[0] && at[4] == at[2];
        painter.DrawQuad(font, {corner(at[0]), corner(at[1]), corner(at[2]), corner(at[isQuad ? 5 : 2])});
        at += isQuad ? 6 : 3;
    }
}

}  // namespace

void ToolWindow::OnEnabled() { ToolWindows::Current().Add(*this); }
void ToolWindow::OnDisabled() { ToolWindows::Current().Remove(*this); }

void Gui::EndTyping() { ToolWindows::Current().EndTyping(); }

const std::vector<Gui::Item>& Gui::Items() { return ToolWindows::Current().items; }

void Gui::NameLastItem(std::string_view label, std::string value) {
    // In a collapsed or fully clipped window widgets are skipped, so the last rectangle would
    // belong to something else.
    if (ImGui::GetCurrentWindowRead()->SkipItems) return;
    const ImVec2 min = ImGui::GetItemRectMin(), max = ImGui::GetItemRectMax();
    ToolWindows::Current().items.push_back({std::string(label),
                                            std::move(value),
                                            {{min.x, min.y}, {max.x, max.y}},
                                            (ImGui::GetItemFlags() & ImGuiItemFlags_Disabled) != 0,
                                            ImGui::GetCurrentWindowRead()->ID});
}

void Gui::ScrollTo(const Item& item) {
    ImGui::ScrollToRect(ImGui::FindWindowByID(item.window),
                        {item.rect.min.x, item.rect.min.y, item.rect.max.x, item.rect.max.y},
                        ImGuiScrollFlags_KeepVisibleCenterY);
}

bool Gui::IsReachable(const Item& item) {
    const ImGuiWindow* hit = ToolWindows::Current().WindowAt(ToScreen(item.rect.Center()));
    // Compares the root windows, because the item and the hit may lie in different child regions
    // of one window.
    return hit && hit->RootWindow == ImGui::FindWindowByID(item.window)->RootWindow;
}

// The reverse of FromScreen: at a scale of 2 and a height of 1000, a y of 50 points becomes 900
// pixels.
Vector2 Gui::ToScreen(Vector2 point) {
    const float scale = ToolWindows::Current().scale;
    return {point.x * scale, Screen::Current().Size().y - point.y * scale};
}

void Gui::Paint(const Rect& rect, std::function<void(Painter&, const Rect&)> paint) {
    const ImVec2 min(rect.min.x, rect.min.y), max(rect.max.x, rect.max.y);
    // What is clipped away entirely gets neither a callback nor a draw command.
    if (!ImGui::IsRectVisible(min, max)) return;
    auto& paintings = ToolWindows::Current().paintings;
    paintings.push_back({rect, std::move(paint)});
    // The size after the push is the new entry's place counted from 1, which Draw turns back into
    // an index. The callback runs only then, so what it captures must live until the drawing.
    ImGui::GetWindowDrawList()->AddImage(reinterpret_cast<ImTextureID>(paintings.size()), min, max);
}
