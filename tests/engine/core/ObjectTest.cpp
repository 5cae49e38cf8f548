/*
 * Checks the life of scene objects and components: hook order, changes made from within hooks,
 * references, searches and placement. A Probe notes its hooks in seen and checks each against its
 * own flags. A test may set changeAt and change, and the next Probe that reaches that hook runs
 * the change from inside it. Step then returns the notes of one frame, while notes made outside a
 * frame are read from seen directly.
 */
#include <map>

#include "tests/engine/core/CoreTest.h"

namespace {

// A test may let one hook change the scene.
std::string changeAt;
// Run by the first hook that matches changeAt, then replaced by an empty function, so it acts once
// per assignment.
std::function<void(Component&)> change;

struct ObjectTest : CoreTest {
    ObjectTest() { changeAt.clear(); }
    // Runs before the base destructors, so a hook called during their teardown no longer matches
    // and cannot run a leftover change.
    ~ObjectTest() override { changeAt.clear(); }
};

// Notes its hooks and checks that they come in a lawful order.
struct Probe : Component {
    explicit Probe(std::string name) : name(std::move(name)) {}

    // The exchange tests and sets the flag in one go: a second "created" finds it true and is
    // unlawful.
    void OnCreated() override { Run("created", !std::exchange(created, true)); }
    void OnEnabled() override { Run("enabled", created && !std::exchange(enabled, true)); }
    void OnStart() override { Run("start", enabled && !std::exchange(started, true)); }
    void OnUpdate() override { Run("update", enabled && started); }
    void OnLateUpdate() override { Run("late", enabled && started); }
    void OnDisabled() override { Run("disabled", std::exchange(enabled, false)); }
    // Destruction must come after "disabled", or enabled would still be true here.
    void OnDestroyed() override { Run("destroyed", created && !enabled && !std::exchange(destroyed, true)); }

    void Run(const std::string& hook, bool lawful) {
        EXPECT_TRUE(lawful && (!destroyed || hook == "destroyed")) << name << " " << hook;
        Note(name + " " + hook);
        // The change is swapped out before it runs, because it may itself cause the same hook and
        // would otherwise recurse. Keep this last: the change may destroy this probe.
        if (hook == changeAt) std::exchange(change, [](Component&) {})(*this);
    }

