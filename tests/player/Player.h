#pragma once

#include <any>
#include <map>
#include <random>

#include "game/core/GameEntity.h"
#include "tests/driver/Driver.h"

namespace UI {
class BaseDialog;
}

// The one player of all tests and long runs. It may read the game's state to decide, but acts only as a person can: it
// taps and drags what is on the screen, and waits for what moves. Its frames are long and it draws nothing, so a level
// costs about a second.
//
// Its hands are human. By the seed, some touches are one tap too many, some a palm, a swipe or a pinch that mean
// nothing, and it logs an error when the game does anything for those.
//
//     Player player(driver);
//     player.Memory<LevelWish>().id = "level_3";
//     player.PlayUntil("level 3 is won", [] { return AppManager::profile->LevelsProgress() == 3; });
//
// What it knows of the game, each feature teaches it in a file of its own in skills/ or garden/: see PlayerSkills
// below.
class Player {
public:
    explicit Player(Driver& driver, unsigned seed = 1);

    // Takes turns until it holds. When the time of the game is over first, or a skill gives up, it throws with what it
    // sees and the path of a picture.
    void PlayUntil(std::string_view what, const std::function<bool()>& goal, double mostSeconds = 900);
    // The first skill that finds something to do acts; without any it waits a moment.
    void TakeTurn();
    [[noreturn]] void GiveUp(std::string_view why);

    // ---- Its hands. Each gives false, and touches nothing, where a finger would not reach its aim. ----

    bool Click(const SceneObject& object);
    // The active object of the interface whose path ends so.
    bool Click(std::string_view path);
    bool Tap(const Game::GameEntity& entity, int times = 1);
    // Whatever is there, once the player has seen it. False when the window has changed under the finger.
    bool TapPixel(Vector2 point);
    // To a point of the grid.
    bool Drag(const Game::GameEntity& entity, Vector2 to);
    // Between two pixels, with a rest at the end, so that nothing glides on.
    void Swipe(Vector2 from, Vector2 to);
    // By the wheel. False when the camera is about so far out already.
    bool ZoomOutTo(float zoom);

    void Wait(double seconds);
    // Until nothing on the board merges, heals or moves to its cell, or a dialog opens.
    void WaitForTheBoard();

    // ---- Its head ----

    static SceneObject* Find(std::string_view path);
    // What a skill remembers from turn to turn, and what a test wishes of it. It is made at the first call.
    template <class T>
    T& Memory() {
        std::any& kept = memories[typeid(T).name()];
        return kept.has_value() ? std::any_cast<T&>(kept) : kept.emplace<T>();
    }
    // A moment ago its finger found no spot of this thing that nothing else covers.
    bool HasFoundHidden(const Game::GameEntity& entity);
    // From 0 to 1, and none of the game's own chance.
    float Whim() { return static_cast<float>(whims() % 1000) / 1000; }
    // Since its last deed. A glance around is none.
    double SecondsIdle() const { return clocks.real - lastDeed; }
    double longestIdle = 0;
    // Tells a person who follows the run what it does.
    void Note(const std::string& deed);

    bool tellsDeeds = false;
    double secondsOfThought = 0;  // before each deed on the board of a level, and before it follows an arrow
    double secondsOfDrag = 0;     // that a drag takes beyond the shortest
    bool isQuick = false;         // it does three deeds a second, and an error tells what the game has let go by
    bool dozes = false;           // a turn without a deed is one long frame, which is cheaper but coarser
    // Lets one of its long frames pass. A benchmark puts frames of the real length in its place.
    std::function<void(double seconds)> step = [this](double seconds) { driver.program.Step(seconds); };

private:
    void ActByDialogOrSkill();
    std::optional<Vector2> PointOn(const Game::GameEntity& entity, bool toCarry = false);
    bool BringIntoReach(Vector2 worldPoint);
    void LookAt(Vector2 point);
    void Rest(double seconds);
    bool PressAndLift(Vector2 point);

    bool IsClumsy(float share);
    void TapTooOften(Vector2 point, const Game::GameEntity* thing = nullptr);
    void Fidget();
    void Wipe(Vector2 from, Vector2 to);  // at once, so nothing comes under the finger after a look
    void Pinch(Vector2 first, Vector2 second);
    std::optional<Vector2> RestPalm();
    bool DropUnderPalm(Vector2 finger, const Game::GameEntity& carried);
    std::string Describe();
    bool MayStray(Vector2 point, const void* target) const;
    static bool IsPrice(Vector2 point);

    struct LastTap {
        Vector2 point{};
        const void* target = nullptr;  // a thing or a button, which may be gone
    };

    Driver& driver;
    LastTap lastTap;
    std::mt19937 whims;
    RealMoment lastDeed;
    std::map<std::string, std::any> memories;
};

// Something that the player can do. It looks whether this is the moment, does one thing, and says whether it has.
struct PlayerSkill {
    // The order in which skills are asked. While a dialog is open, only its own skill is.
    enum Rank { Arrow, Errand, Board };

    Rank rank;
    bool (*act)(Player& player);
};

// What it does in a dialog, by the name of the template. One that it does not know it closes by its cross, or sits out.
struct DialogSkill {
    std::string_view dialog;
    void (*act)(Player& player, UI::BaseDialog& dialog);
};

// A file teaches the player with one of these:
//
//     const PlayerSkills dialogs{{"MailDialog", [](Player& player, UI::BaseDialog&) { player.Click("takeButton"); }}};
//     const PlayerSkills errands{{PlayerSkill::Errand, FetchTheMail}};
struct PlayerSkills {
    PlayerSkills(std::initializer_list<PlayerSkill> skills);
    PlayerSkills(std::initializer_list<DialogSkill> skills);
};
