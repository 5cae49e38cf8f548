#include "app/AppManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "events/EventSystems.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "events/ui/EventViews.h"
#include "game/views/sound/SoundManager.h"

namespace App {

// The festival on its widget: the next stage, the way there, and in the garden whether a gift waits.
class BattlePassProgressView : public EventStateView {
public:
    Ref<Label> nextStageNumber;
    Ref<Slider> slider;
    std::vector<Ref<SceneObject>> claimMarks;
    Ref<ClipPlayer> lightUp;
    FIELDS(BattlePassProgressView, nextStageNumber, slider, claimMarks, lightUp)

private:
    void Subscribe() override {
        const auto refresh = [this](auto&&...) { Refresh(); };
        whileEnabled += AppManager::eventExperience->ExperienceChangeEvent.Subscribe(refresh);
        whileEnabled += AppManager::battlePass->RewardClaimEvent.Subscribe(refresh);
        whileEnabled += AppManager::battlePass->PremiumBoughtEvent.Subscribe(refresh);
        whileEnabled += AppManager::battlePass->StageChangeEvent.Subscribe([this](const std::string& id) {
            if (!Data() || Data()->GetId() != id) return;
            lightUp->Play();
            Game::SoundManager::playSfx(Game::Sfx::ui_lvl_points_end, true);
        });
        Refresh();
    }

    void UpdateView(LiveEvent& event) override {
        const BattlePassManager& pass = *AppManager::battlePass;
        const std::string& id = event.GetId();
        nextStageNumber->SetText(std::to_string(std::min(pass.GetCurrentStage(id) + 1, pass.GetMaxStage(id))));
        slider->SetNormalizedValue(pass.GetStageNormalizedProgress(id));
        const bool isOpen = event.IsIn(EventStateId::Active) || event.IsPausedIn(EventStateId::Active);
        const bool claimable = isOpen && IsPlayerIn(Game::GameLevelType::Garden) && pass.IsClaimableRewardExist(id);
        for (const Ref<SceneObject>& mark : claimMarks) mark->SetActive(claimable);
    }
};

COMPONENT(BattlePassProgressView)

}  // namespace App
