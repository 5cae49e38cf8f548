#include "engine/core/ComponentClass.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "ui/tools/ListViewer.h"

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
        FillList();

        Typewriter& typewriter = *story->Object().Get<Typewriter>();
        typewriter.ShowText(std::string(story->Text()));
        untilDestroyed += tell->ClickEvent.Subscribe([&, text = story->Text()] { typewriter.ShowText(text); });
        untilDestroyed += story->Object().Get<Button>()->ClickEvent.Subscribe([&] {
            typewriter.SkipToEnd();
            if (const auto link = story->LinkAt(Input::Current().PointerPosition()); !link.empty())
                Report("Link", link);
        });
    }

private:
    using Row = UI::SimplePoolable;

    template <class Widget>
    void Follow(const char* kind) {
        for (Widget* widget : Object().GetInTree<Widget>())
            untilDestroyed +=
                widget->ValueChangedEvent.Subscribe([this, kind](const auto& value) { this->Report(kind, value); });
    }

    void FillList() {
        const auto titleOf = [](const Row& row) { return row.Object().FindChild("title")->Get<Label>(); };
        const UI::ListItemAdapter<std::string, Row> adapter{
            [=](Row& row, const std::string& type) {
                row.Object().name = type;
                row.Object().FindChild("thing")->Get<Image>()->SetSprite(Symbol(type));
                titleOf(row)->SetText(type);
            },
            [=](const Row& row) { return titleOf(row)->Text(); },
            [=](Row& row, auto handler) {
                return row.Object().Get<Button>()->ClickEvent.Subscribe([=, &row] { handler(titleOf(row)->Text()); });
            }};
        rows.emplace(*list, adapter);
        for (const char* chain : {"Flowerbed", "Mushroom", "Crystal", "Lantern"})
            for (int level = 0; level < 5; ++level) rows->AddItem(fmt::format("{}_{}", chain, level));
        untilDestroyed += rows->ClickEvent.Subscribe([this](const std::string& type) { Report("Row", type); });
    }

    void Report(const char* kind, const auto& value) const { events->SetText(fmt::format("{}: {}", kind, value)); }

    std::optional<UI::ListViewer<std::string, Row>> rows;
};
COMPONENT(GalleryWidgetsPage)

}  // namespace
