#include "tests/player/longrun/Witness.h"

#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Store.h"
#include "game/core/GameWorldState.h"
#include "game/data/EntityDescription.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;
using Change = Holdings::Change;

namespace {

constexpr int mostSnapshots = 100;  // of each stage
// Milliseconds. After a longer pause things have grown and gone by the clock, and only keepers can be compared.
constexpr std::int64_t shortPause = 30'000;

// Energy comes by the clock, and a point is no value that the board could hold as well.
bool IsValue(const Change& change) { return change.name != "purse Energy" && !change.name.starts_with("points"); }

// A building that was finished after the last save is finished again by the load, and may then become another thing.
bool IsBuiltAnew(const Change& gain, const Holdings::Changes& all) {
    const auto typeOf = [](const Change& change) { return EntityType(change.name.substr(std::strlen("thing "))); };
    return gain.to > gain.from && std::ranges::any_of(all, [&](const Change& loss) {
               if (!loss.name.starts_with("thing ") || loss.from - loss.to < gain.to - gain.from) return false;
               const auto& result = EntityFactory::Current().GetEntityDescription(typeOf(loss))->constructableTo;
               return result && std::ranges::count(result->GetAllPossibleProducts(), typeOf(gain)) > 0;
           });
}

// The stage as it was saved, and then as it was after each later change.
std::vector<const Testimony::Snapshot*> SnapshotsSince(UnixMoment saved, std::string_view stage,
                                                       const std::vector<Testimony::Snapshot>& worlds) {
    std::vector<const Testimony::Snapshot*> since;
    for (const Testimony::Snapshot& snapshot : worlds) {
        if (snapshot.stage != stage) continue;
        if (snapshot.time <= saved) since = {&snapshot};
        else if (!since.empty()) since.push_back(&snapshot);
    }
    return since;
}

}  // namespace

Witness::Witness(Testimony testimony) : earlier(std::move(testimony)) {
    listening += GameStageController::WorldEnterEvent.Subscribe([this](auto&) {
        if (!std::exchange(hasCompared, true)) Begin();
    });
}

void Witness::Begin() {
    own.profile = profile = Holdings::OfProfile();
    own.deliveries = deliveries =
        earlier.end.IsSet() ? earlier.deliveries : Store::Current().GetAccount().purchaseCount;
    if (earlier.end.IsSet()) CompareWorld(CompareProfile());

    watching += GameStageController::WorldExitEvent.Subscribe([this](auto&) { Look(); });
    watching += Preferences::Current().ClosingEvent.Subscribe([this] { Look(); });
    watching += App::AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this](const App::IProduct& product) {
        if (product.GetPrice().currency != App::CurrencyType::RealMoney) return;
        if (++deliveries > Store::Current().GetAccount().purchaseCount) LogError("{} is delivered twice", product.Id());
    });
}

void Witness::Look() {
    Holdings now = Holdings::OfProfile();
    Holdings::Changes changes = profile.ChangesTo(now);
    const bool hasProfileChanged =
        !changes.empty() || deliveries != (unsaved.empty() ? own.deliveries : unsaved.back().deliveries);
    std::erase_if(changes, std::not_fn(IsValue));

    std::optional<Testimony::Deed> deed;
    if (GameStageController::IsWorldActive()) {
        const std::string& stage = GameStageController::current->PersistenceKey();
        Holdings world = Holdings::OfWorld();
        const bool isSameStage = !own.worlds.empty() && own.worlds.back().stage == stage;
        const auto moves = isSameStage ? own.worlds.back().holdings.ChangesTo(world) : Holdings::Changes();
        if (!isSameStage || !moves.empty()) own.worlds.push_back({clocks.unixTime, stage, std::move(world)});
        if (std::ranges::count(own.worlds, stage, &Testimony::Snapshot::stage) > mostSnapshots)
            own.worlds.erase(std::ranges::find(own.worlds, stage, &Testimony::Snapshot::stage));
        if (!moves.empty() && !changes.empty())
            deed = {clocks.unixTime, stage, Holdings::Tell(changes) + "; " + Holdings::Tell(moves)};
    }
    TakeSaved(false);
    if (!hasProfileChanged) return;
    profile = std::move(now);
    unsaved.push_back({Preferences::Current().ReceiptOfThisFrame(), profile, deliveries, deed});
    if (!changes.empty()) DeedEvent.Raise();
}

