#include "engine/animation/ClipPlayer.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/land/KeyObjectRestoreAnimationController.h"
#include "game/land/TerrainController.h"
#include "game/land/goods/GrowToController.h"
#include "game/player/CurrencyManager.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/GameLabels.h"
#include "scenarios/GameScenarioController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/DeedTest.h"
#include "tests/support/HudTest.h"
#include "ui/effects/IUiViewEffect.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/WikiRewardsConfig.h"
#include "wiki/ui/Discovery.h"
#include "wiki/ui/EntityChainWikiCard.h"
#include "wiki/ui/MainWikiDialog.h"
#include "wiki/ui/WikiDialog.h"
#include "wiki/ui/WikiManager.h"

using namespace App;
using namespace Game;
using namespace testing;

namespace {

KnownEntitiesController& Known() { return *AppManager::knownEntitiesController; }
bool IsKnown(EntityType type) { return !Known().IsUnknown(*EntityFactory::Current().GetEntityDescription(type)); }
int Gems() { return AppManager::currency->GetStorage("Gem").SimpleRead().amount; }

struct WikiTest : HudTest {
    template <class TDialog>
    static TDialog& Open() {
        return *::Ref(AppManager::dialogManager->FindDialog<TDialog>());
    }

    struct Saved {
        EntityTypeList knownEntities, newEntities;
        FIELDS(Saved, knownEntities, newEntities)
    };
    void RestartWith(const Saved& saved) {
        using namespace Orvalib;
        PersistenceManager::Save(saved, PKey::Create("Wiki_known_entities", PKeyType::Game), true);
        Start();
        Play("start; wait 0.5");
    }

