#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/ParticleSystem.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "framework/localization/Loc.h"
#include "game/data/AnimationsConfig.h"
#include "game/land/MistController.h"
#include "game/touch/Collider2D.h"
#include "game/views/EntityRenderingController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/ground/MistDrawer.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

const Symbol shownFlag = "Shown", barFlag = "Bar", resumedFlag = "Resumed", refusedTrigger = "Refused";

// The lock over a mist that is offered, with a bar that tells how far the keepers' power is. When that is enough, the
// bar goes and the lock springs open; until then it only rattles at a tap, and a wave runs through the mist.
class MistGeneratorView : public GameEntityViewComponent, public IUpdatable {
public:
    Orvalib::LocalizationKey progressBarKey;  // {0} the life force, {1} what the mist asks
    Ref<Label> progressLabel;
    Ref<Slider> progressBar;
    Ref<SceneObject> lockIcon;
    Ref<SpriteRenderer> plate;  // behind the lock, in the tint of its mist
    std::vector<Ref<SceneObject>> ordinaryIcons, premiumIcons;
    Ref<ParticleSystem> light;  // breaks through when the mist begins to clear
    FIELDS(MistGeneratorView, progressBarKey, progressLabel, progressBar, lockIcon, plate, ordinaryIcons, premiumIcons,
           light)

    void CheckAssertions() const override {
        if (!progressLabel || !progressBar || !lockIcon || !light) throw DataError("a part of its lock is missing");
    }

    void Subscribe() override {
        whileShown += Mists().ClearingStartedEvent.Subscribe([this](const std::string& name, Cell first) {
            if (!Target() || Target()->name != name) return;
            light->Play();
            SoundManager::playSfx(Sfx::sfx_terrain_open_start, Vector3(first));
        });
        whileShown += Mists().RefusedEvent.Subscribe([this](const MistGenerator& mist, Cell cell) {
            if (&mist == Target()) refusedAt = cell;
        });
    }

    void OnWorldUpdate() override {
        const MistGenerator* mist = Target();
        if (!mist) return;
        const bool offered = mist->isVisible && !mist->opened && !mist->HasGate();
        if (offered != shown) Show(*mist, offered);
        justLoaded = false;
        if (refusedAt && !Mists().IsDialogOpenEvent.Invoke(true)) Rattle(*mist);
        if (!shown || Force(*mist) == currentValue || Mists().pauseAnimations) return;

        currentValue = Force(*mist);
        const MistBarAnimation& animation = AnimationsConfig::Current().mistBarAnimation;
        tween.Kill();
        tween = Tween::Value(*this, progressBar->Value(), static_cast<float>(currentValue), animation.duration,
                             [this](float value) { DrawValues(value); })
                    .SetEase(animation.ease)
                    .OnComplete([this] { ShowBarIfNeeded(); });
    }

private:
    static MistController& Mists() { return *GameManager::current->mistController; }
    static int Force(const MistGenerator& mist) { return std::min(mist.removeForce, mist.power); }
    MistGenerator* Target() const { return gameEntity ? gameEntity->Get<MistGenerator>() : nullptr; }

    void OnInit(GameEntity& entity) override {
        shown = false;
        refusedAt.reset();
        justLoaded = true;
        GameManager::current->Get<EntityRenderingController>()->SetSortingOffset(entity,
                                                                                 1);  // over what stands on its cell
        RequireComponent<Collider2D>().SetEnabled(false);
        if (MistGenerator* mist = Target()) mist->iconOffset = lockIcon->Position() - entity.WorldPosition();
    }

    void Show(const MistGenerator& mist, bool show) {
        shown = show;
        tween.Kill();
        entityAnimator->SetBool(shownFlag, shown);
        entityAnimator->SetBool(resumedFlag, justLoaded);
        RequireComponent<Collider2D>().SetEnabled(shown);
        if (!shown) return;
        if (MistDrawer* drawer = MistDrawer::Current()) {
            drawer->SetOffered(mist.name);
            plate->color = drawer->TintOf(mist.name);
        }
        for (const Ref<SceneObject>& icon : ordinaryIcons) icon->SetActive(!mist.premium);
        for (const Ref<SceneObject>& icon : premiumIcons) icon->SetActive(mist.premium);
        progressBar->maxValue = static_cast<float>(mist.power);
        currentValue = Force(mist);
        DrawValues(static_cast<float>(currentValue));
        ShowBarIfNeeded();
    }

    void Rattle(const MistGenerator& mist) {
        const Cell cell = *std::exchange(refusedAt, {});
        if (shown) entityAnimator->Trigger(refusedTrigger);
        SoundManager::playSfx(Sfx::sfx_wrong, Vector3(cell));
        if (MistDrawer* drawer = MistDrawer::Current()) drawer->Ripple(mist.name, cell);
    }

    void DrawValues(float value) const {
        progressBar->SetValue(value);
        progressLabel->SetText(
            Orvalib::Loc::Str(progressBarKey, static_cast<int>(value), static_cast<int>(progressBar->maxValue)));
    }

    // A premium mist that is not on sale keeps its lock closed.
    void ShowBarIfNeeded() const { entityAnimator->SetBool(barFlag, Target() && !Target()->IsOverpowered()); }

    bool shown = false;
    bool justLoaded = false;        // a lock that was open at the last visit does not spring and ring again
    std::optional<Cell> refusedAt;  // the rattle waits until the mist's dialog has closed, which would hide it
    int currentValue = 0;
    Tween tween;
};

COMPONENT(MistGeneratorView)

}  // namespace
}  // namespace Game
