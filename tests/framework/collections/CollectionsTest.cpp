#include "engine/data/Json.h"
#include "framework/collections/DataFacadeMap.h"
#include "framework/collections/Dictionaries.h"
#include "framework/collections/EventDispatcher.h"
#include "framework/collections/Observable.h"
#include "framework/collections/TypeMaps.h"
#include "tests/support/ErrorOf.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;

namespace {

using CollectionsTest = FrameTest;
using Numbers = std::vector<int>;

TEST_F(CollectionsTest, OfEqualBestTheEarliestWinsAndNaNIsLeast) {
    const std::vector<float> values{3, NAN, 5, 5, NAN};
    const auto valueOf = [&](int index) { return values[index]; };
    EXPECT_EQ(MaxSelf(Numbers{1, 0, 2, 3}, valueOf), 2);
    EXPECT_EQ(MinSelf(Numbers{0, 1, 2, 4}, valueOf), 1);
    EXPECT_EQ(MaxSelf(Numbers{}, valueOf), 0);
}

TEST_F(CollectionsTest, TakingOutKeepsTheOrderOfTheRest) {
    Numbers list{1, 2, 2, 3, 4, 5};
    EXPECT_EQ(ExtractAll(list, [](int each) { return each % 2; }), (Numbers{5, 3, 1}));
    RemoveRange(list, Numbers{2, 9});
    EXPECT_EQ(Shift(list), 2);
    EXPECT_EQ(Pop(list), 4);
    EXPECT_EQ(Shift(list) + Pop(list) + GetRandomElement(list), 0);
}

TEST_F(CollectionsTest, ShufflingKeepsEachElement) {
    const Numbers all{1, 2, 3, 4, 5, 6, 7, 8};
    Numbers shuffled = all;
    Shuffle(shuffled);
    EXPECT_TRUE(shuffled != all && std::ranges::is_permutation(shuffled, all));
}

TEST_F(CollectionsTest, ListsHoldEachValueOnceAndOnlySetsGainKeysByAsking) {
    DictionaryOfLists<std::string, int> lists;
    for (const int value : {1, 2, 1}) lists.Add("a", value);
    lists.Remove("b", 1);
    EXPECT_FALSE(lists.HasValue("c", 1));
    EXPECT_EQ(WriteJson(lists), R"({"a":[1,2]})");

    DictionaryOfHashSets<int, int> sets;
    sets.AddRange(1, {4, 5, 4});
    EXPECT_FALSE(sets.HasValue(2, 4));
    EXPECT_EQ(sets.Count(), 2);
    EXPECT_EQ(sets[1].Count(), 2);
}

TEST_F(CollectionsTest, TheKeyDecidesTheFormOfASerializableDictionary) {
    SerializableDictionary<std::string, SerializableDictionary<int, int>> prices;
    const std::string text = R"({"a":{"keys":[3,5],"values":[10,20]},"b":{"keys":[],"values":[]}})";
    prices["stale"];
    ReadJson(prices, text, "test");
    EXPECT_EQ(WriteJson(prices), text);
}

TEST_F(CollectionsTest, FlagsAndUsesLastUntilTheLastHolderGoes) {
    ResponsibleBoolMap<int> flags;
    const int a = 0, b = 0;
    for (const int* owner : {&a, &a, &b}) flags.SetValue(1, true, owner);
    flags.SetValue(1, false, &a);
    EXPECT_TRUE(flags.GetValue(1));
    flags.SetValue(1, false, &b);
    flags.SetValue(2, false, &b);
    EXPECT_FALSE(flags.GetValue(1) || flags.GetValue(2));

    UsagesCounter<int> uses;
    std::string told;
    const Subscription first = uses.FirstAddedEvent.Subscribe([&](int) { told += "first "; });
    const Subscription last = uses.LastRemoveEvent.Subscribe([&](int) { told += "last"; });
    uses.Add(7), uses.Add(7), uses.Remove(7), uses.Remove(7);
    EXPECT_EQ(told, "first last");
    EXPECT_EQ(ErrorOf([&] { uses.Remove(7); }), "The value has been not used yet");
}

TEST_F(CollectionsTest, ADispatcherCallsWhomItGainsWhileTriggered) {
    EventDispatcher<int, int> dispatcher;
    int sum = 0;
    dispatcher.addListener(1, this, [&](int) { dispatcher.addListener(1, &sum, [&](int data) { sum += data; }); });
    dispatcher.triggerEvent(1, 5);
    dispatcher.removeListener(1, this);
    dispatcher.triggerEvent(1, 10);
    dispatcher.triggerEvent(2, 100);
    EXPECT_EQ(sum, 15);
}

TEST_F(CollectionsTest, ObserversHearOfChangesAfterThem) {
    std::string told;
    Subscriptions subscriptions;
    ObservableList<char> list;
    subscriptions +=
        list.ItemAddedEvent.Subscribe([&](char item) { told += fmt::format("+{}{} ", item, list.Count()); });
    subscriptions +=
        list.ItemRemovedEvent.Subscribe([&](char item) { told += fmt::format("-{}{} ", item, list.Count()); });
    list.Add('a'), list.Insert(0, 'b'), list.Set(1, 'a'), list.Remove('x'), list.Clear();
    EXPECT_EQ(std::exchange(told, {}), "+a1 +b2 -a2 +a2 -b0 -a0 ");

    ObservableDictionary<int, char> map;
    subscriptions +=
        map.ItemAddedEvent.Subscribe([&](int key, char value) { told += fmt::format("+{}{} ", key, value); });
    subscriptions +=
        map.ItemRemovedEvent.Subscribe([&](int key, char value) { told += fmt::format("-{}{} ", key, value); });
    map.Set(1, 'a'), map.Set(1, 'b'), map.Add(2, 'c'), map.Remove(1), map.Remove(9);
    EXPECT_THROW(map.Add(2, 'x'), std::invalid_argument);
    map.Clear();
    EXPECT_EQ(told, "+1a -1a +1b +2c -1b -2c ");
}

struct Letter {
    virtual ~Letter() = default;
    std::string Type() const { return type; }
    std::string type;
    FIELDS(Letter, type)
};
template <class Content>
struct Parcel : Letter {};

TEST_F(CollectionsTest, OnlyTheExactClassIsFound) {
    Parcel<int> first, second;
    const GenericMap<Letter> map({&first, &second});
    EXPECT_EQ(map.Get<Parcel<int>>(), &second);
    EXPECT_FALSE(map.Has<Letter>());
}

TEST_F(CollectionsTest, ARecordReachesTheHandlerOfItsKindIfItIsOfThatClass) {
    DataFacadeMap<Letter, int> handlers;
    handlers.Add("parcel", [](const Letter&, int& opened) { opened = -1; });
    handlers.Add<Parcel<Letter>>("parcel", [](const Parcel<Letter>&, int& opened) { ++opened; });
    Parcel<Letter> parcel;
    Letter letter;
    int opened = 0;
    handlers.Handle(letter, opened);
    parcel.type = letter.type = "parcel";
    handlers.Handle(parcel, opened);
    EXPECT_EQ(ErrorOf([&] { handlers.Handle(letter, opened); }),
              "Not compatible data type: expected Parcel<Letter>, got Letter");
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(ErrorOf([&] { handlers.GetType("x"); }), "Can't find x data type");
}

}  // namespace
