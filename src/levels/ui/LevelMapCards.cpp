#include "levels/ui/LevelMapCards.h"

#include "app/localization/TimeFormat.h"
#include "engine/data/Text.h"
#include "engine/render/Screen.h"
#include "game/core/view/EntityViewAnimation.h"
#include "game/designs/GameLevelConfig.h"
#include "game/stage/LevelsLocalizationData.h"
#include "game/views/sound/SoundManager.h"
#include "levels/ui/TimeLevelDialogs.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/features/Highlights.h"

using namespace App;
using namespace Game::LevelsLocalizationData;
using Orvalib::Loc;
using LevelData = Game::LevelMapDialogLevelData;
using LevelType = Game::LevelMapDialogLevelType;

namespace Game {
namespace {

// How high an islet lies, and the piece of the route that leads there from the height at which cards meet.
struct Lane {
    float height;
    const char* route;
    float routeMiddle, routeHeight;
};
constexpr Lane low{16, "ui-map-route-low", 36, 64}, high{112, "ui-map-route-high", 84, 80},
    deep{-176, "ui-map-route-deep", -60, 256};

constexpr float actualLevelScale = 1.15f, actualLevelLift = 32;
constexpr Color sailedRoute{1, 0.88f, 0.4f, 1}, comingRoute{1, 1, 1, 0.82f};
constexpr Color playRim{0.54f, 0.27f, 0.06f, 1}, wonRim{0.14f, 0.36f, 0.23f, 1};

// A time level has two names with a comma between them: one for its races, and one for afterwards.
std::string NamePiece(const LevelData& level, std::size_t piece) {
    const std::string name = Loc::Str(level.levelName);
    const std::vector<std::string_view> pieces = Split(name, ',');
    return piece < pieces.size() ? std::string(pieces[piece]) : name;
}

bool HasWonAllRaces(const LevelData& level) { return level.stageWins == GameLevelConfig::MAX_TIME_LEVEL_COMPLETIONS; }

// One race of a time level: its reward, and whether it is won, next or still to come.
class TimeLevelRewardView : public UI::UiViewWithData<LevelData> {
public:
    int rewardStageIndex = 0;
    Ref<UI::UiEntityView> rewardView;
    Ref<Label> rewardLevelText, winCountText;
    Ref<SceneObject> won;
    Ref<Image> plate;
    Sprite wonPlate, nextPlate, laterPlate;
    FIELDS(TimeLevelRewardView, rewardStageIndex, rewardView, rewardLevelText, Optional(winCountText), won, plate,
           wonPlate, nextPlate, laterPlate)

private:
    void OnSetData(LevelData& level) override {
        const SharedReward& reward = level.stageRewards.at(rewardStageIndex);
        rewardView->SetEntity(reward ? reward->entity : EntityType());
        rewardLevelText->SetText(reward ? RewardLevelText(reward->entity) : "");
        if (winCountText) winCountText->SetText(Loc::Str(LOC_REWARD_VIEW_WINS, rewardStageIndex + 1));
        won->SetActive(rewardStageIndex < level.stageWins);
        if (rewardStageIndex < level.stageWins) plate->sprite = wonPlate;
        else plate->sprite = rewardStageIndex == level.stageWins ? nextPlate : laterPlate;
    }
};

}  // namespace

COMPONENT(LevelMapDialogCardClosed)
COMPONENT(LevelMapDialogCardOpened)
COMPONENT(TimeLevelMapDialogCardOpened)
COMPONENT(LevelMapDialogCardWinsView)
COMPONENT(LevelMapDialogCardGuaranteedReward)
COMPONENT(LevelMapDialogCardRewardView)
COMPONENT(TimeLevelRewardView)

// A time level shares its number with the level that follows, so it has a stopwatch instead, and later a check mark.
BINDER(LevelNumberView, [](Label& label, const LevelData& level) {
    label.SetText(level.timers.empty() ? std::to_string(level.levelNumber) : "");
})

BINDER(LevelTimerView, [](Label& label, const LevelData& level) {
    if (level.stageWins >= std::ssize(level.timers))
        throw std::invalid_argument("Stage wins count greater then timers count");
    label.SetText(TimeFormat::TimeDelta(static_cast<std::int64_t>(level.timers[level.stageWins]) * 1000));
})

// ---- Every card ----

void BaseLevelMapDialogCard::OnSetData(LevelData& level) {
    UiCompositeView::OnSetData(level);
    Object().name = level.config->id;
    ShowIslet(level.config->id);
    ShowRoute(level);
}

// A name fades away before the edge of the screen cuts it.
void BaseLevelMapDialogCard::OnLateUpdate() {
    constexpr float fadingPixels = 3;
    RectTransform& place = textLevelName->Rectangle();
    const Rect letters = textLevelName->Layout().Bounds(), screen = Screen::Current().Area();
    const auto edge = [&](float x) { return place.ScreenPoint(place.LocalRect().min + Vector2(x, 0)).x; };
    const float room = std::min(edge(letters.min.x) - screen.min.x, screen.max.x - edge(letters.max.x));
    Ref(textLevelName->Object().Get<CanvasGroup>())->alpha = Clamp01(room / fadingPixels);
}

void BaseLevelMapDialogCard::ShowIslet(const std::string& levelId) {
    const Template* own = Template::Find("LevelMapIslet_" + levelId);
    if (isletPicture) isletPicture->Destroy();
    isletPicture = &(own ? *own : Template::Get("LevelMapIslet")).Instantiate(*islet);
}

// Cards lie low and high in turn. The enlarged card always lies low, so that it stays below the horizon.
void BaseLevelMapDialogCard::ShowRoute(const LevelData& level) {
    const bool large = IsLarge(level);
    const Lane& lane = place % 2 == 1 && !large ? high : level.IsOpened() ? low : deep;
    cardTranform->anchoredPosition.y = lane.height + (large ? actualLevelLift : 0);
    cardTranform->Object().localScale = large ? Vector3(actualLevelScale, actualLevelScale, 1) : Vector3(1);
    for (Image* route : {routeIn.Get(), routeOut.Get()}) {
        route->sprite = Sprite(lane.route);
        route->Rectangle().anchoredPosition.y = lane.routeMiddle;
        route->Rectangle().sizeDelta.y = lane.routeHeight;
    }
    routeOut->Object().SetActive(!isLast);
    routeIn->color = level.IsOpened() ? sailedRoute : comingRoute;
    routeOut->color = level.IsOpened() && !large ? sailedRoute : comingRoute;
}

void LevelMapDialogCardClosed::OnSetData(LevelData& level) {
    BaseLevelMapDialogCard::OnSetData(level);
    textLevelName->SetText(Loc::Str(level.levelName));
}

void LevelMapDialogCardClosed::Subscribe() {
    whileEnabled += seal->RefusedEvent.Subscribe([] { SoundManager::playSfx(Sfx::ui_button_click); });
}

// ---- Those that can be played ----

void LevelMapDialogCardOpenedBase::Subscribe() {
    whileEnabled += buttonPlay->Btn().ClickEvent.Subscribe([this] { onPlayClick(*this); });
}

void LevelMapDialogCardOpenedBase::ShowPlayState(const LevelData& level, bool passed) {
    buttonPlay->SetLabel(Loc::Str(level.isInProgress ? LOC_CONTINUE : passed ? LOC_REPLAY : LOC_PLAY));
    // The replay button is blue: the coral of `negative` is kept for buttons that give something up.
    buttonPlay->SetColor(passed && !level.isInProgress ? UI::UiColorCode::navigate : UI::UiColorCode::positive);
    textPrice->SetText(std::to_string(level.price.IntValue()));
    const bool costs = !level.isInProgress && level.price.IntValue() > 0;
    textPrice->Object().SetActive(costs);
    iconEnergy->Object().SetActive(costs);
    buttonPlay->Btn().GetButton().costs = costs;
    cardPlayDecor->SetActive(!passed);
}

void LevelMapDialogCardWinsView::Set(int current, int target, EntityType reward) {
    textWins->SetText(Loc::Str(locKey, current, target));
    if (!separators) separators.emplace(*separatorsContainer);
    separators->RemoveAll();
    for (int wins = 1; wins < target; ++wins) {
        Anchors& anchors = RectTransform::Require(separators->Create().Object()).anchors;
        anchors.min.x = anchors.max.x = static_cast<float>(wins) / target;
    }
    barFill->Object().SetActive(current > 0);
    if (current > 0) barFill->anchors.max.x = static_cast<float>(current) / target;
    rewardView->SetEntity(reward);
}

void LevelMapDialogCardGuaranteedReward::Set(const SharedReward& reward, bool locked, bool saysWhy) {
    productView->SetData(reward);
    entityInfoView->SetLocked(locked, UI::UiEntityInfoView::StyleType::Translucent);
    unlockedState->SetActive(!locked || !saysWhy);
    lockedState->SetActive(locked);
    storageIsFullLabel->SetActive(saysWhy);
}

void LevelMapDialogCardRewardView::SetReward(EntityType type, int count) {
    rewardView->SetEntity(type);
    textCount->Object().SetActive(count > 1);
    textCount->SetText(fmt::format("x{}", count));
}

bool LevelMapDialogCardOpened::IsLarge(const LevelData& level) const { return level.type == LevelType::Actual; }

void LevelMapDialogCardOpened::OnSetData(LevelData& level) {
    LevelMapDialogCardOpenedBase::OnSetData(level);
    const bool passed = level.type == LevelType::Passed;
    textLevelName->SetText(NamePiece(level, 1));
    ShowPlayState(level, passed);
    ShowResult(level, passed);
    racesWon->SetActive(HasWonAllRaces(level));
    if (HasWonAllRaces(level)) cardFrameBg->sprite = cardFrameTimeLevel3StagesWon;
    else cardFrameBg->sprite = passed ? cardFrameReplay : cardFramePlay;

    guaranteedRewardView->Set(level.guaranteedReward, !level.guaranteedRewardAvailable,
                              level.type == LevelType::Actual);
    winsView->Set(level.currentWins, level.targetWins, level.winsReward);
    UI::FillList(*possibleRewardsContainer,
                 std::vector<std::shared_ptr<IProduct>>(level.possibleRewards.begin(), level.possibleRewards.end()));
}

void LevelMapDialogCardOpened::ShowResult(const LevelData& level, bool passed) {
    cardPlayDecor->SetActive(!passed);
    guide->SetActive(!passed);
    seal->sprite = passed ? sealWon : sealPlay;
    Ref(seal->Object().FirstInTree<Label>())->style.outlineColor = passed ? wonRim : playRim;
    Ref(buttonPlay->Feature<UI::ImageFlareEffect>())->SetPlaying(!passed);
    highscoreView->SetActive(passed && level.highscore > 0);
    textHighscore->SetText(fmt::format("{} {}", Loc::Str("level_map_dialog_highscore"), level.highscore));
    stars->Object().SetActive(passed);
    stars->SetStars(level.stars);
}

void LevelMapDialogCardOpened::Highlight(const LevelMapDialogSettings::CardsListSettings& settings) {
    if (settings.highlightGuaranteedReward)
        guaranteedRewardView->entityInfoView->entityView->PlayAnimation(EntityViewAnimationSplash());
    if (settings.highlightPossibleReward)
        for (auto* reward : possibleRewardsContainer->GetInTree<UI::UiEntityView>())
            reward->PlayAnimation(EntityViewAnimationSplash());
}

void TimeLevelMapDialogCardOpened::OnSetData(LevelData& level) {
    LevelMapDialogCardOpenedBase::OnSetData(level);
    textLevelName->SetText(NamePiece(level, 0));
    ShowPlayState(level, level.stageWins > 0);
    cardPlayDecor->SetActive(level.stageWins == 0 && level.type == LevelType::Actual);
}

}  // namespace Game
