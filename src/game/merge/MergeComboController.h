#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

struct MergeResultInfo;

// Rewards merging up a chain quickly. A combo grows whenever what a merge gave is merged in time, and is paid in an orb
// when it ends. Its time runs on behind a dialog, and while the player is away.
class MergeComboController : public BaseGameController {
public:
    void LoadFrom(const GameWorldState& state) override;
    void SaveTo(GameWorldState& state) override;
    void Activate() override;
    void OnUpdate() override;
    void Dispose() override;

    Event<int, Cell> ComboGrewEvent;  // its new level, and where the merge was
    Event<int> ComboGotEvent;         // its time is over: its level, which is 0 for a single merge

    std::int64_t comboDuration = 1;  // seconds from one merge to the next

    FIELDS(MergeComboController, comboDuration)

private:
    struct MergeCombo {
        int level = 0;
        EntityTypeList requiredEntityTypes;  // a merge of one of them continues it
        UnixMoment deathTimestamp;
        std::string chainGroup;
    };

    void UpdateCombo(const MergeResultInfo& merge);
    MergeCombo& ContinueOrBegin(EntityType merged);
    void SpawnReward(std::string_view chainGroup, int comboLevel);

    std::vector<MergeCombo> activeCombos;
    Cell spawnOrbPlace{};  // of the latest merge
};

}  // namespace Game
