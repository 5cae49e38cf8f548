#include "editor/stage/StageTestController.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/data/Json.h"
#include "engine/device/Clipboard.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameManager.h"
#include "game/data/stages/GameLevelConfig.h"
#include "game/data/stages/GameWorldConfig.h"
#include "game/worlds/StageMergeTool.h"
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
    StageMergeTool::Merged merged = StageMergeTool::Merge(*std::exchange(Next().stateToUpdate, {}), state);
    state = std::move(merged.state);
    entitiesToRestore = std::move(merged.idsToRestore);
}

void StageTestController::StartUp() {
    using UI::HudViewId;
    using enum GameControllerId;
    std::vector<LazyEntity> homeless;
    for (const std::string& id : entitiesToRestore)
        if (GameEntity* entity = gameManager->contentLayer->GetEntity(id))
            homeless.push_back(LazyEntity::Create(*entity));
    EntityCreator().SpawnOrb(homeless);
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
