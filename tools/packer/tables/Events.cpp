// The live events of events.yaml: their tables, and their own copies of the dialogs, the widget and the effect.

#include "app/assets/AssetType.h"
#include "engine/data/Text.h"
#include "events/EventConfigManager.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventProgressRewardsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "events/ui/EventViews.h"
#include "framework/utils/TimeTools.h"
#include "game/data/TechEntities.h"
#include "game/player/CurrencyManager.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/Mists.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/tables/StoredTables.h"
#include "tools/packer/templates/Templates.h"
#include "ui/elements/Palette.h"

using namespace App;

namespace Pack {
namespace {

constexpr int showcaseSlots = 3;

constexpr std::string_view festivalDialogs[] = {"Announcement", "Start", "Progress", "Premium", "EndWarning", "End"};
constexpr std::string_view islandDialogs[] = {"Announcement", "Progress", "Info",     "Pause",
                                              "EndWarning",   "End",      "Exchange", "ChestsSale"};

// What the templates take from events.yaml when they are built.
struct EventArt {
    OrderedMap<std::string, EventArtChangerBase> byEvent;
    OrderedMap<std::string, Sprite> currencyIcons;
};

class EventTables {
public:
    explicit EventTables(Packer& packer) : packer(packer), file(packer, "tables/events.yaml") {
        for (const auto& [name, event] : file.MapsIn(file.root))
            if (name.Scalar() != "all") AddEvent(name, event);
        CheckChests();
    }

    void Write() const {
        packer.Write(AssetType::EventConfigCommonCSV, "events", ToCsv(calendars));
        packer.Write(AssetType::EventStartConditionsCSV, "events", ToCsv(conditions));
        packer.Write(AssetType::ExperienceGainCSV, "events", ToCsv(gains));
        packer.Write(AssetType::BattlePassStagesCSV, "events", ToCsv(stages));
        packer.Write(AssetType::BattlePassTiersCSV, "events", ToCsv(tiers));
        packer.Write(AssetType::LocationEventCommonConfigCSV, "events", ToCsv(islands));
        packer.Write(AssetType::LocationEventShopRewardsCSV, "events", ToCsv(prizes));
        packer.Write(AssetType::LocationEventProgressRewardsCSV, "events", ToCsv(progressRewards));
    }

private:
    void AddEvent(const YamlNode& name, const YamlNode& event) {
        id = name.Scalar();
        place = file.PlaceOf(name);
        if (id.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_") != id.npos)
            return file.Refuse(name, "the id of an event has only small letters, digits and _");
        packer.Provide(liveEventKind, id);
        AddCalendar(event);
        file.Read(packer.Shared<EventArt>().byEvent[id].imagesMap, event["art"]);
        AddExperience(event["experience"]);
        for (const auto& [tier, mist] : file.EntriesOf(event["tiers"])) {
            tiers.push_back({file.As<int>(tier), file.As<std::string>(mist)});
            packer.Require(mistKind, tiers.back().mist, file.PlaceOf(mist));
        }
        if (event["stages"] && !event["experience"]) file.Refuse(name, "nobody would earn experience");
        if (bool(event["stages"]) == bool(event["shop"])) file.Refuse(name, "either stages or a shop is expected");
        else if (event["stages"]) AddFestival(event["stages"]);
        else AddIsland(event);
    }

    void AddCalendar(const YamlNode& event) {
        auto& row = calendars.emplace_back();
        if (file.root["all"]) file.Read(row, file.root["all"]["calendar"]);
        file.Read(row, event["calendar"]);
        row.eventId = id;
        CheckDate(event, "startTime");
        CheckDate(event, "startTimeLimit");
        try {
            const EventCommonConfig dates = row.ToConfig();
            CheckDates(dates);
            if (!dates.startTime.IsSet() && !event["starts"])
                packer.Refuse(place, "{} needs a startTime, or what it starts with", id);
        } catch (const DataError& error) {
            packer.Judge(place, "{}", error.what());
        }
        if (!event["starts"]) return;
        const auto condition = file.As<Game::GameCondition>(event["starts"]);
        CheckCondition(packer, condition, file.PlaceOf(event["starts"]));
        conditions.push_back({id, condition.action, condition.filter, condition.count});
    }

    // All events may share it, so it is refused where it is written.
    void CheckDate(const YamlNode& event, const char* column) const {
        const YamlNode own = event["calendar"][column], date = own ? own : file.root["all"]["calendar"][column];
        try {
            EventCommonConfigParser{.startTime = date.Scalar(), .startTimeLimit = date.Scalar()}.ToConfig();
        } catch (const DataError& error) {
            file.Refuse(date, "{}", error.what());
        }
    }

    void CheckDates(const EventCommonConfig& calendar) const {
        if (calendar.duration <= 0) packer.Refuse(place, "an event lasts at least a day");
        if (!calendar.startTime.IsSet()) return;
        if (calendar.startTimeLimit.IsSet() && calendar.startTimeLimit <= calendar.startTime)
            packer.Refuse(place, "{} never begins: its startTimeLimit is no later than its startTime", id);
        // Players who come back late still get what they had reached, so it may stay for a while.
        const auto now = std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now());
        if ((calendar.startTime + calendar.duration).value < Orvalib::TimeTools::GetUnixMilliseconds(now))
            LogWarning("{}:{}: {} is over: its startTime and duration lie in the past", place.file, place.line, id);
    }

