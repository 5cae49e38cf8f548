// The parts of which the templates of sale dialogs and widgets are made. Each shows one thing about the sale, or about
// one of its products.

#include "app/localization/PVLoc.h"
#include "app/localization/TimeFormat.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/data/EntityFactory.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/GameEntityView.h"
#include "sales/offers/CreatureUpgradeSale.h"
#include "sales/ui/SaleDialog.h"
#include "ui/elements/Binder.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"

using namespace Game;
using Orvalib::Loc;

namespace App {
namespace {

const MarketProduct& ActualOf(const SaleProduct& product) {
    if (const MarketProduct* listed = AppManager::purchaseManager->TryGetProduct(product.actualProductId))
        return *listed;
    throw DataError("There is no product " + product.actualProductId);
}

// Another amount, written as the store writes this one.
Price WithValue(Price price, Decimal value) {
    constexpr std::string_view digits = "0123456789";
    std::string& text = price.localizedString;
    if (const std::size_t first = text.find_first_of(digits); first != text.npos)
        text.replace(first, text.find_last_of(digits) + 1 - first, value.ToString());
    price.value = value;
    return price;
}

// Without a product that stands for it, the price is worked out from the discount and rounded up.
Price OriginalPriceOf(const SaleProduct& product) {
    if (const MarketProduct* listed = AppManager::purchaseManager->TryGetProduct(product.originalProductId))
        return listed->price;
    const Price& price = ActualOf(product).price;
    if (product.discount >= 100) return price;
    return WithValue(price, (price.value * 100 / (100 - product.discount)).Ceiling());
}

const EntityDescription* TryGetKeeper(const SaleProduct& product) {
    for (const auto [type, count] : product.entities) {
        const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
        if (description && description->category == EntityCategory::Creature) return description;
    }
    return nullptr;
}

// Empty for a product without a keeper.
void ShowKeeperFact(Label& label, const SaleProduct& product, std::string (*fact)(const EntityDescription& keeper)) {
    const EntityDescription* keeper = TryGetKeeper(product);
    label.SetText(keeper ? fact(*keeper) : "");
}

void ShowChildren(SceneObject& object, bool shown) {
    for (const auto& child : object.Children()) child->SetActive(shown);
}

}  // namespace

// ---- The sale ----

class SaleTimerView : public UI::UiViewWithData<SaleViewData> {
public:
    Ref<Label> label;
    bool inWords = false;  // "Here for 1d 23h" instead of "1d"
    FIELDS(SaleTimerView, label, inWords)

private:
    void Subscribe() override { StartRoutine(Tick()); }
    Routine Tick() {
        for (;; co_await Seconds(1)) Refresh();
    }
    void OnSetData(SaleViewData& sale) override {
        const std::int64_t left = std::max<std::int64_t>(0, sale.endTime - Orvalib::TimeTools::Now());
        if (!inWords) return label->SetText(TimeFormat::TimeDelta(left));
        // An offer whose time is over stays for as long as its dialog is open.
        label->SetText(left < 1000 ? Loc::Str("sale_ends_now")
                                   : Loc::Str("sale_ends_in", TimeFormat::TimeDeltaEvents(left)));
    }
};
COMPONENT(SaleTimerView)

BINDER(StarterPack2LastChanceOfferView, [](SceneObject& object, const SaleViewData& sale) {
    ShowChildren(object, std::ranges::any_of(sale.products, [](auto& product) { return ActualOf(product).lastOne; }));
})

// For tracing who switches an object off.
class OnDisabler : public Component {
public:
    void OnDisabled() override { LogError("{} was disabled", Object().Path()); }
};
COMPONENT(OnDisabler)

// ---- The price ----

COMPOSITE(SaleProductCompositeView, SaleProduct)

BINDER(SaleProductActualPriceView,
       [](UI::PriceView& view, const SaleProduct& product) { view.SetPrice(ActualOf(product).price); })
BINDER(SaleProductOriginalPriceView,
       [](UI::PriceView& view, const SaleProduct& product) { view.SetPrice(OriginalPriceOf(product)); })
BINDER(SaleProductDiscountView,
       [](Label& label, const SaleProduct& product) { label.SetText(fmt::format("-{}%", product.discount)); })
BINDER(SaleProductDiscountVisibilityView,
       [](SceneObject& object, const SaleProduct& product) { ShowChildren(object, product.discount != 0); })
BINDER(SaleProductLastChanceLabelView,
       [](SceneObject& object, const SaleProduct& product) { ShowChildren(object, ActualOf(product).lastOne); })

// ---- The goods ----

// Its `views` are hidden while the product holds none of the currency.
class SaleProductCurrencyIncome : public UI::UiViewWithData<SaleProduct> {
public:
    std::string currencyType;
    Ref<Label> incomeCurrencyLabel;
    std::vector<Ref<SceneObject>> views;
    FIELDS(SaleProductCurrencyIncome, currencyType, incomeCurrencyLabel, views)

private:
    void OnSetData(SaleProduct& product) override {
        const int amount = ActualOf(product).AmountOf(currencyType);
        incomeCurrencyLabel->SetText(fmt::format("+{}", amount));
        for (const Ref<SceneObject>& view : views) view->SetActive(amount > 0);
    }
};
COMPONENT(SaleProductCurrencyIncome)

// A place for one kind of thing and its count.
class SaleBonusObjectView : public UI::UiEntityInfoView {
public:
    Ref<Label> countLabel;
    FIELDS(SaleBonusObjectView, Inherited<UiEntityInfoView>(*this), Optional(countLabel))

