#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "tests/engine/ui/InterfaceTest.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/elements/ListScroller.h"
#include "ui/elements/ListViewer.h"

using namespace UI;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Fruit {
    std::string name;
    bool operator==(const Fruit&) const = default;
};
struct Basket {
    Lines picked;
};

COMPOSITE(FruitCard, Fruit, Basket)
BINDER(FruitNameView, [](Label& label, const Fruit& fruit) { label.SetText(fruit.name); })
BINDER(FruitPickButton, [](Button& button, const Fruit& fruit, Basket& basket) {
    return button.ClickEvent.Subscribe([&] { basket.picked.push_back(fruit.name); });
})

// Writes down what happens to it.
struct Probe : UiViewWithData<Fruit> {
    explicit Probe(Lines& lines) : lines(lines) {}
    void Note(const std::string& what) { lines.push_back(Object().name + " " + what); }
    void OnSetData(Fruit& fruit) override { Note(fruit.name); }
    void Subscribe() override { Note("subscribe"); }
    void Unsubscribe() override { Note("unsubscribe"); }
    void Dispose() override { Note("dispose"); }

    Lines& lines;
};

struct DataViewsTest : InterfaceTest {
    ~DataViewsTest() override { object.Destroy(); }

    static void AddSample(SceneObject& container) {
        SceneObject& card = AddRect(container, {100, 50}).Object();
        card.SetActive(false);
        card.Add<FruitCard>();
        card.Add<Button>();
        card.Add<FruitPickButton>();
        SceneObject& name = card.AddChild("name");
        name.Add<Label>();
        name.Add<FruitNameView>();
    }
    Lines Names() {
        Step();
        Lines names;
        for (const Label* label : object.GetInTree<Label>()) names.push_back(label->Text());
        return names;
    }

    Basket basket;
};

TEST_F(DataViewsTest, AFeatureSubscribesFromItsFirstFrameOnWhileItIsEnabled) {
    SceneObject& part = object.AddChild("a");
    part.Add<Probe>(heard);
    part.SetActive(false);
    part.SetActive(true);
    EXPECT_THAT(Heard(), IsEmpty());
    Step();
    part.SetActive(false);
    part.SetActive(true);
    part.Destroy();
    EXPECT_THAT(Heard(), ElementsAre("a subscribe", "a unsubscribe", "a subscribe", "a unsubscribe", "a dispose"));
}

TEST_F(DataViewsTest, ACompositeReachesItsPartsFirstAndHiddenOnesWhenTheyShow) {
    SceneObject& root = object.AddChild("root");
    root.SetActive(false);
    auto& composite = root.Add<UiCompositeView<Fruit>>();
    SceneObject& nested = root.AddChild("nested");
    nested.Add<UiCompositeView<Fruit>>();
    nested.AddChild("inner").Add<Probe>(heard);
    auto& plain = root.AddChild("plain").Add<Probe>(heard);
    root.SetActive(true);
    Step();
    Heard();
    composite.SetData(Fruit{"fig"});
    EXPECT_THAT(Heard(), ElementsAre("plain fig", "inner fig"));

    plain.Object().SetActive(false);
    composite.SetData(Fruit{"plum"});
    composite.SetData(Fruit{"pear"});
    Heard();
    plain.Object().SetActive(true);
    EXPECT_THAT(Heard(), ElementsAre("plain pear", "plain subscribe"));

    plain.Object().SetActive(false);
    composite.SetData(Fruit{"lime"});
    composite.ToPool();
    Heard();
    plain.Object().SetActive(true);
    EXPECT_THAT(Heard(), ElementsAre("plain subscribe"));
    EXPECT_FALSE(plain.Data());
}

TEST_F(DataViewsTest, AListReusesItsItemsHoweverTheirDataIsHeld) {
    AddSample(object);
    const std::vector<Fruit> fruits{{"fig"}, {"plum"}, {"pear"}};
    FillList(object, fruits, basket);
    EXPECT_THAT(Names(), ElementsAre("fig", "plum", "pear"));
    FillList(object, std::vector{&fruits[2], &fruits[0]}, basket);
    EXPECT_THAT(Names(), ElementsAre("pear", "fig"));
    FillList(object, std::vector{std::make_shared<Fruit>(Fruit{"lime"})}, basket);
    EXPECT_THAT(Names(), ElementsAre("lime"));
    EXPECT_EQ(object.Children().size(), 4);

    for (Button* button : object.GetInTree<Button>(SceneObject::Inactive::Include)) button->ClickEvent.Raise();
    EXPECT_THAT(basket.picked, ElementsAre("lime")) << "items that wait hear no clicks";
}

TEST_F(DataViewsTest, AViewerTakesSingleValuesInAndOutAndTellsWhichWasClicked) {
    AddSample(object);
    using Card = UiCompositeView<Fruit>;
    ListViewer<Fruit, Card> viewer(
        object,
        {[](Card& card, const Fruit& fruit) { card.SetData(fruit); }, [](const Card& card) { return *card.Data(); },
         [](Card& card, const auto& handler) {
             return card.Object().Get<Button>()->ClickEvent.Subscribe([&card, handler] { handler(*card.Data()); });
         }});
    viewer.SetData(std::vector<Fruit>{{"fig"}, {"plum"}, {"fig"}, {"pear"}});
    subscriptions += viewer.ClickEvent.Subscribe([&](const Fruit& fruit) {
        basket.picked.push_back(fruit.name);
        viewer.RemoveItem(fruit);
    });
    const auto clickAll = [&] {
        for (Button* button : object.GetInTree<Button>(SceneObject::Inactive::Include)) button->ClickEvent.Raise();
    };
    viewer.RemoveItem({"fig"});
    viewer.RemoveItem({"lime"});
    EXPECT_THAT(Names(), ElementsAre("fig", "plum", "pear"));
    EXPECT_THAT(std::vector(viewer.begin(), viewer.end()), ElementsAre(Fruit{"plum"}, Fruit{"fig"}, Fruit{"pear"}));
    clickAll();
    clickAll();
    EXPECT_THAT(basket.picked, ElementsAre("fig", "plum", "pear"));
    EXPECT_FALSE(viewer.HasItem({"fig"}));
    EXPECT_THAT(Names(), IsEmpty());
}

