#pragma once

#include "engine/content/AssetName.h"
#include "services/mail/Mailbox.h"
#include "ui/elements/DataViews.h"

namespace App {

// A plate for each letter, the newest first. Which one is chosen is saved from run to run.
class MailListScroller : public Component {
public:
    // Beyond this many letters, the oldest read ones get no plate in the list, and then the oldest unread ones. The
    // chosen one keeps its plate when it has been read.
    static constexpr int mostPlates = 100;

    Ref<SceneObject> container, emptyState;
    FIELDS(MailListScroller, container, emptyState)

    void SetData(std::vector<LetterInfo> infos);
    // Selects the first plate if the letter is not in the list.
    void SelectLetter(std::string letterId);
    const std::string& SelectedLetterId() const { return state.lastSelectedId; }
    void OnPlateClick(const std::string& letterId);

    Event<> UserSelectEvent;  // the player has chosen another letter

private:
    struct State {
        std::string lastSelectedId;
        FIELDS(State, NullIfEmpty(lastSelectedId))
    };

    std::vector<Ref<UI::UiCompositeView<LetterInfo>>> plates;
    State state;
};

// The sheet of the chosen letter, made from the template that the letter names.
class LetterBodyView : public Component {
public:
    Ref<SceneObject> container, emptyState;
    OrderedMap<std::string, TemplateName> palette;
    FIELDS(LetterBodyView, container, emptyState, palette)

    // False, and an error in the log, when the palette lacks its template.
    bool ShowLetter(const LetterInfo& info);
    void Clear();

private:
    Ref<UI::UiCompositeView<LetterInfo>> letterView;
};

}  // namespace App