    void AddExperience(const YamlNode& rules) {
        for (const auto& [action, cells] : file.MapsIn(rules)) {
            if (action.Scalar() == "all") continue;
            auto& rule = gains.emplace_back(file.As(cells, file.As<ExperienceGainConfig>(rules["all"])));
            rule.eventId = id;
            rule.action = action.Scalar();
            CheckCondition(packer, {rule.action, rule.entityFilter}, file.PlaceOf(action));
            if (!rule.targetEventId.empty()) packer.Require(festivalKind, rule.targetEventId, file.PlaceOf(action));
            try {
                rule.Check();
            } catch (const DataError& error) {
                file.Refuse(action, "{}", error.what());
            }
        }
    }

    void AddFestival(const YamlNode& ladder) {
        packer.Provide(festivalKind, id);
        int count = 0, showcase = 0;
        for (const YamlNode& node : file.ItemsOf(ladder["rows"])) {
            auto row = file.As(node, file.As<BattlePassStageConfig>(ladder["all"]));
            row.eventId = id;
            row.stage = count++;
            if (row.stage == 0 ? row.experience != 0 : row.experience <= stages.back().experience)
                packer.Judge(file.PlaceOf(node), "the experience begins with 0 and grows from stage to stage");
            if ((row.isKeyReward || row.premiumShowInDialog) && row.premiumReward.empty())
                file.Refuse(node, "there is no premiumReward to show");
            if (row.premiumReward.empty())
                LogWarning("{}:{}: who has paid for the ticket gets nothing here", file.file, node.Line());
            for (std::string* reward : {&row.freeReward, &row.premiumReward})
                if (!reward->empty()) PackReward(*reward, node);
            showcase += row.premiumShowInDialog;
            stages.push_back(row);
        }
        if (showcase < 1 || showcase > showcaseSlots)
            packer.Refuse(place, "from 1 to {} stages with premiumShowInDialog are expected", showcaseSlots);
        packer.Require(ticketKind, id, place);
        for (const std::string_view dialog : festivalDialogs) AddDialog(fmt::format("BattlePass{}Dialog", dialog));
        AddOwnTemplate("Event_Widget", "BattlePassWidget", AssetType::EventWidget);
        AddOwnTemplate("EventExperienceFx", "EventExperienceFx", AssetType::EventFx);
    }

    void AddIsland(const YamlNode& event) {
        auto& island = islands.emplace_back(file.As<LocationEventCommonConfig>(event["common"]));
        island.eventId = id;
        island.currency = std::string(EventsManager::CURRENCY_PREFIX) + id;
        packer.Require(currencyKind, island.currency, place);
        CheckExchange(island.currency);
        Ask(packer, place, ToPay(packer, island.currency, 1));
        packer.Require(NameKind::text, "currency_tooltip_title_count_" + ToLower(island.currency), place);
        EventArt& art = packer.Shared<EventArt>();
        if (const Sprite* icon = art.byEvent[id].imagesMap.Find("currency")) art.currencyIcons[island.currency] = *icon;
        else packer.Refuse(place, "the art of an island has a picture 'currency'");
        packer.Require(islandKind, id, place);
        for (const std::string& product : island.products) packer.Require(levelProductKind, product, place);

        int count = 0, purchases = 0;
        for (const YamlNode& node : file.ItemsOf(event["shop"])) {
            auto& prize = prizes.emplace_back(file.As<LocationEventShopProductConfig>(node));
            std::tie(prize.eventId, prize.id, prize.currency) = std::tuple(id, count++, island.currency);
            if (prize.prices.empty()) file.Refuse(node, "prices are expected");
            for (const int price : prize.prices) Ask(packer, file.PlaceOf(node), ToPay(packer, island.currency, price));
            if (prize.dropFormula.find_first_of("*,@") == std::string::npos) PackReward(prize.dropFormula, node);
            else file.Refuse(node, "each purchase gives one thing, and not '{}'", prize.dropFormula);
            purchases += std::ssize(prize.prices);
        }
        AddProgressRewards(event["progress"], purchases);
        for (const std::string_view dialog : islandDialogs) AddDialog(fmt::format("LocationEvent{}Dialog", dialog));
        AddOwnTemplate("Event_Widget", "LocationEventWidget", AssetType::EventWidget);
        AddOwnTemplate("EventCurrencyFx", "EventCurrencyFx", AssetType::EventFx);
    }

