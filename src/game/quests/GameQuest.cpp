#include "game/quests/GameQuest.h"

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "app/localization/PVLoc.h"
#include "framework/localization/Loc.h"
#include "framework/localization/LocalizationManager.h"
#include "game/actions/GameEventHandler.h"

using App::AppManager;
using Orvalib::Loc;

namespace Game {
namespace {

std::string SubjectOf(const GameQuest& quest) {
    const std::string chain = quest.NamesThings() ? quest.CreateFilter().TryGetRuleId() : "";
    if (!chain.empty()) return App::PVLoc::ChainName(chain);
    return quest.Preview() ? App::PVLoc::EntityName(quest.Preview().ToString()) : "";
}

}  // namespace

GameQuest::GameQuest(GameQuestData row) : GameConditionTracker(row), data(std::move(row)) {
    Guard([this] { rewardFormula = DropFormula::TryCreate(data.reward); });
}

std::string GameQuest::GetLocalizedDescription() const {
    // Most goals of levels have no text of their own, which is worth no line in the log.
    const std::string usualKey = fmt::format("quest_{}_{}_desc", data.chain, data.index);
    if (data.desc_override.empty() && !Loc::inst->model.FindString(usualKey, Loc::CurrentLang())) return {};
    return App::PVLoc::QuestDescription(data.chain, data.index, data.desc_override);
}

std::string GameQuest::Describe() const {
    const std::string own = GetLocalizedDescription();
    return own.empty() ? Loc::Str("quest_action_" + Action(), SubjectOf(*this)) : own;
}

EntityType GameQuest::Preview() const {
    if (!data.entity_to_show.empty()) return data.entity_to_show;
    return Handler() ? Handler()->GetPreview() : EntityType::Null;
}

EntityTypeList GameQuest::RollRewards() const {
    return rewardFormula ? rewardFormula->GenerateResult() : EntityTypeList();
}

EntityType GameQuest::RewardPreview() const { return rewardFormula ? rewardFormula->GetPreview() : EntityType::Null; }

GameAction::Filter GameQuest::FilterKind() const {
    const GameAction* action = GameEvent::Find(Action());
    return action ? action->filter : GameAction::Filter::Name;
}

bool GameQuest::NamesThings() const {
    using Filter = GameAction::Filter;
    return !data.filter.empty() && (FilterKind() == Filter::Entities || FilterKind() == Filter::EntitiesUnshown);
}

EntityFilter GameQuest::CreateFilter() const { return EntityFilter::Create(data.filter); }

int GameQuest::CalculateSkipCost() const {
    return static_cast<int>((AppManager::features->GemMultiplier() * data.skip_cost).Truncate());
}

void GameQuest::ForceComplete() {
    skipped = true;
    GameConditionTracker::ForceComplete();
}

std::string GameQuest::ToString() const {
    return fmt::format("[GameQuest {}-{}] {} {}: {}/{}", data.chain, data.index, data.action, data.filter,
                       ActualProgress(), target);
}

}  // namespace Game
