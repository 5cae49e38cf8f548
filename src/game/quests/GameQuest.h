#pragma once

#include "game/actions/GameConditionTracker.h"
#include "game/actions/GameEvent.h"
#include "game/data/Price.h"
#include "game/data/formulas/DropFormula.h"
#include "game/designs/GameQuestData.h"

namespace Game {

class EntityFilter;

// Completed still waits for its claim in the garden; Inactive comes later in its chain.
ENUM(GameQuestState, Unknown, Inactive, Active, Completed, ReceivedReward)

// A running quest: a condition that is counted, with its reward and the price for skipping it.
class GameQuest final : public GameConditionTracker {
public:
    // A reward that is no formula is logged and left out.
    explicit GameQuest(GameQuestData data);

    GameQuestUID UID() const { return data.UID(); }
    const std::string& Chain() const { return data.chain; }
    int Index() const { return data.index; }

    // Empty for a quest without a text of its own.
    std::string GetLocalizedDescription() const;
    // That text, or else one made of its action and its subject: "Merge: Flowers".
    std::string Describe() const;
    // The pictures of the goal and of the reward; there may be none.
    EntityType Preview() const;
    EntityType RewardPreview() const;
    bool HasRewards() const { return rewardFormula.has_value(); }
    EntityTypeList RollRewards() const;  // anew at each call
    // What the filter means. Later content may hold an action that this program does not know yet.
    GameAction::Filter FilterKind() const;
    // Whether the filter names things, and not a mist, a purse or the like.
    bool NamesThings() const;
    EntityFilter CreateFilter() const;

    bool IsSkippable() const { return data.skip_cost > 0; }
    int CalculateSkipCost() const;
    App::Price SkipPrice() const { return {App::CurrencyType::Gem, CalculateSkipCost()}; }
    void ForceComplete() override;
    bool Skipped() const { return skipped; }

    std::string ToString() const override;

    const GameQuestData data;
    std::optional<DropFormula> rewardFormula;

private:
    bool skipped = false;
};

}  // namespace Game
