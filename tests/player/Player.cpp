#include "tests/player/Player.h"

#include <filesystem>

#include "app/AppManager.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/HealPowerController.h"
#include "game/merge/MergeController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/QuickDeed.h"
#include "tests/player/Slip.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using App::AppManager;

namespace {

// Seconds: a frame with a finger down, and one in which the player only watches.
constexpr double touchFrame = 0.1, quickTouchFrame = 0.05, watchFrame = 0.25;
constexpr double idleTurn = 0.5, dozeFrame = 1;
constexpr double secondsToNotice = 0.5;  // what the fingers have done

constexpr float leastWay = 40;  // pixels, after which a finger surely drags

// How often the fingers do what nobody meant.
constexpr float clumsyTouches = 0.08f, fidgetyTurns = 0.04f;

// Thrown when the window has changed its size under a finger, which then touches nothing, and all has been laid out
// anew.
struct WindowChange {};

struct HiddenThings {
    OrderedMap<std::string, RealMoment> foundAt;  // by id
};

std::multimap<PlayerSkill::Rank, PlayerSkill>& Skills() {
    static std::multimap<PlayerSkill::Rank, PlayerSkill> skills;
    return skills;
}

OrderedMap<std::string, DialogSkill>& DialogSkills() {
    static OrderedMap<std::string, DialogSkill> skills;
    return skills;
}

bool IsOnBoard(Vector2 point) {
    return Screen::Current().Area().Contains(point) && !Canvases::Current().ObjectAt(point);
}

// A finger that moves within a button presses it, also if it ends on a smaller one that lies on it.
bool StaysOnButton(Vector2 from, Vector2 to) {
    const SceneObject* start = Canvases::Current().ObjectAt(from);
    const Button* button = start ? start->GetInParents<Button>() : nullptr;
    if (!button) return false;
    for (const SceneObject* end = Canvases::Current().ObjectAt(to); end; end = end->Parent())
        if (end == &button->Object()) return true;
    return false;
}

// Where a finger hits it, unless something lies over it.
std::optional<Vector2> MiddleOf(const SceneObject& object) {
    RectTransform& target = *Ref(RectTransform::Of(object));
    const Vector2 point = target.ScreenPoint(target.LocalRect().Center());
    const SceneObject* hit = Screen::Current().Area().Contains(point) ? Canvases::Current().ObjectAt(point) : nullptr;
    return hit && IsWithin(*hit, object) ? std::optional(point) : std::nullopt;
}

// The bars over things move with the land, so they do not count.
bool IsInView(Vector2 point) {
    const SceneObject* cover = Canvases::Current().ObjectAt(point);
    return Screen::Current().Area().Contains(point) && (!cover || IsWithin(*cover, World().Object()));
}

const GameEntity* TouchedAt(Vector2 point, bool toCarry = false) {
    return World().Get<PickController>()->FindTarget(point, toCarry);
}

Vector2 WorldPointOf(Vector2 gridPoint) { return IsometricWorld::current->GridToGlobal(Vector3(gridPoint, 0)); }

// A finger on a free thing would drag that.
bool PushesTheLand(Vector2 point) {
    if (!IsOnBoard(point)) return false;
    const GameEntity* thing = TouchedAt(point);
    return !thing || World().gameFieldController->IsEntityLocked(*thing);
}

bool IsBoardAtRest() {
    if (!GameStageController::IsWorldActive()) return true;
    GameManager& world = World();
    if (world.healPowerController->HasActivePower() || world.terrainLayer->IsUnlocking() ||
        !world.mergeController->ProcessLock().GetLockedEntities().empty())
        return false;
    return std::ranges::none_of(world.contentLayer->GetEntities(), [](const GameEntity* entity) {
        return entity->IsOnGround() && entity->view && !entity->view->IsNotMoving();
    });
}

}  // namespace

PlayerSkills::PlayerSkills(std::initializer_list<PlayerSkill> skills) {
    for (const PlayerSkill& skill : skills) Skills().emplace(skill.rank, skill);
}

PlayerSkills::PlayerSkills(std::initializer_list<DialogSkill> skills) {
    for (const DialogSkill& skill : skills) DialogSkills()[skill.dialog] = skill;
}

// ---- Turns ----

Player::Player(Driver& driver, unsigned seed) : driver(driver), whims(seed) {
    driver.Run("start");
    AppManager::dialogManager->takesPictures = false;
    lastDeed = clocks.real;
}

