/*
 * Drives the interface over the stage: lists the views that show, filters them, points at them,
 * hangs bubbles on them and shows messages. Ids are joined into one mask, so a command can address
 * several views at once.
 */
#include <fmt/ranges.h>

#include "app/assets/Factories.h"
#include "tests/driver/Driver.h"
#include "ui/hud/BaseGameUI.h"

using namespace UI;

namespace {

// Starts the stage first, and turns an interface that is still missing into an error instead of a
// null reference.
BaseGameUI& StageUI(Driver& driver) {
    driver.Run("start");
    if (!BaseGameUI::Current()) throw DataError("the stage has no interface");
    return *BaseGameUI::Current();
}

HudViewId Mask(const Arguments& arguments) {
    // Begins as None, so that naming None alone selects no view.
    HudViewId mask = HudViewId::None;
    for (const HudViewId id : arguments.Get<std::vector<HudViewId>>(0)) mask = mask | id;
    return mask;
}

void PrintViews(Driver& driver, const Arguments&) {
    std::vector<std::string> names;
    StageUI(driver).hud->ForeachElement(HudViewId::Any, [&](BaseHudView& view) {
        if (view.Visible()) names.push_back(view.Object().name);
    });
    driver.Print("{}", fmt::join(names, " "));
}

// The filter, the arrow and the bubble each get the driver's address as well, so a later command
// comes under the same owner as the one before.
const DriverCommands commands{
    {"hud", "prints the views of the HUD that show", PrintViews},
    {"hud-filter ID,ID...", "lets only these views show; Any lets all",
     [](Driver& driver, const Arguments& arguments) { StageUI(driver).hud->SetFilter(Mask(arguments), &driver); }},
    {"hud-arrow ID,ID... [TYPE]", "points at these views; None at none",
     [](Driver& driver, const Arguments& arguments) {
         StageUI(driver).hud->ShowArrow(Mask(arguments), &driver, arguments.Get(1, App::ArrowType::HudArrow));
     }},
    {"hud-bubble ID TYPE [dailyReward]", "hangs a bubble with a thing on a view",
     [](Driver& driver, const Arguments& arguments) {
         // The mask may cover several views, and each of their effects gets the same bubble.
         for (IUiViewEffect* effect : StageUI(driver).hud->GetViewEffects(Mask(arguments)))
             effect->ShowTooltip({Game::EntityType(arguments.Get(1)), arguments.Get(2, UiCustomTooltipView::none)},
                                 &driver);
     }},
    {"message KIND [KEY]", "shows a game message, such as HealedEverything",
     [](Driver& driver, const Arguments& arguments) {
         StageUI(driver).ShowMessage(arguments.Get<GameMessage>(0), arguments.Get<std::string>(1, ""));
     }},
};

}  // namespace
