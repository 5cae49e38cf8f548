/*
 * Checks how a view factory hands out views, takes them back into pools and copes with names it
 * cannot serve. The fixture packs three small templates, and its members put a resource manager
 * and one factory for Toy assets into the scene. A test that needs more factories adds them before
 * it calls Start, which runs the manager's Init. The last test stands apart and turns asset keys
 * from text and back.
 */
#include "framework/assets/BaseViewFactory.h"

#include "app/assets/Factories.h"
#include "engine/core/ComponentClass.h"
#include "framework/assets/BaseResourceManager.h"
#include "tests/support/ContentTest.h"

using namespace Orvalib;

namespace {

struct TestView : BaseAssetComponent {
    int size = 1;
    FIELDS(TestView, size)

    std::string ValidateAssetConfiguration() const override { return size > 0 ? "" : "it has no size"; }
};
COMPONENT(TestView)

struct OtherView : BaseAssetComponent {};

struct FailingFactory : BaseFactory {
    std::vector<std::string_view> AssetTypes() const override { return {"Toy"}; }
    void AddPackage(IAssetSource&) override { throw DataError("a bad table"); }
};

struct BaseViewFactoryTest : ContentTest {
    void SetUp() override {
        // Stick has no assetType, so a factory for Toy does not know it. The placeholder test
        // depends on that.
        ASSERT_EQ(Pack({{"templates/Ball.yaml", "{assetType: Toy, TestView: 2}"},
                        {"templates/Kite.yaml", "{assetType: Toy, TestView: 3}"},
                        {"templates/Stick.yaml", "{TestView: 4}"}}),
                  Lines());
    }

    void Start() {
        manager.StartRoutine(manager.Init());
        Step(2);
        ASSERT_TRUE(manager.IsInitialized());
    }

    BaseResourceManager& manager = frame.Root().AddChild("resources").Add<BaseResourceManager>();
    BaseViewFactory& pooling = *manager.AddFactory<BaseViewFactory>(BaseViewFactory::Settings{.assetTypes = {"Toy"}});
};

TEST_F(BaseViewFactoryTest, ViewsReturnToThePoolThatTheyCameFrom) {
    Start();
    PoolsMap external(&frame.Root().AddChild("external"));
    TestView* own = pooling.CreateView<TestView>("Ball", object);
    TestView* lent = pooling.CreateView<TestView>("Ball", object, &external);
    EXPECT_EQ(own->size, 2);
    EXPECT_EQ(own->assetKey.name, "Ball");
    own->RemoveToPool();
    lent->RemoveToPool();
    EXPECT_EQ(own->Object().Parent(), &manager.Object());
    // Equal pointers prove that the views were reused. Each request finds the view that was
    // returned to its own pool, so the two pools do not mix.
    EXPECT_EQ(pooling.CreateView<TestView>("Ball", object, &external), lent);
    EXPECT_EQ(pooling.CreateView<TestView>("Ball", object), own);

    // The pool is cleared while this view is out. On its return it is destroyed instead of kept,
    // and the Ref turns false.
    const Ref<TestView> inUse = own;
    pooling.ClearPool();
    own->RemoveToPool();
    EXPECT_FALSE(inUse);
}

TEST_F(BaseViewFactoryTest, WithoutAPoolOnlyTheNamedViewsComeBack) {
    auto& factory = *manager.AddFactory<BaseViewFactory>(
        BaseViewFactory::Settings{.assetTypes = {"Toy"}, .isPoolInUse = false, .alwaysPooled = {"Kite"}});
    Start();
    const Ref<TestView> ball = factory.CreateView<TestView>("Ball", object);
    const Ref<TestView> kite = factory.CreateView<TestView>("Kite", object);
    ball->RemoveToPool();
    kite->RemoveToPool();
    EXPECT_FALSE(ball);
    EXPECT_TRUE(kite);
}

TEST_F(BaseViewFactoryTest, WhatIsMissingGivesAPlaceholderOrAnError) {
    auto& dialogs = *manager.AddFactory<App::DialogFactory>();
    Start();
    EXPECT_FALSE(dialogs.CreateDialog<TestView>("Ball", object));
    EXPECT_EQ(log.TakeErrors(), Lines{"Lost dialog type: Ball"});
    // Ball carries no OtherView, so this throws, and the next line makes sure that no half-made
    // object stays under the parent.
    EXPECT_THROW(pooling.CreateView<OtherView>("Ball", object), DataError);
    EXPECT_TRUE(object.Children().empty());
    EXPECT_EQ(pooling.CreateView<TestView>("Stick", object)->Object().name, "DummyView Stick");
    EXPECT_EQ(pooling.CreateView<TestView>("", object)->Object().name, "DummyView");
}

TEST_F(BaseViewFactoryTest, AUserThatFailsCostsOnlyItself) {
    manager.AddFactory<FailingFactory>();
    auto& later = *manager.AddFactory<BaseViewFactory>(BaseViewFactory::Settings{.assetTypes = {"Toy"}});
    Start();
    // The exception from AddPackage becomes one logged error, and the factory added after the
    // failing one still learns its names.
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(testing::HasSubstr("a bad table")));
    EXPECT_EQ(later.Names(), (Lines{"Ball", "Kite"}));
}

TEST_F(BaseViewFactoryTest, ThePackerAsksAViewWhetherItIsSound) {
    EXPECT_EQ(Pack({{"templates/Dot.yaml", "TestView: 0"}}), Lines{"templates/Dot.yaml:1: Dot: it has no size"});
}

TEST(AssetKey, IsANameAndPerhapsABundle) {
    // The key starts with a bundle, so "a" shows that FromText clears the old one. From "a@b@c"
    // the third part is dropped, which gives "a@b".
    for (const auto [text, again] : {std::pair{"a", "a"}, {"a@", "a"}, {"a@b", "a@b"}, {"a@b@c", "a@b"}}) {
        AssetKey key{.bundleName = "old"};
        key.FromText(text);
        EXPECT_EQ(key.name, "a");
        EXPECT_EQ(key.ToText(), again);
    }
}

}  // namespace