void Player::PlayUntil(std::string_view what, const std::function<bool()>& goal, double mostSeconds) {
    for (const RealMoment end = clocks.real + mostSeconds; !goal(); TakeTurn())
        if (clocks.real >= end) GiveUp(fmt::format("{} s were not enough until {}", mostSeconds, what));
}

void Player::TakeTurn() {
    if (IsClumsy(fidgetyTurns)) return Fidget();
    longestIdle = std::max(longestIdle, SecondsIdle());
    const double before = clocks.real.value;
    try {
        ActByDialogOrSkill();
    } catch (const WindowChange&) {
        Note("sees the window change");
    }
    if (clocks.real.value != before) {
        lastDeed = clocks.real;
        return;
    }
    if (dozes) step(dozeFrame);
    else Wait(idleTurn);
}

void Player::ActByDialogOrSkill() {
    if (UI::BaseDialog* dialog = AppManager::dialogManager->Top()) {
        if (const DialogSkill* skill = DialogSkills().Find(dialog->assetKey.name)) skill->act(*this, *dialog);
        else if (dialog->closeButton) Click(dialog->closeButton->Object());
    } else if (!AppManager::instance->IsLoading()) {
        for (const auto& [rank, skill] : Skills())
            if (skill.act(*this)) break;
    }
}

void Player::GiveUp(std::string_view why) {
    const std::string seen = Describe();
    const std::string stage =
        GameStageController::IsWorldActive() ? GameStageController::current->PersistenceKey() : "none";
    const auto picture = std::filesystem::temp_directory_path() / fmt::format("test-player-{}-{}.png", stage, getpid());
    driver.Run(fmt::format("picture \"{}\"", picture.string()));
    throw std::runtime_error(
        fmt::format("The player gives up in {}: {}.\n{}\nPicture: {}", stage, why, seen, picture.string()));
}

std::string Player::Describe() {
    std::string text = "Dialogs:";
    for (const std::string& dialog : AppManager::dialogManager->GetCurrentDialogs()) text += " " + dialog;
    if (!GameStageController::IsWorldActive()) return text;

    std::map<std::string, std::pair<int, int>> counts;
    for (const GameEntity* entity : World().contentLayer->GetEntities()) {
        auto& [free, locked] = counts[entity->Type().ToString()];
        ++(World().gameFieldController->IsEntityLocked(*entity) ? locked : free);
    }
    text += fmt::format("\n{} empty and {} dry cells. Things, free + locked:",
                        World().gameFieldController->EmptyCellCount(), World().gameFieldController->DryCellsLeft());
    for (const auto& [type, count] : counts) text += fmt::format(" {} {}+{},", type, count.first, count.second);
    return text;
}

void Player::Note(const std::string& deed) {
    if (tellsDeeds) driver.Print("{:6.1f}  {}", clocks.real.value, deed);
}

// ---- Waiting ----

void Player::Wait(double seconds) {
    const int frames = static_cast<int>(std::ceil(seconds / watchFrame));
    for (int frame = 0; frame < frames; ++frame) step(seconds / frames);
}

void Player::WaitForTheBoard() {
    constexpr double patience = 8;
    const auto isPlaying = [] {
        return GameStageController::IsWorldActive() && !AppManager::dialogManager->HasDialog();
    };
    for (double waited = 0; waited < patience && isPlaying() && !IsBoardAtRest(); waited += watchFrame)
        Wait(watchFrame);
}

// ---- The interface ----

SceneObject* Player::Find(std::string_view path) {
    const std::string_view name = path.substr(path.rfind('/') + 1);
    const std::string ending = fmt::format("/{}", path);
    for (RectTransform* each : Frame::Current().Root().GetInTree<RectTransform>())
        if (each->Object().name == name && each->Object().Path().ends_with(ending)) return &each->Object();
    return nullptr;
}

bool Player::Click(std::string_view path) {
    const SceneObject* object = Find(path);
    return object && Click(*object);
}

