/*
 * Answers the events of four rule controllers with effects, sounds, labels, highlights and bars.
 * Prepare makes the subscriptions, which last until the controller is disposed. Production is the
 * one part with a state to keep: an entry in `atWork` holds the ornament and the sound loop from
 * the start event to the end event of a producer. The late update moves those sounds along and
 * refreshes the bars, which get their values from the two free functions handed to them.
 */
#include "engine/core/ComponentClass.h"
#include "framework/utils/EnumTools.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/goods/CrypticTraceController.h"
#include "game/land/goods/GrowToController.h"
#include "game/land/goods/ProductionController.h"
#include "game/land/goods/RainController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/extenders/ViewExtenders.h"
#include "game/views/marks/EntityHighlightController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/ProgressBars.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

// The ornament that a thing wears while it is turned into something else.
class ProducibleItemView : public GameEntityViewComponent {
public:
    VisualEffectTypes effectType = VisualEffectTypes::recyclingPost;
    Ref<SceneObject> effectHolder;
    FIELDS(ProducibleItemView, effectType, effectHolder)

    void ShowEffect() {
        // One ornament at a time: a second call leaves the first in place and only logs.
        if (effect) return LogInfo("You've already created an effect");
        effect = GameManager::current->Get<VisualEffectController>()->TryCreateEffect(effectType, *effectHolder);
        if (!effect) LogWarning("Can't find effect type {}", Orvalib::EnumTools::NameOf(effectType));
    }
    void HideEffect() {
        // The reference is emptied along with the effect, so a second call does nothing and
        // ShowEffect can make a new one.
        if (effect) std::exchange(effect, {})->Destroy();
    }
    // Keeps an ornament from an earlier use off a view that is reset.
    void Reset() override { HideEffect(); }

private:
    // Set while the ornament is shown; both methods above go by it.
    Ref<SceneObject> effect;
};

// Gives null when the entity has no view at the moment, so callers have to check the result.
template <class T>
T* ExtenderOf(const GameEntity& entity) {
    return entity.view && entity.view->View() ? entity.view->View()->Object().FirstInTree<T>() : nullptr;
}

// The entity must have Growing; it is not checked here.
std::optional<float> GrowthOf(const GameEntity& entity) { return entity.Get<Growing>()->GetProgress(); }

// An empty result stands both for a producer that is idle and for a line whose config wants no
// bar.
std::optional<float> ProductionOf(const GameEntity& entity) {
    const ProductionLine* line = GameManager::current->Get<ProductionController>()->TryGetProducingLine(entity);
    return line && line->Config().useProgressBar ? std::optional(line->GetProgress()) : std::nullopt;
}

// Lets the player see and hear growth, rain, traces and production.
class GoodsFeedback : public BaseGameController {
public:
    void Prepare() override {
        FollowGrowth(*manager->Get<GrowToController>());
        FollowRain(*manager->Get<RainController>());
        FollowTraces(*manager->Get<CrypticTraceController>());
        FollowProduction(*manager->Get<ProductionController>());
    }

    void OnWorldLateUpdate() override {
        growBars.UpdateAll();
        productionBars.UpdateAll();
        // Producers can change cells while they work, and the loop has to follow them.
        for (auto [producer, work] : atWork) work.sound.SetPosition(producer->GetCell());
    }

    // The entries go first, while the base class is still intact, and their sound loops with them.
    void Dispose() override {
        atWork.Clear();
        BaseGameController::Dispose();
    }

private:
    // What has to be undone when production ends. The ornament is null if the entity's view has no
    // such extender.
    struct Work {
        Ref<ProducibleItemView> ornament;
        SoundLoop sound;
    };

    void FollowGrowth(GrowToController& growth) {
        untilDisposed += growth.ClickedEvent.Subscribe([this](GameEntity& plant) { growBars.Check(plant); });
        // The rule passes the progress from before the rain, since the plant itself already holds
        // the new value and the leap needs both ends.
        untilDisposed += growth.RainedOnEvent.Subscribe(
            [this](GameEntity& plant, float before) { growBars.PlayLeap(plant, before); });
        untilDisposed += growth.GrownEvent.Subscribe([this](const Entities& grown) {
            // The list can be empty, and front() must not be called then. Several plants grown at
            // once share one effect and one sound, at the first of them.
            if (grown.empty()) return;
            manager->fxController->ShowFx(Symbol("Grown"), grown.front()->Position());
            SoundManager::playSfx(Sfx::sfx_item_spawn, grown.front()->Position());
        });
    }

