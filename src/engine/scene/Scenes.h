#pragma once

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/data/Symbol.h"

// Which scene is on: the start, the garden, a level. A scene is a template under content/scenes, and one is there at a
// time, as a child of the frame's root. Loading another destroys it; the root's other children stay.
class Scenes {
public:
    static Scenes& Current();

    // Lets an object outlive its scene by moving it to the frame's root. Its own OnCreated may do that.
    static void DontDestroyOnLoad(SceneObject& object);

    // The old scene is destroyed before the new one is created. For an unknown name it throws DataError, and the old
    // one stays.
    SceneObject& Load(Symbol name);
    // The same in the next frame. The load goes on whatever becomes of the caller, who may be part of the old scene.
    //
    //     const RoutineRef loading = scenes.LoadAsync("Garden");
    //     co_await Until([&] { return !loading; });
    RoutineRef LoadAsync(Symbol name);

    // Where things go that shall end with the scene. Before the first load it is an empty scene without a name.
    SceneObject& Root();
    Symbol ActiveName() const { return activeName; }

    Event<Symbol> LoadedEvent;  // its components are created, but have not started

private:
    Routine LoadNextFrame(Symbol name);

    Ref<SceneObject> root;
    Symbol activeName;
    RoutineHolder loads;
};