bool Player::Click(const SceneObject& object) {
    std::optional<Vector2> point = MiddleOf(object);
    if (!point) return false;
    Note(fmt::format("clicks {}/{}", object.Parent()->name, object.name));
    const Ref alive = &object;
    const std::optional<Vector2> palm = RestPalm();
    LookAt(*point);
    const auto seenAt = std::exchange(point, alive ? MiddleOf(object) : std::nullopt);  // a dialog may have covered it
    std::optional<QuickDeed> deed;
    if (isQuick && point == seenAt && !MayStray(*point, &object)) deed.emplace(object);
    bool hasCounted = false;
    Subscription counting;
    if (Button* button = alive ? object.GetInParents<Button>() : nullptr)
        counting = button->ClickEvent.Subscribe([&hasCounted] { hasCounted = true; });
    const bool isDone = point && PressAndLift(*point);
    deed.reset();
    if (palm) Input::Current().Release(1, *palm);
    if (!point) return false;
    if (!isDone) {
        if (alive && Click(object)) return true;
        throw WindowChange();
    }
    if (hasCounted) {
        const bool buysAgain = IsPrice(*point) && lastTap.target == &object;  // the game takes a third tap for one more
        lastTap = {*point, &object};
        if (!buysAgain) TapTooOften(*point);  // a second one is too many only then
    }
    Rest(watchFrame);
    return true;
}

// A quick player goes on at once.
void Player::Rest(double seconds) {
    if (!isQuick) Wait(seconds);
}

// Whether a price lies there. Nobody pays before it can have been read.
bool Player::IsPrice(Vector2 point) {
    const SceneObject* hit = Canvases::Current().ObjectAt(point);
    const Button* button = hit ? hit->GetInParents<Button>() : nullptr;
    return button && button->costs;
}

void Player::LookAt(Vector2 point) {
    if (isQuick && !IsPrice(point)) return step(QuickDeed::seconds - 2 * quickTouchFrame);
    constexpr int mostFrames = 10;
    for (int frame = 0; frame < mostFrames && !Input::Current().HasSeen(point); ++frame) step(touchFrame);
}

bool Player::TapPixel(Vector2 point) {
    LookAt(point);
    return PressAndLift(point);
}

bool Player::PressAndLift(Vector2 point) {
    const Vector2 screen = Screen::Current().Size();
    const double seconds = isQuick ? quickTouchFrame : touchFrame;
    Input::Current().Press(0, point);
    step(seconds);
    const bool isSameScreen = Screen::Current().Size() == screen;
    Input::Current().Release(0, point);
    step(seconds);
    return isSameScreen;
}

void Player::Swipe(Vector2 from, Vector2 to) {
    LookAt(from);
    Wipe(from, to);
}

void Player::Wipe(Vector2 from, Vector2 to) {
    Input::Current().Press(0, from);
    step(touchFrame);
    for (const float share : {0.2f, 1.f, 1.f, 1.f}) {
        Input::Current().Move(0, Lerp(from, to, share));
        step(touchFrame);
    }
    Input::Current().Release(0, to);
    step(touchFrame);
}

// ---- The board ----

bool Player::ZoomOutTo(float zoom) {
    if (GameStageController::CurrentCamera()->Zoom() > 0.85f * zoom) return false;
    // Over a sign or a button the wheel does nothing.
    const Vector2 middle = Screen::Current().Area().Center();
    Input::Current().Move(0, IsOnBoard(middle) ? middle : Screen::Current().Size() * Vector2(Whim(), Whim()));
    Input::Current().TurnWheel(-2);
    Wait(0.5);
    return true;
}

// Pushes the land, at a spot where nothing stands, if the point is off the screen or under the interface.
bool Player::BringIntoReach(Vector2 worldPoint) {
    const Rect screen = Screen::Current().Area();
    for (int tries = 0; tries < 80 && !IsInView(InputTools::WorldToScreen(worldPoint)); ++tries) {
        const Vector2 spot = screen.min + screen.Size() * Vector2(Whim(), Whim());
        const Vector2 most = screen.Size() / 4.f;
        const Vector2 way = glm::clamp(screen.Center() - InputTools::WorldToScreen(worldPoint), -most, most);
        if (!screen.Contains(spot + way) || !PushesTheLand(spot)) continue;
        LookAt(spot);
        if (!PushesTheLand(spot)) continue;  // a keeper has come there
        Note("moves the camera");
        Wipe(spot, spot + way);
        if (!GameStageController::IsWorldActive() || AppManager::dialogManager->HasDialog()) return false;
        tries += 8;
    }
    const Vector2 point = InputTools::WorldToScreen(worldPoint);
    if (IsInView(point)) return true;
    const SceneObject* cover = Canvases::Current().ObjectAt(point);
    Note(fmt::format("does not reach {:.0f},{:.0f} {}", point.x, point.y,
                     cover ? "under " + cover->Path() : "off the screen"));
    return false;
}

