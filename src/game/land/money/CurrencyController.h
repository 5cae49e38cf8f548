#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"
#include "game/land/money/CurrencySpend.h"

namespace Game {

// What a payment is for, and where on the screen its money flies.
struct CurrencySpendContext {
    std::string product;
    Ref<RectTransform> animationTarget;
};

// Money on the board. A click takes it into the purse; what does not fit stays behind as a pile.
class CurrencyController : public GameSystem<Currency>, public IEntityMessageHandler {
public:
    // True if it will be paid out at the end of the world's frame. A pile stays while the purse is full, and a type may
    // be no money.
    bool TryCollect(Currency& pile);
    bool TryCollect(const std::string& currency, int amount, Cell cell);
    bool TryCollect(EntityType type, Cell cell);

    // The purse pays at once. The callback gets false at once if it cannot, and true when the money has flown.
    static void TrySpendWithAnimation(const App::Price& price, const CurrencySpendContext& context,
                                      std::function<void(bool)> callback);
    static RoutineOf<bool> TrySpendWithAnimationCoroutine(App::Price price, CurrencySpendContext context);

    // Logs an error and returns none for a currency that has no type of pile.
    GameEntity* CreateCurrencyPile(const std::string& currency, Cell cell, int size) const;
    // Adds it to the nearest pile of its currency, or leaves a new one.
    void LeaveOnBoard(const std::string& currency, int amount, Cell cell) const;
    // Returns the new orb.
    GameEntity* SpawnCurrencyInOrb(const std::string& currency, int amount, EntityType orbType,
                                   Cell cell = {0, -5, 0}) const;

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void OnWorldLateUpdate() override { PayOut(); }
    void OnLateUpdate() override { PayOut(); }  // what came after the world's turn must not miss this frame's save

    // The type of pile for each currency. Such a pile can hold any amount.
    OrderedMap<std::string, EntityType> pileEntityTypes = StandardPiles();

    Event<GameEntity&> TapEvent;          // it will be collected
    Event<GameEntity&> StorageFullEvent;  // it stays
    // The currency, from where in the world, and how much went into the purse.
    static inline Event<const std::string&, Vector3, int> CollectedEvent;
    static inline Event<CurrencySpendParameters&> SpendEvent;

private:
    struct CollectInfo {
        std::string currencyType;
        int amount = 0;  // without a pile
        Cell position{};
        std::optional<Ref<GameEntity>> pile;
    };

    static OrderedMap<std::string, EntityType> StandardPiles();
    bool HasComponent(const EntityDescription& description) const override {
        return description.currencySourceAmount > 0;
    }
    void UpdateProperties(Currency& currency, const EntityDescription& description) override;
    void PayOut();
    void Pay(const CollectInfo& info);
    // On the free cell nearest to this one or, when no cell is free, in an orb above it.
    void LeavePile(const std::string& currency, int amount, Cell cell) const;

    std::vector<CollectInfo> collectedItems;
};

}  // namespace Game
