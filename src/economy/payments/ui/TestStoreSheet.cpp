#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/device/Store.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace App {

// The test store's question. It stands in for the sheet of a device's own store, so it is plain, is no dialog of the
// game, and lies above the screen lock.
class TestStoreSheet : public Component {
public:
    Ref<Label> product, price;
    Ref<Button> buy, cancel;
    FIELDS(TestStoreSheet, product, price, buy, cancel)

    void OnEnabled() override {
        Store& store = Store::Current();
        const StoreProduct& asked = store.Question().value();
        product->SetText(AppManager::purchaseManager->TryGetProduct(asked.id)->Name());
        price->SetText(asked.localizedPriceString);
        whileEnabled += buy->ClickEvent.Subscribe([&store] { store.Answer(true); });
        whileEnabled += cancel->ClickEvent.Subscribe([&store] { store.Answer(false); });
    }

    // The game's own back key is locked while it waits for the store.
    void OnUpdate() override {
        if (Input::Current().TakeKey(Key::Escape)) Store::Current().Answer(false);
    }
};
COMPONENT(TestStoreSheet)

// Shows the sheet while the store waits for an answer. It is a component of the start scene.
class TestStoreSheetOpener : public Component {
    void OnStart() override {
        untilDestroyed += Store::Current().QuestionEvent.Subscribe([this] {
            if (sheet) sheet->Destroy();
            if (Store::Current().Question()) sheet = &Template::Get("TestStoreSheet").Instantiate(Object());
        });
    }

    Ref<SceneObject> sheet;
};
COMPONENT(TestStoreSheetOpener)

}  // namespace App
