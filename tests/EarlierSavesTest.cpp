/*
 * Checks in two ways that saved progress survives. One test reads each slot's JSON into its
 * record, writes it again and compares how often each member name occurs, which finds a member the
 * record has lost. The other puts the files into the test's data folder, starts the game on them
 * and looks for each line of has.txt in what WhatThePlayerHas tells, which finds what is read but
 * no longer reaches the running game.
 */
#include <map>

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/VirtualClock.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/market/MarketProductsAvailabilityManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/RewardsManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/data/Text.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Files.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventProgressRewardsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "framework/persistence/SaveFileHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameWorldState.h"
#include "game/core/components/PlacementComponents.h"
#include "game/keepers/rest/KeepersCountRestrictController.h"
#include "game/player/ProfileManager.h"
#include "sales/SalesManager.h"
#include "scenarios/GameScenarioManager.h"
#include "scenarios/GameScenarioState.h"
#include "scenarios/TutorialManager.h"
#include "services/mail/Mailbox.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Holdings.h"
#include "tests/support/GameTest.h"
#include "wiki/KnownEntitiesController.h"

// tests/saves holds all that one player has, as an earlier build has saved it: a file for each slot, and in has.txt
// what that build showed the player. These files never change. When a test fails, players would lose something: see
// "How to change a saved record" in docs/how-to.md.

using namespace App;
using namespace Game;

namespace {

using EarlierSaves = GameTest;

std::filesystem::path Saves() { return ProjectFolder() / "tests/saves"; }

template <class Record>
std::string ReadAndWrite(const std::string& json) {
    Record record{};
    ReadJson(record, json, "an earlier save");
    if constexpr (std::is_same_v<Record, GameWorldState>) {  // a world also writes back what it does not know
        // Left in, these would carry a member that no code reads from the old text into the new
        // one, and its loss would go unseen.
        record.unknown = record.entities.unknown = {};
        for (CellTerrainModel& cell : record.terrain.models) cell.unknown = {};
    }
    return WriteJson(record);
}

// The name is both the slot and the file in tests/saves, so it keeps the spelling of the saves, as
// in dailryRewardProgress.
const std::pair<const char*, std::string (*)(const std::string&)> records[] = {
    {"BattlePass", ReadAndWrite<BattlePassState>},
    {"dailryRewardProgress", ReadAndWrite<DailyRewardsProgress>},
    {"EventExperience", ReadAndWrite<ExperienceState>},
    {"EventsState", ReadAndWrite<EventsSaveState>},
    {"Garden", ReadAndWrite<GameWorldState>},
    {"LocationEventProgressRewards", ReadAndWrite<LocationEventProgressState>},
    {"LocationEventShop", ReadAndWrite<LocationEventShopRewardsState>},
    {"MailManagerState", ReadAndWrite<MailState>},
    {"marketProductsAvailability", ReadAndWrite<MarketProductsAvailability>},
    {"OwedRewards", ReadAndWrite<OwedRewards>},
    {"productStates", ReadAndWrite<ProductStates>},
    {"profile", ReadAndWrite<Profile>},
    {"sales", ReadAndWrite<SalesState>},
    {"Settings", ReadAndWrite<Settings>},
    {"StaticTutorialController", ReadAndWrite<ScenarioControllerState>},
    {"subscriptions", ReadAndWrite<SubscriptionsStatus>},
    {"TimeChestManager", ReadAndWrite<SavedChests>},
    {"TutorialManager", ReadAndWrite<ScenariosState>},
    {"Wiki_known_entities", ReadAndWrite<KnownEntitiesState>},
};

// How often each name of a member stands in the text.
std::map<std::string, int> CountNames(std::string_view json) {
    std::map<std::string, int> names;
    // A name ends at a quote followed at once by a colon, and begins after the quote before it: in
    // {"a":1} end is 3, begin is 2 and the name is a. Equal names at different depths are counted
    // together.
    for (std::size_t end = 0; (end = json.find("\":", end)) != json.npos; ++end) {
        const std::size_t begin = json.rfind('"', end - 1) + 1;
        ++names[std::string(json.substr(begin, end - begin))];
    }
    return names;
}

TEST_F(EarlierSaves, KeepAllTheirMembersWhenTheyAreReadAndWritten) {
    for (const auto& [slot, readAndWrite] : records) {
        const std::string saved = ReadFile(Saves() / (std::string(slot) + ".json"));
        // Not const, because kept[name] adds a name that is gone with a count of 0, which then
        // falls short. A record may write more members than the save had, but not fewer.
        std::map<std::string, int> kept = CountNames(readAndWrite(saved));
        for (const auto& [name, count] : CountNames(saved))
            EXPECT_GE(kept[name], count) << "Members of " << slot << " that are saved as " << name << " are lost";
    }
}

// The lines are compared with has.txt letter by letter, so a change to one of these formats makes
// the lines of its kind look lost.
Lines WhatThePlayerHas() {
    Lines all;
    for (const Holdings& part : {Holdings::OfWorld(), Holdings::OfProfile()})
        for (const auto [name, count] : part.counts)
            if (count != 0) all.push_back(fmt::format("{}: {}", name, count));
    for (const GameEntity* entity : World().contentLayer->GetEntities())
        if (const auto* meta = entity->Get<GameEntityMetaData>(); meta && !meta->name.empty())
            all.push_back(fmt::format("{} {}", entity->Type().ToString(), meta->name));
    for (const GameScenarioConfig* lesson : AppManager::tutorials->GetTutorialsList())
        if (AppManager::scenarios->IsStaticScenarioComplete(lesson->name)) all.push_back("lesson " + lesson->name);
    // Unlike the counts above, a 0 is listed too: a product that was sold out has to stay so.
    for (MarketProduct* product : AppManager::purchaseManager->GetAllProducts())
        if (product->IsRefillable())
            all.push_back(fmt::format("left to buy of {}: {}", product->Id(), product->GetQuantity()));
    return all;
}

TEST_F(EarlierSaves, GiveThePlayerEverythingBack) {
    {
        Frame frame;
        DataFolder::Open(data.path);
        // The stem of the file is the slot, so Garden.json goes into Garden; has.txt and
        // virtual-clock.txt are left out.
        for (const std::filesystem::path& file : std::filesystem::directory_iterator(Saves()))
            if (file.extension() == ".json") Orvalib::SaveFileHandler(file.stem()).Save(ReadFile(file));
    }
    copy_file(Saves() / "virtual-clock.txt", data.path / "virtual-clock.txt");
    options.config = R"({"tutorial": true})";
    Play("start");

    const std::string had = ReadFile(Saves() / "has.txt");
    const Lines has = WhatThePlayerHas();
    Lines lost;
    // Only lines that are missing count as lost: more lines or another order are fine, but a count
    // of 3 that is now 4 is reported too, since its old line is gone.
    for (const std::string_view line : Split(Trim(had), '\n'))
        if (std::ranges::count(has, line) == 0) lost.emplace_back(line);
    EXPECT_EQ(lost, Lines()) << "The player has now:\n" << fmt::to_string(fmt::join(has, "\n"));
    EXPECT_EQ(KeepersCountRestrictController::KAdditionalLimit(), 5);
}

}  // namespace
