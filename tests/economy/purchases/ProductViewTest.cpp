/*
 * Checks that a product card shows amount, availability and preview for a product that has them,
 * and clears them for one that does not. The parts are added by name under a single view, which
 * hands them the product. What they show is read back as one line of text after a frame has
 * passed.
 */
#include "economy/purchases/ui/ProductView.h"

#include "analytics/AnalyticsValue.h"
#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ComponentClass.h"
#include "tests/support/GameTest.h"
#include "ui/features/UiEntityView.h"

using namespace App;

namespace {

// Has none of the optional interfaces, so the parts of the card find nothing to show.
struct PlainProduct : InGameProduct {
    PlainProduct() : InGameProduct("Plain") {}
    void Apply() override {}
    std::string_view Action() const override { return "Plain"; }
    Orvalib::OAEventParameters GetDescription() const override { return {}; }
};

struct ThreeShells final : PlainProduct, IProductWithAmount, IProductWithAvailability, IProductWithEntity {
    int Amount() const override { return 3; }
    bool IsAvailable() const override { return true; }
    Game::EntityType PreviewEntityType() const override { return "Shell_1"; }
};

// Adds a component by its name, and sets its first field as a template would.
template <class T>
void AddPart(SceneObject& object, std::string_view name, T& firstField) {
    // The component must exist under this name, and its first field must be a Ref to T: the cast
    // is not checked at run time, so another type would be overwritten without notice.
    const ComponentClass& part = *ComponentClass::Find(name);
    *static_cast<Ref<T>*>(part.type->record().fields.front().In(part.fieldsOf(part.add(object)))) = &firstField;
}

using ProductViewTest = GameTest;

TEST_F(ProductViewTest, ShowsWhatAProductHasAndIsBlankForTheRest) {
    Play("start");
    SceneObject& card = AppManager::purchaseManager->Object().AddChild("card");
    // The card stays inactive while it is put together, so that the parts have their fields before
    // it starts to work.
    card.SetActive(false);
    auto& count = card.AddChild("count").Add<Label>();
    SceneObject& available = card.AddChild("available");
    auto& preview = card.AddChild("preview").Add<UI::UiEntityInfoView>();
    preview.entityView = &preview.Object().Add<UI::UiEntityView>();
    AddPart(card, "ProductAmountView", count);
    AddPart(card, "ProductAvailabilityView", available);
    AddPart(card, "ProductEntityPreview", preview);
    auto& view = card.Add<ProductView>();
    card.SetActive(true);
    const auto shown = [&](IProduct* product) {
        view.SetData(product);
        Play("frames 1");
        return fmt::format("{} {} {}", count.Text(), available.IsActive(), preview.entityView->Entity().ToString());
    };

    ThreeShells shells;
    PlainProduct plain;
    // The shells are shown again before each blank product, so that there is something to clear
    // every time. A null product has to blank the card just like a plain one.
    for (IProduct* blank : std::initializer_list<IProduct*>{&plain, nullptr}) {
        EXPECT_EQ(shown(&shells), "x3 true Shell_1");
        // An empty count, a hidden mark and no entity, with the two spaces of the format between
        // them.
        EXPECT_EQ(shown(blank), " false ");
    }
}

}  // namespace
