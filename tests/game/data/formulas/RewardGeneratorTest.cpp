#include "game/player/RewardGenerator.h"

#include "tests/fixtures/Catalogue.h"
#include "tests/support/ErrorOf.h"
#include "tests/support/FrameTest.h"

using namespace Game;

namespace {

struct RewardGeneratorTest : FrameTest {
    static Lines Told(const Rewards& rewards) {
        Lines told;
        for (const App::Reward& reward : rewards) {
            const std::string price =
                fmt::format(" for {} {}", reward.GetPrice().IntValue(), reward.GetPrice().currency);
            told.push_back(fmt::format("{} {}{}", reward.amount, reward.entity, reward.ForFree() ? "" : price));
        }
        return told;
    }

    MadeUpCatalogue catalogue;
};

TEST_F(RewardGeneratorTest, ALeafIsOneRewardWithItsAmountAndPrice) {
    const Rewards rewards = SimpleRewardGenerator("a$15*2:100%,b$x,c:0").GenerateResult("offer");
    EXPECT_EQ(Told(rewards), (Lines{"2 a for 15 Gem", "1 b"}));
    EXPECT_EQ(log.TakeErrors(), Lines{"Can't parse reward price: x"});
    EXPECT_EQ(rewards[0].Id(), "offer_0");
    EXPECT_EQ(rewards[1].Id(), "offer_1");

    EXPECT_TRUE(LevelRewardGenerator("").GenerateResult("none").empty());
    EXPECT_FALSE(LevelRewardGenerator("").GetOnlyReward("none"));
}

TEST_F(RewardGeneratorTest, ALevelOffersAllAndWhatWasRolledIsFree) {
    catalogue.Add("rare").wikiEntityConfig.rarity = EntityRarity::Rare;
    catalogue.Add("won").wikiEntityConfig.rarity = EntityRarity::Uncommon;
    const LevelRewardGenerator generator("won$3*2:0,rare$9:0,gift:0,won$5,won$5:0");
    EXPECT_EQ(Told(generator.GenerateResult("level")),
              (Lines{"1 won", "1 won", "1 gift", "1 rare for 9 Gem", "2 won for 3 Gem"}));
    EXPECT_EQ(Told(generator.GenerateResult("level", true)),
              (Lines{"2 won for 3 Gem", "1 rare for 9 Gem", "1 gift", "1 won", "1 won"}));
}

TEST_F(RewardGeneratorTest, EachSlotGetsAnotherOption) {
    const PermutationRewardGenerator generator("(a*5:50,b,c,never:0,besides:100%)*2");
    for (const int slots : {3, 5}) {
        const Lines told = Told(generator.GenerateResult("day", slots));
        EXPECT_THAT(told, testing::UnorderedElementsAre("2 a", "2 b", "2 c"));
    }
    EXPECT_EQ(ErrorOf([&] { generator.GenerateResult("day", 6); }), "Amount of rewards 5 can't be less than slots 6");
    EXPECT_EQ(ErrorOf([&] { generator.GenerateResult("day", 0); }), "Slots can't be 0");
}

}  // namespace
