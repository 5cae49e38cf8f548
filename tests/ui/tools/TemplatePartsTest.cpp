// The small components that a template sets up by itself.
#include <cairo.h>

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/assets/SpriteStorage.h"
#include "engine/core/ComponentClass.h"
#include "engine/device/Files.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "framework/assets/AssetProvider.h"
#include "game/views/AnimationYield.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/ContentTest.h"
#include "ui/features/Pictures.h"
#include "ui/features/Tabs.h"
#include "ui/hud/HudOnScreenController.h"
#include "ui/info/SellRemoveButtons.h"
#include "ui/tools/AnimationHooks.h"

using namespace UI;
using testing::ElementsAre;

namespace {

struct TestHudView : BaseHudView {
    HudViewId id = HudViewId::Common;
    FIELDS(TestHudView, id)
    HudViewId Id() const override { return id; }
};
COMPONENT(TestHudView)

struct TemplatePartsTest : ContentTest {
    ~TemplatePartsTest() override { object.Destroy(); }

    // `more` are the files that the template needs.
    SceneObject& Make(const std::string& text, Files more = {}) {
        more["templates/Sample.yaml"] = text;
        EXPECT_EQ(Pack(more), Lines());
        object.Add<Canvas>();
        SceneObject& made = Template::Get("Sample").Instantiate(object);
        Step();
        return made;
    }

    RealModules modules;
};

TEST_F(TemplatePartsTest, AFadeShowsAtEachEdgeThatHidesSomething) {
    SceneObject& list = Make(R"(
size: 200
SideFades: {scrollRect: ., fadeTop: top, fadeBottom: bottom}
ScrollView: {content: viewport/content}
children:
  viewport: {fill: 0, children: {content: {rect: [fill-top, 0, 0, 0, 0], RectTransform: {pivot: [0.5, 1]}}}}
  top: {size: 1}
  bottom: {size: 1}
)");
    const std::tuple<float, float, bool, bool> cases[] = {
        {150, 0, false, false}, {500, 9, false, true}, {500, 11, true, true}, {500, 291, true, false}};
    for (const auto [height, scrolled, top, bottom] : cases) {
        RectTransform& content = *list.Get<ScrollView>()->content;
        content.sizeDelta.y = height;
        content.anchoredPosition.y = scrolled;
        Step();
        EXPECT_EQ(list.FindChild("top")->IsActive(), top) << scrolled;
        EXPECT_EQ(list.FindChild("bottom")->IsActive(), bottom) << scrolled;
    }
}

TEST_F(TemplatePartsTest, ALocalizedPictureFallsBackToTheDefaultLanguage) {
    const Image& image = *Make("{Image: ui-icon-cup, LocalizedSpriteLocSync: {palette: Flags}}",
                               {{"templates/Flags.yaml", "Palette: {sprites: {en: ui-icon-coin, de: ui-icon-gem}}"}})
                              .Get<Image>();
    for (const auto [locale, picture] :
         {std::pair{Orvalib::Locale::de, "ui-icon-gem"}, {Orvalib::Locale::tr, "ui-icon-coin"}}) {
        App::AppManager::settingsManager->UpdateLocalization(locale);
        EXPECT_EQ(image.sprite.ToText(), picture);
    }
}

TEST_F(TemplatePartsTest, ALoadedPictureIsFreedWithItsName) {
    cairo_surface_t* blank = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 6, 4);
    cairo_surface_write_to_png(blank, (folder.path / "blank.png").c_str());
    cairo_surface_destroy(blank);
    ASSERT_EQ(Pack({{"images/banner.png", ReadFile(folder.path / "blank.png")}}, {"images"}), Lines());
    Orvalib::ResourcesFolderWrapper content;
    modules.Blank(App::AppManager::spriteStorage).AddPackage(content);

    auto& view = *Make("{Image: ui-icon-cup, SpriteLoaderView: {image: .}}").Get<SpriteLoaderView>();
    view.SetSpriteName("banner");
    const Sprite banner = view.image->sprite;
    EXPECT_EQ(banner.Size(), Vector2(6, 4));
    view.Object().Destroy();
    EXPECT_FALSE(banner);
}

constexpr const char* tabAnimations = R"(
bools: [active]
clips:
  ClosedIdle: {}
  Opening: {next: OpenIdle, tracks: {scale: "0 1, 0.2 2"}}
  OpenIdle: {tracks: {scale: 0 2}}
transitions: [{from: [ClosedIdle], to: Opening, when: active}]
)";

