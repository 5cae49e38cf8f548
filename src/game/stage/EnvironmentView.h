#pragma once

#include "engine/core/Event.h"
#include "framework/assets/BaseViewFactory.h"
#include "game/designs/EnvironmentState.h"

namespace Game {

// One piece of scenery: a tree, a boat, a landmark. It takes no part in the game.
class EnvironmentPartView : public Orvalib::BaseAssetComponent {
public:
    std::string id;
    UnknownMembers unknown;

    // The id of its sorting layer, and its order there.
    int Layer() const;
    void SetLayer(int layerId);
    int Order() const;
    void SetOrder(int order);

    Rect GetBounds() const;  // in the world; all zero if it draws nothing

    void OnCreated() override;
};

class EnvironmentPartViewFactory : public Orvalib::BaseViewFactory {
public:
    EnvironmentPartViewFactory();

    EnvironmentPartView& CreateView(std::string_view name, SceneObject& parent, PoolsMap* pool = nullptr);
};

// The scenery of a world. It comes from the world's design at every start; no save holds it.
class EnvironmentView : public Orvalib::BaseComponent {
public:
    using State = EnvironmentState;

    // Parts that the content does not have are left out.
    void ApplyState(const State& state);
    State GetState() const;
    // Removes from the state the parts that the content lacks, and returns whether there were any.
    static bool TryFixState(State& state);

    EnvironmentPartView& Add(std::string_view id, int layer, int order);
    void Remove(EnvironmentPartView& part) { part.Object().Destroy(); }
    void Clear();
    std::vector<EnvironmentPartView*> GetParts() const { return Object().GetInTree<EnvironmentPartView>(); }

    Event<> ClearEvent;

private:
    UnknownMembers unknown;
};

}  // namespace Game
