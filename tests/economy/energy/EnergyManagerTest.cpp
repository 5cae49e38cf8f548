/*
 * Checks how energy grows back with the clock, what a purchase of the missing units costs, and how
 * the HUD counter reacts to its dialog. The first fixture moves a fake clock and steps frames by
 * hand on real modules, while the counter test plays scripts in a started game.
 */
#include "economy/energy/EnergyManager.h"

#include "app/AppManager.h"
#include "framework/utils/TimeTools.h"
#include "game/player/CurrencyManager.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/FrameTest.h"
#include "tests/support/GameTest.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/hud/BaseGameUI.h"

using namespace App;
using Orvalib::TimeTools::MINUTE;

namespace {

// One unit in three minutes, thirty at most.
struct EnergyManagerTest : FrameTest {
    // Frames are stepped after the clock moves so that the modules can notice the new time;
    // negative minutes set the clock back.
    void Pass(std::int64_t minutes) {
        clocks.unixTime = clocks.unixTime + minutes * MINUTE;
        for (int frames = 0; frames < 2; ++frames) frame.Step(0);
    }
    static void Spend(int amount) { AppManager::currency->ModifyBy(CurrencyType::Energy, -amount); }

    // Must stay above the reference below, because members are initialised in order and the
    // manager has to exist first.
    RealModules modules;
    EnergyManager& energy = *AppManager::energyManager;
};

TEST_F(EnergyManagerTest, ComesBackFromTheMomentItLeftAFullStorage) {
    Pass(100);
    Spend(20);
    Pass(10);
    // Ten minutes give three units and leave one minute over, so 10 + 3 = 13 and two minutes
    // remain to the next. The 17 missing units take 51 minutes less that one, which is 50.
    EXPECT_EQ(energy.EnergyAmount(), 13);
    EXPECT_EQ(energy.TimeToReplenish(), 2 * MINUTE);
    EXPECT_EQ(energy.GetTimeToReplenishAllEnergy(), 50 * MINUTE);
    Pass(1'000'000);
    EXPECT_EQ(energy.EnergyAmount(), 30);
    EXPECT_EQ(energy.TimeToReplenish(), -1);
}

TEST_F(EnergyManagerTest, AClockThatIsSetRightNeitherTakesEnergyNorLengthensTheWait) {
    Pass(5000);
    Spend(20);
    Pass(-5000);
    EXPECT_EQ(energy.EnergyAmount(), 10);
    // The units are kept and the wait is one full step, not 5000 minutes. The next 31 minutes then
    // give ten units with one minute over.
    EXPECT_EQ(energy.TimeToReplenish(), 3 * MINUTE);
    Pass(31);
    EXPECT_EQ(energy.EnergyAmount(), 20);
    EXPECT_EQ(energy.TimeToReplenish(), 2 * MINUTE);
}

TEST_F(EnergyManagerTest, GemsBuyWhatIsMissing) {
    Spend(4);
    bool mayStart = false;
    energy.RequireEnergy(26, [&](bool answer) { mayStart = answer; });
    // The callback has been called before RequireEnergy returns. Exactly 26 units are left, so
    // having just enough counts as enough.
    EXPECT_TRUE(mayStart);
    energy.BuyEnergy();
    // By now the storage is full again, so the gems expected below also show that a repeated call
    // costs nothing more.
    energy.BuyEnergy();
    EXPECT_EQ(energy.EnergyAmount(), 30);
    EXPECT_EQ(AppManager::currency->GetAmount(CurrencyType::Gem), 6);
}

using EnergyCounterTest = GameTest;

TEST_F(EnergyCounterTest, IsLockedWhileItsDialogIsOpen) {
    Play("start; wait 0.4");
    const Ref counter = UI::BaseGameUI::Current()->hud->GetStorageView(UI::HudViewId::CurrencyEnergy);
    AppManager::energyManager->ShowDialog();
    EXPECT_FALSE(counter->Interactable());
    Play("wait 0.4; key Escape; wait 0.4");
    EXPECT_TRUE(counter->Interactable());
}

}  // namespace
