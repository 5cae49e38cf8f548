#pragma once

#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityDescription.h"
#include "tests/player/Player.h"

namespace UI {
class BaseListScroller;
}

// What the player sees of the garden in one turn, and what the quests want of it. It is out of date once a frame has
// passed, so a turn ends with the first deed that takes time.
class Garden {
public:
    // All things of one type, without those in orbs.
    struct Stock {
        const Game::EntityDescription* kind = nullptr;
        Game::Entities free, dry;
    };

    // A quest that names things and is not done yet.
    struct Wish {
        std::string action;
        Game::EntityFilter filter;
        int lacking = 0;
        float weight = 0;  // 2 for the story, else 1
    };

    explicit Garden(Player& player);

    // ---- What is there ----

    Game::Entities Free(const std::function<bool(const Game::EntityDescription&)>& fits) const;
    int Count(Game::EntityType type) const;  // of the free ones
    bool IsCramped() const { return room < 12; }
    bool IsTight() const { return IsCramped() || room < field.UnlockedCellsLeft(false) / 14; }
    // All that comes next out of this orb is too large for any empty place.
    bool WaitsForPlace(const Game::GameEntity& orb) const;
    // The dry cell that most deserves the next dew.
    std::optional<Game::Cell> ThirstiestCell() const;
    // How much more power the next mist asks for; 0 when one is ready, or none is left.
    int PowerLacking() const;

    static const Game::EntityDescription& KindOf(Game::EntityType type);
    static const Game::EntityDescription* NextOf(const Game::EntityDescription& kind);  // what it merges into, or none
    static bool IsKeeper(const Game::EntityDescription& kind) {
        return kind.category == Game::EntityCategory::Creature;
    }
    static bool IsEgg(const Game::EntityDescription& kind) {
        return NextOf(kind) && !IsKeeper(kind) && IsKeeper(*NextOf(kind));
    }
    static bool IsNew(const Game::EntityDescription& kind);
    static int Purse(const std::string& currency);
    static int RoomInPurse(const std::string& currency);
    // All that harvests, taps, work or building may bring out of it.
    const Game::EntityTypeList& YieldOf(const Game::EntityDescription& kind) const;

    // ---- What is wanted ----

    // The weight of the quest that asks for this action on such a thing, or 0.
    float Asked(std::string_view action, const Game::EntityDescription& kind) const;
    // The weight of the quest whose goal such things are, or are merged into, or 0.
    float Need(const Game::EntityDescription& kind) const;
    // The greatest need for something that it yields.
    float NeedOfYield(const Game::EntityDescription& kind) const;
    // Whether a quest would be done if all of this chain were merged now, by threes where five are not there.
    bool IsGoalInReach(const Game::EntityDescription& kind) const;

    // ---- Doing ----

    // Does the deed, unless it was put off. One that fails is put off, so that it cannot take every turn. True when the
    // turn is over.
    bool Try(const std::string& what, const std::function<bool()>& deed, double putOffSeconds = 30);
    void PutOff(const std::string& what, double seconds);
    bool IsPutOff(const std::string& what) const;

    Player& player;
    const Game::GameFieldContentController& field;
    OrderedMap<Game::EntityType, Stock> stocks;
    std::vector<Wish> wishes;
    int room = 0;     // empty cells
    int keepers = 0;  // asleep or not
    bool isThirsty = false;

private:
    void AddNeeds(const Wish& wish);
    bool IsHealable(Game::Cell cell) const;

    OrderedMap<Game::EntityType, float> needs;
};

// ---- The deeds. Each looks whether this is its moment, and says whether it has taken the turn. ----

// GardenLand.cpp
bool LiftMist(Garden& garden);
bool ReviveLandmark(Garden& garden);
bool UnlockGate(Garden& garden);
bool UseBigDew(Garden& garden);
bool UseSmallDew(Garden& garden);

// GardenMerges.cpp
bool MergeThings(Garden& garden);
// The type of keeper that is worth merging now, or none.
const Game::EntityDescription* KeepersToMerge(const Garden& garden);

// GardenWork.cpp
bool GiveUrgentWork(Garden& garden);
bool GiveAnyWork(Garden& garden);
bool FeedWorkshop(Garden& garden);

// GardenGoods.cpp
bool BuyTwin(Garden& garden);
bool OpenChest(Garden& garden);
bool TakeBigMoney(Garden& garden);
bool TakeSmallMoney(Garden& garden);
bool TapWantedProducer(Garden& garden);
bool TapAnyProducer(Garden& garden);

// GardenRoom.cpp
bool SellWhenCramped(Garden& garden);
bool SellSpareThing(Garden& garden);
bool ClearPlaceForOrb(Garden& garden);

// GardenErrands.cpp
bool ClaimQuest(Garden& garden);
bool TendTimeChests(Garden& garden);
bool TurnAlbumCards(Garden& garden);
bool MergeKeepers(Garden& garden);

// GardenShopping.cpp
bool GoShopping(Garden& garden);

// ---- Hands for dialogs, in GardenErrands.cpp ----

// Waits for the dialog that a touch has asked for. None when another one, or none, is on top.
UI::BaseDialog* AwaitDialog(Player& player, std::string_view name);
void CloseDialog(Player& player, std::string_view name);
// The active object of this name below the root.
bool ClickIn(Player& player, SceneObject& root, std::string_view name);
// Swipes the list until the card is well in view.
void ScrollTo(Player& player, UI::BaseListScroller& list, int index);
