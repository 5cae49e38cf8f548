#pragma once

#include "engine/content/AssetName.h"
#include "engine/ui/Dropdown.h"

// Shows what the engine can do, a page at a time:  ./play --scene Gallery
// The arrows and their keys turn the pages, L changes the language, Tab hides the controls and Escape leaves.
class Gallery : public Component {
public:
    std::vector<TemplateName> pages;  // each is called Gallery and its title
    Ref<SceneObject> stage, controls;
    Ref<Button> previous, next;
    Ref<Dropdown> title, language;

    FIELDS(Gallery, pages, stage, controls, previous, next, title, language)

    void OnStart() override;
    void OnUpdate() override;

private:
    void Turn(int by);
    void ShowPage();

    Ref<SceneObject> page;
};

// Gives its label one of these texts, by the gallery's language.
class GalleryText : public Component {
public:
    std::vector<std::string> texts;

    FIELDS(GalleryText, texts)
    void OnCreated() override;
};