    Lines announced;
    Subscription labels =
        World().Get<GameEntityLabelsController>()->ShowEvent.Subscribe([this](GameEntity& on, GameLabel label) {
            if (label == GameLabel::discovered) announced.push_back(on.Type().ToString());
        });
};

TEST(WikiRewards, FollowThePlaceInTheChain) {
    const auto rewards = [](const WikiRewardsConfig& config, int length) {
        std::vector<int> all;
        for (int index = 0; index < length; ++index) all.push_back(config.RewardAt(index, length));
        return all;
    };
    EXPECT_THAT(rewards({5, 25, {1, 2, 1}}, 5), ElementsAre(5, 5, 15, 15, 25));
    EXPECT_THAT(rewards({5, 25, {1, 1, 1, 1}}, 4), ElementsAre(5, 11, 17, 23));
    EXPECT_THAT(rewards({5, 25, {1}}, 2), ElementsAre(5, 5));
    EXPECT_THAT(rewards({5, 25, {1, 2}}, 1), ElementsAre(5));
}

TEST_F(WikiTest, ADiscoveryIsAnnouncedOnceAndFliesToTheButton) {
    Lines arrived;
    const Subscription arrivals =
        WikiButtonPlace::Current().ArrivedEvent.Subscribe([&](EntityType type) { arrived.push_back(type.ToString()); });
    EXPECT_FALSE(UI::EffectOf(Part("aboveShop/wiki")).Highlighted());

    Play("spawn Shell_2 -2 0; spawn Shell_2 -3 0; wait 0.2; sweep; wait 0.7");
    const ::Ref<SceneObject> flight = &::Ref(Hud().Object().FirstInTree<TraversingDiscoveredEntity>())->Object();
    Vector3 last{};
    for (int frames = 0; flight && frames < 120; ++frames, Play("frames 1")) last = flight->Position();

    EXPECT_THAT(announced, ElementsAre("Shell_2"));
    EXPECT_THAT(arrived, ElementsAre("Shell_2"));
    EXPECT_LT(glm::distance(last, Part("aboveShop/wiki").Position()), 80);
    EXPECT_TRUE(UI::EffectOf(Part("aboveShop/wiki")).Highlighted());
}

TEST_F(WikiTest, WhatSleepsOnDryGroundIsMetWhenItWakes) {
    Play("garden");
    const GameEntity& sleeper = *World().contentLayer->GetEntities([](const GameEntity& entity) {
        return World().Get<TerrainController>()->IsEntityBusy(entity) && Known().ShouldTrack(entity.Type());
    })[0];
    EXPECT_FALSE(IsKnown(sleeper.Type()));
    World().terrainLayer->ForceHeal(sleeper.GetCell());
    Play("wait 2");
    EXPECT_TRUE(Known().IsNewlyDiscovered(sleeper.Type()));
}

TEST_F(WikiTest, WhatAppearsAsTheGardenOpensIsDiscoveredToo) {
    Play("spawn Mushroom_1 -2 0");
    World().Get<GrowToController>()->ForEach([](Growing& growing) { growing.timeRemaining = 0; });
    Play("level 1; leave");
    EXPECT_TRUE(IsKnown("Mushroom_2"));
}

TEST_F(WikiTest, ALockedAlbumRecordsSilentlyAndARewardIsAnnouncedWhenItLands) {
    World().gameScenarioController->SetFlag(this, WorldFlag::WikiLocked);
    Play("spawn Shell_1 -2 0");
    World().gameScenarioController->ClearFlags(this);
    EXPECT_TRUE(Known().IsNewlyDiscovered("Shell_1"));

    GameEntity& source = *World().contentLayer->GetEntities(EntityType("Shell_1"))[0];
    World().Get<KeyObjectRestoreAnimationController>()->SpawnKeyObjectRestoreReward(source,
                                                                                    {"Shell_1", "Shell_2", "Shell_2"});
    EXPECT_THAT(announced, IsEmpty());
    Play("wait 6");
    EXPECT_THAT(announced, ElementsAre("Shell_2"));
}

TEST_F(WikiTest, ANewCardPaysOnceAndStaysKnown) {
    Play("spawn Shell_1 -2 0; spawn Shell_4 -3 0; click wiki/button; wait 0.5");
    using enum WikiEntityCardState;
    std::vector<WikiEntityCardState> states;
    for (const WikiItemData& item : Open<WikiDialog>().Items()) states.push_back(item.State());
    EXPECT_THAT(states, ElementsAre(Locked, Unlocked, Locked, Locked, Unlocked));

    const int before = Gems();
    Play("click Shell_4/sides/unlocked; click Shell_4/sides; wait 1");
    EXPECT_EQ(Gems(), before + 3);

    Start();
    Play("start; wait 0.5");
    EXPECT_TRUE(IsKnown("Shell_4"));
    EXPECT_EQ(Known().GetNewEntity(), EntityType("Shell_1"));
    EXPECT_FALSE(Known().IsNewlyDiscovered("Shell_4"));
}

TEST_F(WikiTest, AHiddenChainSwaysOnlyIfASaveNamesANewCardInIt) {
    RestartWith({.newEntities = {"Shell_0"}});
    AppManager::wikiManager->ShowMainWiki();
    Play("wait 0.5");
    Lines swaying;
    for (const auto* card : Open<MainWikiDialog>().Object().GetInTree<EntityChainWikiCard>())
        if (card->lockedState->Get<ClipPlayer>()->IsPlaying()) swaying.push_back(card->Object().name);
    EXPECT_THAT(swaying, ElementsAre("Shells"));
}

TEST_F(WikiTest, TheSizesOfAGiftBringItsCardOnceAndAlsoToAnEarlierAlbum) {
    Play("spawn EventChest_1 -2 0; spawn EventChest_2 -3 0; wait 0.2");
    EXPECT_THAT(announced, ElementsAre("EventChest_1"));
    EXPECT_EQ(Known().ChainNewEntities(EntityChainId("RewardChests")), 1);

    RestartWith({.knownEntities = {"EventChest_1", "EventChest_2"}});
    EXPECT_EQ(Known().GetNewEntity(), EntityType("EventChest"));
    EXPECT_EQ(Known().ChainNewEntities(EntityChainId("RewardChests")), 1);
    Play("click wiki/button; wait 0.5; click EventChest/sides/unlocked; wait 1");
    Start();
    EXPECT_FALSE(Known().HasNewEntities());
}

TEST_F(WikiTest, ANewTypeThatLeftTheContentLightsNothing) {
    RestartWith({.knownEntities = {"Gone_1"}, .newEntities = {"Gone_1"}});
    EXPECT_TRUE(Known().IsNewlyDiscovered("Gone_1"));
    EXPECT_FALSE(UI::EffectOf(Part("aboveShop/wiki")).Highlighted());
    EXPECT_THAT(Play("click wiki/button; wait 0.5; dialogs"), Contains(HasSubstr("MainWikiDialog")));
}

TEST_F(WikiTest, ANewGardenKnowsItsGatesAndTheFirstEggsAndALandmarkOnceThatIsRestored) {
    for (const EntityType type :
         EntityFactory::Current().GetTypes([](const EntityDescription& each) { return !each.keyEntityType.empty(); }))
        EXPECT_TRUE(IsKnown(type)) << type.ToString() << " is never created in play, so its card would stay hidden";
    EXPECT_TRUE(IsKnown("Keeper_1_0"));
    EXPECT_FALSE(Known().HasNewEntities());

    Play("unmist MistGazebo_01; unmist MistGazebo_02; wait 1");
    EXPECT_FALSE(IsKnown("TerritoryKey_Gazebo"));
    Play("revive Gazebo");
    EXPECT_TRUE(Known().IsNewlyDiscovered("TerritoryKey_Gazebo"));
}

TEST_F(WikiTest, TheFrontPageCountsTheCardsOfAChainAndThatOfACostlyChestOnceItIsFound) {
    std::vector<std::size_t> cards;
    for (const char* found : {"DailyRewardChest_Common", "IslandChest_1"}) {
        Play(fmt::format("spawn {} -2 0; click wiki/button; wait 0.5", found));
        cards.push_back(Open<WikiDialog>().Items().size());
        Play("click backButton; wait 0.5");
        for (const auto* card : Open<MainWikiDialog>().Object().GetInTree<EntityChainWikiCard>())
            if (card->Object().name == "RewardChests")
                EXPECT_EQ(card->progress->Text(), fmt::format("{}/{}", cards.size(), cards.back()));
        Play("key Escape; wait 0.5");
    }
    EXPECT_EQ(cards[1], cards[0] + 1);
}

TEST_F(WikiTest, AGateHasALockInTheGardenAndNoneOnItsCard) {
    const auto hasLock = [](GameEntityView* gate) { return ::Ref(gate->Object().FindChild("sign"))->IsActive(); };
    AppManager::wikiManager->ShowEntity("MistLock_0");
    Play("wait 0.5");
    EXPECT_FALSE(hasLock(Open<WikiDialog>().Object().FirstInTree<GameEntityView>()));
    EXPECT_TRUE(hasLock(World().contentLayer->GetEntities(EntityType("MistLock_0")).at(0)->view->View()));
}

TEST_F(WikiTest, TheFrontPageLeadsToNewCardsAndBackInBothShapes) {
    Play("spawn Lantern_2 -3 0; spawn Lantern_1 -2 0; spawn Keeper_2_0 -1 0");
    for (const char* screen : {"screen 1600 900", "screen 900 1600"}) {
        SCOPED_TRACE(screen);
        Play(screen);
        AppManager::wikiManager->ShowMainWiki();
        Play("wait 0.5");
        EXPECT_EQ(Open<MainWikiDialog>().chainsTab->notifier.NotificationsCount(), 1) << "chains, not types";

        Play("click Art/content/Lanterns; wait 0.5");
        EXPECT_EQ(Open<WikiDialog>().GetData().entity, EntityType("Lantern_1"));
        EXPECT_FALSE(AppManager::dialogManager->IsShown<MainWikiDialog>());

        Play("key Escape; wait 0.5; click Art/content/Fountains; wait 0.3");
        EXPECT_FALSE(AppManager::dialogManager->IsShown<WikiDialog>()) << "nothing of that chain is known";
        ChainsWikiTab& tab = *Open<MainWikiDialog>().chainsTab;
        Play("click item_5; wait 1");
        EXPECT_EQ(tab.Selection(), 5);
        tab.scroller->SetNormalizedPosition({1, 0});
        Play("frames 2");
        EXPECT_EQ(tab.Selection(), std::ssize(tab.GetSpyBarContent()) - 1);
        Play("key Escape; wait 0.5");
    }
    Play("click wiki/button; wait 0.5; click backButton; wait 0.5");
    EXPECT_EQ(Open<MainWikiDialog>().CurrentTabName(), "eggsTab");
}

TEST_F(WikiTest, TheBarShowsTheGroupOnWhichTheAlbumOpens) {
    Play("screen 900 1600");
    AppManager::dialogManager->ShowDialog<MainWikiDialog>(MainWikiDialogData{EntityChainId("Clouds")}, UI::Above);
    Play("wait 1");
    const ChainsWikiTab& tab = *Open<MainWikiDialog>().chainsTab;
    EXPECT_LT(RectTransform::Of(tab.scrollSpy->container->Tab(tab.Selection()).Object())->ScreenPoint().x, 800);
}

TEST_F(WikiTest, TheCheatsReopenItWithEverything) {
    Play("click wiki/button; wait 0.5");
    const std::size_t groups = Open<MainWikiDialog>().chainsTab->GetSpyBarContent().size();
    WikiCheatParams::showAll = WikiCheatParams::unlockAll = true;
    AppManager::wikiManager->ReopenWiki();
    Play("wait 0.5");
    WikiCheatParams::showAll = WikiCheatParams::unlockAll = false;
    EXPECT_GT(Open<MainWikiDialog>().chainsTab->GetSpyBarContent().size(), groups);
}

TEST_F(WikiTest, TheIntroductionCountsAsShownWhenItIsClosed) {
    bool read = false;
    Known().ShowTutorial([&] { read = true; });
    EXPECT_THAT(Play("wait 0.5; dialogs"), Contains(HasSubstr("Narrative")));
    EXPECT_FALSE(Known().IsTutorialShown());
    AppManager::dialogManager->HideAll();
    Play("wait 1");
    EXPECT_TRUE(read);
    EXPECT_TRUE(Known().IsTutorialShown());
}

const Deed deeds[] = {
    {.name = "TurnCard",
     .prepare = "spawn Shell_4 -2 0; wait 0.5; click wiki/button; wait 0.5",
     .act = "click Shell_4/sides/unlocked",
     .watched = {"Gem"},
     .look = [] { return std::string(Known().IsNewlyDiscovered("Shell_4") ? "new" : "turned"); }},
};
INSTANTIATE_TEST_SUITE_P(Wiki, DeedTest, ValuesIn(deeds), Deed::Name);

}  // namespace
