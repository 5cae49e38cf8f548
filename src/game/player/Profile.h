#pragma once

#include <optional>

#include "engine/data/Decimal.h"
#include "framework/persistence/ContractState.h"
#include "game/data/EntityLists.h"
#include "game/player/CurrencyStorage.h"

namespace App {

// A bit for each star.
ENUM(LevelStars, NoStars = 0, Star1 = 1, Star2 = 2, Star3 = 4, All = 7)

struct LevelStarsInfo {
    LevelStars stars = LevelStars::NoStars;
    LevelStars highscoreStars = LevelStars::NoStars;

    FIELDS(LevelStarsInfo, stars, highscoreStars)
};

// How the player has done in a level or the location of an event.
struct LevelMetaData {
    int score = 0;  // the last one
    int highscore = 0;
    bool newHighscore = false;
    std::optional<LevelStarsInfo> stars = LevelStarsInfo();  // none in a save from before there were any
    bool isInProgress = false;                               // it was left unfinished, and the next start resumes it
    int winsCount = 0;
    int stageWinsCount = 0;  // races of a time level
    int levelPlayedCount = 0;
    bool wasFreeTimeTaken = false;

    FIELDS(LevelMetaData, score, highscore, Unsaved(newHighscore), stars, isInProgress, winsCount, stageWinsCount,
           levelPlayedCount, wasFreeTimeTaken)
};

// How the player has answered the request to rate the game.
struct AppRaterState {
    bool ratedInStore = false;
    int skipCount = 0;
    UnixMoment nextShowTimestamp;
    bool shown = false;

    FIELDS(AppRaterState, ratedInStore, skipCount, nextShowTimestamp, shown)
};

// The receipt of a purchase for real money.
struct UserPurchaseCheque {
    Decimal cost;
    UnixMoment purchaseTime;

    FIELDS(UserPurchaseCheque, cost, purchaseTime)
};

struct ProductRaisedPrices {
    OrderedMap<std::string, Decimal> priceMap;
    FIELDS(ProductRaisedPrices, priceMap)
};

using CurrencyStorages = Orvalib::ContractStateMap<std::string, CurrencyStorage>;

// All that is saved about the player outside of the worlds. Times are Unix milliseconds.
struct Profile {
    UnixMoment firstLaunchTimestamp;
    int sessionNumber = 0;
    CurrencyStorages storages;
    int levelsProgress = 0;
    Game::EntitiesListDescription levelRewards, extraLevelRewards, locationEventRewards;
    std::optional<std::string> userId;
    int score = 0;
    bool gdprAccepted = false;
    UnixMoment gdprAcceptedTimestamp;
    std::int64_t gdprUpdatedTimestamp = 0;  // of the text that was accepted
    UnixMoment nextEnergyUpdateTimestamp;
    bool isNew = true;
    bool sawControlsSettings = false;
    OrderedMap<std::string, LevelMetaData> levelsMetaData;
    int questsDone = 0;
    ProductRaisedPrices productRaisedPrices;
    OrderedSet<std::string> openedMarketProducts;
    std::vector<UserPurchaseCheque> purchaseCheques;
    UnixMoment lastLaunchTimestamp;
    int gameDay = 0;
    AppRaterState appRater;
    bool isFirstLaunchOnCurrentVersion = false;
    OrderedSet<std::string> checkedProductIds;
    bool newAprilBalance = false;

    FIELDS(Profile, firstLaunchTimestamp, sessionNumber, storages, Named("LevelsProgress", levelsProgress),
           levelRewards, extraLevelRewards, locationEventRewards, userId, score, gdprAccepted, gdprAcceptedTimestamp,
           gdprUpdatedTimestamp, nextEnergyUpdateTimestamp, isNew, sawControlsSettings, levelsMetaData, questsDone,
           productRaisedPrices, openedMarketProducts, purchaseCheques, lastLaunchTimestamp, gameDay, appRater,
           isFirstLaunchOnCurrentVersion, checkedProductIds, newAprilBalance)
};

}  // namespace App
