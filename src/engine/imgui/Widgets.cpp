/*
 * Wraps ImGui's widgets in the tools' own look and lists each under its label, so that Gui::Items
 * can find it. Labels follow ImGui's rule that text after "##" is not shown but counts for the id.
 * Fields with a label first go through BeginField, which lines them up in a column. TextField and
 * the number fields built on it keep unfinished input in a draft and change the caller's value
 * only when editing ends, while LiveTextField writes to it directly.
 */
#include "engine/imgui/Widgets.h"

#include <imgui/imgui_internal.h>

#include <charconv>
#include <map>

#include "engine/core/Frame.h"
#include "engine/imgui/ToolWindow.h"
#include "engine/render/Painter.h"

namespace Gui {
namespace {

constexpr float leastLabelWidth = 96;

// What has been typed into fields whose editing has not ended.
struct Drafts {
    struct Draft {
        std::string text;
        int frame;  // in which its field was last drawn
    };
    // By ImGui's id, so that equal labels under different id scopes keep separate drafts.
    std::map<ImGuiID, Draft> byField;
};

// "Size##2" is shown as "Size"; a label without "##" is shown whole, as find then gives npos.
std::string_view Shown(std::string_view label) { return label.substr(0, label.find("##")); }
// A label that shows nothing is listed by its hidden part: "##search" becomes "search".
std::string_view NameOf(std::string_view label) { return label.starts_with("##") ? label.substr(2) : Shown(label); }

// Where the fields of a page begin: all below each other, as soon as the widest label has been seen.
float ColumnFor(float labelWidth) {
    const float wideColumn = ImGui::GetContentRegionAvail().x * 0.6f;
    // Short labels share the least width. A longer one asks for 60% of the line at once, or for
    // its own width if that is more.
    const float needed = labelWidth <= leastLabelWidth ? leastLabelWidth : std::max(labelWidth, wideColumn);
    // Kept by ImGui for the current window and id scope from frame to frame, starting at 0. It
    // only grows, so the column does not jump when a wide label goes away.
    float& widest = *ImGui::GetStateStorage()->GetFloatRef(ImGui::GetID("widest label"));
    widest = std::max(widest, needed);
    // With 300 points available the wide column is 180. A label of 120 moves all fields to 180;
    // one of 200 puts its own field at 200, while the others stay at 180.
    return std::max(needed, std::min(widest, wideColumn));
}

// Draws the label and leaves the rest of the line to the field. Gives the field's id.
std::string BeginField(const std::string& label) {
    if (const std::string shown(Shown(label)); !shown.empty()) {
        const float start = ImGui::GetCursorPosX();
        const float column = ColumnFor(ImGui::CalcTextSize(shown.c_str()).x + ImGui::GetStyle().ItemSpacing.x);
        ImGui::AlignTextToFramePadding();
        // Passed as an argument, so that a percent sign in the label is not read as a format.
        ImGui::TextDisabled("%s", shown.c_str());
        ImGui::SameLine();
        ImGui::SetCursorPosX(start + column);
    }
    // A width still pending from the caller is kept; otherwise the field reaches to the right
    // edge.
    if (!(GImGui->NextItemData.Flags & ImGuiNextItemDataFlags_HasWidth)) ImGui::SetNextItemWidth(-FLT_MIN);
    return "##" + label;
}

// Lets ImGui edit the string in its own buffer. The size passed is the capacity plus one for the
// closing zero.
bool InputText(const std::string& id, std::string& text, ImGuiInputTextFlags flags, const char* hint) {
    const auto resize = [](ImGuiInputTextCallbackData* data) {
        std::string& text = *static_cast<std::string*>(data->UserData);
        // ImGui calls this when the text changes, so the string's length follows it. Growing may
        // move the buffer, hence the new pointer.
        text.resize(data->BufTextLen);
        data->Buf = text.data();
        return 0;
    };
    return ImGui::InputTextWithHint(id.c_str(), hint, text.data(), text.capacity() + 1,
                                    flags | ImGuiInputTextFlags_CallbackResize, resize, &text);
}

// Keeps the typed password out of the item list. It gives one star a byte, so a letter of two
// bytes counts as two.
std::string Masked(const std::string& text, ImGuiInputTextFlags flags) {
    return flags & ImGuiInputTextFlags_Password ? std::string(text.size(), '*') : text;
}

template <class Number>
bool NumberField(const std::string& label, Number& value, Number min, Number max) {
    std::string text = fmt::format("{}", value);
    // True only once editing has ended with a different text, so half a number is never parsed.
    if (!TextField(label, text, ImGuiInputTextFlags_CharsDecimal | ImGuiInputTextFlags_AutoSelectAll)) return false;
    Number typed{};
    // from_chars does not accept a leading plus, so that is skipped.
    const auto [end, error] = std::from_chars(text.data() + text.starts_with('+'), text.data() + text.size(), typed);
    // The whole text must be a number that fits the type: an empty text, or "1.5" in an int field,
    // leaves the value as it was.
    if (error != std::errc() || end != text.data() + text.size()) return false;
    // With a maximum of 100, typing 150 gives 100. The result is true even if the value was 100
    // before. `min` must not exceed `max`.
    value = std::clamp(typed, min, max);
    return true;
}

// Moves the color towards opaque white: a share of 0 leaves it, 1 gives white.
ImVec4 Lighter(ImU32 color, float share) { return ImLerp(ImColor(color).Value, ImVec4(1, 1, 1, 1), share); }

}  // namespace

// Needs a current ImGui context. The sizes are points, so they stay the same at any scale; the
// enlargement happens when the lists are drawn.
void ApplyStyle() {
    using namespace Colors;
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowPadding = {12, 10};
    style.FramePadding = {8, 4};
    style.ItemSpacing = {8, 6};
    style.IndentSpacing = 12;
    style.ScrollbarSize = 10;
    style.WindowBorderSize = 0;
    style.FrameRounding = style.GrabRounding = style.PopupRounding = style.ChildRounding = 4;
    style.DisabledAlpha = 0.4f;

    const auto set = [&](std::initializer_list<ImGuiCol> parts, ImVec4 color) {
        for (const ImGuiCol part : parts) style.Colors[part] = color;
    };
    set({ImGuiCol_Text}, ImColor(text));
    set({ImGuiCol_TextDisabled}, ImColor(faint));
    set({ImGuiCol_WindowBg, ImGuiCol_PopupBg, ImGuiCol_ScrollbarBg}, ImColor(panel));
    set({ImGuiCol_TitleBg, ImGuiCol_TitleBgActive}, ImColor(card));
    set({ImGuiCol_FrameBg}, ImColor(field));
    set({ImGuiCol_FrameBgHovered, ImGuiCol_FrameBgActive}, Lighter(field, 0.03f));
    set({ImGuiCol_Button, ImGuiCol_Border, ImGuiCol_Separator, ImGuiCol_ScrollbarGrab}, ImColor(plain));
    set({ImGuiCol_ButtonHovered, ImGuiCol_ButtonActive, ImGuiCol_HeaderHovered}, Lighter(plain, 0.08f));
    set({ImGuiCol_Header, ImGuiCol_HeaderActive, ImGuiCol_SliderGrab}, ImColor(chosen));
    set({ImGuiCol_SliderGrabActive, ImGuiCol_TextSelectedBg}, ImColor(proceed));
    set({ImGuiCol_CheckMark}, ImColor(accent));
    set({ImGuiCol_ModalWindowDimBg}, {0, 0, 0, 0.5f});
}

Rect LastItemRect() {
    const ImVec2 min = ImGui::GetItemRectMin(), max = ImGui::GetItemRectMax();
    return {{min.x, min.y}, {max.x, max.y}};
}

void Text(const std::string& text, ImU32 color) {
    ImGui::PushStyleColor(ImGuiCol_Text, color);
    ImGui::TextWrapped("%s", text.c_str());
    ImGui::PopStyleColor();
    NameLastItem(text);
}

void Bold(const std::string& text) {
    // The second font that BuildFonts loads.
    ImGui::PushFont(ImGui::GetIO().Fonts->Fonts[1]);
    Text(text);
    ImGui::PopFont();
}

void Tooltip(const std::string& text) {
    constexpr float delay = 0.5f;  // at once, it would cover the buttons that a passing pointer is looking for
    // Disabled widgets count too, so that a tooltip can be shown on them.
    if (text.empty() || !ImGui::IsItemHovered(ImGuiHoveredFlags_AllowWhenDisabled)) return;
    if (GImGui->HoveredIdTimer < delay) return;
    // Inside a disabled block the tooltip would otherwise be as faint as the widget.
    ImGui::PushStyleVar(ImGuiStyleVar_Alpha, 1);
    ImGui::SetTooltip("%s", text.c_str());
    ImGui::PopStyleVar();
}

bool Section(const std::string& label, bool openAtFirst) {
    ImGui::PushFont(ImGui::GetIO().Fonts->Fonts[1]);
    ImGui::PushStyleColor(ImGuiCol_Header, Colors::card);
    // The flag matters only until ImGui has a state stored for this header; after that the user's
    // choice holds.
    const bool open = ImGui::CollapsingHeader(label.c_str(), openAtFirst ? ImGuiTreeNodeFlags_DefaultOpen : 0);
    ImGui::PopStyleColor();
    ImGui::PopFont();
    NameLastItem(NameOf(label));
    return open;
}

bool Folder(const std::string& label) {
    const bool open =
        ImGui::TreeNodeEx(label.c_str(), ImGuiTreeNodeFlags_NoTreePushOnOpen | ImGuiTreeNodeFlags_SpanAvailWidth);
    NameLastItem(NameOf(label));
    return open;
}

bool Button(const std::string& label, float width, ImU32 color) {
    ImGui::PushStyleColor(ImGuiCol_Button, color);
    ImGui::PushStyleColor(ImGuiCol_ButtonHovered, Lighter(color, 0.1f));
    ImGui::PushStyleColor(ImGuiCol_ButtonActive, Lighter(color, 0.2f));
    // Any negative width fills the rest of the line, and 0 fits the button to its text.
    const bool pressed = ImGui::Button(label.c_str(), {width < 0 ? -FLT_MIN : width, 0});
    ImGui::PopStyleColor(3);
    NameLastItem(NameOf(label));
    return pressed;
}

bool Selectable(const std::string& label, bool selected) {
    const bool pressed = ImGui::Selectable(label.c_str(), selected);
    NameLastItem(NameOf(label), selected ? "selected" : "");
    return pressed;
}

bool Tile(const std::string& name, Vector2 size, bool selected) {
    ImGui::PushStyleColor(ImGuiCol_Button, selected ? Colors::chosen : Colors::field);
    ImGui::PushStyleColor(ImGuiCol_ButtonHovered, selected ? Colors::chosen : Colors::plain);
    ImGui::PushStyleColor(ImGuiCol_Border, Colors::accent);
    // Only the selected tile gets a border. It is drawn inside the given size, so selecting does
    // not shift the neighbours.
    ImGui::PushStyleVar(ImGuiStyleVar_FrameBorderSize, selected ? 1 : 0);
    const bool pressed = ImGui::Button(("##" + name).c_str(), {size.x, size.y});
    ImGui::PopStyleVar();
    ImGui::PopStyleColor(3);
    NameLastItem(name, selected ? "selected" : "");
    return pressed;
}

void Picture(const Sprite& sprite, const Rect& rect, Color tint) {
    if (!sprite) return;
    // The smaller ratio keeps the proportions: a sprite of 100 by 50 in a room of 60 by 60 is
    // scaled by 0.6 to 60 by 30 and centred.
    const Vector2 room = rect.Size() / sprite.Size();
    // The painter knows nothing of ImGui's style, so the fading of a disabled block is put into
    // the tint now.
    tint.a *= ImGui::GetStyle().Alpha;
    Paint(Rect::Around(rect.Center(), sprite.Size() * std::min(room.x, room.y)),
          [sprite, tint](Painter& painter, const Rect& place) { painter.Draw(sprite, place, {.color = tint}); });
}

bool Checkbox(const std::string& label, bool& value) {
    const bool changed = ImGui::Checkbox(label.c_str(), &value);
    NameLastItem(NameOf(label), value ? "on" : "off");
    return changed;
}

bool Slider(const std::string& label, int& value, int min, int max) {
    const bool changed =
        ImGui::SliderInt(BeginField(label).c_str(), &value, min, max, "%d", ImGuiSliderFlags_AlwaysClamp);
    NameLastItem(NameOf(label), std::to_string(value));
    return changed;
}

bool Choice(const std::string& label, std::string& value, const std::vector<std::string>& options) {
    // A value that is not among the options shows as an empty field, but is still listed as it is.
    const bool known = std::ranges::count(options, value) > 0;
    bool chosen = false;
    if (ImGui::BeginCombo(BeginField(label).c_str(), known ? value.c_str() : "", ImGuiComboFlags_HeightLarge)) {
        for (const std::string& option : options) {
            const bool selected = option == value;
            // Picking the option that is already selected also counts as a choice.
            if (Selectable(option, selected)) {
                value = option;
                chosen = true;
            }
            if (selected) ImGui::SetItemDefaultFocus();
        }
        ImGui::EndCombo();
    }
    // After EndCombo the last item is the combo itself again, not an option.
    NameLastItem(NameOf(label), value);
    return chosen;
}

bool TextField(const std::string& label, std::string& value, ImGuiInputTextFlags flags, const char* hint) {
    auto& drafts = Frame::Current().Room<Drafts>().byField;
    // In frame 10 a draft last drawn in frame 8 is dropped and one from frame 9 stays, so a field
    // that vanishes while being edited loses its text.
    std::erase_if(drafts, [](const auto& draft) { return draft.second.frame < ImGui::GetFrameCount() - 1; });
    const std::string id = BeginField(label);
    // Takes the draft out; it goes back in below only if the field is still active.
    const auto draft = drafts.extract(ImGui::GetID(id.c_str()));
    std::string text = draft ? draft.mapped().text : value;
    InputText(id, text, flags, hint);
    NameLastItem(NameOf(label), Masked(text, flags));
    if (ImGui::IsItemActive()) {
        drafts[ImGui::GetItemID()] = {text, ImGui::GetFrameCount()};
        return false;
    }
    // Editing is over, or never began. Without a draft the text equals the value, so this reports
    // a change only if one was typed.
    return std::exchange(value, text) != text;
}

bool IntField(const std::string& label, int& value, int min, int max) { return NumberField(label, value, min, max); }

bool FloatField(const std::string& label, float& value, float min, float max) {
    return NumberField(label, value, min, max);
}

bool LiveTextField(const std::string& label, std::string& value, ImGuiInputTextFlags flags, const char* hint) {
    InputText(BeginField(label), value, flags, hint);
    NameLastItem(NameOf(label), Masked(value, flags));
    // True only when Enter ended the editing; leaving the field in another way gives false, though
    // the value has already changed.
    return ImGui::IsItemDeactivated() && ImGui::IsKeyPressed(ImGui::GetKeyIndex(ImGuiKey_Enter));
}

}  // namespace Gui
