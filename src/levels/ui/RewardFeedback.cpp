#include "framework/localization/Loc.h"
#include "game/camera/CameraController.h"
#include "game/data/EntityDescription.h"
#include "game/land/HealPowerController.h"
#include "game/merge/MergeComboController.h"
#include "game/merge/MergeController.h"
#include "game/merge/ScoreController.h"
#include "game/touch/PickController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/effects/FxController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/sound/SoundManager.h"
#include "levels/GameLevelControllers.h"
#include "levels/GardenController.h"

namespace Game {
namespace {

// Shows what the player gains on the board: the drops of a merge, points, combos and orbs with rewards.
class RewardFeedback : public BaseGameController {
public:
    void Prepare() override {
        MergeController& merges = *manager->mergeController;
        untilDisposed += merges.DropsAppearedEvent.Subscribe([this](const MergeSpawnResult& drops) { Greet(drops); });
        untilDisposed += merges.MainDropPlacedEvent.Subscribe(
            [this](GameEntity& drop) { manager->fxController->ShowFx(GameFxType::merge_drop, drop); });
        untilDisposed += manager->Get<ScoreController>()->PointsEarnedEvent.Subscribe(
            [this](int points, Vector3 position) { ShowPoints(points, position); });
        untilDisposed += manager->Get<MergeComboController>()->ComboGrewEvent.Subscribe([this](int level, Cell cell) {
            manager->Get<GameCellLabelsController>()->ShowLabel(GameLabel::mergeComboText, cell,
                                                                Orvalib::Loc::Str("combotext_title", level + 1));
        });
        // The dew of one star comes down on several cells.
        untilDisposed += manager->healPowerController->SuperDryHitEvent.Subscribe([this](Cell cell) {
            GameCellLabelsController& labels = *manager->Get<GameCellLabelsController>();
            if (!labels.IsShownNear(cell, GameLabel::superDry)) labels.ShowLabel(GameLabel::superDry, cell);
        });
        untilDisposed += manager->Get<PickController>()->EntityTapEvent.Subscribe([this](GameEntity& entity) {
            if (GameLevelController::Current() && entity.description.chainType == EntityChainId("PurpleStars"))
                manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::comesHome, entity);
        });
        untilDisposed +=
            GardenController::RewardOrbEvent.Subscribe([this](GameEntity& orb) { PresentBroughtHome(orb); });
    }

private:
    // The orb lies in the middle of the garden. The player may have left elsewhere, or where buttons would cover it.
    void PresentBroughtHome(GameEntity& orb) const {
        manager->fxController->ShowFx(GameFxType::appearance_epic, orb);
        SoundManager::playSfx(Sfx::sfx_star_drop);
        GameStageController::CurrentCamera()->Show(orb.GetCell());
    }

    void Greet(const MergeSpawnResult& drops) const {
        for (GameEntity* drop : drops.bonusDrop)
            manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::bonus, *drop);
        for (GameEntity* drop : drops.fullDrop)
            if (drop->description.category == EntityCategory::Creature)
                manager->fxController->ShowFx(GameFxType::appearance_epic, *drop);
    }

    void ShowPoints(int points, Vector3 position) const {
        CustomFxController* effects = manager->Get<CustomFxController>();
        ScoreFx* fx = effects->Create<ScoreFx>();
        if (!fx) return;
        fx->SetText(fmt::format("+{}", points));
        fx->OnComplete([effects, fx] { effects->Remove(*fx); });
        fx->Play(position);
    }
};

}  // namespace

WORLD_CONTROLLER(RewardFeedback)

}  // namespace Game
