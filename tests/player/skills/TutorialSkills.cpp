// The first hour: the letter, speeches and lessons, and what a child does between them.
#include "tests/player/skills/TutorialSkills.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/Player.h"
#include "tests/player/garden/GardenSkills.h"
#include "tests/player/skills/LevelSkills.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using App::AppManager;

namespace {

bool IsLearning(Player& player) {
    return player.Memory<LessonWish>().learns && GameStageController::IsWorldActive() &&
           GameStageController::CurrentLevelType() == GameLevelType::Garden &&
           World().Get<PickController>()->IsActive();
}

bool IsCameraLocked() { return GameStageController::CurrentCamera()->IsLocked(); }

// In a turn of its own choice, so that one thing that cannot be done does not take all turns.
template <class T>
std::vector<T> FromAnywhere(Player& player, std::vector<T> list) {
    std::ranges::rotate(list, list.begin() + static_cast<std::size_t>(player.Whim() * list.size()));
    return list;
}

Entities Awake(std::string_view filterText) {
    const EntityFilter filter = EntityFilter::Create(filterText);
    return World().contentLayer->GetEntities([&](const GameEntity& entity) {
        return filter.CheckEntity(entity) && !World().gameFieldController->IsEntityLocked(entity);
    });
}

bool IsInReach(Vector2 point) {
    return Screen::Current().Area().Contains(point) && !Canvases::Current().ObjectAt(point);
}

void PressBackKey(Player& player) {
    Input::Current().PressKey(Key::Escape);
    player.Wait(0.1);
    Input::Current().ReleaseKey(Key::Escape);
    player.Wait(0.25);
}

// ---- The board ----

bool Merge(Player& player, EntityType type) {
    const std::vector<MergePlan> plans = FromAnywhere(player, PlanMerges(World().contentLayer->GetEntities(type), 3));
    return !plans.empty() &&
           std::ranges::min(plans, {}, [](const MergePlan& plan) { return plan.moves.size(); }).CarryOut(player);
}

bool LiftMist(Player& player) {
    if (!IsLearning(player) || World().mistController->pauseAnimations) return false;
    for (const MistGenerator* mist : World().mistController->GetAvailableMist()) {
        if (!mist->IsReadyToAutoOpen()) continue;
        if (player.Tap(*mist->entity)) return true;
        // Its sign is somewhere near.
        for (int attempt = 0; attempt < 200; ++attempt) {
            const Vector2 near =
                Vector2(mist->entity->WorldPosition()) + Vector2(player.Whim(), player.Whim()) * 6.f - 3.f;
            const Vector2 point = InputTools::WorldToScreen(near);
            if (!IsInReach(point) || World().Get<PickController>()->FindTarget(point) != mist->entity) continue;
            player.TapPixel(point);
            return true;
        }
        const Vector2 middle = Screen::Current().Area().Center();
        player.Swipe(middle, middle + glm::clamp(middle - InputTools::WorldToScreen(mist->entity->WorldPosition()),
                                                 -middle / 2.f, middle / 2.f));
        return true;
    }
    return false;
}

bool Potter(Player& player) {
    if (!IsLearning(player) || !World().harvestController->IsActive() || IsCameraLocked()) return false;
    const Entities toTap =
        FromAnywhere(player, Awake("$HealItems,$Coins,EggsBasket_1_0,MysteryEggsBasket_0,Orb,RewardOrb,TimeChestOrb"));
    if (!toTap.empty() && player.Whim() < 0.8f) return player.Tap(*toTap.front());
    const Entities eggs = FromAnywhere(player, Awake("#Keepers:0,MysteryEgg_0"));
    if (!eggs.empty() && Merge(player, eggs.front()->Type())) {
        player.WaitForTheBoard();
        return true;
    }

    const TerritoryKey* gazebo = World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo");
    if (gazebo->ReadyToRevive()) return player.Tap(*gazebo->entity);
    if (!World().harvestController->FindWorker()) return false;
    if (!gazebo->Locked() && !gazebo->revived) return player.Tap(*gazebo->entity, 2);
    const Entities plants = FromAnywhere(player, Awake("$HealPlants:2+"));
    return !plants.empty() && player.Tap(*plants.front(), 2);
}

const PlayerSkills skills{{PlayerSkill::Errand, LiftMist}, {PlayerSkill::Board, Potter}};

// ---- Dialogs ----

void TapOn(Player& player, UI::BaseDialog&) {
    player.TapPixel(Screen::Current().Size() * Vector2(0.5f, 0.05f));
    player.Wait(0.25);
}

// Without the money it goes back to the board, where the coins lie.
void BuyWhatIsShown(Player& player, UI::BaseDialog& dialog) {
    const auto& lesson = AppManager::marketManager->tutorialSettings.Composed();
    const Ref market = &dialog;
    player.Wait(0.5);
    if (lesson && !lesson->focusOnProduct.empty()) player.Click(lesson->focusOnProduct + "/opened/buyButton");
    if (UI::BaseDialog* refusal = AppManager::dialogManager->Top(); refusal && refusal != market.Get()) {
        if (!refusal->closeButton || !player.Click(refusal->closeButton->Object())) PressBackKey(player);
    }
    if (market) player.Click(market->closeButton->Object());
    player.Wait(0.5);
    const bool isUnpaid = lesson && !lesson->focusOnProduct.empty();
    for (int deed = 0; deed < 5 && isUnpaid && !AppManager::dialogManager->HasDialog(); ++deed)
        player.Memory<GardenWish>().tends ? TendBoard(player) : Potter(player);
}

void MergeInTheBook(Player& player, UI::BaseDialog& book) {
    const Ref open = &book;
    player.Wait(0.5);
    if (!player.Click("mergeButton") && open) PressBackKey(player);
    player.Wait(0.5);  // until the merge has begun
}

const PlayerSkills dialogs{
    {"IntroDialog", TapOn},
    {"NarrativeDialog", TapOn},
    {"NarrativeDialogWithImages", TapOn},
    {"NewQuestDialog", TapOn},
    {"MistUnlockDialog",
     [](Player& player, UI::BaseDialog& dialog) { player.Click(dialog.Object().FirstInTree<Button>()->Object()); }},
    {"MarketDialog", BuyWhatIsShown},
    {"DragonBookDialog", MergeInTheBook},
    {"AlertDialog", [](Player& player, UI::BaseDialog&) { PressBackKey(player); }},
};

void Learn(Driver& driver, const Arguments& arguments) {
    Player player(driver, clocks.frameCount);
    player.Memory<LessonWish>().learns = true;
    const double seconds = arguments.Get<double>(0);
    player.PlayUntil(
        "the time is over", [end = clocks.real + seconds] { return clocks.real >= end; }, 2 * seconds + 60);
}

// The player looks before each deed, so that whatever it is asked to do is on a still. With "all" it plays all levels
// and looks after the garden, as in "first-hour".
void Film(Driver& driver, const Arguments& arguments) {
    Player player(driver, clocks.frameCount);
    player.Memory<LessonWish>().learns = true;
    const auto level = arguments.Get<std::string>(2, "");
    player.Memory<GardenWish>().tends = level == "all";
    if (level != "all") player.Memory<LevelWish>().id = level;
    AppManager::dialogManager->takesPictures = true;
    const RealMoment end = clocks.real + arguments.Get<double>(0);
    const double interval = arguments.Get(1, 3.0);
    player.step = [&, next = clocks.real](double seconds) mutable {
        driver.program.Step(seconds);
        if (clocks.real < next) return;
        next = clocks.real + interval;
        driver.Run(fmt::format("still {0:.0f}s; echo still {0:.0f}s", clocks.real.value));
    };
    for (; clocks.real < end; player.TakeTurn()) player.Wait(2);
}

const DriverCommands commands{
    {"learn SECONDS", "lets the test player follow the tutorial in the garden, if it is on", Learn},
    {"film SECONDS [INTERVAL [LEVEL]]",
     "learns at a beginner's pace, and plays a level or \"all\"; takes a still every three seconds", Film}};

}  // namespace

void Fumble(Player& player) {
    const auto anywhere = [&] { return Screen::Current().Size() * Vector2(player.Whim(), player.Whim()); };
    Vector2 point = anywhere();
    if (GameStageController::IsWorldActive() && player.Whim() < 0.5f)
        if (const Entities things = FromAnywhere(player, Awake("")); !things.empty())
            if (const Vector2 foot = InputTools::WorldToScreen(things.front()->WorldPosition()); IsInReach(foot))
                point = foot;

    const float whim = player.Whim();
    if (whim < 0.2f) return PressBackKey(player);
    if (whim > 0.6f) return player.Swipe(point, anywhere());
    player.TapPixel(point);
    if (whim > 0.4f) player.TapPixel(point);
}