    void Show(EntityType type, int count) {
        Object().SetActive(count > 0);
        SetEntity(type);
        if (countLabel) countLabel->SetText(count > 1 ? fmt::format("x{}", count) : "");
    }
};
COMPONENT(SaleBonusObjectView)

// Fills the places below it with the product's things, and hides those that are left over.
class SaleBonusObjectsView : public UI::UiViewWithData<SaleProduct> {
public:
    bool repeats = false;  // places that are left over show a second and a third piece, where the product has them
    FIELDS(SaleBonusObjectsView, repeats)

private:
    void OnSetData(SaleProduct& product) override {
        const auto places = Object().GetInTree<SaleBonusObjectView>(SceneObject::Inactive::Include);
        auto next = places.begin();
        for (int piece = 1; piece <= (repeats ? std::ssize(places) : 1); ++piece)
            for (const auto [type, count] : product.entities)
                if (count >= piece && next != places.end()) (*next++)->Show(type, count);
        for (; next != places.end(); ++next) (*next)->Show({}, 0);
    }
};
COMPONENT(SaleBonusObjectsView)

// ---- The keeper among the goods ----

BINDER(SaleProductKeeperView, [](UI::UiEntityView& view, const SaleProduct& product) {
    const EntityDescription* keeper = TryGetKeeper(product);
    view.SetEntity(keeper ? keeper->entityType : EntityType());
})

// The keeper that the UiEntityView of its object shows waves now and then.
class SaleKeeperGreeting : public UI::UiElementFeature {
    void Subscribe() override { StartRoutine(Greet()); }
    Routine Greet() {
        for (co_await Seconds(0.4);; co_await Seconds(5))
            if (GameEntityView* view = Ref(Object().Get<UI::UiEntityView>())->View())
                view->EntityAnimator().Trigger(Symbol("Greeting"));
    }
};
COMPONENT(SaleKeeperGreeting)

BINDER(SaleProductKeeperNameView, [](Label& label, const SaleProduct& product) {
    const std::string& key = ActualOf(product).keeperNameLocKey;
    label.SetText(key.empty() ? "" : Loc::Str("name_in_quotes", Loc::Str(key)));
})
BINDER(SaleProductKeeperEntityNameView, [](Label& label, const SaleProduct& product) {
    ShowKeeperFact(label, product, [](auto& keeper) { return PVLoc::EntityName(keeper.entityType.ToString()); });
})
BINDER(SaleProductKeeperChainNameView, [](Label& label, const SaleProduct& product) {
    ShowKeeperFact(label, product, [](auto& keeper) { return PVLoc::ChainName(keeper.chainType.LocKey()); });
})
BINDER(SaleProductKeeperLevelView, [](Label& label, const SaleProduct& product) {
    ShowKeeperFact(label, product, [](auto& keeper) { return PVLoc::EntityLevel(keeper.level); });
})
BINDER(SaleProductDragonForceView, [](Label& label, const SaleProduct& product) {
    ShowKeeperFact(label, product, [](auto& keeper) { return std::to_string(keeper.mistRemoveForce); });
})
BINDER(SaleProductDragonStaminaView, [](Label& label, const SaleProduct& product) {
    ShowKeeperFact(label, product, [](auto& keeper) { return std::to_string(keeper.stamina); });
})

// ---- A keeper before and after its upgrade ----

BINDER(CreatureUpgradePictureView,
       [](UI::UiEntityView& view, const SaleViewData& sale) { view.SetEntity(sale.targetEntityType); })

class CreatureUpgradeKeeperView : public UI::UiViewWithData<SaleViewData> {
public:
    bool isNew = false;
    Ref<UI::UiEntityInfoView> entityInfo;
    Ref<Label> stamina, lifeForce;
    Ref<SceneObject> labelFaster, labelBetterHarvester;
    FIELDS(CreatureUpgradeKeeperView, isNew, entityInfo, stamina, lifeForce, Optional(labelFaster),
           Optional(labelBetterHarvester))

private:
    void OnSetData(SaleViewData& sale) override {
        const EntityFactory& catalogue = EntityFactory::Current();
        const EntityDescription* old = catalogue.GetEntityDescription(sale.targetEntityType);
        if (!old) return;
        const EntityDescription& shown =
            isNew ? *catalogue.GetEntityDescription(CreatureUpgradeSale::GetNextKeeperType(old->entityType)) : *old;
        entityInfo->SetEntity(shown.entityType);
        stamina->SetText(std::to_string(shown.stamina));
        lifeForce->SetText(std::to_string(shown.mistRemoveForce));
        if (labelFaster) labelFaster->SetActive(shown.baseSpeed > old->baseSpeed);
        if (labelBetterHarvester)
            labelBetterHarvester->SetActive(shown.harvesterHarvestSpeed > old->harvesterHarvestSpeed);
    }
};
COMPONENT(CreatureUpgradeKeeperView)

}  // namespace App
