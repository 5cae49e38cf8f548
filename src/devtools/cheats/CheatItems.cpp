// The entries of the cheat menu. The table at the end says where each stands.

#include <fmt/chrono.h>

#include <charconv>

#include "app/AppManager.h"
#include "app/DebugServerTimeProvider.h"
#include "app/assets/ResourcesProvider.h"
#include "devtools/cheats/CheatItem.h"
#include "devtools/panels/ControlPanel.h"
#include "devtools/panels/DebugWindows.h"
#include "devtools/playtests/PlayTestLevelController.h"
#include "devtools/stats/StatisticsStorageManager.h"
#include "devtools/stats/Stats.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/device/Clipboard.h"
#include "engine/device/Preferences.h"
#include "engine/imgui/Widgets.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/ui/EventDialog.h"
#include "framework/utils/EnumTools.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/designs/LevelFactory.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "sales/SalesManager.h"
#include "services/rating/AppRaterManager.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

using Names = std::vector<std::string>;

constexpr int largestSavedNumber = 1'000'000'000;

std::optional<int> WholeNumber(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    if (error != std::errc() || end != text.end()) return {};
    return number;
}

Names GuiNames(const EntityTypeList& types) {
    Names names;
    for (const EntityType type : types) names.push_back(type.GUIName());
    return names;
}

// ---- Purse and progress ----

// Typing changes only the field. Set applies it, and a step applies at once.
class CheatItemNumericValue : public CheatItem {
protected:
    CheatItemNumericValue(std::string name, int value, std::vector<int> steps)
        : name(std::move(name)), value(value), steps(std::move(steps)) {}

    virtual void Submit() = 0;

    const std::string name;
    int value;

private:
    void Draw() override {
        BeginField(name);
        if (std::string text = std::to_string(value); Gui::TextField("##" + name, text)) OnCheatValueChanged(text);
        ImGui::SameLine();
        if (Gui::Button("Set")) ChangeValue(0);
        ImGui::SameLine();
        Names labels;
        for (const int step : steps) labels.push_back(fmt::format("+{}", step));
        if (const int pressed = Buttons(labels); pressed >= 0) ChangeValue(steps[pressed]);
    }

    void OnCheatValueChanged(const std::string& text) {
        if (const auto number = WholeNumber(text)) value = *number;
        else LogError("'{}' is not a whole number", text);
    }

    void ChangeValue(int changeBy) {
        value = std::clamp(value, -largestSavedNumber, largestSavedNumber - changeBy) + changeBy;
        Submit();
    }

    const std::vector<int> steps;
};

class CheatItemSetCurrency : public CheatItemNumericValue {
public:
    explicit CheatItemSetCurrency(const std::string& currencyType)
        : CheatItemNumericValue(currencyType, AppManager::currency->GetAmount(currencyType), {10, 100, 1000}) {}

    void Submit() override { SubmitAction(CheatDataSetCurrency{name, value}); }
};

class CheatItemLevels : public CheatItemNumericValue {
public:
    CheatItemLevels() : CheatItemNumericValue("Levels", AppManager::profile->LevelsProgress(), {1, 5, 10, 50}) {}

    void Submit() override { SubmitAction(CheatDataLevels{value}); }
};

class CheatItemGameDays : public CheatItem {
    void Draw() override {
        BeginField("Day");
        Gui::LiveTextField("##Day", daysField);
        ImGui::SameLine();
        if (Gui::Button("Set")) OnClosing();
        ImGui::SameLine();
        if (Gui::Button("+1")) SetDay(AppManager::profile->GameDay() + 1);
    }

    void OnClosing() override { SetDay(WholeNumber(daysField).value_or(0)); }

    void SetDay(int day) {
        AppManager::profile->SetGameDay(std::min(day, largestSavedNumber));
        daysField = std::to_string(AppManager::profile->GameDay());
    }

    std::string daysField = std::to_string(AppManager::profile->GameDay());
};

// ---- The board ----

class CheatItemDragons : public CheatItem {
    static constexpr const char* PREFS_KEY = "CheatDialog_Prefs_Dragons";

