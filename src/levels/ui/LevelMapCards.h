#pragma once

#include "economy/purchases/ui/ProductView.h"
#include "engine/ui/Image.h"
#include "levels/LevelMapData.h"
#include "levels/ui/ScoresStarsView.h"
#include "ui/elements/LocalFactory.h"
#include "ui/features/CustomButtonUiView.h"
#include "ui/features/UiEntityView.h"

namespace Game {

// One stretch of the voyage: a level's islet, with the route that leads to it and on.
class BaseLevelMapDialogCard : public UI::UiCompositeView<LevelMapDialogLevelData> {
public:
    Ref<RectTransform> cardTranform;
    Ref<SceneObject> islet;
    Ref<Image> routeIn, routeOut;
    Ref<Label> textLevelName;
    FIELDS(BaseLevelMapDialogCard, cardTranform, islet, routeIn, routeOut, textLevelName)

    int place = 0;                  // in the list; islets lie low and high in turn
    bool isLast = false;            // there the route ends
    std::function<void()> putBack;  // to the unused cards of its kind

    void OnLateUpdate() override;

protected:
    void OnSetData(LevelMapDialogLevelData& level) override;
    virtual bool IsLarge(const LevelMapDialogLevelData&) const { return false; }

private:
    void ShowIslet(const std::string& levelId);
    void ShowRoute(const LevelMapDialogLevelData& level);

    Ref<SceneObject> isletPicture;
};

class LevelMapDialogCardClosed : public BaseLevelMapDialogCard {
public:
    Ref<Button> seal;
    FIELDS(LevelMapDialogCardClosed, Inherited<BaseLevelMapDialogCard>(*this), seal)

private:
    void OnSetData(LevelMapDialogLevelData& level) override;
    void Subscribe() override;
};

// A level that can be played.
class LevelMapDialogCardOpenedBase : public BaseLevelMapDialogCard {
public:
    Ref<UI::CustomButtonUiView> buttonPlay;
    Ref<Label> textPrice;
    Ref<RectTransform> iconEnergy;  // where the spent energy flies
    Ref<SceneObject> cardPlayDecor;
    FIELDS(LevelMapDialogCardOpenedBase, Inherited<BaseLevelMapDialogCard>(*this), buttonPlay, textPrice, iconEnergy,
           cardPlayDecor)

    std::function<void(LevelMapDialogCardOpenedBase&)> onPlayClick;

protected:
    void Subscribe() override;
    void ShowPlayState(const LevelMapDialogLevelData& level, bool passed);
};

class LevelMapDialogCardWinsView : public Component {
public:
    Orvalib::LocalizationKey locKey;
    Ref<Label> textWins;
    Ref<SceneObject> separatorsContainer;
    Ref<RectTransform> barFill;
    Ref<UI::UiEntityView> rewardView;
    FIELDS(LevelMapDialogCardWinsView, locKey, textWins, separatorsContainer, barFill, rewardView)

    void Set(int current, int target, EntityType reward);

private:
    std::optional<UI::LocalFactory<UI::SimplePoolable>> separators;
};

class LevelMapDialogCardGuaranteedReward : public Component {
public:
    Ref<App::ProductView> productView;
    Ref<UI::UiEntityInfoView> entityInfoView;
    Ref<SceneObject> unlockedState, lockedState, storageIsFullLabel;
    FIELDS(LevelMapDialogCardGuaranteedReward, productView, entityInfoView, unlockedState, lockedState,
           storageIsFullLabel)

    // A locked one is a chest for which there is no place. Only one card of the map says so in words.
    void Set(const App::SharedReward& reward, bool locked, bool saysWhy);
};

// A reward of a card, with its number when there are several.
class LevelMapDialogCardRewardView : public Component {
public:
    Ref<UI::UiEntityView> rewardView;
    Ref<Label> textCount;
    FIELDS(LevelMapDialogCardRewardView, rewardView, textCount)

    void SetReward(EntityType type, int count);
};

class LevelMapDialogCardOpened : public LevelMapDialogCardOpenedBase {
public:
    Ref<Image> cardFrameBg, seal;
    Sprite cardFramePlay, cardFrameReplay, cardFrameTimeLevel3StagesWon, sealPlay, sealWon;
    Ref<LevelMapDialogCardGuaranteedReward> guaranteedRewardView;
    Ref<SceneObject> possibleRewardsContainer, highscoreView, guide, racesWon;
    Ref<Label> textHighscore;
    Ref<ScoresStarsView> stars;
    Ref<LevelMapDialogCardWinsView> winsView;
    FIELDS(LevelMapDialogCardOpened, Inherited<LevelMapDialogCardOpenedBase>(*this), cardFrameBg, seal, cardFramePlay,
           cardFrameReplay, cardFrameTimeLevel3StagesWon, sealPlay, sealWon, guaranteedRewardView,
           possibleRewardsContainer, highscoreView, guide, textHighscore, stars, winsView, racesWon)

    void Highlight(const LevelMapDialogSettings::CardsListSettings& settings);

private:
    void OnSetData(LevelMapDialogLevelData& level) override;
    bool IsLarge(const LevelMapDialogLevelData& level) const override;
    void ShowResult(const LevelMapDialogLevelData& level, bool passed);
};

// A time level with races left.
class TimeLevelMapDialogCardOpened : public LevelMapDialogCardOpenedBase {
    void OnSetData(LevelMapDialogLevelData& level) override;
};

}  // namespace Game