TEST_F(TemplatePartsTest, AnAnimatedTabOpensGraduallyOrAtOnce) {
    SceneObject& tab = Make("{Animator: {animations: Tab}, TabStateSwitchAnimated: {animator: .}}",
                            {{"animations/Tab.yaml", tabAnimations}});
    auto& state = *tab.Get<TabStateSwitch>();
    state.SetActive(true);
    Wait(0.1);
    EXPECT_NEAR(tab.localScale.x, 1.5, 0.3);
    state.UpdateImmediately();
    EXPECT_EQ(tab.localScale.x, 2);
    state.SetActive(false);
    state.UpdateImmediately();
    EXPECT_EQ(tab.localScale.x, 1);
}

TEST_F(TemplatePartsTest, ExitHooksActOnlyWhenTheirStateIsLeft) {
    struct Listener : Component, IAnimationExitListener {
        void OnAnimationExit(Symbol state) override { left.push_back(state.Text()); }
        Lines left;
    };
    SceneObject& tab = Make(
        "{Animator: {animations: Tab}, OnAnimationExitHandler: {states: [Opening]},"
        " TurnOffAnimatorOnExit: {states: [Opening]}}",
        {{"animations/Tab.yaml", tabAnimations}});
    const Listener& listener = tab.Add<Listener>();
    tab.Get<Animator>()->SetBool("active", true);
    Wait(0.1);
    EXPECT_TRUE(listener.left.empty() && tab.Get<Animator>()->IsEnabled());
    Wait(0.2);
    EXPECT_THAT(listener.left, ElementsAre("Opening"));
    EXPECT_FALSE(tab.Get<Animator>()->IsEnabled());
    EXPECT_NEAR(tab.localScale.x, 2, 0.05) << "it keeps its last pose";
}

TEST_F(TemplatePartsTest, AnAwaitedClipEndsAfterThoseBeforeIt) {
    auto& player = *Make("ClipPlayer: {animations: Interface, defaultClip: Pop}").Get<ClipPlayer>();
    player.Play();
    const RoutineRef waiting = player.StartRoutine(Game::AnimationYield::PlayCoroutine(&player, "Swell"));
    Wait(player.Length("Pop") + player.Length("Swell") - 0.1);
    EXPECT_TRUE(waiting);
    Wait(0.2);
    EXPECT_FALSE(waiting);
}

TEST_F(TemplatePartsTest, ASellButtonShowsItsPriceAndPassesClicksOn) {
    auto& sell = *Make("{Button: , ButtonUiView: , Label: , SellButton: {button: ., textCount: .}}").Get<SellButton>();
    int clicks = 0;
    const Subscription counting = sell.ClickEvent.Subscribe([&] { ++clicks; });
    sell.SetPrice({"Coin", 12});
    sell.button->GetButton().ClickEvent.Raise();
    EXPECT_EQ(sell.textCount->Text(), "12");
    EXPECT_EQ(clicks, 1);
}

TEST_F(TemplatePartsTest, AViewThatSlidesOutOfARowLeavesNoGapAndComesBackToItsPlace) {
    SceneObject& row = Make(R"(
rect: [0, 400, 400, 100]
CustomHorizontalLayout: {duration: 0.2}
children:
  shop: {size: 100, CustomLayoutElement: , TestHudView: Market}
  mail: {size: 100, CustomLayoutElement: , TestHudView: Mail}
)");
    SceneObject &shop = *row.FindChild("shop"), &mail = *row.FindChild("mail");
    auto& slides = row.Add<HudOnScreenController>();
    slides.Init({shop.Get<BaseHudView>(), mail.Get<BaseHudView>()});
    const auto places = [&] {
        Wait(0.7);
        const auto placeOf = [](const SceneObject& view) {
            return fmt::format("{},{}", RoundToInt(view.localPosition.x), RoundToInt(view.localPosition.y));
        };
        return (shop.IsActive() ? placeOf(shop) : "gone") + " " + placeOf(mail);
    };
    EXPECT_EQ(places(), "-150,0 -50,0");
    slides.Play(HudViewId::Mail, HudViewId::Any, false);
    EXPECT_EQ(places(), "gone -150,0");
    slides.Play(HudViewId::Any, HudViewId::Any, false);
    EXPECT_EQ(places(), "-150,0 -50,0");

    // As when a dialog comes and goes, while a filter hides the shop.
    slides.Force(HudViewId::Mail);
    slides.Play(HudViewId::None, HudViewId::Any, false);
    Wait(0.1);
    slides.StartRoutine(slides.PlayReset(HudViewId::Mail, false));
    EXPECT_EQ(places(), "gone -150,0");
    shop.SetActive(true);
    EXPECT_EQ(places(), "-150,0 -50,0");
}

}  // namespace
