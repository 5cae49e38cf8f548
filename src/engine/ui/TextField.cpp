#include "engine/ui/TextField.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/device/Clipboard.h"
#include "engine/render/Painter.h"

COMPONENT(TextField)
COMPONENT(TextSelection)

namespace {

constexpr double blinkSeconds = 1;

struct Keyboard {
    Ref<TextField> owner;
};

bool BeginsCharacter(char byte) { return (byte & 0xC0) != 0x80; }

int CharacterCount(std::string_view text) { return static_cast<int>(std::ranges::count_if(text, BeginsCharacter)); }

std::size_t OffsetOf(std::string_view text, int character) {
    for (std::size_t offset = 0; offset < text.size(); ++offset)
        if (BeginsCharacter(text[offset]) && character-- == 0) return offset;
    return text.size();
}

}  // namespace

void TextSelection::Draw(Painter& painter, const Rect& rect, bool) {
    constexpr Vector2 rim{4, 0};
    const Vector2 shift = rect.min + label->Rectangle().nudge;
    for (const Rect& line : label->Layout().Lines())
        painter.Draw({}, {line.min + shift - rim, line.max + shift + rim}, {.color = color});
}

void TextField::SetText(std::string_view value) {
    if (value == text) return;
    SetTextSilently(value);
    ValueChangedEvent.Raise(std::string(text));
}

void TextField::SetTextSilently(std::string_view value) {
    text = value;
    MoveCaret(caretPlace);
    ShowText();
}

void TextField::BeginEditing() {
    if (IsEditing() || !IsActiveInTree()) return;
    if (const Ref<TextField> other = std::exchange(Frame::Current().Room<Keyboard>().owner, this)) other->EndEditing();
    textBeforeEditing = text;
    MoveCaret(CharacterCount(text));
    Input& input = Input::Current();
    input.SetTyping(true);
    editing += input.TextEvent.Subscribe([this](std::string_view typed) { Insert(typed); });
    editing += input.TypingKeyEvent.Subscribe([this](Key key, bool control) { HandleKey(key, control); });
    editing += PointerRouter::Current().PressEvent.Subscribe([this](const SceneObject* hit) {
        if (!hit || !IsWithin(*hit, Object())) EndEditing();
    });
}

void TextField::EndEditing() {
    if (!IsEditing()) return;
    editing.Clear();
    SetSelected(false);
    Input::Current().SetTyping(false);
    EndEditEvent.Raise(std::string(text));
}

void TextField::SelectAll() {
    MoveCaret(CharacterCount(text));
    SetSelected(!text.empty());
}

void TextField::SetSelected(bool value) {
    isSelected = value;
    if (selection) selection->SetActive(value);
}

void TextField::Insert(std::string_view typed) {
    const std::string kept = isSelected ? "" : text;
    const std::size_t offset = OffsetOf(kept, caretPlace);
    std::string before = kept.substr(0, offset);
    const std::string after = kept.substr(offset);
    while (!typed.empty()) {
        std::string_view character = typed.substr(0, OffsetOf(typed, 1));
        typed.remove_prefix(character.size());
        if (kind == TextFieldKind::Decimal && character == ",") character = ".";
        if (!multiline && character == "\n") character = " ";
        if (Accepts(character, before, after)) before += character;
    }
    if (before.size() == offset) return;  // a selected text stays when the field takes nothing in its place
    SetSelected(false);
    caretPlace = CharacterCount(before);
    SetText(before + after);
}

bool TextField::Accepts(std::string_view character, std::string_view before, std::string_view after) const {
    if (characterLimit > 0 && CharacterCount(before) + CharacterCount(after) >= characterLimit) return false;
    const auto first = static_cast<unsigned char>(character[0]);
    if (kind == TextFieldKind::Any || kind == TextFieldKind::Masked)
        return first >= ' ' || (multiline && first == '\n');
    if (after.starts_with('-')) return false;
    if (first == '-') return before.empty();
    if (first == '.')
        return kind == TextFieldKind::Decimal && before.find('.') == before.npos && after.find('.') == after.npos;
    return first >= '0' && first <= '9';
}

void TextField::Erase(int place) {
    if (isSelected) return SetText("");
    if (place < 0) return;
    caretPlace = place;
    SetText(text.substr(0, OffsetOf(text, place)) + text.substr(OffsetOf(text, place + 1)));
}

void TextField::HandleKey(Key key, bool control) {
    if (control && key == Key::A) return SelectAll();
    if (control && key == Key::V) return Insert(Clipboard::Text());
    if (control && (key == Key::C || key == Key::X) && kind != TextFieldKind::Masked) {
        Clipboard::SetText(text);
        if (key == Key::X) SetText("");
    }
    switch (key) {
    case Key::Left: return MoveCaret(caretPlace - 1);
    case Key::Right: return MoveCaret(caretPlace + 1);
    case Key::Up: return MoveCaretByLines(-1);
    case Key::Down: return MoveCaretByLines(1);
    case Key::Home: return MoveCaret(0);
    case Key::End: return MoveCaret(CharacterCount(text));
    case Key::Backspace: return Erase(caretPlace - 1);
    case Key::Delete: return Erase(caretPlace);
    case Key::Escape:
        if (!multiline) SetText(textBeforeEditing);
        return EndEditing();
    case Key::Enter: return multiline && !control ? Insert("\n") : EndEditing();
    default: return;
    }
}

void TextField::MoveCaret(int place) {
    SetSelected(false);
    caretPlace = std::clamp(place, 0, CharacterCount(text));
    caretMovedAt = clocks.real;
}

void TextField::MoveCaretByLines(int lines) {
    if (!multiline || !label) return;
    const TextLayout& layout = label->Layout();
    const Rect from = layout.CaretBefore(caretPlace);
    MoveCaret(layout.NearestCaret(from.Center() - Vector2(0, lines * from.Size().y)));
}

void TextField::ShowText() {
    if (placeholder) placeholder->SetActive(text.empty());
    if (!label) return;
    label->style.richText = false;
    label->style.wrap = multiline;
    label->style.evenLines = false;  // or words would hop from line to line during typing
    label->SetText(kind == TextFieldKind::Masked ? std::string(CharacterCount(text), '*') : text);
}

void TextField::OnLateUpdate() {
    if (!label || !caret) return;
    const bool lit = IsEditing() && std::fmod(clocks.real - caretMovedAt, blinkSeconds) < blinkSeconds / 2;
    if (caret->Object().IsActive() != lit) caret->Object().SetActive(lit);
    Vector2& shift = label->Rectangle().nudge;
    if (!IsEditing()) {
        shift = {};
        return;
    }
    const Rect place = label->Layout().CaretBefore(caretPlace);
    const Vector2 room = label->Rectangle().Size();
    caret->anchoredPosition.x = place.min.x;
    if (multiline) {
        caret->anchoredPosition.y = place.Center().y - room.y / 2;
        shift.y = std::max({std::min(shift.y, room.y - place.max.y), -place.min.y, 0.f});
    } else {
        shift.x = std::min({std::max(shift.x, -place.min.x), room.x - place.min.x, 0.f});
    }
}

void TextField::OnDisabled() {
    PointerHandler::OnDisabled();
    EndEditing();
}

void TextField::OnRelease(const Touch& touch, bool click) {
    if (!click) return;
    BeginEditing();
    if (!label) return;
    RectTransform& line = label->Rectangle();
    MoveCaret(label->Layout().NearestCaret(line.LocalPoint(touch.position) - line.LocalRect().min));
}
