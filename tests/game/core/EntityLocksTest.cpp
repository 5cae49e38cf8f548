#include "game/core/board/LayerInteractionController.h"
#include "game/land/EntityPayLockController.h"
#include "tests/support/BoardTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

template <char name>
struct Holder : BaseGameController {
    std::string AnalyticsName() const override { return {name}; }
};

struct EntityLocksTest : BoardTest {
    EntityLocksTest() {
        board.beforeInit = [this](GameManager& manager) {
            x = manager.AddController<Holder<'x'>>();
            y = manager.AddController<Holder<'y'>>();
        };
        board.Start("a b .");
        a = &board.First("a"), b = &board.First("b");
        subscriptions += observer.OnLocked.Subscribe(Note("locks"));
        subscriptions += observer.OnUnlocked.Subscribe(Note("frees"));
    }
    std::function<void(GameEntity&, IEntityLock&)> Note(const char* what) {
        return [this, what](GameEntity& entity, IEntityLock& lock) {
            notes.push_back(fmt::format("{} {} {}", lock.AnalyticsName(), what, entity.Type()));
        };
    }

    BaseGameController *x = nullptr, *y = nullptr;
    GameEntity *a = nullptr, *b = nullptr;
    EntitiesLockObserver observer;
    Lines notes;
    Subscriptions subscriptions;
};

TEST_F(EntityLocksTest, AnObserverTellsOfTheFirstLockAndTheLast) {
    x->MakeBusy(*a);
    observer.AddDependencies({x, nullptr, y, x});
    x->MakeBusy(*a);
    y->MakeBusy(*a);
    x->MakeFree(*a);
    EXPECT_TRUE(EntityLockObserver(*a, observer).IsLocked());
    y->UnlockAll();
    EXPECT_THAT(notes, ElementsAre("x locks a", "y frees a"));
}

TEST_F(EntityLocksTest, ADependencyCountsOnlyThroughItsFilterAndWhileItIsOne) {
    observer.AddDependency(x, [](GameEntity& entity, IEntityLock&) { return entity.Type() == "b"; });
    observer.AddDependency(y);
    for (BaseGameController* holder : {x, y})
        for (GameEntity* entity : {a, b}) holder->MakeBusy(*entity);
    x->MakeFree(*a);
    observer.RemoveDependency(y);
    EXPECT_THAT(notes, ElementsAre("x locks b", "y locks a", "y frees a"));
    EXPECT_THAT(observer.GetLocks(*b), ElementsAre(x));
}

TEST_F(EntityLocksTest, AnObserverOfAnObserverIsFreedByWhicheverLockGoesLast) {
    EntitiesLockObserver inner;
    inner.AddDependencies({x, y});
    observer.AddDependency(&inner);
    x->MakeBusy(*a);
    y->MakeBusy(*a);
    x->MakeFree(*a);
    y->MakeFree(*a);
    EXPECT_FALSE(observer.IsLocked(*a));
}

TEST_F(EntityLocksTest, ARemovedEntityIsForgottenSilentlyAndCannotBeHeldAgain) {
    observer.AddDependency(x);
    x->MakeBusy(*a);
    a->Remove();
    x->MakeBusy(*a);
    EXPECT_THAT(notes, ElementsAre("x locks a"));
    EXPECT_THAT(observer.GetLockedEntities(), IsEmpty());
    EXPECT_EQ(x->NumBusyItems(), 0);
}

TEST_F(EntityLocksTest, AnExternalLockHoldsWhatItsFiltersAcceptAlsoLater) {
    IGameEntitySystem& system = *board.Manager().Get<LayerInteractionController>();
    observer.AddDependency(system.ExternalDependencies());
    system.SetExternalLock(x, EntityFilter::Create("$As"));
    system.SetExternalLock(y, EntityFilter::Create("A"));
    GameEntity& later = board.Put("A", {2, 0});
    system.RemoveExternalLocks(x);
    later.Remove();
    EXPECT_THAT(notes, ElementsAre("externalDependencies locks a", "externalDependencies locks A",
                                   "externalDependencies frees a", "externalDependencies frees A"));
}

TEST_F(EntityLocksTest, APayLockHoldsUntilItIsPaidAndStaysOpen) {
    catalogue["c"].unlockPrice = {App::CurrencyType::Gem, 5};
    board.Start("c c a");
    EntityMessageController& messages = *board.Manager().messages;
    Lines heard;
    Subscriptions listening;
    listening += messages.Subscribe(EntityMessage::unlock, [&](const Message&, GameEntity& entity) {
        heard.push_back("unlock " + entity.id);
        return true;
    });
    listening += board.Manager().Get<EntityPayLockController>()->PayLockDialogEvent.Subscribe(
        [&](PayLock& lock) { heard.push_back("price of " + lock.entity->id); });

    board.Manager().Get<EntityPayLockController>()->Unlock(board.At({0, 0}));
    for (GameEntity* entity : board.Layer().GetEntities()) messages.SendMessage(EntityMessage::click, *entity);
    EXPECT_THAT(heard, ElementsAre("unlock c@0,0", "unlock c@0,0", "price of c@1,0"));
    board.Manager().Get<EntityPayLockController>()->Unlock(board.First("a"));
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Try to unlock non-locked entity"));
    EXPECT_THAT(board.Manager().Get<EntityPayLockController>()->GetLockedEntities(), ElementsAre(&board.At({1, 0})));
    board.Reload();
    EXPECT_THAT(board.Manager().Get<EntityPayLockController>()->GetLockedEntities(), ElementsAre(&board.At({1, 0})));
}

}  // namespace