// Others may stand in front of it, so it tries its foot, its body and its sides.
std::optional<Vector2> Player::PointOn(const GameEntity& entity, bool toCarry) {
    const Ref<const GameEntity> alive = &entity;
    // What drifts by is gone before the camera has come.
    if (!entity.description.fluffy && (!BringIntoReach(entity.Object().Position()) || !alive)) return {};
    for (const float up : {0.1f, 0.35f, -0.15f, 0.6f, -0.3f, 0.9f, 0.22f, 0.48f, 0.75f, 1.2f})
        for (const float aside : {0.f, -0.25f, 0.25f, -0.5f, 0.5f, -0.12f, 0.12f}) {
            const Vector2 point = InputTools::WorldToScreen(Vector2(entity.Object().Position()) + Vector2(aside, up));
            const auto isThere = [&] { return IsOnBoard(point) && TouchedAt(point, toCarry) == &entity; };
            if (!isThere()) continue;
            LookAt(point);
            if (!alive || !GameStageController::IsWorldActive()) return {};
            if (isThere()) return point;
        }
    Note(fmt::format("finds {} hidden at {}:{}", entity.Type(), entity.GetCell().x, entity.GetCell().y));
    Memory<HiddenThings>().foundAt[entity.id] = clocks.real;
    return {};
}

bool Player::HasFoundHidden(const GameEntity& entity) {
    constexpr double secondsRemembered = 60;
    const RealMoment* moment = Memory<HiddenThings>().foundAt.Find(entity.id);
    return moment && clocks.real - *moment < secondsRemembered;
}

// The game takes a touch for the rest of a double tap if it hits another thing close by, such as what the tap has
// brought.
bool Player::MayStray(Vector2 point, const void* target) const {
    return glm::distance(lastTap.point, point) < 2 * InputTools::FingerError() && target != lastTap.target;
}

bool Player::Tap(const GameEntity& entity, int times) {
    const std::optional<Vector2> point = PointOn(entity);
    if (!point) return false;
    Note(fmt::format("taps {} {} times", entity.Type().ToString(), times));
    const Ref<const GameEntity> alive = &entity;
    // A tap that the game passes over belongs to the one before it, and so may the next.
    Subscription counting = World().Get<PickController>()->EntityTapEvent.Subscribe(
        [&](const GameEntity& thing) { lastTap = {*point, &thing}; });
    for (int tap = 0; tap < times; ++tap) {
        std::optional<QuickDeed> deed;
        // A keeper may have flown in between since the last tap.
        if (isQuick && alive && TouchedAt(*point) == &entity && !MayStray(*point, &entity)) deed.emplace(entity);
        if (!PressAndLift(*point)) return false;
    }
    counting.End();
    TapTooOften(*point, alive.Get());
    Rest(0.4);  // or the next tap nearby would make a double one
    return true;
}

bool Player::Drag(const GameEntity& entity, Vector2 to) {
    constexpr int mostScrolls = 40;
    const std::optional<Vector2> from = PointOn(entity, true);
    if (!from) return false;
    Note(fmt::format("drags {} from {}:{} to {}:{}", entity.Type().ToString(), entity.GetCell().x, entity.GetCell().y,
                     to.x, to.y));

    // The thing keeps its distance from the finger, and the camera may follow it.
    const Vector2 grip = InputTools::ScreenToWorld(*from) - WorldPointOf(entity.Position());
    const auto aim = [&] { return InputTools::WorldToScreen(WorldPointOf(to) + grip); };
    const auto onScreen = [](Vector2 point) { return glm::clamp(point, Vector2(1), Screen::Current().Size() - 1.f); };
    // What was pushed aside and still glides has its place elsewhere.
    const bool isInPlace = !entity.IsOnGround() || entity.layerInteraction->SnapTarget() == entity.GetCell();
    Input& input = Input::Current();
    std::optional<QuickDeed> deed;
    if (isQuick && !MayStray(*from, TouchedAt(*from, true))) deed.emplace(entity);
    input.Press(0, *from);
    step(touchFrame);  // a finger that moves at once swipes
    if (glm::distance(*from, aim()) < leastWay) input.Move(0, *from + leastWay);
    // So close to the edge the finger has to go the other way to take hold of the thing.
    else if (glm::distance(*from, onScreen(aim())) < leastWay)
        input.Move(0, *from + leastWay * glm::sign(Screen::Current().Size() / 2.f - *from));
    else input.Move(0, onScreen(aim()));
    step(touchFrame);
    deed.reset();
    // At the edge of the screen the camera moves on.
    for (int scroll = 0; scroll < mostScrolls && GameStageController::IsWorldActive() && onScreen(aim()) != aim();
         ++scroll) {
        input.Move(0, onScreen(aim()));
        step(touchFrame);
    }
    if (GameStageController::IsWorldActive()) input.Move(0, onScreen(aim()));
    step(watchFrame);
    // Close to where the finger came down, a second one breaks off nothing. Nor does one after the drag has ended.
    if (isInPlace && GameStageController::IsWorldActive() && World().dragController->Target() == &entity &&
        glm::distance(*from, onScreen(aim())) > leastWay && Whim() < clumsyTouches)
        return DropUnderPalm(onScreen(aim()), entity) && Drag(entity, to);
    if (secondsOfDrag > 0) Wait(secondsOfDrag);
    input.Release(0, GameStageController::IsWorldActive() ? onScreen(aim()) : *from);
    step(touchFrame);
    return true;
}

