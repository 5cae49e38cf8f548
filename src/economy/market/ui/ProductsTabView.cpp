#include "economy/market/ui/ProductsTabView.h"

#include "economy/market/MarketManager.h"
#include "economy/market/ProductsTabModule.h"
#include "economy/market/Tools.h"
#include "economy/market/ui/MarketDialog.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/data/StageUtils.h"
#include "game/player/ProfileManager.h"
#include "game/quests/ui/QuestHUDView.h"
#include "ui/hud/BaseGameUI.h"

namespace App {
namespace {

const MarketDialog& Market() {
    const MarketDialog* market = AppManager::dialogManager->FindDialog<MarketDialog>();
    if (!market) throw std::logic_error("Can't get market dialog lifetime. The dialog is closed");
    return *market;
}

void OnPurchase(MarketProduct& product) { ProductsTabModule::OnPurchase(product, Market().Lifetime()); }

void Explain(const MarketProduct& product, SceneObject& picture) {
    Market().tooltip->Explain(product.PreviewEntityType(), picture);
}

void ShowQuests() {
    AppManager::marketManager->HideMarket();
    if (!Game::StageUtils::IsGarden()) return;
    if (const auto* quests = Game::QuestHUDView::Current()) quests->TooltipControlPoint().ShowTooltip();
}

}  // namespace

COMPONENT(ProductsListScroller)
COMPONENT(ProductsTabView)

void ProductsListScroller::SetFocusOn(std::string_view productId) {
    if (std::exchange(focusId, productId) != productId) OnRenderersUpdate();
}

ProductCardView& ProductsListScroller::CreateRenderer(MarketProduct* const& product, int index) {
    ProductCardView& card = ListScroller::CreateRenderer(product, index);
    card.Object().name = product->Id();
    card.SetIndex(index);
    return card;
}

bool ProductsListScroller::IsItemSeenCheckAllowed(MarketProduct* const& product) const {
    return Tools::AlreadyOpened(*product);
}

void ProductsListScroller::OnRenderersUpdate() {
    for (ProductCardView* card : Renderers()) {
        const bool focused = card->Data()->Id() == focusId;
        card->SetArrowPointer(focused);
        card->SetLocked(!focusId.empty() && !focused);
    }
}

void ProductsTabView::Open(BaseTabModule& tab, const MarketSettings& settings) {
    auto& module = dynamic_cast<ProductsTabModule&>(tab);
    const UI::BaseGameUI* stageUI = UI::BaseGameUI::Current();
    context.isQuestsHudEnabled = stageUI && stageUI->hud->IsVisible(UI::HudViewId::Quests);
    ListenToCards(module);
    PurchaseManager& purchases = *AppManager::purchaseManager;
    whileOpen += purchases.ProductPriceChangeEvent.Subscribe([this](auto&) { UpdateProducts(); });
    whileOpen += purchases.PurchaseSuccessEvent.Subscribe([this](const IProduct& product) {
        toAnimate.push_back(product.Id());
        UpdateProducts();
    });

    const MarketProducts products = module.Products();
    listScroller->SetContext(&context);
    listScroller->SetData(products);
    float delay = 0;
    for (ProductCardView* card : listScroller->Renderers()) card->PlayEntrance(std::exchange(delay, delay + 0.04f));

    if (!settings.focusOnProduct.empty()) return;
    const auto unlocked =
        std::ranges::find_if(products, [](auto* product) { return Tools::WaitsToBeOpened(*product); });
    if (unlocked != products.end()) ScrollTo((*unlocked)->Id(), true);
}

void ProductsTabView::ListenToCards(ProductsTabModule& module) {
    whileOpen += context.PurchaseEvent.Subscribe(&OnPurchase);
    whileOpen += context.ShowQuestsEvent.Subscribe(&ShowQuests);
    whileOpen += context.ExplainEvent.Subscribe(&Explain);
    whileOpen += context.OpenEvent.Subscribe([this, module = Ref(&module)](MarketProduct& product) {
        module->OnOpenClick(product);
        listScroller->UpdateData(&product);
    });
    whileOpen += listScroller->ItemSeenEvent.Subscribe([this](const MarketProduct* product) {
        if (!AppManager::profile->IsProductChecked(product->Id())) productToUpdateIds.Add(product->Id());
    });
}

void ProductsTabView::OnSendToPool() {
    whileOpen.Clear();
    toAnimate.clear();
    for (const std::string& id : std::exchange(productToUpdateIds, {})) AppManager::profile->AddProductToChecked(id);
    RemoveFocus();
    listScroller->SetData({});
    listScroller->ResetScroll();
}

void ProductsTabView::ScrollTo(std::string_view productId, bool animate) {
    const int index = listScroller->FindItem([&](const MarketProduct* product) { return product->Id() == productId; });
    if (index >= 0) listScroller->ScrollTo(index, animate);
}

void ProductsTabView::UpdateProducts() {
    for (ProductCardView* card : listScroller->Renderers()) card->Refresh();
}

void ProductsTabView::OnLateUpdate() {
    for (const std::string& id : std::exchange(toAnimate, {}))
        for (ProductCardView* card : listScroller->Renderers())
            if (card->Data()->Id() == id) card->ShowPurchaseEffect();
}

}  // namespace App
