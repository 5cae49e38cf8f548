#include "app/GameTime.h"
#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/scene/Template.h"
#include "framework/assets/AssetProvider.h"
#include "game/core/GameSystem.h"
#include "game/core/IsometricWorld.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "game/views/extenders/ViewExtenders.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/ProgressBars.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/ContentTest.h"

using namespace Game;
using namespace testing;

// The components of views and effects that no shipped template has yet.
namespace {

constexpr const char* clips = R"(
clips:
  Bob: {loop: true, tracks: {x: "0 0, 2 1"}}
  Rise: {tracks: {y: "0 0, 0.5 1"}}
)";

constexpr const char* templates = R"(
name: Busy
assetType: EntityView
GameEntityView:
ConstructableView: {inProgress: site, finished: building}
DirectionalFlipView: {targetToFlip: nose}
DirectionalFlipView 2: {targetToFlip: tail, invert: true}
FlyingByView: {idleAnimation: wings}
HarvestableView: {particles: chips}
GameEntityLabelRoot: {targetTransform: top}
children:
  site: {}
  building: {}
  nose: {scale: [2, 3, 1]}
  tail: {}
  wings: {ClipPlayer: {animations: Parts, defaultClip: Bob}}
  chips: {position: [0.25, 0.5], ParticleSystem: {looping: true, rate: 30, lifetime: [0.5, 0.5]}}
  top: {position: [0, 3]}
---
name: Fx_market_drop
GameEffect: {follow: true}
PurchaseFx: {content: content}
InteractionFx: {alignObject: aim}
children:
  content: {ClipPlayer: {animations: Parts, defaultClip: Rise}}
  aim: {}
---
name: EventExperienceFx@fair
assetType: EventFx
GameEffect:
EventFx:
EventExperienceFx: {countLabel: count}
children: {count: {Label: , ClipPlayer: {animations: Parts, defaultClip: Rise}}}
---
name: EventCurrencyFx@fair
assetType: EventFx
GameEffect:
EventFx:
EventCurrencyFx: {countLabel: count}
children: {count: {Label: }}
---
name: Comet
ParticlesWithTrailComponent: {particles: head, trail: tail}
children:
  head:
    ParticleSystem: {looping: true, rate: 30, lifetime: [5, 5]}
    children: {tail: {ParticleSystem: {looping: true, rate: 30, lifetime: [0.5, 0.5]}}}
---
name: MistBar
GameEffect:
MistProgressBar: {bar: bar, textField: title, group: ., key: mist_progress}
CanvasGroup:
children: {bar: {Slider: }, title: {Label: }}
)";

struct Sites : GameSystem<Constructable> {
    bool HasComponent(const EntityDescription&) const override { return true; }
    void UpdateProperties(Constructable& site, const EntityDescription&) override { site.jobAmount = 10; }
};

struct TemplateParts : ContentTest {
    void SetUp() override {
        ASSERT_THAT(Pack({{"templates/Parts.yaml", templates}, {"animations/Parts.yaml", clips}}), IsEmpty());
        App::ResourcesProvider::EntityViewFactory->AddPackage(content);
        App::ResourcesProvider::EventFxFactory->AddPackage(content);
        catalogue.Add("busy").view = "Busy";
        catalogue.Add("plain").view = "BareView";
        board.views = GameManager::Views::Shown;
        board.beforeInit = [](GameManager& manager) { manager.AddController<Sites>(); };
        board.Start("busy plain .");
    }

    GameManager& World() const { return board.Manager(); }
    GameEntity& Busy() const { return board.First("busy"); }
    SceneObject& Part(std::string_view path) const { return *Busy().view->View()->Object().FindChild(path); }

    Orvalib::ResourcesFolderWrapper content;
    RealModules modules;
    MadeUpCatalogue catalogue;
    Board board;
};

MATCHER_P(IsNear, other, "") { return glm::distance(arg, other) < 0.001f; }

TEST_F(TemplateParts, ASiteBecomesItsBuildingWhenTheWorkIsDone) {
    Constructable& site = *Busy().Get<Constructable>();
    for (const auto& [done, finished] : {std::pair(0.f, false), {9.5f, false}, {10.f, true}}) {
        site.jobDone = done;
        Step(2);
        EXPECT_EQ(Part("building").IsActive(), finished) << done;
        EXPECT_EQ(Part("site").IsActive(), !finished) << done;
    }
}

TEST_F(TemplateParts, APictureFacesWhereItMoves) {
    const IsometricWorld& world = *IsometricWorld::current;
    const Vector3 right = world.GlobalToGrid({1, 0, 0}) - world.GlobalToGrid({0, 0, 0});
    for (const auto& [move, side] : {std::pair(-right, -1.f), {-right, -1.f}, {right, 1.f}, {-right, -1.f}}) {
        Busy().SetPosition(Busy().Position() + move);
        EXPECT_EQ(Part("nose").localScale, Vector3(2 * side, 3, 1));
        EXPECT_EQ(Part("tail").localScale.x, -side);
    }
}

TEST_F(TemplateParts, WingsBeatOutOfStepStandStillInAPauseAndGoOnWhenSeenAgain) {
    const auto beats = [this] {
        Step();
        const float before = Part("wings").localPosition.x;
        Step(5);
        return Part("wings").localPosition.x != before;
    };
    const GameEntity& other = board.Put("busy", {2, 0});
    EXPECT_TRUE(beats());
    EXPECT_NE(other.view->View()->Object().FindChild("wings")->localPosition.x, Part("wings").localPosition.x);
    {
        const Contribution pause = App::GameTime::HoldTimeLock(this);
        EXPECT_FALSE(beats());
    }
    EXPECT_TRUE(beats());

    Busy().view->SetVisible(false);
    Busy().view->SetVisible(true);
    EXPECT_TRUE(beats());
}

