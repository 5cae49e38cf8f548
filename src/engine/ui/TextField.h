#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Label.h"
#include "engine/ui/PointerRouter.h"

ENUM(TextFieldKind, Any, WholeNumber, Decimal, Masked)

// Lies behind a label of the same place, and colours the background of its letters.
class TextSelection : public Graphic {
public:
    Ref<Label> label;

    FIELDS(TextSelection, Inherited<Graphic>(*this), label)

    float PreferredSize(int) override { return 0; }
    void NoteInputs(LayoutInputs&) const override {}
    void Draw(Painter& painter, const Rect& rect, bool muted) override;
};

// A text that the player types. A tap gives it the keyboard; Enter or a tap elsewhere ends the editing. So does Escape,
// which also brings back a single line from before. Control with A selects the whole text, for the next key to replace
// or erase, and with C, X and V it is copied and cut, and another pasted.
class TextField : public PointerHandler {
public:
    TextFieldKind kind = TextFieldKind::Any;
    int characterLimit = 0;  // 0: none. Kind and limit hold for what is typed, not for what code sets
    bool multiline = false;  // the text wraps, and Enter begins a new line; Control with Enter ends the editing
    Ref<Label> label;        // fills a parent with a Mask, and is moved so that the caret stays in view
    Ref<SceneObject> placeholder;
    Ref<RectTransform> caret;    // a child of the label, anchored at its left
    Ref<SceneObject> selection;  // shown while the text is selected

    // Only a change raises the event.
    const std::string& Text() const { return text; }
    void SetText(std::string_view text);
    void SetTextSilently(std::string_view text);

    Event<const std::string&> ValueChangedEvent;
    Event<const std::string&> EndEditEvent;

    void BeginEditing();
    void EndEditing();
    void SelectAll();
    bool IsEditing() const { return !editing.IsEmpty(); }

    FIELDS(TextField, text, Inherited<PointerHandler>(*this), kind, characterLimit, multiline, label, placeholder,
           caret, Optional(selection))

    void OnCreated() override { ShowText(); }
    void OnLateUpdate() override;
    void OnDisabled() override;
    bool OnPress(const Touch&) override { return IsInteractable(); }
    void OnRelease(const Touch& touch, bool click) override;

private:
    void Insert(std::string_view typed);
    bool Accepts(std::string_view character, std::string_view before, std::string_view after) const;
    void Erase(int place);
    void HandleKey(Key key, bool control);
    void MoveCaret(int place);
    void MoveCaretByLines(int lines);
    void SetSelected(bool value);
    void ShowText();

    std::string text, textBeforeEditing;
    int caretPlace = 0;  // in characters
    bool isSelected = false;
    RealMoment caretMovedAt;
    Subscriptions editing;
};
