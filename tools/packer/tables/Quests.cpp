// The garden's quests: quests.yaml, whose head tells how it is written.
#include "tools/packer/tables/Quests.h"

#include "app/assets/AssetType.h"
#include "economy/chests/TimeChestDeposit.h"
#include "economy/market/MarketProductsAvailabilityManager.h"
#include "economy/purchases/ProductCsvParser.h"
#include "engine/data/Text.h"
#include "game/actions/GameEventHandler.h"
#include "game/data/EntityFactory.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/Mists.h"
#include "tools/packer/tables/StoredTables.h"
#include "tools/packer/templates/Templates.h"
#include "ui/dialogs/BaseDialog.h"
#include "ui/hud/HudViewId.h"
#include "ui/messages/GameMessage.h"

using namespace Game;

namespace Pack {
namespace {

constexpr std::string_view questKind = "quest", dialogKind = "dialog";

using GardenQuests = std::vector<GameQuestData>;

// What the names mean in the filters of these actions. Those of the others are free.
void CheckName(Packer& packer, std::string_view action, const std::string& name, const Place& place) {
    using namespace GameEvent;
    constexpr std::pair<std::string_view, std::string_view> kinds[] = {
        {dialog_open, dialogKind},        {dialog_close, dialogKind},
        {currency_got, currencyKind},     {currency_filled, currencyKind},
        {product_bought, productKind},    {tutorial_complete, scenarioKind},
        {is_event_active, liveEventKind}, {dragon_book_button, NameKind::entityType},
    };
    for (const auto& [named, kind] : kinds)
        if (action == named) packer.Require(kind, name, place);
    if (action == has_static_flags)
        for (const std::string_view flag : Split(name, ',')) packer.Require(flagKind, flag, place);
    if (action == time_chest_state) CheckEnumName(typeOf<App::TimeChestState>, name);
    if (action == message_shown) CheckEnumName(typeOf<UI::GameMessage>, name);
    if (action == hud_tooltips_empty) CheckEnumName(typeOf<UI::HudViewId>, name);
}

void CheckFilterOf(Packer& packer, const GameAction& action, const std::string& filter, const Place& place) try {
    using enum GameAction::Filter;
    const std::vector<std::string_view> halves = Split(filter, '|');
    switch (action.filter) {
    case None:
        if (!filter.empty()) packer.Refuse(place, "{} takes no filter", action.name);
        break;
    case Entities:
    case EntitiesUnshown: CheckFilter(packer, {filter, place}); break;
    case TwoEntityFilters:
        if (halves.size() != 2) packer.Refuse(place, "{} needs two filters, parted by |", action.name);
        for (const std::string_view half : halves) CheckFilter(packer, {std::string(half), place});
        break;
    case Cells:
        if (!TryParseCellFilter(filter)) packer.Refuse(place, "'{}' is no list of cells", filter);
        break;
    case Mist:
        if (!filter.empty()) packer.Require(mistKind, filter, place);
        break;
    case Territory: packer.Require(territoryKind, filter, place); break;
    case Quest: packer.Require(questKind, GameQuestUID::FromString(filter).ToString(), place); break;
    case Name: CheckName(packer, action.name, filter, place); break;
    }
    const bool needsName = action.filter == Name || action.filter == Territory;
    if (needsName && filter.empty()) packer.Refuse(place, "{} needs a name as its filter", action.name);
} catch (const DataError& error) {
    packer.Refuse(place, "{}", error.what());
}

// "power_2" is told by quest_power_desc.
std::string TextKeyOf(std::string_view name) {
    const std::size_t bar = name.rfind('_');
    if (bar != name.npos && TryParseInt(name.substr(bar + 1))) name = name.substr(0, bar);
    return fmt::format("quest_{}_desc", name);
}

GameQuestData ReadQuest(const YamlFile& file, const YamlNode& chain, const YamlFile::Entry& line) {
    const YamlNode defaults = file.root["default"];
    GameQuestData quest;
    quest.desc_override = TextKeyOf(line.first.Scalar());
    if (defaults) {
        file.Read(quest, defaults["any"]);
        file.Read(quest, defaults[file.As<std::string>(line.second["action"])]);
    }
    file.Read(quest, chain["all"]);
    file.Read(quest, line.second);
    return quest;
}

bool Sells(const App::ProductCsvParser& product, const EntityFilter& wanted) try {
    EntitiesListDescription things;
    App::ProductCsvParser::ParseEntities(product.entities, things);
    for (const auto [thing, count] : things) {
        const EntityDescription* type = EntityFactory::Current().GetEntityDescription(thing);
        if (type && wanted.CheckEntity(*type)) return true;
    }
    return false;
} catch (const DataError&) {
    return false;  // the list has been refused where it is written
}

// A wish to buy something waits forever if the shop opens that only once the wish is done. Before a wish, all others
// can be done but those that follow in its chain.
std::string OpensTooLate(Packer& packer, const GameQuestData& wish) try {
    const auto canPrecede = [&](const GameQuestUID& quest) {
        return quest.ChainId != wish.chain || quest.Index < wish.index;
    };
    const auto done = std::ranges::count_if(packer.Shared<GardenQuests>(), canPrecede, &GameQuestData::UID);
    const auto waitsFor = [&](const App::ProductCsvParser& product) -> std::string {
        if (product.min_quests_to_open > done)
            return fmt::format("{} quests, of which only {} can be done before", product.min_quests_to_open, done);
        for (const auto& row : packer.Shared<std::vector<App::MarketProductAvailabilityCondition>>()) {
            const GameAction* action = row.productId == product.id ? GameEvent::Find(row.action) : nullptr;
            if (action && action->filter == GameAction::Filter::Quest &&
                !canPrecede(GameQuestUID::FromString(row.filter)))
                return "quest " + row.filter;
        }
        return "";
    };
    const EntityFilter wanted = EntityFilter::Create(wish.filter);
    std::string late;
    for (const App::ProductCsvParser& product : packer.Shared<std::vector<App::ProductCsvParser>>()) {
        if (product.is_level_product || product.currency == App::CurrencyType::RealMoney || !Sells(product, wanted))
            continue;
        const std::string lacking = waitsFor(product);
        if (lacking.empty()) return "";
        late = fmt::format("{} wishes for {}, which opens only after {}", wish.UID().ToString(), product.id, lacking);
    }
    return late;
} catch (const DataError&) {
    return "";  // the filter has been refused where it is written
}

// The power that a quest waits for, as far as the player cannot get around it.
int PowerFor(Packer& packer, const GameQuestData& quest) {
    if (quest.action == GameEvent::got_life_force) return quest.count;
    if (quest.action != GameEvent::mist_removed && quest.action != GameEvent::mist_cleared) return 0;
    for (const App::FogConfig& mist : packer.Shared<MistTable>())
        if (mist.Name == quest.filter && mist.KeyRequired.empty() && !mist.Premium) return mist.ForceRequired;
    return 0;
}

// A mist that lifts only weeks after that of the next quest would let the whole chain stand still. Two that are nearly
// due may take turns.
void CheckOrder(Packer& packer, const GameQuestData& quest, const Place& place, std::pair<int, Place>& last) {
    const int power = PowerFor(packer, quest);
    if (power == 0) return;
    if (last.first > 2 * power)
        packer.Judge(last.second, "the quest waits for a power of {}, and a later one of its chain, {}, for only {}",
                     last.first, quest.UID().ToString(), power);
    last = {power, place};
}

void PackGardenQuests(Packer& packer) {
    if (!packer.Exists("tables/quests.yaml")) return;
    const YamlFile file(packer, "tables/quests.yaml");
    GardenQuests& rows = packer.Shared<GardenQuests>();
    for (const auto& [id, chain] : file.MapsIn(file.root)) {
        if (id.Scalar() == "default") continue;
        packer.Provide(questChainKind, id.Scalar());
        int index = 0;
        std::pair<int, Place> lastPower;
        for (const YamlFile::Entry& line : file.MapsIn(chain)) {
            if (line.first.Scalar() == "all") continue;
            GameQuestData& quest = rows.emplace_back(ReadQuest(file, chain, line));
            quest.chain = id.Scalar();
            quest.index = index++;
            // The game would drop the row, and so move every later quest of the chain.
            if (quest.reward.empty()) file.Refuse(line.first, "a quest of the garden needs a reward");
            PackQuest(packer, quest, file.PlaceOf(line.first));
            CheckOrder(packer, quest, file.PlaceOf(line.first), lastPower);
            if (quest.action == GameEvent::mist_removed || quest.action == GameEvent::mist_cleared)
                Ask(packer, file.PlaceOf(line.first), [&mists = packer.Shared<MistTable>(), name = quest.filter] {
                    const auto mist = std::ranges::find(mists, name, &App::FogConfig::Name);
                    const bool isSold = mist != mists.end() && mist->Premium;
                    return isSold ? fmt::format("only money lifts {}", name) : "";
                });
            if (quest.action == GameEvent::buy_entities)
                Ask(packer, file.PlaceOf(line.first), [&packer, quest] { return OpensTooLate(packer, quest); });
        }
    }
    packer.Write(App::AssetType::QuestsCSV, "quests", ToCsv(rows));
}

const Step step("catalogue", 43, PackGardenQuests);

// Goals wait for dialogs by the names that analytics has for them.
const TemplateCheck dialogNames([](Packer& packer, SceneObject& root, const Place&) {
    const auto* dialog = root.Get<UI::BaseDialog>();
    if (!dialog) return;
    const std::string own = dialog->AnalyticsName();
    packer.Provide(dialogKind, own.empty() ? root.name : own);
});

}  // namespace

void CheckQuestsDone(Packer& packer, int count, const Place& place) {
    Ask(packer, place, [&quests = packer.Shared<GardenQuests>(), count] {
        const bool isSound = quests.empty() || count <= std::ssize(quests);
        return isSound ? "" : fmt::format("{} quests are never done: the garden has {}", count, quests.size());
    });
}

void CheckCondition(Packer& packer, const GameCondition& condition, const Place& place, std::string_view stage) {
    const GameAction* action = GameEvent::Find(condition.action);
    if (action) CheckFilterOf(packer, *action, condition.filter, place);
    else if (condition.action.empty()) packer.Refuse(place, "a goal needs an action");
    else packer.Refuse(place, "there is no game action '{}'", condition.action);
    Ask(packer, place, ToMeet(packer, condition, stage));
}

bool HasPictureOfItsOwn(const GameQuestData& quest) {
    const GameAction* action = GameEvent::Find(quest.action);
    return !action || action->filter == GameAction::Filter::Cells ||
           (action->filter == GameAction::Filter::Entities && !quest.filter.empty());
}

void PackQuest(Packer& packer, GameQuestData& quest, const Place& place, std::string_view stage) {
    packer.Provide(questKind, quest.UID().ToString());
    CheckCondition(packer, quest, place, stage);
    if (quest.count < 1) packer.Refuse(place, "a goal needs a count of at least 1");
    const EntityDescription* shown = packer.Shared<EntityFactory>().GetEntityDescription(quest.entity_to_show);
    if (shown && !shown->territoryKey.empty() && quest.action == GameEvent::territory_key_revived &&
        shown->territoryKey != quest.filter)
        packer.Judge(place, "{} is the landmark of {}, and not of {}", shown->entityType, shown->territoryKey,
                     quest.filter);
    if (!quest.entity_to_show.empty()) packer.Require(NameKind::entityType, quest.entity_to_show, place);
    else if (!HasPictureOfItsOwn(quest))
        packer.Refuse(place, "the goal has no picture of its own: entity_to_show names one");
    packer.Require(NameKind::text, quest.desc_override.empty() ? "quest_action_" + quest.action : quest.desc_override,
                   place);
    quest.reward = PackPrize(packer, {quest.reward, place}, ToMeet(packer, quest, stage), stage);
}

}  // namespace Pack
