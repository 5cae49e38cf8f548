#pragma once

#include "framework/assets/Assets.h"

// The kinds of the game's content. Packages and the backend's lists hold these words, so their spelling stays.
namespace App::AssetType {

using Orvalib::AssetType::AnalyticsCSV;
using Orvalib::AssetType::Localization;
using Orvalib::AssetType::Sound;

inline constexpr std::string_view Image = "Image";
inline constexpr std::string_view LevelAsset = "LevelAsset";
inline constexpr std::string_view Common = "Common";

// Templates
inline constexpr std::string_view Dialog = "Dialog";
inline constexpr std::string_view EntityView = "EntityView";
inline constexpr std::string_view Decoration = "Decoration";
inline constexpr std::string_view MarketTabView = "MarketTabsPalette";
inline constexpr std::string_view EnvironmentPartView = "EnvironmentView";
inline constexpr std::string_view MistViewPart = "MistViewPart";
inline constexpr std::string_view CustomTooltip = "CustomTooltip";
inline constexpr std::string_view UiArrow = "UiArrow";
inline constexpr std::string_view EventWidget = "EventWidget";
inline constexpr std::string_view EventFx = "EventFx";

// Tables
inline constexpr std::string_view EntitiesCSV = "EntitiesCSV";
inline constexpr std::string_view EntitiesNamesCSV = "EntitiesNamesCSV";
inline constexpr std::string_view ChainsCSV = "ChainsCSV";
inline constexpr std::string_view LevelsCSV = "LevelsCSV";
inline constexpr std::string_view MarketProductsCSV = "MarketProductsCSV";
inline constexpr std::string_view MarketTabsCSV = "MarketTabsCSV";
inline constexpr std::string_view QuestsCSV = "QuestsCSV";
inline constexpr std::string_view Configs = "Configs";
inline constexpr std::string_view Variables = "Variables";
inline constexpr std::string_view EntityGeneratorVSV = "EntityGeneratorVSV";
inline constexpr std::string_view TimeChestsValuesCSV = "TimeChestsValuesCSV";
inline constexpr std::string_view TerritoriesCSV = "TerritoriesCSV";
inline constexpr std::string_view FogOFWarCSV = "FogOFWarCSV";
inline constexpr std::string_view MergeComboGroupsConfigCSV = "MergeComboGroupsCSV";
inline constexpr std::string_view MergeComboRewardConfigCSV = "MergeComboRewardsCSV";
inline constexpr std::string_view DailyRewards = "DailyRewards";
inline constexpr std::string_view SalesConfigCSV = "SalesConfigCSV";
inline constexpr std::string_view BundleSalePriceConfigCSV = "BundleSalePriceConfigCSV";
inline constexpr std::string_view BundleSaleContentConfigCSV = "BundleSaleContentConfigCSV";
inline constexpr std::string_view BundleHealOrbContentConfig = "BundleHealOrbContentConfig";
inline constexpr std::string_view BundleHealOrbSettingsConfig = "BundleHealOrbSettingsConfig";
inline constexpr std::string_view NotificationsConfig = "NotificationsConfig";
inline constexpr std::string_view TooltipConfig = "TooltipConfig";
inline constexpr std::string_view CreatureUpgradeSaleConfigCSV = "CreatureUpgradeSaleConfigCSV";
inline constexpr std::string_view ExperienceGainCSV = "ExperienceGainCSV";
inline constexpr std::string_view ExperienceFormulaCSV = "ExperienceFormulaCSV";
inline constexpr std::string_view BattlePassStagesCSV = "BattlePassStagesCSV";
inline constexpr std::string_view BattlePassTiersCSV = "BattlePassTiersCSV";
inline constexpr std::string_view EventConfigCommonCSV = "EventConfigCommonCSV";
inline constexpr std::string_view EventStartConditionsCSV = "EventStartConditionsCSV";
inline constexpr std::string_view EventLocationsCSV = "EventLocationsCSV";
inline constexpr std::string_view CurrenciesConfig = "CurrenciesConfig";
inline constexpr std::string_view FeaturesConfig = "Features";
inline constexpr std::string_view LocationEventShopRewardsCSV = "LocationEventShopRewardsCSV";
inline constexpr std::string_view LocationEventProgressRewardsCSV = "LocationEventProgressRewardsCSV";
inline constexpr std::string_view LocationEventCommonConfigCSV = "LocationEventCommonConfigCSV";
inline constexpr std::string_view TutorialsCSV = "TutorialsCSV";
inline constexpr std::string_view DialoguesConfigCSV = "DialoguesConfigCSV";
inline constexpr std::string_view KeepersSelectionSpeeches = "KeepersSelectionSpeechesCSV";
inline constexpr std::string_view SubscriptionsConfig = "SubscriptionsConfig";
inline constexpr std::string_view MarketProductsAvailabilityConfig = "MarketProductsAvailabilityConfig";
inline constexpr std::string_view GoalsCSV = "GoalsCSV";
inline constexpr std::string_view DoubleMergeConfigsCSV = "DoubleMergeConfigsCSV";
inline constexpr std::string_view SaleSelectorCSV = "SaleSelectorCSV";

}  // namespace App::AssetType
