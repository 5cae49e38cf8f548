#pragma once

#include "engine/animation/Curve.h"
#include "engine/content/AssetName.h"
#include "engine/render/Look.h"
#include "framework/utils/Ranges.h"

// The timings, curves and sizes of the game's animations, as content/tuning.yaml sets them. Times are seconds, angles
// degrees.
namespace Game {

struct TweenConfig {
    float duration = 0;
    Curve ease;
    FIELDS(TweenConfig, duration, ease)
};
using AppearInContainer = TweenConfig;
using MistBarAnimation = TweenConfig;

// ---- Entities ----

struct FloatTweenConfig : TweenConfig {
    float value = 1;
    FIELDS(FloatTweenConfig, Inherited<TweenConfig>(*this), value)
};

struct EntityCreationAnimation : TweenConfig {
    Vector3 startScale{};
    TweenConfig shadowAnimation;
    float shadowAnimationDelay = 0;
    FIELDS(EntityCreationAnimation, Inherited<TweenConfig>(*this), startScale, shadowAnimation, shadowAnimationDelay)
};

struct EntityDisappearCommonAnimation : TweenConfig {
    TweenConfig shadowAnimation;
    float entityAnimationDelay = 0;
    FIELDS(EntityDisappearCommonAnimation, Inherited<TweenConfig>(*this), shadowAnimation, entityAnimationDelay)
};

struct BoughtAnimationConfig {
    float duration = 0;
    Curve yCurve, scaleXCurve, scaleYCurve;
    float startAltitude = 0;
    FIELDS(BoughtAnimationConfig, duration, yCurve, scaleXCurve, scaleYCurve, startAltitude)
};

struct DropAnimationConfig {
    float duration = 1;
    Curve yEase, scaleEase, GroundMoveEase;
    FIELDS(DropAnimationConfig, duration, yEase, scaleEase, GroundMoveEase)
};

// Things hop out of a chest, one after another.
struct SpillAnimation {
    float delay = 0, gap = 0, mostDelay = 0;  // of the first, between two, and what all gaps together never pass
    Vector3 mouth{};                          // where they start, from the foot of the chest
    float duration = 0, height = 0, landing = 0;
    Curve scale, squash;  // over the flight, and over the landing
    FIELDS(SpillAnimation, delay, gap, mostDelay, mouth, duration, height, landing, scale, squash)
};

struct EntityMaterialConfig {
    Look superDryMaterial, lockedMaterial, aboveMistMaterial, unlockedMaterial, lockedMarketCardMaterial;
    float grayscale = 0;
    Color color;
    FIELDS(EntityMaterialConfig, superDryMaterial, lockedMaterial, aboveMistMaterial, unlockedMaterial,
           lockedMarketCardMaterial, grayscale, color)
};

struct EggShake {
    int minSecondsInterval = 0, maxSecondsInterval = 0;
    FIELDS(EggShake, minSecondsInterval, maxSecondsInterval)
};

struct ExhaustibleResourceViewConfig {
    Curve scaleByResourceLeft;
    FIELDS(ExhaustibleResourceViewConfig, scaleByResourceLeft)
};

struct StorageAttentionViewConfig {
    float minAttentionTime = 0, maxAttentionTime = 0, minTimeWithoutAttention = 0, maxTimeWithoutAttention = 0;

    float GetAttentionTime() const;
    float GetTimeWithoutAttention() const;