    const std::string name;
    bool created = false, enabled = false, started = false, destroyed = false;
};

TEST_F(ObjectTest, HooksRunInTheirOrder) {
    object.SetActive(false);
    Probe& a = object.Add<Probe>("a");
    object.AddChild("child").Add<Probe>("b");
    EXPECT_EQ(Step(), Lines{}) << "nothing before it is first active";

    object.SetActive(true);
    // The whole tree is created before any part of it is enabled, so OnEnabled may count on its
    // neighbours having been created.
    EXPECT_EQ(seen, (Lines{"a created", "b created", "a enabled", "b enabled"}));
    EXPECT_EQ(Step(), (Lines{"a start", "b start", "a update", "b update", "a late", "b late"}));
    a.SetEnabled(false);
    EXPECT_EQ(Step(), (Lines{"b update", "b late"}));
    a.SetEnabled(true);
    changeAt = "update";
    change = [](Component& b) { b.SetEnabled(false), b.SetEnabled(true); };
    // Re-enabling puts a component at the end of the update order: "a" now comes after "b". "b"
    // then moves behind "a" during its own update, but is not updated twice in the frame.
    EXPECT_EQ(Step(), (Lines{"b update", "b disabled", "b enabled", "a update", "a late", "b late"}));
    object.Destroy();
    EXPECT_EQ(seen, (Lines{"a disabled", "b disabled", "a destroyed", "b destroyed"}));
    EXPECT_EQ(Step(), Lines{});
}

TEST_F(ObjectTest, WhatIsMadeInAnUpdateStartsBeforeItIsDrawn) {
    changeAt = "update";
    change = [](Component& self) { self.Object().Add<Probe>("new"); };
    object.Add<Probe>("old");
    // The new component gets its start and late update in this frame, but its first update has to
    // wait for the next.
    EXPECT_EQ(Step(),
              (Lines{"old start", "old update", "new created", "new enabled", "new start", "old late", "new late"}));
}

// Tries 8 changes in 7 hooks, 56 pairs. No order of notes is expected here; the checks are those
// in Probe::Run and that kept is empty once the world is destroyed.
TEST_F(ObjectTest, AnyHookMayChangeAnything) {
    const std::map<std::string, std::function<void(Component&)>> changes{
        {"add", [](Component& self) { self.Object().AddChild("new").Add<Probe>("new"); }},
        {"destroy itself", [](Component& self) { self.Destroy(); }},
        {"destroy its object and go on",
         [](Component& self) {
             // The reference is taken before Destroy and used after it, so a destroyed object must
             // still accept these calls while the hook runs. It must also still know its parent,
             // which is dereferenced below.
             SceneObject& object = self.Object();
             object.Destroy();
             object.Add<Probe>("late");
             object.SetActive(true);
             object.SetParent(*object.Parent());
             object.Destroy();
         }},
        {"destroy its parent", [](Component& self) { self.Object().Parent()->Destroy(); }},
        {"destroy its sibling", [](Component& self) { self.Object().Parent()->Children().back()->Destroy(); }},
        {"switch off", [](Component& self) { self.Object().SetActive(false); }},
        {"switch off and on", [](Component& self) { self.SetEnabled(false), self.SetEnabled(true); }},
        {"move", [](Component& self) { self.Object().SetParent(*self.Object().Parent()->Parent()); }},
    };
    for (const char* hook : {"created", "enabled", "start", "update", "late", "disabled", "destroyed"}) {
        for (const auto& [name, action] : changes) {
            SCOPED_TRACE(name + " when " + hook);
            changeAt = hook;
            change = action;
            SceneObject& world = frame.Root().AddChild("world");
            SceneObject& parent = world.AddChild("parent");
            const Ref<SceneObject> kept = &parent;
            // Hooks already run inside Add. If "a" destroys its parent when created, "b" and "c"
            // are added to a destroyed object; if it destroys its last sibling then, that is "a"
            // itself.
            for (const char* child : {"a", "b", "c"}) parent.AddChild(child).Add<Probe>(child);
            Step();
            Step();
            if (kept) kept->SetActive(false);
            // Asked again because the line before runs "disabled", which may have destroyed the
            // parent.
            if (kept) kept->SetActive(true);
            Step();
            world.Destroy();
            EXPECT_FALSE(kept);
            Step();
        }
    }
}

TEST_F(ObjectTest, ReferencesAnswerNoneOnceTheThingIsGone) {
    struct Entity : Referable {};
    auto entity = std::make_unique<Entity>();
    const Ref<Entity> kept = entity.get();
    EXPECT_EQ(kept.Get(), entity.get());
    Retire(std::move(entity));
    // Retire empties the references at once, without waiting for the next frame.
    EXPECT_FALSE(kept);
    Step();
    const Entity next;  // takes the same place
    // A Ref must therefore tell things apart by more than their address.
    EXPECT_FALSE(kept);

    const Ref<SceneObject> child = &object.AddChild("child");
    const Ref<Probe> probe = &child->Add<Probe>("a");
    object.Destroy();
    EXPECT_FALSE(child || probe);
    EXPECT_TRUE(frame.Root().Children().empty());
}

TEST_F(ObjectTest, AHookMaySaveAChildFromDestruction) {
    const Ref<SceneObject> pooled = &object.AddChild("pooled");
    const Ref<Probe> probe = &pooled->Add<Probe>("a");
    changeAt = "disabled";
    // Runs while object is being destroyed, after the child is disabled but before it is lost.
    // Under the root it is no longer part of the doomed tree and becomes active again.
    change = [&](Component&) { pooled->SetParent(frame.Root()); };
    object.Destroy();
    Step();
    EXPECT_TRUE(pooled && probe && probe->IsActiveInTree());
}

TEST_F(ObjectTest, ComponentsAreFoundByInterfaceInTreeOrder) {
    struct Lamp {
        virtual ~Lamp() = default;
    };
    struct Red : Component, Lamp {};
    struct Blue : Component, Lamp {};
    SceneObject& child = object.AddChild("child");
    Red& deep = child.AddChild("deep").Add<Red>();
    Red& red = child.Add<Red>();
    Blue& blue = child.Add<Blue>();
    Blue& last = object.AddChild("last").Add<Blue>();
    last.Object().SetActive(false);
    // An object's own components come before those of its children, so deep is last although it
    // was added first. The inactive last is left out unless asked for.
    EXPECT_EQ(object.GetInTree<Lamp>(), (std::vector<Lamp*>{&red, &blue, &deep}));
    EXPECT_EQ(object.GetInTree<Blue>(SceneObject::Inactive::Include), (std::vector<Blue*>{&blue, &last}));
    EXPECT_EQ(deep.Object().GetInParents<Blue>(), &blue);
}

TEST_F(ObjectTest, NoRoutineStartsOnWhatIsDestroyed) {
    object.Add<Probe>("a");
    changeAt = "destroyed";
    change = [](Component& self) { self.StartRoutine(WaitOnce("never", EndOfFrame())); };
    object.Destroy();
    EXPECT_EQ(Step(), Lines{});
}

TEST_F(ObjectTest, PlacesFollowTheParents) {
    object.localPosition = {10, 0, 1};
    object.localRotation = 90;
    object.localScale = {2, 3, 1};
    SceneObject& child = object.AddChild("child");
    child.localPosition = {1, 1, 1};
    // Scale gives (2, 3, 1), the turn by 90 degrees (-3, 2, 1), and the parent's position (7, 2,
    // 2).
    EXPECT_LT(glm::distance(child.Position(), {7, 2, 2}), 1e-5);
    child.SetPosition({-4, 5, 6});
    EXPECT_LT(glm::distance(child.Position(), {-4, 5, 6}), 1e-5);
    // An object under its own child would make the tree a ring.
    EXPECT_THROW(object.SetParent(child), std::logic_error);
}

}  // namespace
