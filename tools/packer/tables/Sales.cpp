// The tables of sales.yaml. Its products go into the catalogue with those of the market.

#include "app/assets/AssetType.h"
#include "economy/purchases/ProductCsvParser.h"
#include "framework/collections/ListExtender.h"
#include "sales/Sale.h"
#include "sales/SaleForms.h"
#include "tools/packer/tables/Bargains.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/Mists.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

// Rows as the game has them, but with lists.
struct SaleRow {
    std::string sale_id;
    int duration = 0;
    bool disposable = false;
    int days_interval = 0, version = 1;
    std::vector<int> days_initial_sequence;
    FIELDS(SaleRow, sale_id, duration, disposable, days_interval, version, days_initial_sequence)
};

struct HealOrbBundleRow {
    std::string id, content, root;
    std::vector<int> costs;
    FIELDS(HealOrbBundleRow, id, content, root, costs)
};

std::vector<std::string_view> AllIds() {
    std::vector<std::string_view> ids;
    for (const SaleForm& form : SaleForm::All()) ids.push_back(form.id);
    return Orvalib::Distinct(ids);
}

// Each table is written as the game reads it, and read back with the game's own code for the checks.
class SalesFile {
public:
    explicit SalesFile(Packer& packer) : packer(packer), file(packer, "tables/sales.yaml") {
        CheckSections();
        Write(AssetType::SalesConfigCSV, Schedule(file.root["sales"]));
        Write(AssetType::SaleSelectorCSV, Weights(file.root["selector"]));
        Write(AssetType::BundleSalePriceConfigCSV, Prices(file.root["bundle_prices"]));
        Write(AssetType::BundleSaleContentConfigCSV, Contents(file.root["bundle_contents"]));
        Write(AssetType::BundleHealOrbContentConfig, HealOrbBundles(file.root["healorb_bundles"]));
        Write(AssetType::BundleHealOrbSettingsConfig, HealOrbSettings(file.root["healorb_settings"]));
        Write(AssetType::CreatureUpgradeSaleConfigCSV,
              fmt::format("name,value\nnumTriggersPerEntity,{}",
                          file.As<CreatureUpgradeSaleConfig>(file.root["growth_settings"]).numTriggersPerEntity));
        CheckForms();
    }

private:
    void Write(std::string_view assetType, const std::optional<std::string>& csv) {
        if (!csv) return;
        tables.AddTable(assetType, *csv, file.file);
        packer.Write(assetType, "sales", *csv);
    }

    void CheckSections() const {
        constexpr std::string_view sections[] = {"sales",           "selector",        "bundle_prices",
                                                 "bundle_contents", "healorb_bundles", "healorb_settings",
                                                 "growth_settings"};
        for (const auto& [name, section] : file.MapsIn(file.root)) {
            const YamlNode all = section["all"];
            if (!Orvalib::Contains(sections, name.Scalar()) && !(all && all.IsMap() && all["currency"]))
                file.Refuse(name, "'{}' is neither a table of the sales nor a group of products", name.Scalar());
        }
    }

    void RequireSale(const YamlNode& id) const {
        if (!Orvalib::Contains(AllIds(), id.Scalar())) file.Refuse(id, "there is no sale '{}'", id.Scalar());
    }

    std::string Schedule(const YamlNode& section) {
        std::vector<SaleRow> rows;
        for (const auto& [id, own] : file.MapsIn(section)) {
            if (id.Scalar() == "all") continue;
            RequireSale(id);
            const SaleRow& row = rows.emplace_back(file.As(own, file.As(section["all"], SaleRow{id.Scalar()})));
            if (row.duration < 1 || row.days_interval < 1)
                packer.Judge(file.PlaceOf(id), "{} needs a duration and a days_interval", row.sale_id);
            places[row.sale_id] = file.PlaceOf(id);
        }
        return ToCsv(rows);
    }

    std::string Weights(const YamlNode& section) const {
        const auto read = [&](float& weight, const YamlNode& node) {
            file.Read(weight, node);
            if (weight < 0) file.Refuse(node, "a weight of 0 or more is expected");
        };
        float usual = 1;
        OrderedMap<std::string, OrderedMap<std::string, float>> exceptions;
        for (const auto& [profile, weights] : file.EntriesOf(section)) {
            if (profile.Scalar() == "all") {
                read(usual, weights);
                continue;
            }
            if (profile.Scalar() != noLastBoughtSaleId) RequireSale(profile);
            for (const auto& [id, weight] : file.EntriesOf(weights)) {
                RequireSale(id);
                read(exceptions[profile.Scalar()][id.Scalar()], weight);
            }
        }
        std::vector<std::string_view> profiles = AllIds();
        profiles.push_back(noLastBoughtSaleId);
        std::string csv = fmt::format("Id,{}", fmt::join(profiles, ","));
        for (const std::string_view id : AllIds()) {
            csv += fmt::format("\n{}", id);
            for (const std::string_view profile : profiles)
                csv += fmt::format(",{}", Orvalib::GetOrDefault(exceptions[profile], id, usual));
        }
        return csv;
    }

