#include "tests/player/longrun/Witness.h"

#include "game/core/GameWorldState.h"
#include "game/worlds/GameStageController.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

constexpr std::size_t mostSnapshots = 200;
// Milliseconds. After a longer pause things have grown and gone by the clock, and cannot be compared.
constexpr std::int64_t shortPause = 30'000;

// Energy comes by the clock, and a point is no value that the board could hold as well.
bool IsValue(const std::string& change) { return !change.starts_with("purse Energy") && !change.starts_with("points"); }

}  // namespace

// It listens before the game's modules do, so it sees a world before anything is delivered into it.
Witness::Witness(Testimony testimony) : earlier(std::move(testimony)) {
    listening += GameStageController::WorldEnterEvent.Subscribe([this](auto&) {
        if (std::exchange(hasCompared, true)) return;
        own.profile = profile = Holdings::OfProfile();
        if (!earlier.end.IsSet()) return;
        CompareProfile();
        CompareWorld();
    });
    listening += GameStageController::WorldExitEvent.Subscribe([this](auto&) { Look(); });
    listening += Preferences::Current().ClosingEvent.Subscribe([this] { Look(); });
}

void Witness::Look() {
    if (!hasCompared) return;
    Holdings now = Holdings::OfProfile();
    std::vector<std::string> changes = profile.ChangesTo(now);
    const bool hasProfileChanged = !changes.empty();
    std::erase_if(changes, std::not_fn(IsValue));

    std::optional<Testimony::Deed> deed;
    if (GameStageController::IsWorldActive()) {
        const std::string& stage = GameStageController::current->PersistenceKey();
        Holdings world = Holdings::OfWorld();
        const bool isSameStage = !own.worlds.empty() && own.worlds.back().stage == stage;
        const auto moves = isSameStage ? own.worlds.back().holdings.ChangesTo(world) : std::vector<std::string>();
        if (!isSameStage || !moves.empty()) own.worlds.push_back({clocks.unixTime, stage, std::move(world)});
        if (own.worlds.size() > mostSnapshots) own.worlds.erase(own.worlds.begin());
        if (!moves.empty() && !changes.empty())
            deed = {clocks.unixTime, stage, fmt::format("{}; {}", fmt::join(changes, ", "), fmt::join(moves, ", "))};
    }
    TakeSaved(false);
    if (!hasProfileChanged) return;
    profile = std::move(now);
    unsaved.push_back({Preferences::Current().ReceiptOfThisFrame(), profile, deed});
    if (!changes.empty()) DeedEvent.Raise();
}

void Witness::TakeSaved(bool all) {
    for (; !unsaved.empty() && (all || *unsaved.front().receipt); unsaved.pop_front()) {
        own.profile = std::move(unsaved.front().profile);
        if (unsaved.front().deed) own.savedDeeds.push_back(*unsaved.front().deed);
    }
}

Testimony Witness::Testify(Ending ending) {
    if (!hasCompared) return earlier;
    TakeSaved(ending == Ending::Quit);
    own.end = clocks.unixTime;
    return own;
}

void Witness::CompareProfile() const {
    std::vector<std::string> changes = earlier.profile.ChangesTo(profile);
    if (profile.Of("purse Energy") > earlier.profile.Of("purse Energy"))
        std::erase_if(changes, [](const std::string& change) { return change.starts_with("purse Energy"); });
    if (!changes.empty()) LogError("The profile has not come back as it was saved: {}", fmt::join(changes, ", "));
}

void Witness::CompareWorld() {
    const std::string& stage = GameStageController::current->PersistenceKey();
    const UnixMoment saved = World().LoadedState().timestamp;
    if (!saved.IsSet()) return;
    for (const Testimony::Deed& deed : earlier.savedDeeds)
        if (deed.stage == stage && deed.time > saved)
            LogError("Of one frame the profile was saved, but not {}: {}", stage, deed.changes);

    // What the clock did between the save and the end, the load may have made up for.
    std::vector<const Holdings*> since;
    for (const Testimony::Snapshot& snapshot : earlier.worlds) {
        if (snapshot.stage != stage) continue;
        if (snapshot.time <= saved) since.clear();
        if (snapshot.time <= saved || !since.empty()) since.push_back(&snapshot.holdings);
    }
    if (since.empty()) return;
    if (earlier.worlds.back().stage == stage && since.size() > 1) lostMilliseconds = earlier.end - saved;

    const Holdings now = Holdings::OfWorld();
    const bool isShortPause = std::abs(clocks.unixTime - saved) < shortPause;
    std::vector<std::string> changes = since.front()->ChangesTo(now);
    std::erase_if(changes, [&](const std::string& change) {
        if (!change.starts_with("thing")) return false;
        const std::string name = change.substr(0, change.find(' ', std::strlen("thing ")));
        return !isShortPause ||
               std::ranges::any_of(since, [&](auto* later) { return later->Of(name) == now.Of(name); });
    });
    worldsCompared += isShortPause;
    if (!changes.empty()) LogError("{} has not come back as it was saved: {}", stage, fmt::join(changes, ", "));
}
