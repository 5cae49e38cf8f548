#pragma once

#include "game/data/Product.h"
#include "game/quests/GameQuest.h"

namespace Game {

// Completes a running quest for gems, and takes its reward.
class SkipQuestProduct final : public App::InGameProduct {
public:
    explicit SkipQuestProduct(const GameQuest& quest)
        : InGameProduct("QuestSkip", quest.SkipPrice()), uid(quest.UID()) {}

    bool IsStillOffered() const override;
    void Apply() override;
    std::string_view Action() const override { return "QuestSkip"; }
    Orvalib::OAEventParameters GetDescription() const override;

private:
    const GameQuestUID uid;
};

}  // namespace Game
