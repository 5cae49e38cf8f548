#include "engine/core/Random.h"
#include "game/core/GameSystem.h"
#include "game/core/GameWorldState.h"
#include "game/core/IsometricWorld.h"
#include "game/land/MistController.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/BoardTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// A system of the test's own, on a component that is saved: entities of the chain of "a" have it.
struct Containers : GameSystem<DoubleMergeContainer> {
    bool HasComponent(const EntityDescription& description) const override {
        return description.chainType.ToString() == "As";
    }
    void UpdateProperties(DoubleMergeContainer& item, const EntityDescription& description) override {
        if (fails) throw std::runtime_error("broken");
        item.contentType = description.entityType;
        foundWhileCreated += GetItem(std::string_view(item.entity->id)) == &item;
    }
    void SetInitialState(DoubleMergeContainer& item, const EntityDescription&) override { item.lifetime = 100; }
    void OnItemRemoved(DoubleMergeContainer&) override {
        if (fails) throw std::runtime_error("broken");
    }

    bool fails = false;
    int foundWhileCreated = 0;
};

struct GameContentLayerTest : BoardTest {
    GameContentLayerTest() {
        board.beforeInit = [this](GameManager& manager) { system = manager.AddController<Containers>(); };
    }
    MistGenerator& Mist(std::string_view name) { return *board.Manager().mistController->TryGetMist(name); }

    Containers* system = nullptr;
};

TEST_F(GameContentLayerTest, ASystemGivesItsComponentNewOrAsItWasSaved) {
    GameWorldState design = Board::Design("a A b");
    design.entities.doubleMergeContainer.map["a@0,0"].lifetime = 5;
    design.entities.doubleMergeContainer.map["b@2,0"].lifetime = 6;
    board.Start(std::move(design));
    EXPECT_EQ(system->GetItem("a@0,0")->lifetime, 5);
    EXPECT_EQ(system->GetItem("a@0,0")->contentType, "a");
    EXPECT_EQ(system->FindInCell({1, 0, 0})->lifetime, 100);
    EXPECT_FALSE(system->HasItem(board.First("b")));

    DoubleMergeContainer& live = *system->GetItem(board.First("A"));
    live.isFree = live.isBought = true;
    board.Save();
    EXPECT_TRUE(live.isBought);
    board.Reload();
    EXPECT_TRUE(board.First("A").Get<DoubleMergeContainer>()->isFree);
    EXPECT_TRUE(board.First("A").Get<DoubleMergeContainer>()->isBought);
    EXPECT_EQ(board.Manager().LoadedState().entities.doubleMergeContainer.map.Count(), 2);
}

TEST_F(GameContentLayerTest, AComponentIsFoundByIdFromItsCreationOn) {
    board.Start("a .");
    EXPECT_EQ(system->foundWhileCreated, 1);
    board.Put("a", {1, 0});
    EXPECT_EQ(system->foundWhileCreated, 2);
}

TEST_F(GameContentLayerTest, GoingBackwardsVisitsEachOnceWhileTheyAreRemoved) {
    board.Start("a A AA a");
    Lines visited;
    system->ForEachInverse([&](DoubleMergeContainer& item) {
        visited.push_back(item.entity->id);
        item.entity->Remove();
    });
    EXPECT_THAT(visited, ElementsAre("a@3,0", "AA@2,0", "A@1,0", "a@0,0"));
    EXPECT_EQ(system->NumItems(), 0);
}

TEST_F(GameContentLayerTest, ARemovalIsToldOnceAndInOrder) {
    board.Start("a a");
    GameEntity& entity = board.At({0, 0});
    const Ref<GameEntity> reference = &entity;
    Lines told;
    Subscriptions subscriptions;
    const auto note = [&](const char* what) {
        return [&, what](auto&) {
            told.push_back(fmt::format("{} {} {}", what, entity.destroyed, system->HasItem(entity)));
            entity.Remove();
        };
    };
    subscriptions += entity.BeforeRemoveEvent.Subscribe(note("before"));
    subscriptions += system->ItemRemovedEvent.Subscribe(note("system"));
    subscriptions += board.Layer().EntityRemovedEvent.Subscribe(note("layer"));
    subscriptions += entity.RemoveEvent.Subscribe(note("remove"));
    subscriptions += entity.ReadyToBeDisposedEvent.Subscribe(note("dispose"));

    entity.Remove();
    EXPECT_THAT(told, ElementsAre("before false true", "system true false", "layer true false", "remove true false",
                                  "dispose true false"));
    EXPECT_FALSE(reference || board.Layer().GetEntity("a@0,0"));
    EXPECT_THAT(board.Layer().GetEntities(entity.ChainType()), ElementsAre(&board.At({1, 0})));
    EXPECT_EQ(board.Text(), Drawn(". a"));
}

