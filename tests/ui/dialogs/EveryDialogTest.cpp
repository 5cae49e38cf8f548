#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/Dialog.h"

namespace {

struct EveryDialogTest : GameTest {
    Lines ButtonsInReach() {
        Lines paths;
        for (const Button* button : driver->program.frame.Root().GetInTree<Button>()) {
            RectTransform& rectangle = button->Rectangle();
            const Vector2 middle = rectangle.ScreenPoint(rectangle.LocalRect().Center());
            const SceneObject* hit = Canvases::Current().ObjectAt(middle);
            if (hit && IsWithin(*hit, button->Object())) paths.push_back(button->Object().Path());
        }
        std::ranges::sort(paths);
        return paths;
    }
};

// For one dialog:  driver "inspect MarketDialog"
TEST_F(EveryDialogTest, FitsInEachLanguageAndOnEachShapeOfScreen) {
    for (const std::string& flaw : Play("inspect")) ADD_FAILURE() << flaw;

    for (const std::string& name : App::ResourcesProvider::DialogFactory->Names())
        EXPECT_TRUE(UI::DialogSample::All().Contains(name.substr(0, name.find('@')))) << name << " has no sample";
}

TEST_F(EveryDialogTest, HasTheSameButtonsInReachAfterThePhoneWasTurnedThereAndBack) {
    const auto show = [this](Vector2Int pixels, double seconds) {
        Screen::Current().Resize(pixels);
        driver->program.Advance(seconds);
    };
    Play("start");
    App::AppManager::dialogManager->takesPictures = false;
    show({2000, 900}, 0.1);
    for (const auto [name, open] : UI::DialogSample::All()) {
        open();
        show({2000, 900}, 2);
        const Lines before = ButtonsInReach();
        show({900, 2000}, 0.1);
        show({2000, 900}, 0.1);
        EXPECT_EQ(ButtonsInReach(), before) << name;
        App::AppManager::dialogManager->HideAll();
        show({2000, 900}, 1);
    }
}

}  // namespace