struct ListScrollerTest : DataViewsTest {
    ListScrollerTest() {
        SceneObject& viewport = AddRect(object, {250, 50}).Object();
        auto& scroll = viewport.Add<ScrollView>();
        scroll.horizontal = true;
        scroll.vertical = false;
        scroll.content = &AddRect(viewport, {});
        scroll.content->anchors.FromText("left");
        scroll.content->pivot = {0, 0.5f};
        AddSample(scroll.content->Object());
        viewport.SetActive(false);
        list = &viewport.Add<ListScrollerContextable<Fruit, Basket>>();
        list->scrollRect = &scroll;
        list->gap = 10;
        list->SetContext(&basket);
        viewport.SetActive(true);
        subscriptions += list->ItemSeenEvent.Subscribe([this](const Fruit& fruit) { heard.push_back(fruit.name); });
    }
    static std::vector<Fruit> Fruits(std::string_view letters) {
        std::vector<Fruit> fruits;
        for (const char letter : letters) fruits.push_back({{letter}});
        return fruits;
    }
    std::string Shown() {
        Step();
        std::string letters;
        for (const auto* card : list->Renderers()) letters += card->Data() ? card->Data()->name : "-";
        return letters;
    }

    ListScrollerContextable<Fruit, Basket>* list;
};

TEST_F(ListScrollerTest, OnlyCardsInViewExistAndEachIsSeenOnce) {
    list->SetData(Fruits("abcdefghij"));
    EXPECT_EQ(Shown(), "abc");
    EXPECT_EQ(list->ContentSize(), Vector2(1090, 50));
    EXPECT_EQ(OnScreen(list->TryGetRenderer(1)->Rectangle()), "785,425 100x50");
    list->scrollRect->content->anchoredPosition.x = -100;
    EXPECT_EQ(Shown(), "bcd");

    list->ScrollTo(9, true);
    Wait(1.1);
    EXPECT_EQ(list->ContentPosition().x, -840);
    EXPECT_EQ(Shown(), "hij");
    list->ScrollTo(0, false);
    EXPECT_EQ(Shown(), "abc");
    EXPECT_EQ(Heard().size(), 10);
    EXPECT_LE(list->scrollRect->content->Object().Children().size(), 5);

    Tap(MiddleOf(list->TryGetRenderer(1)->Object()));
    EXPECT_THAT(basket.picked, ElementsAre("b"));
    input.TurnWheel(-2);
    Step();
    EXPECT_NE(Shown(), "abc");
}

TEST_F(ListScrollerTest, CardsBesideTheViewportExistWhereTheMaskShowsThem) {
    list->scrollRect->Viewport().Object().Add<Mask>().margin.x = 110;
    list->SetData(Fruits("abcdefghij"));
    list->ScrollTo(4, false);
    EXPECT_EQ(Shown(), "cdefg");
}

TEST_F(ListScrollerTest, AViewportOfAnotherShapeKeepsThePlace) {
    RectTransform& viewport = list->scrollRect->Viewport();
    const auto turn = [&](Vector2 size) {
        viewport.sizeDelta = size;
        const std::string shown = Shown();
        EXPECT_EQ(list->ContentPosition().y, 0) << "the cards are out of view";
        return shown;
    };
    list->wrapsIntoRows = true;
    list->SetData(Fruits("abcdefghij"));
    EXPECT_EQ(turn({210, 120}), "abcd");  // in two rows
    EXPECT_EQ(turn({250, 50}), "abc");
    list->ScrollTo(5, false);
    EXPECT_EQ(Shown(), "efg");
    EXPECT_EQ(turn({210, 120}), "efgh");
    EXPECT_EQ(turn({250, 50}), "efg");
    list->ScrollTo(9, false);
    EXPECT_EQ(turn({210, 120}), "ghij");
    EXPECT_EQ(turn({250, 50}), "ghi");
}

TEST_F(ListScrollerTest, AnAdditiveUpdateKeepsPlacesAndTellsCardsThatAreNoLongerWanted) {
    list->SetData(Fruits("ab"));
    list->SetData(Fruits("cba"), ListUpdateMethod::Additive);
    EXPECT_EQ(Shown(), "abc");
    list->SetData(Fruits("bcd"), ListUpdateMethod::AdditiveClearUnused);
    EXPECT_EQ(Shown(), "-bc");
    EXPECT_EQ(list->ContentSize().x, 320);
    list->RemoveItem({"a"});
    EXPECT_EQ(Shown(), "bc");
    list->SetData(Fruits("x"));
    EXPECT_EQ(Shown(), "x");
    EXPECT_THAT(Names(), ElementsAre("x"));
}

}  // namespace
