#pragma once

#include "engine/core/Routine.h"
#include "game/data/GameLevelType.h"
#include "sales/SaleState.h"
#include "sales/SaleTrigger.h"

class Component;

namespace App {

class IProduct;
struct SaleCheck;
struct SaleConfig;
struct SaleForm;

ENUM(DeactivateCause, TimeLeft, Purchase, Forced, InvalidProducts, InvalidSaleData, NotApplicable)

// One personal offer for real money. It lives as long as the game runs, and plays while the player is on a stage that
// it supports. On its days, once its trigger holds, the stage activates it: it then offers its products until its time
// is over or one is bought. The classes in offers/ choose the products and deliver them; SaleForms.cpp has the
// triggers.
class Sale : public Referable {
public:
    static constexpr double ShowDialogDelay = 10;  // seconds from the activation until its dialog opens by itself
    static constexpr int ACTIVE_SALES_PER_STAGE_LIMIT = 2;

    explicit Sale(const SaleForm& form);

    std::string_view Id() const;
    const SaleState& State() const { return state; }
    bool IsActive() const { return state.isActive; }
    bool IsPlaying() const { return context.sale; }
    std::int64_t TimeLeft() const;  // milliseconds; 0 unless it is active
    int TodayCount() const;
    int SessionCount() const { return sessionCount; }
    const std::string& Reason() const { return reason; }  // for which it was last activated in this run
    bool IsFreeProductAvailable() const;
    // Throws when the catalogue has lost one of them.
    const SaleProducts& GetProducts() const;

    // Does nothing while its dialog is open.
    void ShowDialog();

    // ---- For the stage's scheduler ----

    // A sale that fails to start is logged and does not play.
    void Play(Game::GameManager& world);
    void Stop();
    bool CouldBeActivated();
    bool IsTriggerActive() { return trigger.IsActive(); }
    bool TryProcessSkip();  // true when it lets this chance pass
    // A sale that cannot make its products is logged and ends at once.
    void Activate();
    bool NeedToRegenerateProducts() const { return IsActive() && productsUpdateRequired && pendingPurchase.empty(); }
    void RegenerateProducts();  // its time begins again
    void FollowClock();         // a clock that is set back, or back and right again, changes nothing in its duration
    std::optional<DeactivateCause> NeedToDeactivate() const;
    void Deactivate(DeactivateCause cause);

    // ---- For the SalesManager ----

    void SetState(SaleState loaded);
    void OnPurchaseStart(const IProduct& product);
    void OnPurchaseFail(const IProduct& product);
    // What a purchase of this product would be rewarded with now, if anything. The store may answer long after the
    // offer has ended, and who has paid still gets what they were shown.
    std::optional<SaleOrder> FindOrder(const IProduct& product) const;
    // False while the content lacks what was ordered.
    virtual bool CanDeliver(const SaleOrder& order) const;
    bool TryProcessSuccessfulPurchase(const IProduct& product);
    // Looks at everything that it could ever offer. It needs no running game, so the packer calls it too.
    virtual void CheckProducts(SaleCheck& check) const = 0;

    const SaleForm& form;
    bool isWithheld = false;  // the validator has found fault with it, so it does not begin
    Ref<Component> dialog;    // its dialog, while that is open

    Event<Sale&> ActiveChangeEvent, PlayingChangeEvent;
    Event<Sale&, DeactivateCause> DeactivateEvent;
    Event<> ProductsRegeneratedEvent;

protected:
    virtual void OnPlay() {}  // what it adds to `whilePlaying` ends with Stop
    virtual void OnBeforeActivate() {}
    virtual SaleProducts GenerateProducts() = 0;
    // Whether what it offers still serves the player. Otherwise it neither begins nor goes on.
    virtual bool IsOfUse() const;
    // Gives a product its contents and its discount: by default those of the catalogue.
    virtual void SetupActualProductContent(SaleProduct& product);
    virtual void OnDeactivated(DeactivateCause) {}
    // What the sale adds to the goods of the catalogue product. It is called in the garden.
    virtual void ApplyReward(const SaleOrder&) {}

    static void RequireGoods(const SaleProduct& product);  // throws for an empty bag
    static void Log(std::string_view message);             // only in development builds
    SaleState& Change();                                   // it is saved in this frame

    SaleContext context;
    Subscriptions whilePlaying;
    bool productsUpdateRequired = false, deactivateRequired = false;  // in the next frame

private:
    const SaleConfig* Config() const;
    bool IncludesCurrentDay() const;
    bool Offers(const IProduct& product) const;
    std::optional<SaleOrder> CurrentOrder(const IProduct& product) const;
    void StartClock();
    bool TryPrepareProducts(bool generate);
    bool ValidateProducts() const;
    void ReportStart() const;
    Routine ShowDialogWithDelay();

    SaleState state;
    SaleTrigger trigger;
    int sessionCount = 0;
    std::string reason;
    RoutineHolder delayedDialog;
    bool needFirstInit = true;
    std::string pendingPurchase;  // the sale does not end before the store has answered for this product
};

}  // namespace App