    FIELDS(StorageAttentionViewConfig, minAttentionTime, maxAttentionTime, minTimeWithoutAttention,
           maxTimeWithoutAttention)
};

struct RainAnimationConfig {
    float rainAnimationDuration = 1.5f;
    FIELDS(RainAnimationConfig, rainAnimationDuration)
};

struct ProgressBarAnimation {
    float fillDuration = 1;
    Curve ease;
    float fadeOutDuration = 0, delayBeforeFadeOut = 0, showFadeOutDuration = 0, showByTapDuration = 0;
    FIELDS(ProgressBarAnimation, fillDuration, ease, fadeOutDuration, delayBeforeFadeOut, showFadeOutDuration,
           showByTapDuration)
};

// ---- Merging ----

struct MoveToRootConfig {
    float duration = 0;
    Curve moveCurve;
    FIELDS(MoveToRootConfig, duration, moveCurve)
};

struct MergeAnimationConfig {
    float delayBefore = 0.2f;
    MoveToRootConfig moveToRoot;
    bool lookToRoot = false;
    FIELDS(MergeAnimationConfig, delayBefore, moveToRoot, lookToRoot)
};

struct PhantomAnimation {
    TweenConfig moveTween, alphaTween;
    float waitBetweenMoves = 0, waitBeforeAnimation = 0;
    FIELDS(PhantomAnimation, moveTween, alphaTween, waitBetweenMoves, waitBeforeAnimation)
};

struct DoubleMergeLabelsKeepers {
    Orvalib::FloatRange duration, durationBetweenMessages;
    FIELDS(DoubleMergeLabelsKeepers, duration, durationBetweenMessages)
};

// ---- Keepers ----

struct Rotation3dSettings {
    float angleLimitMin = -130, angleLimitMax = 130, angleCorrection = 40;
    FIELDS(Rotation3dSettings, angleLimitMin, angleLimitMax, angleCorrection)
};

struct LookAtUserConfig {
    Orvalib::FloatRange lookDuration, inerval;
    float headTurnTime = 0.5f;
    int maxAngle = 60;
    FIELDS(LookAtUserConfig, lookDuration, inerval, headTurnTime, maxAngle)
};

struct CreatureJobConfig {
    Vector2 workPositionOffset{};
    FIELDS(CreatureJobConfig, workPositionOffset)
};

struct MoveToRestConfig {
    float MoveToRestPlaceGap = 0.5f;
    FIELDS(MoveToRestConfig, MoveToRestPlaceGap)
};

struct AlarmClockAnimationConfig {
    float delayBeforeCreateProjectile = 0, projectileSpeed = 0;
    FIELDS(AlarmClockAnimationConfig, delayBeforeCreateProjectile, projectileSpeed)
};

struct ButterflyAnimationConfig {
    float speed = 0, minDistanceToTarget = 0, cyclingDuration = 0, delayBeforeTargetFx = 0, delayBeforeTargetAction = 0;
    FIELDS(ButterflyAnimationConfig, speed, minDistanceToTarget, cyclingDuration, delayBeforeTargetFx,
           delayBeforeTargetAction)
};

// ---- The land ----

struct HealPowerAnimationConfig {
    float altitude = 0, accurancy = 0, speed = 0, angularSpeedMin = 0.01f, angularSpeedMax = 0.1f, startAngleRange = 45;
    FIELDS(HealPowerAnimationConfig, altitude, accurancy, speed, angularSpeedMin, angularSpeedMax, startAngleRange)
};

struct MistRemoverConfig {
    float gap = 0.2f;  // from one cell to the next
    FIELDS(MistRemoverConfig, gap)
};

struct KeyObjectRewardAnimation {
    float delayBeforeAnimationStart = 0.7f, delayBeforeSpawn = 0.5f;
    Vector3 initialScale{0.3f};
    float scaleDuration = 0.5f, moveDuration = 1;
    Curve nextRewardMoveAcceleration;
    float curveLength = 0.5f, minimumMoveDuration = 0.35f;
    FIELDS(KeyObjectRewardAnimation, delayBeforeAnimationStart, delayBeforeSpawn, initialScale, scaleDuration,
           moveDuration, nextRewardMoveAcceleration, curveLength, minimumMoveDuration)
};

struct TerritoryRestoreAnimation {
    float messageDelay = 2;
    FIELDS(TerritoryRestoreAnimation, messageDelay)
};

// ---- The camera ----

struct CameraShakeAnimation {
    float duration = 1, amplitude = 1;
    Curve curveY;
    FIELDS(CameraShakeAnimation, duration, amplitude, curveY)
};

struct MovementAnimation {
    float duration = 0;
    Curve xCurve, yCurve, zoomCurve;
    FIELDS(MovementAnimation, duration, xCurve, yCurve, zoomCurve)
};

// ---- The interface ----

struct CurrencyAnimationConfig {
    int maximumFXMotions = 10;
    TemplateName motionPrefab;
    float motionSpeed = 1;
    Curve speedCurve, motionScaleCurve;
    float motionGap = 0.1f, waitBeforeFirstMove = 0.2f;
    Curve motionGapCurve;
    TemplateName destroyPrefab;
    float motionScale = 200;
    std::string currencyAnimationType;
    FIELDS(CurrencyAnimationConfig, maximumFXMotions, motionPrefab, motionSpeed, speedCurve, motionScaleCurve,
           motionGap, waitBeforeFirstMove, motionGapCurve, destroyPrefab, motionScale, currencyAnimationType)
};
using CurrenciesAnimationConfig = OrderedMap<std::string, CurrencyAnimationConfig>;

struct CurrencySpendAnimationConfig {
    TemplateName motionPrefab;
    float motionSpeed = 2600;
    Curve speedCurve, motionScaleCurve;
    float motionGapMax = 0.2f, waitBeforeFirstMove = 0.2f;
    Curve motionGapCurve;
    float motionScale = 140, delayAfter = 0.2f, timeConstraint = 2;
    FIELDS(CurrencySpendAnimationConfig, motionPrefab, motionSpeed, speedCurve, motionScaleCurve, motionGapMax,
           waitBeforeFirstMove, motionGapCurve, motionScale, delayAfter, timeConstraint)
};
using CurrenciesSpendAnimationConfig = OrderedMap<std::string, CurrencySpendAnimationConfig>;

struct CustomLayoutAnimationConfig {
    float duration = 0.5f;
    Curve easing;
    FIELDS(CustomLayoutAnimationConfig, duration, easing)
};

struct HUDHideAnimationConfig {
    float duration = 0;
    Curve showEasing, hideEasing;
    FIELDS(HUDHideAnimationConfig, duration, showEasing, hideEasing)
};

struct DiscoverNewEntityWikiAnimation {
    float delayBeforeAnimation = 0;
    TweenConfig xTween, yTween;
    FIELDS(DiscoverNewEntityWikiAnimation, delayBeforeAnimation, xTween, yTween)
};

struct DragonBookBuyEgg {
    float gapBetweenCardAnimation = 0.3f;
    FIELDS(DragonBookBuyEgg, gapBetweenCardAnimation)
};

struct FlyChestAnimation {
    float animationDelay = 0, animationDuration = 1.5f;
    Curve moveXCurve, moveYCurve;
    Vector2 scaleVector{};
    float scaleToZeroDuration = 0.7f;
    FIELDS(FlyChestAnimation, animationDelay, animationDuration, moveXCurve, moveYCurve, scaleVector,
           scaleToZeroDuration)
};

struct GoalAnimation {
    float arrowDuration = 0, arrowDelay = 0, narrativeDelay = 0, tooltipDelay = 0, arrowHealedDuration = 0;
    int keepersCount = 0;
    FIELDS(GoalAnimation, arrowDuration, arrowDelay, narrativeDelay, tooltipDelay, arrowHealedDuration, keepersCount)
};

struct IntroDialogAnimation {
    float typeAnimationRate = 0.01f;
    float delayBeforeFirstTapToContinueAppears = 0.2f, delayBeforeSecondTapToContinueAppears = 1.5f;
    FIELDS(IntroDialogAnimation, typeAnimationRate, delayBeforeFirstTapToContinueAppears,
           delayBeforeSecondTapToContinueAppears)
};

struct NarrativeDialogAnimation {
    float typeAnimationRate = 0.01f;
    FIELDS(NarrativeDialogAnimation, typeAnimationRate)
};

struct LevelGoalAnimationConfig {
    float motionDuration = 1, motionScale = 0.1f, delayAfter = 0.1f;
    Curve speedCurve, motionScaleCurve, fadeCurve, fadeCurveNotMoving;
    FIELDS(LevelGoalAnimationConfig, motionDuration, motionScale, delayAfter, speedCurve, motionScaleCurve, fadeCurve,
           fadeCurveNotMoving)
};

// In percent of the time that is left.
struct TimeLevelsConfig {
    float yellowTimerValueTreshold = 50, redTimerValueTreshold = 15, showTooltipTreshold = 30;
    FIELDS(TimeLevelsConfig, yellowTimerValueTreshold, redTimerValueTreshold, showTooltipTreshold)
};

struct TutorialLevelsTooltipAnimation {
    float delayBeforeAnimationStart = 1, delayBeforeCurrenciesAnimation = 1, delayBeforeSliderAnimation = 1;
    float delayBeforeFireworks = 1;
    Vector2 currencyFlyPointOffset{};
    float sliderFillSpeed = 0.5f;
    FIELDS(TutorialLevelsTooltipAnimation, delayBeforeAnimationStart, delayBeforeCurrenciesAnimation,
           delayBeforeSliderAnimation, delayBeforeFireworks, currencyFlyPointOffset, sliderFillSpeed)
};

struct AnimationsConfig {
    static constexpr const char* assetType = "AnimationsConfig";

