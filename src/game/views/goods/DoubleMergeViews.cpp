// How a glass dome looks: its size, its bar, its warning, and what a keeper inside says.
#include "app/localization/TimeFormat.h"
#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "framework/localization/LocalizationManager.h"
#include "game/core/GameYield.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/land/storage/ExtractionController.h"
#include "game/merge/twins/DoubleMergeContainerController.h"
#include "game/views/effects/FxController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/keepers/LookAtUserController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/ProgressBars.h"

using namespace Orvalib;

namespace Game {

// The time that a dome has left.
class DoubleMergeContainerProgressBar : public GameProgressBar {
public:
    // Runs for each unlocked dome in every late world update, so it only sets values and keeps no
    // state of its own.
    void UpdateView(const DoubleMergeContainer& container) {
        // Time that has run past its end is shown as zero, never as a negative timer.
        SetTitle(App::TimeFormat::Timer(std::max<std::int64_t>(container.TimeRemains(), 0)));
        SetProgress(container.Progress());
    }
};

namespace {

// Makes the dome large enough for its twin.
class DoubleMergeContainerView : public GameEntityViewComponent {
public:
    // Resize uses both without a check, so the template has to set them.
    Ref<SceneObject> dome, circle;
    FIELDS(DoubleMergeContainerView, dome, circle)

    void OnRemove() override { signals.Clear(); }

private:
    // An entity without a container gets no subscriptions and keeps the scale of its template.
    void OnInit(GameEntity& entity) override {
        DoubleMergeContainer* container = entity.Get<DoubleMergeContainer>();
        if (!container) return;
        // The view sizes itself at the end of OnInit and again at each InitEvent, so it does not
        // matter which of the two comes first.
        signals += container->InitEvent.Subscribe([this] { Resize(); });
        signals += container->WarningEvent.Subscribe([this] { entityAnimator->Trigger(Symbol("Attention")); });
        Resize();
    }

    // Sets the scale outright instead of multiplying it, so it can run repeatedly. The first
    // factor counts the longer side, the second the area beyond one cell. A 1x1 entity keeps scale
    // 1; 2x1 gives the dome 1 + 0.35 = 1.35 and the circle 1.5; 2x2 gives 1 + 0.35 + 0.35 = 1.7
    // and 1.95.
    void Resize() const {
        const Vector2 more = Vector2(gameEntity->layerInteraction->size - 1);
        const auto scale = [more](float perCell, float perCorner) {
            return Vector3(Vector2(1 + perCell * std::max(more.x, more.y) + perCorner * more.x * more.y), 1);
        };
        dome->localScale = scale(0.35f, 0.35f);
        circle->localScale = scale(0.5f, 0.45f);
    }

    // The callbacks capture `this`, so OnRemove has to drop them when the entity leaves the view.
    Subscriptions signals;
};

// Stands between the rules of domes and what the player sees: labels and effects answer events,
// bars are refreshed in each late update, and speech runs as a routine between Activate and
// Deactivate.
class DoubleMergeFeedback : public BaseGameController {
public:
    // `domes` has to be set first, because the callbacks and the update go through it. The loop at
    // the end counts the speech lines that exist without a gap: with keys 0, 1 and 2 present and 3
    // absent, the count is 3.
    void Prepare() override {
        domes = manager->Get<DoubleMergeContainerController>();
        untilDisposed += domes->WarningEvent.Subscribe([this](GameEntity& dome) {
            manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::lifetimeExpiring, dome);
        });
        untilDisposed += manager->Get<ExtractionController>()->SpilledEvent.Subscribe(
            [this](const Extractor::Rule& rule, const Entities& twins) {
                // Extraction may spill from other entities too, so the effect is shown only if the
                // rule belongs to a dome.
                if (domes->HasItem(*rule.entity)) manager->fxController->ShowFx(GameFxType::market_drop, twins);
            });
        while (Loc::inst->model.FindString(SpeechKey(speechCount), Loc::CurrentLang())) ++speechCount;
    }

    void Activate() override {
        BaseGameController::Activate();
        // Without a single line in the current language there is nothing to pick from, so the
        // routine is not started.
        if (speechCount > 0) StartRoutine(Speak());
    }

    void OnWorldLateUpdate() override {
        domes->ForEach([this](DoubleMergeContainer& container) { UpdateBar(container); });
    }

    // Ends Speak as well as the LookOut routines that it started.
    void Deactivate() override {
        StopRoutines();
        BaseGameController::Deactivate();
    }

private:
    // Counting and speaking both build their keys here, so they stay in step. Numbers start at 0.
    static std::string SpeechKey(int number) { return fmt::format("{}{}", "keeper_orb_speech_", number); }

    // A bar goes back to its pool by itself when its dome is removed.
    void UpdateBar(DoubleMergeContainer& container) const {
        // A reference to the container's own field: the bar found or made here is still known at
        // the next update.
        Ref<DoubleMergeContainerProgressBar>& bar = container.progressBar;
        if (domes->IsLocked(*container.entity)) {
            // The field is emptied as the bar goes back, so the next update does not return it
            // twice, and an unlocked dome asks for a new one.
            if (bar) std::exchange(bar, {})->RemoveToPool();
            return;
        }
        // If no bar is to be had, the field stays empty and the next update tries again.
        if (!bar)
            bar = manager->Get<ProgressBarsController>()->ShowBar<DoubleMergeContainerProgressBar>(
                ProgressBarTypes::doubleMerge, *container.entity);
        if (bar) bar->UpdateView(container);
    }

    // Each round waits for a random time, then lets every unlocked dome with a keeper inside say a
    // line. The line is drawn for each dome, so two of them can differ in the same round.
    Routine Speak() {
        while (true) {
            co_await GameYield::WaitFor(AnimationsConfig::Current().doubleMergeLabelsKeepers.duration.GetRandomValue());
            for (const DoubleMergeContainer* container : domes->GetItems()) {
                GameEntity& dome = *container->entity;
                if (domes->IsLocked(dome) || !EntityFactory::Current().IsKeeper(container->contentType)) continue;
                const std::string words = Loc::Str(SpeechKey(RandomUtility::Range(0, speechCount)));
                manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::speech, dome, words);
                // Started as a routine of its own, so the other domes need not wait until this
                // keeper has looked away.
                if (dome.view) StartRoutine(LookOut(dome.view->View()->Object().FirstInTree<DragonLook>()));
            }
            // Lets a frame pass in each round, however short the wait was.
            co_await NextFrame();
        }
    }

    // Takes the Ref by value, so that it lives in the routine. The keeper can vanish during the
    // wait and is therefore checked again before the flag is taken back.
    static Routine LookOut(Ref<DragonLook> keeper) {
        if (!keeper) co_return;
        const LookAtUserConfig& config = AnimationsConfig::Current().lookAtCameraConfig;
        keeper->lookInCamera = true;
        // The time for turning the head is added to the look itself.
        co_await GameYield::WaitFor(config.lookDuration.GetRandomValue() + config.headTurnTime);
        if (keeper) keeper->lookInCamera = false;
    }

    DoubleMergeContainerController* domes = nullptr;
    // Counted once in Prepare; line numbers run from 0 to one less.
    int speechCount = 0;
};

}  // namespace

COMPONENT(DoubleMergeContainerProgressBar)
COMPONENT(DoubleMergeContainerView)
WORLD_CONTROLLER(DoubleMergeFeedback)

}  // namespace Game