TEST_F(GameContentLayerTest, AListenerKeepsTheEmptyObjectOfWhatHasLeft) {
    board.Start("a a");
    const Ref<GameEntity> kept = &board.At({0, 0});
    const Subscription keeps = kept->DisposedEvent.Subscribe([&](GameEntity& entity) { entity.Remove(); });
    kept->Remove();
    Step();
    ASSERT_TRUE(kept);
    EXPECT_FALSE(kept->destroyed || kept->Object().IsActive() || kept->Get<IsometricTransform>());
    EXPECT_EQ(board.Text(), Drawn(". a"));
}

TEST_F(GameContentLayerTest, AnEntityMayBeRemovedByWhoeverHearsOfItFirst) {
    board.Start(".");
    const Subscription removes = system->ItemAddedEvent.Subscribe([](auto& item) { item.entity->Remove(); });
    const Subscription reads =
        system->ItemAddedEvent.Subscribe([](auto& item) { EXPECT_TRUE(item.entity->destroyed); });
    const Subscription never = board.Layer().EntityCreatedEvent.Subscribe([](GameEntity&) { ADD_FAILURE(); });
    EXPECT_TRUE(board.Put("a", {0, 0}).destroyed);

    Subscription keeps;
    const auto keepForLater = [&](GameEntity& entity) { keeps = entity.DisposedEvent.Subscribe([](auto&) {}); };
    EXPECT_TRUE(Ref(board.Layer().Create("a", {0, 0, 0}, keepForLater))->destroyed);
    EXPECT_EQ(board.Field().EmptyCellCount(), 1);
}

TEST_F(GameContentLayerTest, AFailingSystemIsLoggedAndTheEntityStillComesAndGoes) {
    board.Start(".");
    system->fails = true;
    board.Put("a", {0, 0}).Remove();
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("OnEntityCreated error with a id:"),
                                              HasSubstr("OnEntityRemoved error with a id:")));
    EXPECT_EQ(board.Layer().Count() + system->NumItems(), 0);
}

TEST_F(GameContentLayerTest, LeavesOutWhatHasNoPlaceAndKeepsInTheSaveWhatTheCatalogueLacks) {
    GameWorldState design = Board::Design("a b c");
    design.layer.map["a@0,0"] = "gone";
    design.entities.position.RemoveId("b@1,0");
    board.Start(std::move(design));
    EXPECT_EQ(board.Text(), Drawn(". . c"));
    EXPECT_THAT(log.TakeErrors(), ElementsAre("b has no place, and is left out"));

    GameWorldState saved;
    board.Manager().SaveInto(saved);
    EXPECT_EQ(saved.layer.map["a@0,0"], EntityType("gone"));
    EXPECT_TRUE(saved.entities.position.map.Contains("a@0,0"));
}

TEST_F(GameContentLayerTest, AHomelessDomeWaitsForContentThatKnowsItsTwin) {
    const EntityType domeType = "DoubleMergeContainer";
    GameWorldState saved = Board::Design("a");
    saved.AddEntity("dome", catalogue.Add(domeType), GameContentLayer::buffer);
    saved.layer.homeless = {{domeType, "dome"}};
    for (const char* twin : {"gone", "b"}) {
        saved.entities.doubleMergeContainer.map["dome"].contentType = twin;
        board.Start(saved.Copy());
        Lines packed;
        board.Layer().packIntoOrb = [&](EntityType, const std::vector<LazyEntity>& items, Cell) {
            for (const LazyEntity& item : items) packed.push_back(item.id);
            return items.empty() ? nullptr : &board.First("a");
        };
        board.Layer().HandOutHomeless();
        EXPECT_EQ(packed, EntityType(twin) == "b" ? Lines{"dome"} : Lines{});
        EXPECT_EQ(board.Layer().GetState().homeless.empty(), EntityType(twin) == "b");
    }
}

