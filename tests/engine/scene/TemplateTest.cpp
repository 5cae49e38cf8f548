/*
 * Follows templates from YAML text to living objects. Pack turns files into a package and returns
 * its refusals, Template and Scenes build objects from what was packed, and pools hand those
 * objects out again. SetUp packs the house, so each test begins with Lantern, Hall and Porch, and
 * a test may pack more on top. The small components here exist to carry fields and references and
 * to note what they saw in their first hook.
 */
#include "engine/scene/Template.h"

#include "engine/content/Content.h"
#include "engine/core/ComponentClass.h"
#include "engine/data/Subtypes.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Scenes.h"
#include "tests/support/ContentTest.h"

using testing::IsEmpty;

namespace {

ENUM(Glow, Dim, Bright)

struct Fuel {
    virtual ~Fuel() = default;
    static const SubtypesOf<Fuel>& Subtypes();
    int hours = 0;
    FIELDS(Fuel, hours)
};
struct Oil : Fuel {
    std::string scent;
    // Takes in the fields of Fuel, so that hours and scent can stand side by side in the YAML.
    FIELDS(Oil, Inherited<Fuel>(*this), scent)
};
// Defined after Oil, which must be complete here. The name "oil" is what "type: oil" in a template
// refers to.
const SubtypesOf<Fuel>& Fuel::Subtypes() {
    static const SubtypesOf<Fuel> all{SubtypeOf<Fuel, Oil>("oil")};
    return all;
}

// The defaults differ from what Lantern sets, for instance 40 watts against 60 and Dim against
// Bright, so a field that is not carried over shows.
struct TestLamp : Component {
    int watts = 40;
    Glow glow = Glow::Dim;
    Color color;
    Vector2 reach{1, 2};
    OrderedMap<Symbol, float> moods;
    OrderedSet<std::string> tags;
    std::unique_ptr<Fuel> fuel;
    TemplateName spare;
    FIELDS(TestLamp, watts, glow, color, reach, moods, tags, fuel, spare)
};
COMPONENT(TestLamp)

struct TestSwitch : Component {
    std::vector<Ref<TestLamp>> lamps;
    Ref<SceneObject> room;
    bool survives = false;
    FIELDS(TestSwitch, lamps, Optional(room), survives)

    void OnCreated() override {
        // Reads through every reference, so the sum is right only if all lamps exist and have
        // their values before this hook runs.
        for (const Ref<TestLamp>& lamp : lamps) wattsAtCreation += lamp->watts;
        if (survives) Scenes::DontDestroyOnLoad(Object());
    }
    // Not among the FIELDS, so neither a template nor a copy brings it along; it comes from the
    // object's own hook.
    int wattsAtCreation = 0;
};
COMPONENT(TestSwitch)

struct TestPlug : Component {
    // A socket has to be set before a template with a plug is accepted; a fuse may stay empty.
    Ref<SceneObject> socket, fuse;