    void Draw() override {
        using enum CheatDataDragons::Action;
        if (ListAndButton("Keeper", names, index, "Spawn")) {
            Preferences::Current().SetInt(PREFS_KEY, index);
            SubmitAction(CheatDataDragons{Spawn, dragons[index]});
        }
        if (const int pressed = Buttons({"All sleep", "All wake up"}); pressed >= 0)
            SubmitAction(CheatDataDragons{pressed == 0 ? AllSleep : AllWakeUp});
    }

    const EntityTypeList dragons = EntityFactory::Current().GetTypes(
        [](const EntityDescription& each) { return each.category == EntityCategory::Creature; });
    const Names names = GuiNames(dragons);
    int index = Preferences::Current().GetInt(PREFS_KEY);
};

class CheatItemSpawnEntity : public CheatItem {
public:
    CheatItemSpawnEntity() {
        std::ranges::sort(chains, {}, [](const GameEntityChain* chain) { return chain->type.ToString(); });
        for (const GameEntityChain* chain : chains) chainIds.push_back(chain->type.ToString());
    }

private:
    static constexpr const char* PREFS_KEY_CHAIN = "CheatDialog_Prefs_SpawnChain";
    static constexpr const char* PREFS_KEY_ENTITY = "CheatDialog_Prefs_SpawnEntity";

    void Draw() override {
        if (chains.empty()) return;
        const bool otherChain = List("Chain", chainIds, chainIndex);
        if (otherChain) entityIndex = 0;
        const EntityTypeList types = chains[chainIndex]->EntityTypes();
        const int before = entityIndex;
        if (ListAndButton("Thing", GuiNames(types), entityIndex, "Spawn"))
            SubmitAction(CheatDataSpawnEntity{types[entityIndex]});
        if (!otherChain && entityIndex == before) return;
        Preferences::Current().SetInt(PREFS_KEY_CHAIN, chainIndex);
        Preferences::Current().SetInt(PREFS_KEY_ENTITY, entityIndex);
    }

    std::vector<const GameEntityChain*> chains = EntityFactory::Current().chains.GetChains();
    Names chainIds;
    int chainIndex = Preferences::Current().GetInt(PREFS_KEY_CHAIN);
    int entityIndex = Preferences::Current().GetInt(PREFS_KEY_ENTITY);
};

class CheatItemOpenTerritories : public CheatItem {
    void Draw() override {
        const int pressed = Buttons({"Clear mists", "Open territories"});
        if (!GameStageController::IsWorldActive()) return;
        if (pressed == 0) GameManager::current->Get<LifeForceController>()->SetForceToMax();
        if (pressed == 1) GameManager::current->mistController->OpenAllPossibleTerritories();
    }
};

class CheatItemPlayTests : public CheatItem {
    void Draw() override {
        const int pressed = Buttons({"Merge 3", "Merge 5", "All objects"});
        if (pressed < 0) return;
        const PlayTestProvider providers[] = {std::make_shared<MergeTestStateGenerator>(MergeTestConfig::Merge3),
                                              std::make_shared<MergeTestStateGenerator>(MergeTestConfig::Merge5),
                                              std::make_shared<ObjectGridStateGenerator>()};
        AppManager::dialogManager->HideAll();
        LoadPlayTestLevel(providers[pressed], false);
    }
};

class CheatItemBattlePass : public CheatItem {
    void Draw() override {
        BattlePassManager& pass = *AppManager::battlePass;
        const auto& events = AppManager::events->GetEventInfos();
        const auto first =
            std::ranges::find_if(events, [&](auto& event) { return pass.IsEventSupported(event->GetId()); });
        if (first == events.end()) return Gui::Text("There is no festival.", Gui::Colors::faint);
        const std::string& id = (*first)->GetId();
        Gui::Text(fmt::format("Stage {}", pass.GetCurrentStage(id)));
        const int pressed = Buttons({"Ladder", "Skip stage", "Erase", "Premium"});
        Gui::Tooltip("Switch premium does nothing. Buy the ticket under Shop.");
        if (pressed == 0)
            AppManager::dialogManager->ShowDialog<EventDialog>({first->get()}, UI::Above,
                                                               {"BattlePassProgressDialog", id});
        if (pressed == 1) pass.SkipStage(id, pass.GetCurrentStage(id));
        if (pressed == 2) pass.EraseEventProgress(id);
    }
};