    void FollowRain(RainController& rain) {
        untilDisposed += rain.TargetChangedEvent.Subscribe([this](GameEntity* plant) {
            // The old highlight goes before the new one is set, so it does not stay on the former
            // target. A null plant means that there is no target any more.
            manager->Get<EntityHighlightController>()->RemoveHighLight(HighLightType::RainAvailable);
            if (plant) manager->Get<EntityHighlightController>()->HighLightEntity(*plant, HighLightType::RainAvailable);
        });
        untilDisposed += rain.ShowerEvent.Subscribe([this](GameEntity& cloud, GameEntity& plant) {
            // The routine holds the particle system itself and not the view. A cloud without this
            // extender still makes its splash on the plant.
            if (CloudView* view = ExtenderOf<CloudView>(cloud)) StartRoutine(view->PlayRainAnimation());
            manager->fxController->ShowFx(Symbol("DewSplash"), plant.Position());
        });
        untilDisposed += rain.RainAppliedEvent.Subscribe([](GameEntity& cloud) {
            SoundManager::playSfx(Sfx::sfx_item_spawn);
            // The cloud plays its tap animation only while it has charges left after this rain.
            if (cloud.view && cloud.Get<Rain>()->charges > 0) cloud.view->PlayTapExtract();
        });
    }

    void FollowTraces(CrypticTraceController& traces) {
        untilDisposed += traces.DiscoveredEvent.Subscribe([this](GameEntity& trace) {
            manager->fxController->ShowFx(Symbol("Dust"), trace.Position());
            // The label is left out when the trace has no delay or one whose minimum is 0.
            if (const auto& delay = trace.description.crypticTraceDelay; delay && delay->min != 0)
                manager->Get<GameCellLabelsController>()->ShowLabel(GameLabel::crypticTraceLabel, trace.GetCell());
            if (!trace.view) return;
            // The view may be gone by the time the animation stops, so the callback holds a Ref
            // and checks it.
            trace.view->PlayDestroyAnimation(DisappearType::Disappear).OnStopped([view = Ref(trace.view)] {
                if (view) view->SetVisible(false);
            });
        });
        untilDisposed += traces.ArrivedEvent.Subscribe([this](GameEntity& trace) {
            manager->fxController->ShowFx(GameFxType::appearance_epic, trace.Position());
        });
    }

    void FollowProduction(ProductionController& production) {
        untilDisposed += production.ProducingStartedEvent.Subscribe([this](const ProductionLine& line) {
            // The ornament goes on the resource that is being turned into something else, or on
            // the producer if the line has no such entity.
            const GameEntity &producer = line.Producer(), *resource = line.TryGetResourceEntity();
            // Finds the producer's entry or makes an empty one; both fields are then set anew.
            Work& work = atWork[&producer];
            work.ornament = ExtenderOf<ProducibleItemView>(resource ? *resource : producer);
            if (work.ornament) work.ornament->ShowEffect();
            work.sound = SoundManager::PlayStackLoop(line.Config().producingSound, producer.GetCell());
        });
        untilDisposed += production.ProducingEndedEvent.Subscribe([this](const ProductionLine& line) {
            // The ornament was remembered at the start, so the resource need not be looked up
            // again. It has to be hidden before the entry that holds it is removed.
            if (const Work* work = atWork.Find(&line.Producer()); work && work->ornament) work->ornament->HideEffect();
            atWork.Remove(&line.Producer());
        });
        untilDisposed += production.SpawnedEvent.Subscribe([this](Cell cell) {
            SoundManager::playSfx(Sfx::sfx_item_spawn);
            manager->fxController->ShowFx(Symbol("Spill"), cell);
        });
        untilDisposed += production.ClickedEvent.Subscribe([this](GameEntity& producer) {
            // A click tries the progress bar first; the tooltip is for producers that show none.
            if (!productionBars.Check(producer)) ShowTooltip(producer);
        });
    }

    // It lasts while the producer is selected, so there is one at a time.
    void ShowTooltip(GameEntity& producer) {
        bool wanted = false;
        // One config that asks for the tooltip is enough.
        for (const auto [name, row] : producer.description.productionConfigs) wanted |= row.showTooltip;
        // Another click on the same producer leaves its tooltip as it is.
        if (!wanted || (tooltip && tooltip->TargetEntity() == &producer)) return;
        ProductionTooltipFx* fx = manager->Get<CustomFxController>()->Create<ProductionTooltipFx>();
        if (!fx) return;
        tooltip = fx;
        // Set before Play, so that the effect returns to its pool even if it completes at once.
        fx->OnComplete([fx] { fx->RemoveToPool(); });
        fx->Play(producer);
    }

    ProgressBarStrategy growBars{ProgressBarTypes::grow, GrowthOf};
    ProgressBarStrategy productionBars{ProgressBarTypes::production, ProductionOf};
    // The keys are plain pointers that the late update follows, so an entry must not outlive its
    // producer; the end event removes it.
    OrderedMap<const GameEntity*, Work> atWork;  // by producer
    Ref<ProductionTooltipFx> tooltip;
};

}  // namespace

COMPONENT(ProducibleItemView)
WORLD_CONTROLLER(GoodsFeedback)

}  // namespace Game