// ---- What the fingers do that nobody meant ----

// Whatever still moves may be what was meant.
bool Player::IsClumsy(float share) { return Whim() < share && IsBoardAtRest(); }

void Player::TapTooOften(Vector2 point, const GameEntity* thing) {
    if (!IsClumsy(clumsyTouches)) return;
    Note("taps too often");
    const Slip slip("a tap too many", thing);
    const bool isSameScreen = PressAndLift(point);
    // Who taps a price for the third time wants more of it.
    if (isSameScreen && !IsPrice(point) && Whim() < 0.5f) PressAndLift(point);
    Wait(secondsToNotice);
}

// It taps an egg to read what it is, and looks around with one finger or two.
void Player::Fidget() {
    const Slip slip("a look around");
    const auto anywhere = [this] { return Screen::Current().Size() * Vector2(Whim(), Whim()); };
    const bool isPlaying = GameStageController::IsWorldActive() && !AppManager::dialogManager->HasDialog();
    if (isPlaying && Whim() < 0.5f) {
        const Entities eggs = World().contentLayer->GetEntities([](const GameEntity& thing) {
            return EntityFilter::Create("#Keepers:0").CheckEntity(thing) && thing.IsOnGround() &&
                   !World().gameFieldController->IsEntityLocked(thing);
        });
        if (!eggs.empty()) Tap(*eggs[static_cast<std::size_t>(Whim() * eggs.size())]);
    }
    const Vector2 from = anywhere(), to = anywhere();
    if (glm::distance(from, to) < leastWay) return;  // that would be a tap
    LookAt(from);
    // In a level it would have to zoom out again, for what lies at its edge is else under the interface.
    const bool isHome = GameStageController::CurrentLevelType() == GameLevelType::Garden;
    if (isPlaying && isHome && IsOnBoard(from) && IsOnBoard(to) && Whim() < 0.5f) Pinch(from, to);
    // A thing may come free under the finger, when its land wakes or a dialog closes, and is dragged then.
    else if (!StaysOnButton(from, to) && !(GameStageController::IsWorldActive() && TouchedAt(from))) Wipe(from, to);
    Wait(secondsToNotice);
}

void Player::Pinch(Vector2 first, Vector2 second) {
    Input& input = Input::Current();
    input.Press(0, first);
    if (Whim() < 0.5f) step(touchFrame);
    input.Press(1, second);
    step(touchFrame);
    for (const float share : {0.1f, 0.f}) {
        input.Move(0, Lerp(first, second, share));
        step(touchFrame);
    }
    input.Release(1, second);
    if (Whim() < 0.5f) step(touchFrame);
    input.Release(0, first);
    step(touchFrame);
}

// On the land, beside a finger that clicks.
std::optional<Vector2> Player::RestPalm() {
    const Vector2 spot = Screen::Current().Size() * Vector2(Whim(), Whim());
    if (!IsClumsy(clumsyTouches) || !GameStageController::IsWorldActive() || !PushesTheLand(spot)) return {};
    Note("rests a palm on the land");
    Input::Current().Press(1, spot);
    Wait(secondsToNotice);  // a finger that follows at once would pinch
    return spot;
}

// The thing goes back to where it was. False when it has gone.
bool Player::DropUnderPalm(Vector2 finger, const GameEntity& carried) {
    Note("drops it under a palm");
    const Ref<const GameEntity> alive = &carried;
    const Slip slip("a palm");
    const Vector2 palm = Screen::Current().Size() * Vector2(Whim(), Whim());
    Input::Current().Press(1, palm);
    Wait(watchFrame);  // what only brushes the screen breaks off nothing
    Input::Current().Release(1, palm);
    Input::Current().Release(0, finger);
    Wait(secondsToNotice);
    return alive && !alive->destroyed;
}