    std::optional<std::string> Prices(const YamlNode& section) const {
        std::string csv = "check,prices";
        int lastRows = 0;
        for (const auto& [check, shows] : file.EntriesOf(section)) {
            if (lastRows > 0) file.Refuse(check, "nothing may follow the row that is named by a word");
            lastRows += check.Scalar().find_first_not_of("0123456789.") != std::string::npos;
            csv += '\n' + check.Scalar();
            for (const YamlNode& show : file.ItemsOf(shows)) {
                auto numbers = file.As<std::vector<int>>(show);
                if (numbers.size() != 3) file.Refuse(show, "a price, a full price and a discount are expected");
                numbers.resize(3);
                const auto [price, full, discount] = std::tuple(numbers[0], numbers[1], numbers[2]);
                if (std::abs(100 * (full - price) - discount * full) > full)
                    file.Refuse(show, "{} is not {}% less than {}", price, discount, full);
                csv += fmt::format(",\"{}\"", fmt::join(numbers, ","));
            }
        }
        if (lastRows > 0) return csv;
        file.Refuse(section ? section : file.root, "bundle_prices ends with a row for everybody, named by a word");
        return {};
    }

    std::string Contents(const YamlNode& section) const {
        constexpr std::string_view ids[] = {SaleId::BundleCoins, SaleId::BundleStone, SaleId::BundleKeepers};
        std::string csv = fmt::format("price,{}", fmt::join(ids, ","));
        for (const auto& [price, bags] : file.MapsIn(section)) {
            csv += fmt::format("\n{}", file.As<int>(price));
            for (const std::string_view id : ids) {
                const YamlNode bag = bags[id];
                const auto text = file.As<std::string>(bag);
                const bool isSound = bag && !CheckEntities(packer, {text, file.PlaceOf(bag)}).empty();
                if (isSound) Give(packer, garden, text);
                if (isSound) CheckBag(packer, file.As<int>(price), text, file.PlaceOf(bag));
                csv += fmt::format(",\"{}\"", isSound ? text : "");
            }
        }
        return csv;
    }

    std::string HealOrbBundles(const YamlNode& section) const {
        std::vector<HealOrbBundleRow> rows;
        for (const auto& [id, cells] : file.MapsIn(section)) {
            auto row = file.As(cells, HealOrbBundleRow{id.Scalar()});
            if (row.costs.empty() || row.costs.front() < 1 || row.content.empty()) {
                file.Refuse(id, "{} needs a content, and costs that begin above 0", row.id);
                continue;
            }
            packer.Require(NameKind::entityType, row.root, file.PlaceOf(id));
            row.content = PackGift(packer, {row.content, file.PlaceOf(id)});
            const Game::Formula content(row.content);
            for (const Game::Formula::Node* thing : content.Leaves())
                if (thing->count != 1)
                    file.Refuse(id, "the bag holds one of each thing, and not {}*{}", thing->product, thing->count);
            rows.push_back(row);
        }
        return ToCsv(rows);
    }

    std::string HealOrbSettings(const YamlNode& section) const {
        const auto settings = file.As<BundleHealOrbSettingsConfig>(section);
        packer.Require(mistKind, settings.mistsBeforeIgnore, file.PlaceOf(section ? section : file.root));
        return fmt::format("name,value\nmistsBeforeIgnore,{}\nstartingDiscount,{}\nskippingSequence,\"{}\"",
                           settings.mistsBeforeIgnore, settings.startingDiscount,
                           fmt::join(settings.skippingSequence, ","));
    }

    // Each sale needs its row, a form of that version, the form's dialog, and all that the form could offer.
    void CheckForms() const {
        std::vector<std::shared_ptr<MarketProduct>> products;
        MarketProducts catalogue;
        for (const ProductCsvParser& row : packer.Shared<std::vector<ProductCsvParser>>()) {
            try {
                catalogue.push_back(products.emplace_back(row.ToProduct()).get());
            } catch (const DataError&) {  // the market's step has refused it
            }
        }
        const YamlFile settings(packer, "tables/settings.yaml");
        const auto chests = settings.As<EventChestsSaleConfig>(settings.root["EventChestsSaleConfig"]);
        packer.Provide(filledProductKind, chests.fakeProductId);
        for (const std::string_view id : AllIds()) {
            SaleCheck check{tables, catalogue, chests, fmt::format("the sale {}", id)};
            if (const SaleConfig* config = tables.configMap.Find(id)) CheckForm(id, config->version, check);
            else file.Refuse(file.root["sales"] ? file.root["sales"] : file.root, "the sale {} needs a row", id);
        }
    }

    void CheckForm(std::string_view id, int version, SaleCheck& check) const {
        const Place& place = *places.Find(id);
        const auto forms = SaleForm::All();
        const SaleForm* form =
            Orvalib::TryFind(forms, [&](const SaleForm& each) { return each.id == id && each.version == version; });
        if (!form) return packer.Refuse(place, "the sale {} has no version {}", id, version);
        // Each island gets its own copy of the chests' dialog, from the step of the events.
        if (id != SaleId::LocationEventChests) packer.Require(NameKind::objectTemplate, form->dialog, place);
        for (const SaleCondition& step : form->conditions(id))
            for (const Game::GameCondition& condition : step->named) CheckCondition(packer, condition, place);
        form->make(*form)->CheckProducts(check);
        if (!check.problems.IsEmpty()) packer.Judge(place, "{}", *check.problems.begin());
        for (const std::string& product : check.filledBySale) packer.Provide(filledProductKind, product);
    }

    Packer& packer;
    const YamlFile file;
    SaleTables tables;
    OrderedMap<std::string, Place> places;  // of the sales' rows
};

void PackSales(Packer& packer) {
    if (packer.Exists("tables/sales.yaml")) SalesFile{packer};
}

const Step step("sales", 47, PackSales);

}  // namespace
}  // namespace Pack