TEST_F(TemplateParts, ChipsFlyOnlyDuringAHarvestAndRunOutAfterIt) {
    HarvestableView& harvest = *Busy().view->View()->GetExtender<HarvestableView>();
    const ParticleSystem& chips = *harvest.particles;
    const auto hideAndShow = [this] {
        Busy().view->SetVisible(false);
        Busy().view->SetVisible(true);
        Wait(0.3);
    };
    hideAndShow();
    EXPECT_FALSE(chips.IsAlive());

    harvest.SetHarvested(true);
    hideAndShow();
    harvest.SetHarvested(false);
    EXPECT_GT(chips.ParticleCount(), 0);
    Wait(0.6);
    EXPECT_FALSE(chips.IsAlive());
}

TEST_F(TemplateParts, ALabelShowsAtTheRootOfItsEntityAndNotAtThatOfTheOneBefore) {
    for (const auto& [type, height] : {std::pair("busy", 3.f), {"plain", 1.35f}}) {
        GameEntity& entity = board.First(EntityType(type));
        World().Get<GameEntityLabelsController>()->ShowLabel(GameLabel::noPlace, entity);
        EXPECT_THAT(World().Object().FirstInTree<GameLabelView>()->Object().Position() - entity.WorldPosition(),
                    IsNear(Vector3(0, height, 0)));
        Wait(3);
    }
}

TEST_F(TemplateParts, AnEffectAimsAtItsEntityAndHoldsItsPictureWhileItPlays) {
    World().fxController->ShowFx(GameFxType::market_drop, Busy());
    SceneObject& fx = World().Object().FirstInTree<PurchaseFx>()->Object();
    const auto pictures = [&fx] { return fx.GetInTree<GameEntityView>(SceneObject::Inactive::Include); };
    Busy().SetPosition({2, 0, 0});
    EXPECT_THAT(fx.FindChild("aim")->Position(), IsNear(Part("chips").Position()));
    EXPECT_THAT(pictures(), ElementsAre(Field(&GameEntityView::entityType, EntityType("busy"))));
    Wait(0.7);
    EXPECT_FALSE(fx.IsActiveInTree());
    EXPECT_THAT(pictures(), IsEmpty());

    World().fxController->ShowFx(GameFxType::market_drop, board.First("plain"));
    board.First("plain").Remove();
    EXPECT_THAT(pictures(), IsEmpty());

    World().fxController->ShowFx(GameFxType::market_drop, Busy());  // the world ends while it plays
}

TEST_F(TemplateParts, EventEffectsComeFromTheirBundleAndAreNotKept) {
    CustomFxController& effects = *World().Get<CustomFxController>();
    EXPECT_EQ(effects.CreateEventFx<EventExperienceFx>("other"), nullptr);

    const ::Ref<EventExperienceFx> withClip = effects.CreateEventFx<EventExperienceFx>("fair");
    const ::Ref<EventExperienceFx> without = effects.CreateEventFx<EventCurrencyFx>("fair");
    for (EventExperienceFx* fx : {withClip.Get(), without.Get()}) {
        ASSERT_NE(fx, nullptr);
        fx->SetCount(12);
        EXPECT_EQ(fx->countLabel->Text(), "+12");
        fx->OnComplete([&effects, fx] { effects.Remove(*fx); });
        fx->Play(Vector3());
    }
    EXPECT_FALSE(without);
    Wait(0.4);
    EXPECT_TRUE(withClip);
    Wait(0.2);
    EXPECT_FALSE(withClip);
}

TEST_F(TemplateParts, ASparkGoesWhenItsTrailHasFadedOrItIsSwitchedOff) {
    const auto make = [this] {
        return ::Ref(&Template::Get("Comet").Instantiate<ParticlesWithTrailComponent>(object));
    };
    const auto comet = make(), hidden = make();
    Wait(0.2);
    EXPECT_TRUE(comet->IsComplete()) << "nothing plays before it is told to";
    comet->Play();
    Wait(0.3);
    EXPECT_FALSE(comet->IsComplete());

    comet->DestroyWhenPossible();
    hidden->Object().SetActive(false);
    EXPECT_FALSE(hidden);
    Wait(0.3);
    EXPECT_TRUE(comet);
    Wait(0.3);
    EXPECT_FALSE(comet);
}

TEST_F(TemplateParts, AMistsBarOnlyClimbsAndWaitsWhileItIsHeld) {
    auto& bar = Template::Get("MistBar").Instantiate<MistProgressBar>(object);
    int completions = 0;
    const Subscription listening = bar.CompleteEvent.Subscribe([&] { ++completions; });
    bar.Init(2, 10);
    const struct {
        int value;
        bool held;
        float progress;
        int completions;
    } steps[] = {{5, false, 0.5f, 1}, {5, false, 0.5f, 1}, {3, false, 0.5f, 1}, {99, true, 0.5f, 1}, {0, false, 1, 2}};
    for (const auto& step : steps) {
        bar.pauseAnimations = step.held;
        bar.PlayFillAnimation(step.value);
        Wait(1);
        EXPECT_FLOAT_EQ(bar.GetProgress(), step.progress) << step.value;
        EXPECT_EQ(completions, step.completions) << step.value;
    }
}

}  // namespace
