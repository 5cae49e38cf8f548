#pragma once

#include "framework/assets/Assets.h"
#include "framework/persistence/ModuleWithState.h"
#include "framework/utils/ReactionEvent.h"
#include "sales/Sale.h"
#include "sales/SaleTables.h"

namespace App {

// Owns the personal offers, one Sale for each id, with their tables and their saved state. It hands every purchase to
// the sale that sold it, whether or not that still plays. The stage's GameSalesController decides when they come.
class SalesManager : public Orvalib::ModuleWithState<SalesState>, public Orvalib::IAssetsUser {
public:
    SalesManager() : ModuleWithState("sales") {}

    const std::vector<std::unique_ptr<Sale>>& Sales() const { return sales; }
    Sale* GetSale(std::string_view id) const;
    std::vector<Sale*> GetSalesOnStages(Game::GameLevelType stages) const;
    const SaleConfig* GetConfig(std::string_view id) const { return tables.configMap.Find(id); }

    // False, and nothing opens, unless there is such a sale and it is active.
    bool ShowDialogIfActive(std::string_view id) const;
    // Does nothing unless the sale is active. Throws for a product that it does not have.
    void BuySale(std::string_view id, int productIndex) const;
    // Whether a sale would reward this purchase, but not in this world or not with this content. The store's answer
    // then waits.
    bool MustWait(const IProduct& product) const;

    // The number of a bundle's latest show, which picks its price.
    int GetBundleSaleCounter(std::string_view id) const;
    void IncreaseBundleSaleCounter(std::string_view id);

    void Save() { dirty = true; }
    void Validate() const;

    // For the dialogs. A sale does not show itself while anybody answers that a dialog is open or would disturb.
    Event<Sale&> ShowDialogEvent;
    Orvalib::FIFOReactionEvent<> IsDialogOpenEvent;

    SaleTables tables;

    std::vector<std::string_view> AssetTypes() const override { return SaleTables::AssetTypes(); }
    void AddPackage(Orvalib::IAssetSource& package) override;
    Routine Init() override;

private:
    bool Resume(const SaleForm& form);
    void KeepOrdersOfWithdrawnSales();
    std::vector<Sale*> Sellers() const;  // the withdrawn ones too
    void OnPurchaseSuccess(const IProduct& product);
    void Gather(SalesState& saved) override;

    std::vector<std::unique_ptr<Sale>> sales;
    // They stay out of this run, and only deliver what was ordered from them in an earlier one.
    std::vector<std::unique_ptr<Sale>> withdrawn;
};

}  // namespace App
