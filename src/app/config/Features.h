#pragma once

#include <string_view>

// What the table of features switches; FeaturesManager tells what is on.
namespace App::Features {

inline constexpr std::string_view TerritoryKeyGlowing = "TerritoryKeyGlowing";
inline constexpr std::string_view TerritoryKeyGlowing_Gazebo = "TerritoryKeyGlowing_Gazebo";
inline constexpr std::string_view LevelRewardsSortingAsIs = "LevelRewardsSortingAsIs";
inline constexpr std::string_view SessionRecording = "SessionRecording";
inline constexpr std::string_view StarterPack2 = "StarterPack2";
inline constexpr std::string_view KeepersSpeech = "KeepersSpeech";
inline constexpr std::string_view Subscriptions = "Subscriptions";
inline constexpr std::string_view Accents = "Accents";
inline constexpr std::string_view Events = "Events";
inline constexpr std::string_view UniqueKeeperSale = "UniqueKeeperSale";
inline constexpr std::string_view GemsX5 = "GemsX5";
inline constexpr std::string_view WakeAll = "WakeAll";
inline constexpr std::string_view EventOnlyAnnouncement = "EventOnlyAnnouncement";
inline constexpr std::string_view DoubleMerge = "DoubleMerge";
inline constexpr std::string_view SalesLowkey = "SalesLowkey";

inline constexpr std::string_view all[] = {TerritoryKeyGlowing,
                                           TerritoryKeyGlowing_Gazebo,
                                           LevelRewardsSortingAsIs,
                                           SessionRecording,
                                           StarterPack2,
                                           KeepersSpeech,
                                           Subscriptions,
                                           Accents,
                                           Events,
                                           UniqueKeeperSale,
                                           GemsX5,
                                           WakeAll,
                                           EventOnlyAnnouncement,
                                           DoubleMerge,
                                           SalesLowkey};

}  // namespace App::Features
