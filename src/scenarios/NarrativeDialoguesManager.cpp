#include "scenarios/NarrativeDialoguesManager.h"

#include "app/AppManager.h"
#include "engine/data/Text.h"
#include "framework/tables/CsvReader.h"
#include "game/player/ProfileManager.h"
#include "scenarios/actions/KeeperActions.h"
#include "scenarios/actions/NarrativeActions.h"
#include "scenarios/actions/WaitingActions.h"

using namespace Orvalib;

namespace App {
namespace {

Steps WithId(std::string actionId, Steps step) {
    step.front()->actionId = std::move(actionId);
    return step;
}

Steps StepsOf(const DialoguesWithKeepersConfig& row, bool waitsForHand) {
    const std::string keeper = NarrativeDialoguesManager::SAVED_KEEPER_KEY;
    const std::string position = NarrativeDialoguesManager::SAVED_POSITION;
    const std::string& id = row.actionId;
    if (row.messages.empty()) {
        const WaitForAction wait = WaitFor(row.action, row.filter, std::max(row.count, 1));
        return WithId(id, row.shouldSaveActionPosition ? Steps(PositionSavingAction{position, wait.conditions}) : wait);
    }
    return {
        If(row.speakerEntityType.empty(), WithId("ChooseKeeper" + id, ChooseRandomKeeperAction{keeper})),
        WithId("LookInCamera" + id, SetDragonLookAtCameraAction{keeper, true}),
        WithId("MoveKeeper" + id, MoveKeeperAction{keeper, position}),
        WithId(id, NarrativeAction{.messages = row.Messages(),
                                   .waitsForHand = waitsForHand,
                                   .shouldUseTypeAnimation = true,
                                   .shouldShowSpeaker = true,
                                   .savedKeeperKey = keeper,
                                   .configSpeaker = row.speakerEntityType,
                                   .configSpeakerName = row.speakerName}),
        WithId("avoidLookInCamera" + id, SetDragonLookAtCameraAction{keeper, false}),
    };
}

}  // namespace

APP_MODULE(NarrativeDialoguesManager, narrativeDialoguesManager)

std::vector<LocalizationKey> DialoguesWithKeepersConfig::Messages() const {
    std::vector<LocalizationKey> keys;
    if (messages.empty()) return keys;
    for (const std::string_view key : Split(messages, ',')) keys.emplace_back(std::string(Trim(key)));
    return keys;
}

std::vector<GameScenarioConfig*> NarrativeDialoguesManager::GetTutorialsList() {
    std::vector<GameScenarioConfig*> list;
    for (auto [name, dialogue] : gameScenarioMap) list.push_back(&dialogue);
    return list;
}

void NarrativeDialoguesManager::AddTable(std::string_view csv, std::string_view asset) {
    bool isCalledByScript = false;  // which waits for it
    for (const DialoguesWithKeepersConfig& row : CsvReader::Read<DialoguesWithKeepersConfig>(csv, asset)) {
        if (!gameScenarioMap.Contains(row.name))
            gameScenarioMap[row.name] = {
                .version = 1,
                .name = row.name,
                .location = row.location,
                // Each play of a level is a new world, which does not know what was said in the last one. No other
                // place is ever won.
                .appliesWhile = [place = row.location] { return AppManager::profile->GetLevelWinsCount(place) == 0; }};
        if (row.messages.empty()) isCalledByScript = row.action == Game::GameEvent::has_static_flags;
        std::ranges::copy(StepsOf(row, !isCalledByScript), std::back_inserter(gameScenarioMap[row.name].actions));
    }
}

}  // namespace App
