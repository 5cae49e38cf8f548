#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"

namespace Game {

// Turns heal into sparks that fly to the nearest dry cells and are spent there. What a cell does not need flies on.
class HealPowerController : public GameSystem<HealPower> {
public:
    static constexpr int ITEMS_LIMIT = 16;  // beyond so many sparks, what is left over joins one that flies

    struct Drop {
        int count;
        float scale;
    };

    void SpawnHealPowers(int healAmount, Cell cell);
    bool HasActivePower() const { return NumItems() > 0; }

    // A lesson wants these cells healed first.
    void SetPriorityTargets(Cells cells, Owner responsible);
    void ClearPriorityTargets(Owner responsible);

    // Those that the sparks in the air are about to heal, and those whose bars still fill.
    void ForceHealPromisedCells();
    void ForceHealCell(Cell cell);
    void ForceHealAllCells();

    // Ground that is not healed and under no mist.
    bool IsCellHealable(Cell cell) const;
    bool IsCellSuperDry(Cell cell) const;
    // Whether heal changes anything there: on scenery, on super-dry land and under mist it does not.
    bool TakesHeal(Cell cell) const { return IsCellHealable(cell) && !IsCellSuperDry(cell); }
    // Whether any land needs more than what already flies to it.
    bool IsMoreHealNeeded() const;
    // The cells to heal: those with priority, those under what the player has tapped on the same land, those right
    // beside, then the nearest on the same land that are on the screen, then all others, again with the tapped ones
    // first. Of equally near ones, those on which something small sleeps come first.
    // Super-dry cells, which waste heal, come only for lack of others.
    Cells GetCellsToBeHealed(Cell searchFrom, int limit);
    // Whether the player's last tap on what sleeps has called the dew there, and it can follow: something on the same
    // land can set it free, and no lesson wants it elsewhere.
    bool IsDewCalledTo(Cell cell) const;
    // How an amount of heal is split into sparks: a large amount makes few, large ones.
    static Drop GetPowerDropConfig(int healAmount);
    int GetAvailableHealPowerAmount() const { return ITEMS_LIMIT - NumItems(); }

    void Prepare() override;
    void Activate() override;
    void OnWorldUpdate() override;

    Event<Vector3, int> HealPowerDiesUnused;  // where heal has changed nothing, and how much
    Event<Cell> SuperDryHitEvent;             // a spark has reached a cell that takes no heal

private:
    bool HasComponent(const EntityDescription& description) const override;
    void OnItemRemoved(HealPower& power) override { StopRoutine(power.routine); }

    void StartHealAnimation(HealPower& power, Cell target);
    Routine HealCoroutine(HealPower* power);
    void Spend(HealPower& power);
    bool TryMigrateHealToRandom(int healAmount);
    void Retarget(HealPower& power);
    void OnCellUpdate(Cell cell);
    void UpdateHealPriority();

    OrderedMap<Owner, Cells> healPriorityMap;
    Cells priorityHealTargets;
};

}  // namespace Game