TEST_F(GameContentLayerTest, WhatStandsUnderMistComesWhenItOpens) {
    GameWorldState design = Board::Design("a .~ a~ b:2~ c~2 bird~2");
    design.entities.doubleMergeContainer.map["a@2,0"].lifetime = 5;
    board.Start(std::move(design));
    EXPECT_EQ(board.Text(), Drawn("a .~ .~ .:2~ .~2 .~2"));
    EXPECT_EQ(board.Count("bird"), 1);
    EXPECT_THAT(board.Save(), testing::Not(HasSubstr("a@2,0")));

    EXPECT_FALSE(board.Layer().TryCreateAboveMist("a@0,0"));
    EXPECT_TRUE(board.Layer().TryCreateAboveMist("b@3,0"));
    board.Manager().mistController->OpenAtOnce(Mist("mist"));
    board.Layer().ReleaseEntitiesHiddenByMist(Mist("mist"));
    EXPECT_EQ(board.Text(), Drawn("a . a b:2 .~2 .~2"));
    EXPECT_EQ(system->GetItem("a@2,0")->lifetime, 5);
    EXPECT_THAT(log.TakeWarnings(), ElementsAre("Mist mist revealed 2 entities"));

    board.Reload();
    EXPECT_EQ(board.Text(), Drawn("a . a b:2 .~2 .~2"));
}

TEST_F(GameContentLayerTest, MistOverTheOriginHidesNothingThatIsStored) {
    board.Start(".~ .");
    board.Layer().Create("a", GameContentLayer::buffer);
    board.Reload();
    EXPECT_EQ(board.Count("a"), 1);
}

TEST_F(GameContentLayerTest, WhatWasHeldOverTheMistWhenTheWorldWasSavedIsBackOnItsCell) {
    board.Start("a .~");
    board.First("a").SetCell({1, 0, 0});
    board.Reload();
    EXPECT_EQ(board.Text(), Drawn("a .~"));
}

TEST_F(GameContentLayerTest, TheEditorSeesThroughMist) {
    board.beforeInit = [](GameManager& manager) { manager.contentLayer->loadsEverything = true; };
    board.Start("a~ b");
    EXPECT_EQ(board.Text(), Drawn("a~ b"));
}

TEST_F(GameContentLayerTest, AnEntityIsSeenAtTheMiddleOfItsCellsAndEndsItsWayInASave) {
    board.Start(". . .\n . . .");
    GameEntity& house = board.Put("house", {1, 1});
    EXPECT_EQ(house.WorldPosition(), IsometricWorld::current->GridToGlobal(Vector3(0.5f, 0.5f, 0)));
    house.layerInteraction->SetSnapTarget({2, 1, 0});
    house.SetPosition({1.2f, 1, 0});
    board.Reload();
    EXPECT_EQ(board.First("house").WorldPosition(), IsometricWorld::current->GridToGlobal(Vector3(1.5f, 0.5f, 0)));
}

TEST(EntityIds, ComeFromTheSeedAndNeverRepeatASavedOne) {
    const auto play = [](std::uint64_t seed, std::string_view drawing, const std::string& takenId = "") {
        const Frame frame;
        RealModules modules;
        Random::SetGameSeed(seed);
        MadeUpCatalogue catalogue;
        const EntityDescription& a = catalogue.Add("a");
        GameWorldState design = Board::Design(drawing);
        if (!takenId.empty()) design.AddEntity(takenId, a, {});
        Board board;
        board.Start(std::move(design));
        return board.Put("a", {1, 0}).id;
    };
    const std::string id = play(7, ". .");
    EXPECT_EQ(play(7, ". ."), id);
    EXPECT_NE(play(8, ". ."), id);
    EXPECT_NE(play(7, ". .", id), id);
    EXPECT_NE(play(7, ".~ .", id), id);
}

}  // namespace
