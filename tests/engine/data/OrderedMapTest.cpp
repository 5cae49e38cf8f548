#include "engine/data/OrderedMap.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

TEST(OrderedMap, KeepsTheOrderAndReusesFreedPlaces) {
    OrderedMap<std::string, int> map;
    for (const char* key : {"a", "b", "c", "d"}) map[key] = *key;
    map.Remove("b");
    map.Remove("c");
    map["x"];
    map["y"];
    map["z"];
    std::string keys;
    for (auto [key, value] : map) keys += key;
    EXPECT_EQ(keys, "ayxdz");
    EXPECT_THROW(map.Add("a", 1), std::invalid_argument);
}

TEST(OrderedMap, MayChangeWhileOneGoesThroughIt) {
    OrderedMap<int, int> map;
    map[0];
    for (auto [key, value] : map)
        if (key < 100) map[key + 1] = value + key;
    EXPECT_EQ(map[100], 99 * 100 / 2);
    for (auto [key, value] : map)
        if (key % 2) map.Remove(key);
    EXPECT_EQ(map.Count(), 51);

    const OrderedMap<int, int> taken = std::move(map);
    EXPECT_TRUE(map.IsEmpty());  // NOLINT(bugprone-use-after-move): a map that was moved from is promised to be empty
    map[5] = 1;
    EXPECT_EQ(map.Count(), 1);
}

TEST(OrderedMap, HoldsWhatAnyMapWouldHold) {
    OrderedMap<int, int> map;
    std::map<int, int> expected;
    std::mt19937 random(1);
    for (int i = 0; i < 10'000; ++i) {
        const int key = random() % 500 * 1024;
        if (random() % 2) map[key] = expected[key] = i;
        else EXPECT_EQ(map.Remove(key), expected.erase(key) == 1);
    }
    EXPECT_EQ(map.Count(), static_cast<int>(expected.size()));
    for (auto [key, value] : map) EXPECT_EQ(expected.at(key), value);
    for (auto [key, value] : expected) EXPECT_EQ(*map.Find(key), value);
}
