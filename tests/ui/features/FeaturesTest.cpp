#include "engine/core/ComponentClass.h"
#include "engine/scene/Template.h"
#include "engine/ui/Layout.h"
#include "game/views/entity/GameEntityView.h"
#include "levels/ui/LevelMapCards.h"
#include "tests/engine/ui/InterfaceTest.h"
#include "tests/fixtures/RealModules.h"
#include "ui/features/CustomButtonUiView.h"
#include "ui/features/ScrollSpyBar.h"
#include "ui/features/UiEntityView.h"
#include "ui/tools/ClickOutsideObjectHandler.h"
#include "ui/tools/CustomLayout.h"
#include "ui/tools/TemplateApplier.h"

using namespace App;
using namespace UI;
using testing::ElementsAre;

namespace {

struct UiFeaturesTest : InterfaceTest {
    ~UiFeaturesTest() override { object.Destroy(); }

    static std::string Shown(const SceneObject& root) {
        std::string texts;
        for (const Label* label : root.GetInTree<Label>()) texts += label->Text() + ";";
        return texts;
    }
    static SceneObject& AddByName(SceneObject& target, std::string_view component) {
        return ComponentClass::Find(component)->add(target).Object();
    }

    RealModules modules;
};

TEST_F(UiFeaturesTest, AButtonShowsItsPriceOrElseItsCaption) {
    auto& button = Make<CustomButtonUiView>("CustomButton");
    PriceView& view = *button.Feature<PriceView>();
    view.buttonColor = button.Feature<ColorCodeUiView>();
    button.SetLabel("Take");
    const std::tuple<std::optional<Price>, const char*, const char*, const char*> cases[] = {
        {Price("Gem", 5), "5;", "ui-icon-gem", "ui-button-gold"},
        {Price("Coin", 7), "7;", "ui-icon-coin", "ui-button-go"},
        {Price("Gem", 0), "Free;", "", "ui-button-go"},
        {std::nullopt, "Take;", "", "ui-button-go"},
    };
    for (const auto& [price, text, icon, picture] : cases) {
        button.SetPrice(price);
        EXPECT_EQ(Shown(button.Object()), text);
        EXPECT_EQ(view.icon->IsActiveInTree() ? view.icon->sprite.ToText() : "", icon);
        EXPECT_EQ(button.Object().Get<Image>()->sprite.ToText(), picture);
    }
    button.SetPrice(Price("Gem", 5));
    view.SetColor(Color{1, 0, 0, 1});
    EXPECT_EQ(Shown(button.Object()), "<color=#FF0000>5</color>;");
}

TEST_F(UiFeaturesTest, ABadgeSumsItsSourcesAndAnAlertHoldsOverCounts) {
    auto& badge = Make<NotificationView>("TabButton");
    Notifier letters;
    std::optional<Notifier> gifts(std::in_place);
    NotifiersList both;
    for (Notifier* source : {&letters, &*gifts}) badge.SetProvider(source), both.Add(*source);
    EXPECT_FALSE(badge.content->IsActive());
    letters.SetCount(2);
    gifts->SetCount(3);
    EXPECT_EQ(Shown(*badge.content), "5;");
    EXPECT_EQ(both.NotificationsCount(), 2);
    gifts->SetAlert(true);
    EXPECT_EQ(Shown(*badge.content), "!;");

    both.Remove(*gifts);
    gifts.reset();
    letters.SetCount(1);
    EXPECT_EQ(Shown(*badge.content), "1;");
    badge.ToPool();
    letters.SetCount(4);
    EXPECT_FALSE(badge.content->IsActive());
}

TEST_F(UiFeaturesTest, ASpyBarFollowsItsViewAndReportsTaps) {
    struct View : IScrollSpyTarget {
        std::vector<ListItemData> GetSpyBarContent() override { return sections; }
        int Selection() const override { return selection; }
        std::vector<ListItemData> sections;
        int selection = 0;
    } three, one;
    three.sections = {{"a"}, {"b"}, {"c"}};
    one.sections = {{"x"}};

    SceneObject& row = AddRect(object, {800, 80}).Object();
    row.SetActive(false);
    row.Add<StackLayout>();
    Template::Get("TabButton").Instantiate(row);
    auto& bar = row.Add<ScrollSpyBar>();
    bar.container = &row.Add<UITabsButtonPanel>();
    row.SetActive(true);
    Hear(bar.ClickEvent, "{}");
    const auto chosen = [&] {
        Step();
        std::string names;
        for (UITabButton* tab : row.GetInTree<UITabButton>())
            if (tab->Object().FindChild("on")->IsActive()) names += Shown(tab->Object());
        return names;
    };

    bar.SetTarget(&three);
    EXPECT_EQ(chosen(), "a;");
    Tap(MiddleOf(*row.FindChild("item_2")));
    EXPECT_THAT(Heard(), ElementsAre("2"));
    EXPECT_EQ(chosen(), "a;");
    three.selection = 2;
    EXPECT_EQ(chosen(), "c;");
    bar.SetTarget(&one);
    EXPECT_EQ(chosen(), "x;");
    EXPECT_EQ(row.Children().size(), 4);
}

TEST_F(UiFeaturesTest, AnEntityViewFitsItsRectangleAndGoesBackToThePool) {
    RectTransform& frame = AddRect(object, {200, 200}, {300, 0});
    auto& view = frame.Object().Add<UiEntityView>();
    const auto drawn = [&] { return Transformed(view.View()->bounds, view.View()->Object().LocalToWorld()); };
    view.SetEntity("Flowerbed_3");
    const Game::GameEntityView* first = view.View();
    for (const float side : {200, 80}) {
        frame.sizeDelta = Vector2(side);
        Step();
        EXPECT_NEAR(std::max(drawn().Size().x, drawn().Size().y), side, 0.1);
        EXPECT_NEAR(drawn().Center().x, 300, 0.1);
    }
    view.SetGrayscale(true);
    const auto grey = [&] { return view.View()->Object().FindChild("body")->Get<SpriteMeshRenderer>()->look.grey; };
    EXPECT_EQ(grey(), 1);

    view.ToPool();
    auto& next = AddRect(object, {100, 100}).Object().Add<UiEntityView>();
    next.SetEntity("Flowerbed_3");
    EXPECT_EQ(next.View(), first);
    EXPECT_EQ(next.View()->Object().FindChild("body")->Get<SpriteMeshRenderer>()->look.grey, 0);
}

TEST_F(UiFeaturesTest, ARowClosesTheGapOfALeavingElement) {
    SceneObject& row = AddRect(object, {400, 100}).Object();
    row.SetActive(false);
    auto& layout = row.Add<CustomHorizontalLayout>();
    layout.gap = 10;
    layout.horizontalAlign = HorizontalAlign::Center;
    std::vector<CustomLayoutElement*> elements;
    for (const float width : {100, 50, 100})
        elements.push_back(&AddRect(row, {width, 40}).Object().Add<CustomLayoutElement>());
    row.SetActive(true);
    const auto places = [&] {
        Lines all;
        for (const auto* element : elements) all.push_back(TouchTest::Shown(Vector2(element->Object().localPosition)));
        return all;
    };
    Step();
    EXPECT_THAT(places(), ElementsAre("-85,30", "0,30", "85,30"));

    elements[1]->SetIncluded(false);
    elements[2]->SetControlled(false);
    Wait(0.25);
    EXPECT_NEAR(elements[0]->Object().localPosition.x, -70, 2);
    Wait(0.3);
    EXPECT_THAT(places(), ElementsAre("-55,30", "0,30", "85,30"));
    EXPECT_EQ(elements[2]->GetTargetLocalPosition().x, 55);

    // It comes back with a pop.
    elements[1]->Object().localScale = Vector3(0.2f);
    elements[1]->SetIncluded(true);
    Step();
    elements[1]->Object().localScale = Vector3(1);
    Wait(0.7);
    EXPECT_EQ(places().front(), "-85,30");
}

TEST_F(UiFeaturesTest, ATimerTicksAtOnceAndAfterEveryGapWhileItIsEnabled) {
    auto& timer = object.AddChild("timer").Add<TimerView>();
    timer.textField = &timer.Object().Add<Label>();
    timer.SetValueProvider([] { return 61'000; });
    Hear(timer.TimerEvent, "tick");
    Wait(3.2);
    timer.Object().SetActive(false);
    Wait(2);
    EXPECT_EQ(Heard().size(), 4);
    EXPECT_EQ(timer.textField->Text(), "00:01:01");
}

TEST_F(UiFeaturesTest, AFlareSweepsNowAndThenAndLeavesNothingWhenItStops) {
    auto& button = Make<ButtonUiView>("GreenButton");
    Image& image = *button.Object().Get<Image>();
    button.Object().Add<ImageFlareEffect>().maskReference = &image;
    button.SetFlareActive(true);
    for (const auto [seconds, shines] : {std::pair{0.3, true}, {1.0, false}, {2.7, true}}) {
        Wait(seconds);
        EXPECT_EQ(image.effect.kind == Effect::Kind::Shining, shines);
    }
    button.SetFlareActive(false);
    EXPECT_EQ(image.effect, Effect());
}

TEST_F(UiFeaturesTest, OnlyAPressBesideAllTargetsIsOutside) {
    auto& handler = object.Add<ClickOutsideObjectHandler>();
    handler.AddTarget(Make<Button>("GreenButton").Object());
    Hear(handler.ClickOutsideEvent, "outside");
    Tap(middle);
    EXPECT_THAT(Heard(), ElementsAre());
    Tap({10, 10});
    EXPECT_THAT(Heard(), ElementsAre("outside"));
}

TEST_F(UiFeaturesTest, AStyleReachesTheLinksThatItKnowsAndReportsAWrongKind) {
    const auto addLink = [&](const char* kind, const char* id) -> Image& {
        SceneObject& part = AddByName(object.AddChild(id), kind);
        part.Get<TemplateElementLink>()->elementId = id;
        return part.Add<Image>();
    };
    const Image& known = addLink("TemplateLinkSprite", "Gem");
    const Image& unknown = addLink("TemplateLinkSprite", "other");
    addLink("TemplateLinkSpriteColor", "Coin");
    object.Add<TemplateApplier>().SetTemplate("CurrencyIconConfig");
    EXPECT_EQ(known.sprite.ToText(), "ui-icon-gem");
    EXPECT_TRUE(unknown.sprite.IsEmpty());
    EXPECT_THAT(log.TakeErrors(), ElementsAre("\"Coin\" wrong element for template link selected!"));
}

TEST_F(UiFeaturesTest, ARewardOfALevelCardShowsItsNumberOnlyFromTwoOn) {
    auto& reward = AddRect(object, {100, 100}).Object().Add<Game::LevelMapDialogCardRewardView>();
    reward.rewardView = &reward.Object().Add<UiEntityView>();
    reward.textCount = &AddRect(reward.Object(), {50, 20}).Object().Add<Label>();
    reward.SetReward("Shell_1", 1);
    EXPECT_EQ(Shown(reward.Object()), "");
    reward.SetReward("Shell_1", 3);
    EXPECT_EQ(Shown(reward.Object()), "x3;");
}

}  // namespace