    // The running game's config, read from the content at the first call.
    static AnimationsConfig& Current();

    FloatTweenConfig selectionAnimation;
    HealPowerAnimationConfig healPowerAnimation;
    EntityMaterialConfig lockedEntityFilter;
    TweenConfig appearFromMistAnimation;
    MistRemoverConfig mistRemover;
    AppearInContainer appearInContainer;
    MistBarAnimation mistBarAnimation;
    ProgressBarAnimation healBarAnimation, growBarAnimation, productionBarAnimation;
    EntityDisappearCommonAnimation entityDisappearCommonAnimation;
    EntityCreationAnimation entityCreationAnimation;
    EggShake eggShake;
    PhantomAnimation phantomAnimation;
    DropAnimationConfig entitiesDropAnimation;
    SpillAnimation spillAnimation;
    MoveToRestConfig moveToRestConfig;
    ExhaustibleResourceViewConfig manufactureViewConfig;
    TweenConfig snapToGrid;
    CurrenciesAnimationConfig currenciesAnimationConfig;
    CurrenciesSpendAnimationConfig currenciesSpendAnimationConfig;
    LevelGoalAnimationConfig levelGoalAnimationConfig;
    CreatureJobConfig creatureJobConfig;
    BoughtAnimationConfig purchaseEntityAnimation;
    LookAtUserConfig lookAtCameraConfig;
    Rotation3dSettings creatureRotation;
    DragonBookBuyEgg dragonBookBuyEgg;
    MergeAnimationConfig defaultMergeAnimation, dragonBookMergeAnimation;
    // Over the variants of a merge's sound: which one is heard for the one that its chain asks for.
    Curve mergeSoundCurve{std::vector<Curve::Key>{{0, 0, 1, 1}, {10, 10, 1, 1}}};
    HUDHideAnimationConfig HUDHideAnimation;
    AlarmClockAnimationConfig alarmClockAnimationConfig;
    ButterflyAnimationConfig butterflyAnimationConfig;
    StorageAttentionViewConfig storageAttentionViewConfig;
    RainAnimationConfig rainAnimationConfig;
    FlyChestAnimation flyChestAnimation;
    TerritoryRestoreAnimation territoryRestore;
    IntroDialogAnimation introDialogAnimation;
    CameraShakeAnimation starFallCameraShakeAnimation;
    TimeLevelsConfig timeLevelsConfig;
    NarrativeDialogAnimation narrativeDialogAnimation;
    KeyObjectRewardAnimation keyObjectRewardAnimation;
    TutorialLevelsTooltipAnimation tutorialLevelsTooltipAnimation;
    DiscoverNewEntityWikiAnimation discoverNewEntityWikiAnimation;
    MovementAnimation introCameraMovementAnimation;
    GoalAnimation goalAnimation;
    DoubleMergeLabelsKeepers doubleMergeLabelsKeepers;