void Witness::TakeSaved(bool all) {
    for (; !unsaved.empty() && (all || *unsaved.front().receipt); unsaved.pop_front()) {
        own.profile = std::move(unsaved.front().profile);
        own.deliveries = unsaved.front().deliveries;
        if (unsaved.front().deed) own.savedDeeds.push_back(*unsaved.front().deed);
    }
}

Testimony Witness::Testify(Ending ending) {
    if (!hasCompared) return earlier;
    TakeSaved(ending == Ending::Quit);
    watching.Clear();
    const Store::Account& account = Store::Current().GetAccount();
    if (own.deliveries + std::ssize(account.pending) < account.purchaseCount)
        LogError("The store has closed a purchase whose delivery is not saved");
    own.end = clocks.unixTime;
    return own;
}

Holdings Witness::CompareProfile() const {
    constexpr std::string_view owed = "owed ";
    Holdings delivered;
    Holdings::Changes wrong;
    for (const Change& change : earlier.profile.ChangesTo(profile))
        if (StageUtils::IsGarden() && change.name.starts_with(owed) && change.to == 0)
            delivered.counts["thing " + change.name.substr(owed.size())] = change.from;
        else if (change.name != "purse Energy" || change.to < change.from) wrong.push_back(change);
    if (!wrong.empty()) LogError("The profile has not come back as it was saved: {}", Holdings::Tell(wrong));
    return delivered;
}

void Witness::CompareWorld(const Holdings& delivered) {
    const std::string& stage = GameStageController::current->PersistenceKey();
    const UnixMoment saved = World().LoadedState().timestamp;
    // A level without a save has only just begun. A garden without one has lost every deed.
    if (!saved.IsSet() && !StageUtils::IsGarden()) return;
    for (const Testimony::Deed& deed : earlier.savedDeeds)
        if (deed.stage == stage && deed.time > saved)
            LogError("Of one frame the profile was saved, but not {}: {}", stage, deed.changes);

    const std::vector<const Testimony::Snapshot*> since = SnapshotsSince(saved, stage, earlier.worlds);
    // A combo that ran when the world was saved is paid by the load. The rest of that frame may have paid it, too.
    if (since.empty() || !World().LoadedState().combos.empty()) return;
    if (since.size() > 1 && earlier.worlds.back().stage == stage) lostMilliseconds = earlier.end - since[1]->time;

    Holdings now = Holdings::OfWorld();
    for (const auto [name, count] : delivered.counts) now.counts[name] -= count;
    const bool isShortPause = std::abs(clocks.unixTime - saved) < shortPause;
    const Holdings::Changes all = since.front()->holdings.ChangesTo(now);
    Holdings::Changes wrong = all;
    std::erase_if(wrong, [&](const Change& change) {
        // What fell due between the save and the load counts for quests.
        if (change.name.starts_with("quest")) return change.to > change.from;
        // What is left of a spark is shared by new ones, and what does not divide evenly is lost.
        if (change.name == "heal") return change.to < change.from && change.from - change.to <= 2;
        if (!change.name.starts_with("thing")) return false;
        if (IsBuiltAnew(change, all)) return true;
        if (change.name.ends_with("Orb") && !delivered.counts.IsEmpty()) return true;
        if (!isShortPause && !change.name.starts_with("thing Keeper_") && !delivered.counts.Contains(change.name))
            return true;
        // What the clock did between the save and the end, the load may have made up for.
        return std::ranges::any_of(
            since, [&](const Testimony::Snapshot* later) { return later->holdings.Of(change.name) == change.to; });
    });
    worldsCompared += isShortPause;
    if (!wrong.empty()) LogError("{} has not come back as it was saved: {}", stage, Holdings::Tell(wrong));
}
