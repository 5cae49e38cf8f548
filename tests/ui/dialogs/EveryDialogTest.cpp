#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/Dialog.h"

namespace {

using EveryDialogTest = GameTest;

// For one dialog:  driver "inspect MarketDialog"
TEST_F(EveryDialogTest, FitsInEachLanguageAndOnEachShapeOfScreen) {
    for (const std::string& flaw : Play("inspect")) ADD_FAILURE() << flaw;

    for (const std::string& name : App::ResourcesProvider::DialogFactory->Names())
        EXPECT_TRUE(UI::DialogSample::All().Contains(name.substr(0, name.find('@')))) << name << " has no sample";
}

}  // namespace
