/*
 * Keeps track of the one scene under the frame's root and swaps it for another, at once or a frame
 * later.
 */
#include "engine/scene/Scenes.h"

#include "engine/core/Frame.h"
#include "engine/scene/Template.h"

Scenes& Scenes::Current() { return Frame::Current().Room<Scenes>(); }

void Scenes::DontDestroyOnLoad(SceneObject& object) {
    SceneObject& top = Frame::Current().Root();
    if (object.Parent() != &top) object.SetParent(top);
    // Once forgotten here, the object is not destroyed by the next Load.
    if (Current().root == &object) Current().root = {};
}

SceneObject& Scenes::Load(Symbol name) {
    const Template& scene = Template::Get(name);
    if (root) root->Destroy();
    activeName = name;
    SceneObject& made = scene.InstantiateInactive(Frame::Current().Root());
    // Set before activation, so that hooks asking for Root() get the new scene.
    root = &made;
    made.SetActive(true);
    LoadedEvent.Raise(name);
    return made;
}

RoutineRef Scenes::LoadAsync(Symbol name) { return loads.StartRoutine(LoadNextFrame(name)); }

Routine Scenes::LoadNextFrame(Symbol name) {
    co_await NextFrame();
    Load(name);
}

SceneObject& Scenes::Root() {
    if (!root) root = &Frame::Current().Root().AddChild("scene");
    return *root;
}