    // What the player has not spent when the island goes would be lost.
    void CheckExchange(const std::string& money) const {
        for (const CurrencyConfig& currency : packer.Shared<std::vector<CurrencyConfig>>())
            if (currency.id == money &&
                (currency.exchangeCurrency != CurrencyType::Coin || currency.exchangePrice <= 0))
                packer.Refuse(place, "{} needs exchangeCurrency: Coin, and an exchangePrice", money);
    }

    // No two on the same purchase: they would lie on each other on the bar.
    void AddProgressRewards(const YamlNode& rewards, int purchases) {
        int count = 0, before = 0;
        for (const YamlNode& node : file.ItemsOf(rewards)) {
            auto& reward = progressRewards.emplace_back(file.As<LocationEventProgressRewardConfig>(node));
            reward.eventId = id;
            reward.id = count++;
            PackReward(reward.dropFormula, node);
            int purchase = 1;
            while (purchase <= purchases && static_cast<float>(purchase) / purchases < reward.progress) ++purchase;
            if (purchase > purchases || purchase <= std::exchange(before, purchase))
                file.Refuse(node, "the progress grows by at least one purchase, up to 1");
        }
    }

    void PackReward(std::string& text, const YamlNode& node) {
        if (text.empty()) return file.Refuse(node, "a reward is expected");
        text = PackPrize(packer, {text, file.PlaceOf(node)});
        const Game::Formula formula(text);
        for (const Game::Formula::Node* leaf : formula.Leaves())
            if (const Game::EntityType type(leaf->product.Text());
                Game::TechEntities::BattlePassChests().Contains(type) && !chests.Contains(type))
                chests[type] = file.PlaceOf(node);
    }

    // The tiers are shared by all events.
    void CheckChests() {
        for (const auto [chest, where] : chests) {
            std::vector<int> levels{0};
            for (const BattlePassTierConfig& row : tiers) levels.push_back(row.tier);
            for (const int level : levels)
                PackGift(packer, {BattlePassManager::SolveReward(chest, level).ToString(), where});
        }
    }

    void AddDialog(const std::string& name) { AddOwnTemplate(name, name, AssetType::Dialog); }

    // An event that wants another look writes NAME@ID itself.
    void AddOwnTemplate(std::string_view name, std::string_view base, std::string_view assetType) {
        const std::string own = fmt::format("{}@{}", name, id);
        if (HasTemplate(packer, own)) return;
        AddTemplate(packer, own, place, fmt::format("{{template: {}, assetType: {}}}", base, assetType));
    }

    Packer& packer;
    const YamlFile file;
    std::string id;  // of the event that is being read
    Place place;

    std::vector<EventCommonConfigParser> calendars;
    std::vector<EventStartConditionParser> conditions;
    std::vector<ExperienceGainConfig> gains;
    std::vector<BattlePassStageConfig> stages;
    std::vector<BattlePassTierConfig> tiers;
    std::vector<LocationEventCommonConfig> islands;
    std::vector<LocationEventShopProductConfig> prizes;
    std::vector<LocationEventProgressRewardConfig> progressRewards;
    OrderedMap<Game::EntityType, Place> chests;  // where each comes first
};

void PackEvents(Packer& packer) {
    if (packer.Exists("tables/events.yaml")) EventTables(packer).Write();
}

const Step step("events", 46, PackEvents);

const TemplateCheck ownTexts([](Packer& packer, SceneObject& root, const Place& place) {
    const std::vector<std::string_view> nameAndEvent = Split(root.name, '@');
    if (nameAndEvent.size() < 2) return;
    for (Component* component : root.GetInTree<Component>(SceneObject::Inactive::Include))
        if (const auto* user = dynamic_cast<const IEventTextUser*>(component))
            for (const std::string& key : user->BaseKeys())
                packer.Require(NameKind::text, EventTextKey(nameAndEvent[1], key).id, place);
});

const TemplateCheck ownArt([](Packer& packer, SceneObject& root, const Place& place) {
    const EventArt& art = packer.Shared<EventArt>();
    if (root.name == "CurrencyIconConfig")
        for (const auto [currency, icon] : art.currencyIcons) root.Get<UI::Palette>()->sprites[currency] = icon;

    const std::vector<std::string_view> nameAndEvent = Split(root.name, '@');
    if (nameAndEvent.size() < 2) return;
    for (auto* picture : root.GetInTree<EventDynamicArtChangeComponent>(SceneObject::Inactive::Include)) {
        picture->artChanger = art.byEvent.Find(nameAndEvent[1]);
        try {
            picture->ChangeSprite();
        } catch (const DataError& error) {
            return packer.Refuse(place, "{}: {}; the event's art has: {}", root.name, error.what(),
                                 fmt::join(picture->GetAvailableSpriteKeys(), ", "));
        }
    }
});

}  // namespace
}  // namespace Pack
