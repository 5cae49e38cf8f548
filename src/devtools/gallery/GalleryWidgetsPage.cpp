/*
 * Reports on one label what the widgets of a gallery page do. At the start it subscribes to the
 * widgets found in its tree, fills a list with sample rows and lets a typewriter play the story
 * text. The handlers end in Report, which writes to the shared events label. A click on a row also
 * takes that row out of the list.
 */
#include "engine/core/ComponentClass.h"
#include "engine/input/Input.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "ui/elements/Binder.h"
#include "ui/elements/ListViewer.h"

namespace {

// Tells what each widget of the page reports.
class GalleryWidgetsPage : public Component {
public:
    Ref<Label> events, story;
    Ref<SceneObject> list;
    Ref<Button> tell;

    FIELDS(GalleryWidgetsPage, events, list, story, tell)

    void OnStart() override {
        Follow<Slider>("Slider");
        Follow<Toggle>("Toggle");
        Follow<Dropdown>("Drop-down");
        Follow<TextField>("Text");
        FillRows();

        Typewriter& typewriter = *story->Object().Get<Typewriter>();
        typewriter.ShowText(std::string(story->Text()));
        untilDestroyed += tell->ClickEvent.Subscribe([&, text = story->Text()] { typewriter.ShowText(text); });
        untilDestroyed += story->Object().Get<Button>()->ClickEvent.Subscribe([&] {
            // The text is completed first, so the link is looked for in the finished story. A
            // click beside a link reports nothing.
            typewriter.SkipToEnd();
            if (const auto link = story->LinkAt(Input::Current().PointerPosition()); !link.empty())
                Report("Link", link);
        });
    }

    // Each report replaces the text before it, so the label shows the latest event alone, for
    // example "Gone: Crystal_2".
    void Report(const char* kind, const auto& value) const { events->SetText(fmt::format("{}: {}", kind, value)); }

private:
    template <class Widget>
    void Follow(const char* kind) {
        for (Widget* widget : Object().GetInTree<Widget>())
            untilDestroyed +=
                widget->ValueChangedEvent.Subscribe([this, kind](const auto& value) { this->Report(kind, value); });
    }

    using Row = UI::UiCompositeView<std::string>;

    void FillRows() {
        UI::ListItemAdapter<std::string, Row> adapter;
        adapter.ApplyValue = [](Row& row, const std::string& type) { row.SetData(type); };
        adapter.GetValue = [](const Row& row) { return *row.Data(); };
        adapter.SubscribeClick = [](Row& row, const auto& handler) {
            return row.Object().Get<Button>()->ClickEvent.Subscribe([&row, handler] { handler(*row.Data()); });
        };
        rows.emplace(*list, std::move(adapter));
        // Four chains of five levels give 20 rows, from "Flowerbed_0" to "Lantern_4". The texts
        // must differ, because a row is removed by its value.
        for (const char* chain : {"Flowerbed", "Mushroom", "Crystal", "Lantern"})
            for (int level = 0; level < 5; ++level) rows->AddItem(fmt::format("{}_{}", chain, level));
        untilDestroyed += rows->ClickEvent.Subscribe([this](const std::string& type) {
            Report("Gone", type);
            rows->RemoveItem(type);
        });
    }

    // Empty until FillRows runs, as the viewer is made from the list and a finished adapter.
    std::optional<UI::ListViewer<std::string, Row>> rows;
};
COMPONENT(GalleryWidgetsPage)

COMPOSITE(GalleryRow, std::string)
BINDER(GalleryRowPicture, [](Image& image, const std::string& type) { image.SetSprite(Symbol(type)); })
BINDER(GalleryRowTitle, [](Label& label, const std::string& type) { label.SetText(type); })

}  // namespace
