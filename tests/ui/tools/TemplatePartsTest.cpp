// The small components that a template sets up by itself.
#include <cairo.h>

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/assets/SpriteStorage.h"
#include "app/localization/PVLocalizationManager.h"
#include "engine/audio/Audio.h"
#include "engine/core/ComponentClass.h"
#include "engine/device/Files.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/SortingHandler.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasSorting.h"
#include "engine/ui/ScrollView.h"
#include "framework/assets/AssetProvider.h"
#include "game/views/AnimationYield.h"
#include "game/views/entity/EntityAnimators.h"
#include "services/analytics/AnalyticsManager.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/ContentTest.h"
#include "ui/features/Pictures.h"
#include "ui/features/PriceView.h"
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

TEST_F(TemplatePartsTest, APictureFromTheTextTablesFollowsTheLanguage) {
    App::AppManager::localization->model.Merge("sprites\ten\tde\nlogo\tui-icon-coin\tui-icon-gem", "test");
    const Image& image = *Make("{Image: ui-icon-cup, SpriteLocSync: {key: logo}}").Get<Image>();
    EXPECT_EQ(image.sprite.ToText(), "ui-icon-coin");
    App::AppManager::settingsManager->UpdateLocalization(Orvalib::Locale::de);
    EXPECT_EQ(image.sprite.ToText(), "ui-icon-gem");
}

TEST_F(TemplatePartsTest, TheCaptionsOfALabelAndOfAButtonFollowTheLanguage) {
    SceneObject& made = Make(R"(
children:
  label: {Label: , UiLabelView: {label: .}, UiLabelLocSync: {key: price_free}}
  button: {Label: , UiLabelView: {label: .}, CustomButtonUiView: , UiButtonLocSync: {key: price_free}}
)");
    App::AppManager::settingsManager->UpdateLocalization(Orvalib::Locale::de);
    EXPECT_THAT(made.GetInTree<Label>(), testing::Each(testing::Property(&Label::Text, "Gratis")));
}

TEST_F(TemplatePartsTest, ACurrencyWithoutAColourHidesItsPicture) {
    auto& colour = *Make("{Image: ui-icon-cup, CurrencyColor: {currency: Gem, image: ., config: Fills}}",
                         {{"templates/Fills.yaml", "Palette: {sprites: {Gem: ui-icon-gem}}"}})
                        .Get<CurrencyColor>();
    EXPECT_EQ(colour.image->sprite.ToText(), "ui-icon-gem");
    colour.SetCurrency("Coin");
    EXPECT_FALSE(colour.image->IsEnabled());
}

TEST_F(TemplatePartsTest, FixedPlacesInTheDrawOrderReachTheirCanvasAndGroups) {
    SceneObject& made = Make(R"(
children:
  canvas: {Canvas: , SortingSyncCanvas: {sortingOrder: 7}}
  group: {SortingGroup: , SortingProxy: {order: 3, groups: [.]}}
)");
    EXPECT_EQ(made.FindChild("canvas")->Get<Canvas>()->sortingOrder, 7);
    EXPECT_EQ(made.FirstInTree<SortingGroup>()->sortingOrder, 3);
    made.FirstInTree<SortingProxy>()->SetSortingOrder(4);
    EXPECT_EQ(made.FirstInTree<SortingGroup>()->sortingOrder, 4);
}

TEST_F(TemplatePartsTest, SparklesBeginAfterTheirDelay) {
    const auto& sparkles = *Make(
                                "{ParticleSystem: {playOnAwake: false, looping: true},"
                                " RandomDelayBeforeParticlesOn: {particleSystems: [.], minDelay: 0.2, maxDelay: 0.3}}")
                                .Get<ParticleSystem>();
    Wait(0.1);
    EXPECT_FALSE(sparkles.IsAlive());
    Wait(0.3);
    EXPECT_TRUE(sparkles.IsAlive());
}

TEST_F(TemplatePartsTest, AViewWithOnlyAClipPlayerAnswersTheTriggersThatItHasClipsFor) {
    SceneObject& view =
        Make("{ClipPlayer: {animations: Interface}, GameEntityLegacyTriggerAnimator: {animations: {Creation: Pop}}}");
    auto& animator = *view.Get<Game::IGameEntityAnimator>();
    EXPECT_FALSE(animator.HasTrigger(Game::AnimatorTrigger::Disappear));
    animator.Trigger(Game::AnimatorTrigger::CreationSpecial);
    const RoutineRef waiting = animator.StartRoutine(animator.WaitForNextAnimationEnd());
    Wait(view.Get<ClipPlayer>()->Length("Pop") - 0.1);
    EXPECT_TRUE(waiting);
    Wait(0.2);
    EXPECT_FALSE(waiting);
}

TEST_F(TemplatePartsTest, ClicksAreHeardAndReportedWithoutTheKitsButton) {
    SceneObject& made = Make(R"(
children:
  named: {Button: , ButtonUiView: {playSound: false}, ButtonAnalyticsUiView: {AnalyticsName: help}}
  plain: {ButtonClickSoundHandler: }
)");
    Lines heard;
    Subscriptions listening;
    listening += App::AppManager::analytics->LogEvent.Subscribe(
        [&](const Orvalib::OACustomEvent& event) { heard.push_back(event.map.ToJson()); });
    listening += Audio::Current().StartedEvent.Subscribe([&](AudioClip clip) { heard.emplace_back(clip.Text()); });
    made.FirstInTree<Button>()->ClickEvent.Raise();
    for (const bool isClick : {false, true}) made.FindChild("plain")->Get<PointerHandler>()->OnRelease({}, isClick);
    EXPECT_THAT(heard, ElementsAre(testing::HasSubstr("help"), testing::HasSubstr("ui_button")));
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

TEST_F(TemplatePartsTest, AnAnimatorThatKeepsItsStateGoesOnAfterItWasSwitchedOff) {
    SceneObject& tab =
        Make("{Animator: {animations: Tab}, AnimatorStateKeeper: }", {{"animations/Tab.yaml", tabAnimations}});
    tab.Get<Animator>()->SetBool("active", true);
    Wait(0.3);
    tab.SetActive(false);
    tab.SetActive(true);
    Step();
    EXPECT_EQ(tab.localScale.x, 2);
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