class CheatItemEventLocation : public CheatItem {
public:
    CheatItemEventLocation() {
        for (const EventLocationConfig* location : locations) ids.push_back(location->id);
    }

private:
    void Draw() override {
        const bool play = ListAndButton("Island", ids, index, "Play");
        if (Buttons({"Show dialog"}) == 0) ShowPrizes();
        if (!play) return;
        AppManager::dialogManager->HideAll();
        AppManager::instance->LoadEventLocation(*locations[index]);
    }

    // An event's dialog waits until no other is open.
    static void ShowPrizes() {
        for (LiveEvent* event : AppManager::locationEventManager->GetEvents()) {
            if (!event->IsIn(EventStateId::Active)) continue;
            AppManager::dialogManager->HideAll();
            return event->ShowDialog(EventDialogType::Main);
        }
    }

    const std::vector<EventLocationConfig*> locations = ResourcesProvider::LevelFactory->GetEventLocations();
    Names ids;
    int index = 0;
};

// ---- The shop ----

class CheatItemDailyRewards : public CheatItem {
    void Draw() override {
        DailyRewardsManager& gifts = *AppManager::dailyRewardsManager;
        if (int day = gifts.DaysPassed(); Gui::IntField("Gifts taken", day, 0, 100'000)) gifts.SetDayTimer(day);
        const int pressed = Buttons({"In 5 s", "After the full wait", "Claim"});
        if (pressed == 0) gifts.SetRewardTimer(5000);
        if (pressed == 1) gifts.SetRewardTimer(gifts.FullWait());
        if (pressed == 2) gifts.TryClaimReward(gifts.DaysPassed());
    }
};

class CheatItemProducts : public CheatItem {
public:
    struct State {
        std::string selectedId;
        FIELDS(State, selectedId)
    };

    CheatItemProducts() {
        for (const MarketProduct* product : AppManager::purchaseManager->GetAllProducts())
            if (product->GetPrice().IsRealMoney()) ids.push_back(product->Id());
        if (const auto saved = std::ranges::find(ids, state.selectedId); saved != ids.end())
            index = static_cast<int>(saved - ids.begin());
    }

private:
    void Draw() override {
        const bool buy = ListAndButton("Product", ids, index, "Buy");
        if (!ids.empty() && std::exchange(state.selectedId, ids[index]) != ids[index])
            PersistenceManager::Save(state, persistenceKey, false);
        if (MarketProduct* product = AppManager::purchaseManager->TryGetProduct(state.selectedId); buy && product)
            AppManager::purchaseManager->BuyProduct(*product);
    }

    const PKey persistenceKey = PKey::Create("CheatItemProductsState", PKey::Type::Tech);
    State state = PersistenceManager::Load<State>(persistenceKey);
    Names ids;
    int index = 0;
};

class CheatItemSales : public CheatItem {
    void Draw() override {
        Names ids;
        for (const auto& sale : AppManager::sales->Sales()) ids.emplace_back(sale->Id());
        if (ids.empty()) return;
        List("Sale", ids, index, 130);
        ImGui::SameLine();
        const int pressed = Buttons({"Begin", "End"});
        if (pressed == 0) AppManager::sales->Sales()[index]->Activate();
        if (pressed == 1) AppManager::sales->Sales()[index]->Deactivate(DeactivateCause::NotApplicable);
    }

    int index = 0;
};

class CheatItemSubscriptions : public CheatItem {
    void Draw() override {
        if (ids.empty()) return;
        List("Subscription", ids, index, 130);
        ImGui::SameLine();
        const int pressed = Buttons({"Buy", "Stop"});
        if (pressed == 0) AppManager::subscriptions->TryBuySubscription(ids[index]);
        if (pressed == 1) AppManager::subscriptions->SetSubscriptionExpired(ids[index]);
        Gui::Text(StatusText(), Gui::Colors::faint);
    }

    std::string StatusText() const {
        const SubscriptionStatus* status = AppManager::subscriptions->TryGetSubscriptionStatus(ids[index]);
        if (!status) return "Not available";
        std::string text =
            fmt::format("Valid: {} until {} \n Days:\n ", status->isActive, status->expireDateTime.ToText());
        for (const int day : status->checkedInDays) text += fmt::format("{}, ", day);
        return text;
    }

    const Names ids = AppManager::subscriptions->GetAllSubscriptions();
    int index = 0;
};

class CheatItemAppRater : public CheatItem {
public:
    CheatItemAppRater() {
        for (const AppRaterTrigger trigger : triggers) names.push_back(EnumTools::NameOf(trigger));
    }

private:
    void Draw() override {
        List("Trigger", names, index, 130);
        ImGui::SameLine();
        const int pressed = Buttons({"Show", "Reset"});
        if (pressed == 0) AppManager::appRater->Trigger(triggers[index]);
        if (pressed == 1) AppManager::profile->SetAppRater({.nextShowTimestamp = TimeTools::Now()});

        const AppRaterState& state = AppManager::profile->AppRater();
        const auto next = TimeTools::GetUnixMilliseconds(TimeTools::ToLocalDateTime(state.nextShowTimestamp));
        Gui::Text(
            fmt::format("shown: {}, RatedInStore: {}, skips: {}, nextShow: {:%F %T}", state.shown, state.ratedInStore,
                        state.skipCount, fmt::gmtime(static_cast<std::time_t>(next / TimeTools::SECOND))),
            Gui::Colors::faint);
    }

    const std::vector<AppRaterTrigger> triggers = EnumTools::GetValues<AppRaterTrigger>();
    Names names;
    int index = 0;
};

// ---- Time and tools ----

// The steps are 0.25, 0.5, 1, 3 and 5. From below 1, faster goes straight to 1.
class CheatItemTime : public CheatItem {
    void Draw() override {
        constexpr double tolerance = 1e-6;
        double& scale = clocks.timeScale;
        ImGui::AlignTextToFramePadding();
        Gui::Text(fmt::format("Speed: {}", scale));
        ImGui::SameLine(120);
        const int pressed = Buttons({"Slower", "Faster"});
        if (pressed == 0)
            scale = scale <= 1 + tolerance ? std::clamp(scale / 2, 0.25, 1.0) : std::clamp(scale - 2, 1.0, 5.0);
        if (pressed == 1) scale = scale >= 1 - tolerance ? std::clamp(scale + 2, 1.0, 5.0) : 1;
    }
};

class CheatItemServerTime : public CheatItem {
    void Draw() override {
        auto& settings = AppManager::timeSyncManager->DebugProvider().settings;
        auto [useSystemTime, ignoreSyncLost] = settings.Read();
        if (Gui::Checkbox("Use system time", useSystemTime)) settings.Write()->useSystemTime = useSystemTime;
        if (useSystemTime && Gui::Checkbox("Ignore lost sync", ignoreSyncLost))
            settings.Write()->ignoreSyncLost = ignoreSyncLost;
    }
};

class CheatItemTrackers : public CheatItem {
    void Draw() override {
        const StatsRenderingPrefs& prefs = *StatsRenderingPrefs::instance;
        if (bool on = prefs.ShowFPS(); Gui::Checkbox("FPS", on)) SubmitAction(CheatDataTrackers{.fps = on});
        if (bool on = prefs.ShowMemoryInfo(); Gui::Checkbox("Memory info", on))
            SubmitAction(CheatDataTrackers{.memoryInfo = on});
        if (bool on = prefs.ShowMemoryUsage(); Gui::Checkbox("Memory usage", on))
            SubmitAction(CheatDataTrackers{.memoryUsage = on});
    }
};

// Opens and closes a window, which lasts as long as the stage.
template <class Window>
class CheatItemWindow : public CheatItem {
public:
    explicit CheatItemWindow(std::string label) : label(std::move(label)) {}

private:
    void Draw() override {
        if (!GameStageController::IsWorldActive()) return;
        SceneObject& stage = GameStageController::current->Object();
        SceneObject* window = stage.FindChild(label);
        if (bool open = window; !Gui::Checkbox(label, open)) return;
        if (window) window->Destroy();
        else stage.AddChild(label).Add<Window>();
    }

    const std::string label;
};

class CheatItemStatisticsStorage : public CheatItem {
    void Draw() override {
        BeginField("Lines");
        if (std::string text = std::to_string(statisticsAmount); Gui::TextField("##Lines", text))
            OnCheatValueChanged(text);
        Gui::Tooltip("0 copies all");
        ImGui::SameLine();
        if (!Gui::Button("Copy statistics", -1)) return;
        const int amount = statisticsAmount == 0 ? std::numeric_limits<int>::max() : statisticsAmount;
        Clipboard::SetText(AppManager::statisticsStorageManager->GetCertainAmountOfStatistics(amount));
    }

    void OnCheatValueChanged(const std::string& text) {
        const std::optional<int> number = WholeNumber(text);
        if (!number) return LogWarning("'{}' is not a whole number", text);
        statisticsAmount = *number;
        LogInfo("{}", statisticsAmount);
    }

    int statisticsAmount = 0;
};

// ---- Careful ----

// For trying out the error reports.
class CheatException : public CheatItem {
    void Draw() override {
        const int pressed = Buttons({"Test error", "Critical error"});
        Gui::Tooltip("Does nothing: no kind of crash has been chosen for it.");
        if (pressed == 0) Guard([] { *Ref<SceneObject>(); });
    }
};

class CheatItemProgress : public CheatItem {
    void Draw() override {
        if (!asking) {
            asking = Gui::Button("Reset progress", -1, Gui::Colors::danger);
            return;
        }
        Gui::Text("All your progress will be lost. Continue?", Gui::Colors::bad);
        const int pressed = Buttons({"Cancel", "Confirm"});
        if (pressed >= 0) asking = false;
        if (pressed == 1) SubmitAction(CheatDataProgress{CheatDataProgress::Action::ResetProgress});
    }

    bool asking = false;
};

}  // namespace

std::vector<CheatMenuRow> MakeCheatMenu() {
    using std::make_unique;
    CheatMenuRow rows[] = {
        {0, "Purse and progress", make_unique<CheatItemSetCurrency>(CurrencyType::Coin)},
        {0, "Purse and progress", make_unique<CheatItemSetCurrency>(CurrencyType::Gem)},
        {0, "Purse and progress", make_unique<CheatItemSetCurrency>(CurrencyType::Stone)},
        {0, "Purse and progress", make_unique<CheatItemSetCurrency>(CurrencyType::Energy)},
        {0, "Purse and progress", make_unique<CheatItemLevels>()},
        {0, "Purse and progress", make_unique<CheatItemGameDays>()},
        {0, "Keepers and things", make_unique<CheatItemDragons>()},
        {0, "Keepers and things", make_unique<CheatItemSpawnEntity>()},
        {0, "Land", make_unique<CheatItemOpenTerritories>()},
        {0, "Play tests", make_unique<CheatItemPlayTests>()},

        {1, "Shop", make_unique<CheatItemProducts>()},
        {1, "Shop", make_unique<CheatItemSubscriptions>()},
        {1, "Shop", make_unique<CheatItemSales>()},
        {1, "Daily gifts", make_unique<CheatItemDailyRewards>()},
        {1, "Festival", make_unique<CheatItemBattlePass>()},
        {1, "Event island", make_unique<CheatItemEventLocation>()},
        {1, "Rating", make_unique<CheatItemAppRater>()},

        {2, "Time", make_unique<CheatItemTime>()},
        {2, "Time", make_unique<CheatItemServerTime>()},
        {2, "Trackers", make_unique<CheatItemTrackers>()},
        {2, "Windows", make_unique<CheatItemWindow<MainCheatPanelWindowView>>("Control panel")},
        {2, "Windows", make_unique<CheatItemWindow<GameConfigDebugger>>("Build target")},
        {2, "Windows", make_unique<CheatItemWindow<DragonSpawner>>("Keeper spawner")},
        {2, "Level statistics", make_unique<CheatItemStatisticsStorage>()},
        {2, "Careful", make_unique<CheatException>()},
        {2, "Careful", make_unique<CheatItemProgress>()},
    };
    return {std::move_iterator(std::begin(rows)), std::move_iterator(std::end(rows))};
}

}  // namespace App