    FIELDS(TestPlug, socket, Optional(fuse))
};
COMPONENT(TestPlug)

const ContentTest::Files house = {
    {"templates/lamps/Lantern.yaml", R"(
scale: 2
TestSwitch: flame
children:
  flame:
    position: [1, 2]
    TestLamp: {watts: 60, glow: Bright, color: "#FF0000", reach: [3, 4], moods: {calm: 0.5, wild: 2}, tags: [a, b],
               fuel: {type: oil, hours: 3, scent: pine}, spare: Lantern}
  handle:
)"},
    {"scenes/Hall.yaml", R"(
TestSwitch: {lamps: [left/flame, right/flame, candle], room: .}
children:
  left: {template: Lantern}
  right:
    template: Lantern
    remove: handle
    children:
      flame: {TestLamp: {watts: 40, reach: {y: 9}, fuel: ~}}
      hook: {active: false}
  shelf:
    children:
      candle: {TestLamp: 1, TestLamp 2: {enabled: false}}
---
name: Porch
children:
  keeper: {TestSwitch: {survives: true}}
)"},
};

struct TemplateTest : ContentTest {
    void SetUp() override { ASSERT_THAT(Pack(house), IsEmpty()); }
};

TEST_F(TemplateTest, CarriesEveryKindOfField) {
    SceneObject& lantern = Template::Get("Lantern").Instantiate(object);
    const TestLamp& lamp = *lantern.FirstInTree<TestLamp>();
    EXPECT_EQ(lantern.name, "Lantern");
    // The flame stands at (1, 2) in a lantern of scale 2.
    EXPECT_EQ(lamp.Object().Position(), Vector3(2, 4, 0));
    EXPECT_EQ(lamp.glow, Glow::Bright);
    EXPECT_EQ(lamp.color, (Color{1, 0, 0, 1}));
    EXPECT_EQ(*lamp.moods.Find("wild"), 2);
    EXPECT_TRUE(lamp.tags.Contains("b"));
    // The cast throws if the fuel was made as a plain Fuel.
    EXPECT_EQ(dynamic_cast<Oil&>(*lamp.fuel).scent, "pine");
    EXPECT_EQ(lamp.spare.Text(), "Lantern");
}

TEST_F(TemplateTest, NestsWithOverridesAndSetsAllFieldsBeforeTheFirstHook) {
    const TestSwitch& main = Template::Get("Hall").Instantiate<TestSwitch>(object);
    SceneObject& hall = main.Object();
    // 60 from the left lantern, 40 from the override on the right, and 1 from the candle, where
    // the bare value in "TestLamp: 1" goes to the first field.
    EXPECT_EQ(main.wattsAtCreation, 60 + 40 + 1);
    EXPECT_EQ(main.room.Get(), &hall);

    const TestLamp& right = *main.lamps[1];
    // The override names only y, so x stays 3 as in Lantern.
    EXPECT_EQ(right.reach, Vector2(3, 9));
    EXPECT_EQ(right.glow, Glow::Bright);
    // A tilde in the YAML clears the fuel that Lantern brings.
    EXPECT_FALSE(right.fuel);
    // Inside the nested lantern "flame" means its own flame, with the overrides already applied.
    EXPECT_EQ(hall.FindChild("right")->Get<TestSwitch>()->lamps[0].Get(), &right);
    EXPECT_TRUE(hall.FindChild("left/handle"));
    EXPECT_FALSE(hall.FindChild("right/handle"));
    EXPECT_FALSE(hall.FindChild("right/hook")->IsActive());
    // "TestLamp 2" in the YAML is a second component of the same class, here switched off.
    EXPECT_FALSE(hall.FindChild("shelf/candle")->Components()[1]->IsEnabled());
}

TEST_F(TemplateTest, ACopyPointsIntoItselfAndKeepsWhatPointsOutside) {
    SceneObject& lantern = Template::Get("Lantern").Instantiate(object);
    lantern.Get<TestSwitch>()->room = &object;
    // Changed after the lantern's own hook ran, so the 7 below shows that the copy's hook saw the
    // present value and not the template's.
    lantern.FirstInTree<TestLamp>()->watts = 7;

    // The lantern is both what is copied and the parent of the copy. References to its own parts
    // must turn to the copy's parts, while room points outside and stays.
    SceneObject& copy = Instantiate(lantern, lantern);
    EXPECT_EQ(copy.Get<TestSwitch>()->lamps[0].Get(), copy.FirstInTree<TestLamp>());
    EXPECT_EQ(copy.Get<TestSwitch>()->room.Get(), &object);
    EXPECT_EQ(copy.Get<TestSwitch>()->wattsAtCreation, 7);
}

TEST_F(TemplateTest, AnUnsetReferenceIsRefusedUnlessItIsOptionalOrLeftToAnotherTemplate) {
    // Only socket is named in the refusal, since fuse is optional.
    EXPECT_THAT(Pack({{"templates/Cord.yaml", "children: {end: {TestPlug: }}"}}),
                testing::ElementsAre("templates/Cord.yaml:1: Cord/end: TestPlug.socket is not set"));
    // An abstract template may leave its socket open. Wall builds on it and sets the socket to its
    // own root with a dot.
    EXPECT_THAT(Pack({{"templates/Cord.yaml", "{abstract: true, TestPlug: }"},
                      {"templates/Wall.yaml", "{template: Cord, TestPlug: {socket: .}}"}}),
                testing::IsEmpty());
    // Abstract templates serve only to be built upon and cannot be found afterwards.
    EXPECT_FALSE(Template::Find("Cord"));
    EXPECT_TRUE(Template::Find("Wall"));
}

TEST_F(TemplateTest, ThePackerTellsAllThatDoesNotFitWithFileAndLine) {
    // One call collects the refusals of all files; neither the broken file nor the first mistake
    // in Wrong.yaml hides the others. A child name with a slash, like c/d, must lead to an object
    // that is already there, whereas a plain name may add one. The name twin fits an object under
    // a and another under b, so it is refused as ambiguous.
    const Lines refusals = Pack({{"templates/Broken.yaml", "children: [\n"},
                                 {"templates/Loop.yaml", "children:\n  inner: {template: Loop}\n"},
                                 {"templates/Wrong.yaml", R"(TestLamb:
colour: red
TestLamp:
  wats: 3
  watts: many
  glow: Blinding
  spare: Nothing
TestSwitch:
  lamps: [a, nowhere, twin]
children:
  a: {children: {twin: }}
  b: {children: {twin: }}
  c/d:
  e: {template: Missing}
)"}});
    EXPECT_THAT(
        refusals,
        testing::UnorderedElementsAre(
            testing::StartsWith("templates/Broken.yaml:1: "), "templates/Loop.yaml:2: the template 'Loop' holds itself",
            "templates/Wrong.yaml:1: there is no component TestLamb",
            "templates/Wrong.yaml:2: objects have no 'colour'",
            testing::StartsWith("templates/Wrong.yaml:4: nothing reads 'wats' here, only enabled, watts"),
            "templates/Wrong.yaml:5: 'many' is not a whole number",
            "templates/Wrong.yaml:6: 'Blinding' is not one of Dim, Bright",
            "templates/Wrong.yaml:7: there is no template 'Nothing'",
            "templates/Wrong.yaml:9: 'a' has no component of the class that this field holds",
            "templates/Wrong.yaml:9: there is no object 'nowhere'",
            "templates/Wrong.yaml:9: there is more than one object 'twin'",
            "templates/Wrong.yaml:13: there is no object 'c/d'",
            "templates/Wrong.yaml:14: there is no template 'Missing'"));
}

TEST_F(TemplateTest, ALaterPackageReplacesATemplateThatWasUsedAlready) {
    // Held across the next Pack: the old template must remain usable after Get has begun to return
    // the new one.
    const Template& old = Template::Get("Lantern");
    ASSERT_THAT(Pack({{"templates/Lantern.yaml", "TestLamp: 5"}}), IsEmpty());
    EXPECT_EQ(Template::Get("Lantern").Instantiate<TestLamp>(object).watts, 5);
    EXPECT_TRUE(old.Instantiate(object).FindChild("flame"));
    // A package replaces only the templates it names.
    EXPECT_TRUE(Template::Find("Hall"));
}

TEST_F(TemplateTest, BytesThatAreCutOffAreRefused) {
    const std::string_view bytes = Content::Current().Get(Template::assetType, "Lantern");
    // Tries every length short of the whole, from no bytes at all, so a cut at any point must end
    // in a DataError and not in a read past the end.
    for (std::size_t size = 0; size < bytes.size(); ++size)
        EXPECT_THROW(Template("Lantern", bytes.substr(0, size)), DataError) << size;
}

TEST_F(TemplateTest, ASceneReplacesTheLastButNotWhatSurvives) {
    Scenes& scenes = Scenes::Current();
    const Ref<SceneObject> porch = &scenes.Load("Porch");
    // A scene that cannot be loaded must leave the present one standing, as the check of porch
    // below confirms.
    EXPECT_THROW(scenes.Load("Cellar"), DataError);

    const RoutineRef loading = scenes.LoadAsync("Hall");
    // LoadAsync changes nothing by itself; the next step swaps the scenes and ends the routine.
    EXPECT_TRUE(porch && loading);
    Step();
    EXPECT_FALSE(porch || loading);
    EXPECT_EQ(scenes.Root().name, "Hall");
    // The keeper asked to survive in its hook, so it now hangs below the frame's root and not in a
    // scene.
    EXPECT_TRUE(frame.Root().FindChild("keeper"));
}

TEST_F(TemplateTest, APoolGivesBackWhatWaitsOnceAndResetsItsPlace) {
    SceneObject& shelf = frame.Root().AddChild("shelf");
    // Objects that wait in a pool are kept below the shelf.
    PoolsMap pools(&shelf);
    SceneObject& first = pools.Take("Lantern", object);
    first.localPosition.x = 5;
    pools["Lantern"].ToPool(first);
    // Giving back the same object twice must not queue it twice, or the two Takes below would both
    // return it.
    pools["Lantern"].ToPool(first);
    EXPECT_FALSE(first.IsActive());
    EXPECT_EQ(first.Parent(), &shelf);

    EXPECT_EQ(&pools.Take("Lantern", object), &first);
    EXPECT_TRUE(first.IsActiveInTree());
    // The x of 5 set above is gone once the object is taken again.
    EXPECT_EQ(first.Position(), Vector3());
    const Ref<SceneObject> second = &pools.Take("Lantern", object);
    EXPECT_NE(second.Get(), &first);

    pools["Lantern"].ToPool(first);
    // Destroys first along with the shelf, so first must not be used from here on. The pool has to
    // notice that its waiting object is gone, and what comes back later has no place to wait and
    // is destroyed.
    shelf.Destroy();
    EXPECT_FALSE(pools["Lantern"].TryGet(object));
    pools["Lantern"].ToPool(*second);
    EXPECT_FALSE(second);
}

}  // namespace
