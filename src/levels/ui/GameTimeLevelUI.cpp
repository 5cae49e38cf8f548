// The interface of a time level: its countdown on the HUD, and the dialogs around a race.

#include "app/localization/TimeFormat.h"
#include "economy/market/MarketManager.h"
#include "economy/market/ui/MarketDialog.h"
#include "economy/purchases/MarketProduct.h"
#include "engine/ui/Slider.h"
#include "game/data/AnimationsConfig.h"
#include "game/quests/ui/QuestHUDView.h"
#include "levels/GameTimeLevelController.h"
#include "levels/ui/GameLevelUI.h"
#include "levels/ui/TimeLevelDialogs.h"

using namespace App;

namespace Game {
namespace {

std::string WholeSeconds(float seconds) {
    return TimeFormat::TimeDelta(std::max(0, static_cast<int>(seconds)) * 1000ll);
}

class GameTimeLevelUI : public GameLevelUIBase {
public:
    Ref<Label> timeValueText;
    Ref<Slider> fillSlider;
    Ref<UI::UiViewEffect> uiViewEffect;  // on which the tooltip hangs when time runs low
    Ref<Image> fillImage;
    Sprite fillGreenSprite, fillYellowSprite, fillRedSprite;
    FIELDS(GameTimeLevelUI, Inherited<BaseGameUI>(*this), timeValueText, fillSlider, uiViewEffect, fillImage,
           fillGreenSprite, fillYellowSprite, fillRedSprite)

private:
    GameTimeLevelController& Level() const { return dynamic_cast<GameTimeLevelController&>(*level); }
    const TimerController& Timer() const { return Level().Timer(); }
    static const TimeLevelsConfig& Config() { return AnimationsConfig::Current().timeLevelsConfig; }

    Routine GreetingAnimationCoroutine() override {
        whileInLevel += Level().TimeIsUpEvent.Subscribe([this] { StartRoutine(LevelFailureCoroutine()); });
        StartRoutine(ShowTimer());
        if (QuestHUDView* quests = QuestHUDView::Current())
            quests->SetChainFilter(std::string(GameLevelControllerBase::MAIN_QUEST_CHAIN));
        if (level->Reset()) co_await Show<TimeLevelGoalDialog>({level->Goal(), WholeSeconds(Timer().LevelDuration())});
        SetHudFilter(HUD_FILTER);
        co_await Show<TimeLevelsGoalTimerDialog>();
        level->EnableLevel();
        StartRoutine(TooltipRoutine());
    }

    // The notice asks nothing, so it opens under a busy hand, too. Time that was bought has made the level active
    // again.
    Routine LevelFailureCoroutine() {
        co_await AppManager::dialogManager->Ask<TimeIsUpDialog>({}, UI::Above);
        if (co_await Show<TimeLevelBuyTimeDialog>({&level->Config()}) != true) Level().GiveUp();
    }

    Routine LevelEndingCoroutine() override {
        co_await level->FillEmptyCellsWithRandomStuff();
        if (const SharedReward reward = Level().StageReward())
            co_await Show<TimeLevelRewardDialog>(
                {reward, WholeSeconds(Timer().LevelDuration() - Timer().CurrentTimer())});
        level->ExitLevel();
    }

    // A red timer beats once a second.
    Routine ShowTimer() {
        for (std::optional<int> shown;; co_await NextFrame()) {
            const TimerController& timer = Timer();
            const float percent = timer.CurrentValueInPercents();
            const bool red = percent <= Config().redTimerValueTreshold;
            if (timer.LevelDuration() != 0)
                fillSlider->SetNormalizedValue(timer.CurrentTimer() / timer.LevelDuration());
            if (red) fillImage->sprite = fillRedSprite;
            else fillImage->sprite = percent <= Config().yellowTimerValueTreshold ? fillYellowSprite : fillGreenSprite;

            const int seconds = static_cast<int>(timer.CurrentTimer());
            if (std::exchange(shown, seconds) == seconds) continue;
            timeValueText->SetText(WholeSeconds(timer.CurrentTimer()));
            if (red) UI::EffectOf(fillSlider->Object()).PlaySplash();
        }
    }

    // Once in a run it points to the first thing that the market has for this level, until the player has looked there.
    Routine TooltipRoutine() {
        const auto isTimeLow = [this] { return Timer().CurrentValueInPercents() <= Config().showTooltipTreshold; };
        if (isTimeLow()) co_return;
        co_await Until(isTimeLow);
        const ProductSet* shelf = AppManager::marketManager->TryGetProductSet(ProductSet::TIME_LEVEL);
        const auto forSale = shelf ? shelf->AvailableProducts() : std::vector<MarketProduct*>();
        const auto inStock = std::ranges::find_if(forSale, &MarketProduct::IsRefillableInStock);
        if (inStock == forSale.end()) co_return;
        uiViewEffect->ShowTooltip({(*inStock)->PreviewEntityType()}, this);
        co_await Until([] { return AppManager::dialogManager->IsShown<MarketDialog>(); });
        uiViewEffect->HideTooltip(this);
    }
};

}  // namespace

COMPONENT(GameTimeLevelUI)

}  // namespace Game