    FIELDS(AnimationsConfig, selectionAnimation, healPowerAnimation, lockedEntityFilter, appearFromMistAnimation,
           mistRemover, appearInContainer, mistBarAnimation, healBarAnimation, growBarAnimation, productionBarAnimation,
           entityDisappearCommonAnimation, entityCreationAnimation, eggShake, phantomAnimation, entitiesDropAnimation,
           spillAnimation, moveToRestConfig, manufactureViewConfig, snapToGrid, currenciesAnimationConfig,
           currenciesSpendAnimationConfig, levelGoalAnimationConfig, creatureJobConfig, purchaseEntityAnimation,
           lookAtCameraConfig, creatureRotation, dragonBookBuyEgg, defaultMergeAnimation, dragonBookMergeAnimation,
           mergeSoundCurve, HUDHideAnimation, alarmClockAnimationConfig, butterflyAnimationConfig,
           storageAttentionViewConfig, rainAnimationConfig, flyChestAnimation, territoryRestore, introDialogAnimation,
           starFallCameraShakeAnimation, timeLevelsConfig, narrativeDialogAnimation, keyObjectRewardAnimation,
           tutorialLevelsTooltipAnimation, discoverNewEntityWikiAnimation, introCameraMovementAnimation, goalAnimation,
           doubleMergeLabelsKeepers)
};

}  // namespace Game
