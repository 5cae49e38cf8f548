#include "editor/stage/StageTestController.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/data/Json.h"
#include "engine/device/Clipboard.h"
#include "game/core/GameManager.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/stage/StageMergeTool.h"
#include "ui/hud/BaseGameUI.h"
#include "ui/hud/HudController.h"

using namespace Game;

namespace Editor {
namespace {

struct NextTest {
    std::optional<GameWorldState> stateToUpdate;
};

NextTest& Next() { return Frame::Current().Room<NextTest>(); }

}  // namespace

COMPONENT(StageTestController)

GameStageController::Plan StageTestController::Prepare() {
    config = std::dynamic_pointer_cast<GameLevelConfig>(ConfigToLoad);
    HardcodeQuestsReward(*config, starRewardRule);
    return {config.get(), true, Next().stateToUpdate.has_value()};
}

void StageTestController::UpdateState(GameWorldState& state) {
    state = StageMergeTool::Merge(*std::exchange(Next().stateToUpdate, {}), state).state;
}

void StageTestController::StartUp() {
    using UI::HudViewId;
    using enum GameControllerId;
    GameStageController::StartUp();
    const GameWorldConfig& world = *config->World();
    const bool hasQuests = world.mainQuest.Length() > 0 || !world.quests.empty();
    const HudViewId hidden = HudViewId::CurrencyEnergy | (hasQuests ? HudViewId::None : HudViewId::Quests);
    UI::BaseGameUI::Current()->hud->SetFilter(~hidden, this);
    gameManager->SetControllerWhiteList(~(Stamina | EntitySell | Grow | NewShopItems), this);
}

void StageTestController::SaveStateToClipboard() {
    if (IsWorldActive()) Clipboard::SetText(WriteJson(current->GetState()));
}

void StageTestController::ResetWithClipboardState() {
    GameWorldState state;
    try {
        ReadJson(state, Clipboard::Text(), "the clipboard");
    } catch (const DataError& error) {
        return LogWarning("{}", error.what());
    }
    const auto* test = dynamic_cast<const StageTestController*>(current);
    if (!test || state.terrain.models.empty()) return;
    Next().stateToUpdate = std::move(state);
    App::AppManager::instance->LoadEditorLevel(test->config);
}

}  // namespace Editor
