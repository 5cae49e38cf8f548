#include "economy/purchases/ui/ProductView.h"

#include "engine/core/ComponentClass.h"
#include "ui/features/UiEntityView.h"

namespace App {

template <class Aspect>
class ProductViewExtender : public UI::UiViewWithData<IProduct> {
    virtual void UpdateView(const Aspect* product) = 0;  // none clears it

    void OnSetData(IProduct& product) final { UpdateView(dynamic_cast<Aspect*>(&product)); }
    void OnClearData() final { UpdateView(nullptr); }
};

class ProductAmountView : public ProductViewExtender<IProductWithAmount> {
public:
    Ref<Label> count;
    FIELDS(ProductAmountView, count)

private:
    void UpdateView(const IProductWithAmount* product) override {
        const bool several = product && product->Amount() > 1;
        count->SetText(several ? fmt::format("x{}", product->Amount()) : "");
        count->SetEnabled(several);
    }
};

class ProductAvailabilityView : public ProductViewExtender<IProductWithAvailability> {
public:
    Ref<SceneObject> AvailableState, UnavailableState;
    FIELDS(ProductAvailabilityView, Optional(AvailableState), Optional(UnavailableState))

private:
    void UpdateView(const IProductWithAvailability* product) override {
        const bool available = product && product->IsAvailable();
        if (AvailableState) AvailableState->SetActive(available);
        if (UnavailableState) UnavailableState->SetActive(!available);
    }
};

class ProductEntityPreview : public ProductViewExtender<IProductWithEntity> {
public:
    Ref<UI::UiEntityInfoView> preview;
    FIELDS(ProductEntityPreview, preview)

private:
    void UpdateView(const IProductWithEntity* product) override {
        if (product) preview->SetEntity(product->PreviewEntityType());
        else preview->Clear();
    }
};

COMPONENT(ProductView)
COMPONENT(ProductAmountView)
COMPONENT(ProductAvailabilityView)
COMPONENT(ProductEntityPreview)

}  // namespace App
