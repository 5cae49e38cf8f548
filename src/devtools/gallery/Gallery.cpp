/*
 * The two dropdowns hold the gallery's state: buttons and keys only change their values, and the
 * change event has ShowPage build the page again. A new language thus reaches the texts, which
 * read it once, when they are created.
 */
#include "devtools/gallery/Gallery.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"

COMPONENT(Gallery)
COMPONENT(GalleryText)

void Gallery::OnStart() {
    // The first seven letters are cut off unchecked, so a shorter name would throw.
    for (const TemplateName& name : pages) title->options.push_back(name.Text().substr(std::strlen("Gallery")));
    untilDestroyed += previous->ClickEvent.Subscribe([this] { Turn(-1); });
    untilDestroyed += next->ClickEvent.Subscribe([this] { Turn(1); });
    for (Dropdown* choice : {title.Get(), language.Get()})
        untilDestroyed += choice->ValueChangedEvent.Subscribe([this](int) { ShowPage(); });
    ShowPage();
}

void Gallery::OnUpdate() {
    const Input& input = Input::Current();
    if (input.WentDown(Key::Left)) Turn(-1);
    if (input.WentDown(Key::Right)) Turn(1);
    if (input.WentDown(Key::L)) language->SetValue((language->Value() + 1) % std::ssize(language->options));
    if (input.WentDown(Key::Tab)) controls->SetActive(!controls->IsActive());
    if (input.WentDown(Key::Escape)) Frame::Current().quitRequested = true;
}

// Adding the size keeps the remainder from going negative: with 5 pages, one back from 0 is 4.
// There must be at least one page.
void Gallery::Turn(int by) { title->SetValue((title->Value() + by + std::ssize(pages)) % std::ssize(pages)); }

void Gallery::ShowPage() {
    if (page) page->Destroy();
    page = &Template::Get(pages[title->Value()]).Instantiate(*stage);
}

void GalleryText::OnCreated() {
    const std::size_t language = Object().GetInParents<Gallery>()->language->Value();
    // A language beyond the list gets the last text: with two texts, language 2 shows text 1.
    Object().Get<Label>()->SetText(texts.at(std::min(language, texts.size() - 1)));
}
