/*
 * Takes stock of the garden and weighs what is worth doing there. The constructor sorts the things
 * on the board by type into free and locked ones, then turns the active quests into wishes, and
 * each wish into needs for the kinds that lead to its goal. The questions about need, reach and
 * thirst are answered from these, together with the live state of the field. What has to outlast
 * one Garden, the known yields and the deeds put off, is kept in the player's memory.
 */
#include "tests/player/garden/Garden.h"

#include "app/AppManager.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityFactory.h"
#include "game/data/MergeRules.h"
#include "game/land/MistController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/player/CurrencyManager.h"
#include "game/quests/GameQuestController.h"
#include "tests/driver/RunningWorld.h"
#include "wiki/KnownEntitiesController.h"

using namespace Game;
using App::AppManager;

namespace {

// Quests of this chain weigh 2 in the wishes, others 1.
constexpr std::string_view storyChain = "garden_1";

// The moment until which a deed rests, by the name given to Try.
struct PutOffDeeds {
    std::unordered_map<std::string, RealMoment> until;
};

struct KnownYields {
    std::unordered_map<EntityType, EntityTypeList> byType;
};

// The actions whose wishes IsGoalInReach takes as fulfilled by merging up to the goal. A wish to
// harvest, for example, is not among them.
bool MakesThings(std::string_view action) {
    return action == GameEvent::collect || action == GameEvent::get || action == GameEvent::merge_spawn;
}

// The first of its chain that the filter accepts, or none.
const EntityDescription* GoalIn(const GameEntityChain& chain, const EntityFilter& filter) {
    const auto goal = std::ranges::find_if(chain.entities, [&](auto* kind) { return filter.CheckEntity(*kind); });
    return goal == chain.entities.end() ? nullptr : *goal;
}

}  // namespace

// The stocks are a picture of this moment and hold plain pointers, so things that a later deed
// uses up are still listed in them. Whatever the storehouse is busy with is left out altogether,
// while keepers are counted even where they are locked.
Garden::Garden(Player& player) : player(player), field(*World().gameFieldController), room(field.EmptyCellCount()) {
    for (GameEntity* thing : World().contentLayer->GetEntities()) {
        if (World().storehouseController->IsEntityBusy(*thing)) continue;
        Stock& stock = stocks[thing->Type()];
        stock.kind = &thing->description;
        (field.IsEntityLocked(*thing) ? stock.dry : stock.free).push_back(thing);
        keepers += IsKeeper(thing->description);
    }
    // Dry cells that cannot be healed do not count, so this agrees with whether ThirstiestCell
    // finds one.
    isThirsty = std::ranges::any_of(field.DryCells(), [this](Cell cell) { return IsHealable(cell); });

    for (const GameQuest* quest : GameQuestController::Current()->GetActiveQuests()) {
        const bool namesThings = GameEvent::Find(quest->Action())->filter == GameAction::Filter::Entities;
        if (quest->IsComplete() || !namesThings || quest->data.filter.empty()) continue;
        wishes.push_back({quest->Action(), quest->CreateFilter(), quest->target - quest->Progress(),
                          quest->Chain() == storyChain ? 2.f : 1.f});
        AddNeeds(wishes.back());
    }
}

// ---- What is there ----

Entities Garden::Free(const std::function<bool(const EntityDescription&)>& fits) const {
    Entities found;
    for (const auto [type, stock] : stocks)
        if (fits(*stock.kind)) found.insert(found.end(), stock.free.begin(), stock.free.end());
    return found;
}

int Garden::Count(EntityType type) const {
    const Stock* stock = stocks.Find(type);
    return stock ? std::ssize(stock->free) : 0;
}

// True only if every kind in the next pack is wider than one cell and finds no place near the orb.
// One small kind among them is enough for false. The check for an empty pack is needed because
// all_of holds for an empty list.
bool Garden::WaitsForPlace(const GameEntity& orb) const {
    const EntityTypeList next = orb.Get<Storehouse>()->First()->FirstPackPreview();
    return !next.empty() && std::ranges::all_of(next, [&](EntityType type) {
        return KindOf(type).size.x > 1 && !field.FindPlaceFor(type, orb.GetCell());
    });
}

bool Garden::IsHealable(Cell cell) const {
    const CellTerrainModel& ground = *World().terrainLayer->GetCell(cell);
    return !ground.superDry && !ground.isDecorative && ground.HealLeft() > 0;
}

// Divides what a cell is worth by the healing it lacks. With 10 left to heal, a bare cell gets 1 /
// 20 = 0.05, and one with an unneeded egg of level 2 gets (1 + 1 + 2 + 20) / 20 = 1.2. The 10 in
// the divisor keeps an almost healed but worthless cell from beating everything else.
std::optional<Cell> Garden::ThirstiestCell() const {
    std::optional<Cell> thirstiest;
    float most = 0;
    for (const Cell cell : field.DryCells()) {
        if (!IsHealable(cell)) continue;
        float worth = 1;
        for (const GameEntity* sleeper : field.In(cell)) {
            const EntityDescription& kind = sleeper->description;
            const bool bringsKeepers = IsEgg(kind) || EntityFilter::Baskets().CheckEntity(kind);
            const bool isKey = sleeper->ChainType().ToString() == "MistLocks";
            worth += 1 + kind.level + 20 * (bringsKeepers || isKey) + 10 * Need(kind) * (1 + kind.level);
            worth += 20 * (Asked(GameEvent::harvest, kind) > 0 && Count(kind.entityType) == 0);
        }
        worth /= 10 + World().terrainLayer->GetCell(cell)->HealLeft();
        // The exchange gives back the old best while storing the new one. Among equals the first
        // cell stays.
        if (worth > std::exchange(most, std::max(most, worth))) thirstiest = cell;
    }
    return thirstiest;
}

// The least force that any closed mist still lacks, leaving out premium ones and those with a
// gate. 0 means either that no such mist is left or that one lacks nothing more.
int Garden::PowerLacking() const {
    int least = INT_MAX;
    for (const MistGenerator* mist : World().mistController->GetItems())
        if (!mist->opened && !mist->premium && !mist->HasGate()) least = std::min(least, mist->ForceLeft());
    return least == INT_MAX ? 0 : std::max(least, 0);
}

// The result is dereferenced unchecked, so the type must be known to the factory. YieldOf
// validates its types for this reason.
const EntityDescription& Garden::KindOf(EntityType type) {
    return *EntityFactory::Current().GetEntityDescription(type);
}

const EntityDescription* Garden::NextOf(const EntityDescription& kind) {
    return kind.mergeableInto ? &KindOf(kind.mergeableInto->GetPreview()) : nullptr;
}

bool Garden::IsNew(const EntityDescription& kind) { return AppManager::knownEntitiesController->IsUnknown(kind); }

int Garden::Purse(const std::string& currency) { return AppManager::currency->GetAmount(currency); }

int Garden::RoomInPurse(const std::string& currency) {
    return AppManager::currency->GetStorage(currency).Read().AmountToFillUp();
}

// Worked out once for each kind and then kept by the player. The flag of try_emplace tells a first
// look from a kind that yields nothing, whose empty list is remembered too. A type may be listed
// twice when several formulas give it.
const EntityTypeList& Garden::YieldOf(const EntityDescription& kind) const {
    const auto [known, isFirstLook] = player.Memory<KnownYields>().byType.try_emplace(kind.entityType);
    EntityTypeList& yield = known->second;
    if (!isFirstLook) return yield;
    const auto add = [&](const std::optional<DropFormula>& formula) {
        for (const EntityType type : formula ? formula->GetAllPossibleProducts() : EntityTypeList())
            if (EntityFactory::Current().ValidateType(type)) yield.push_back(type);
    };
    add(kind.harvestableFormula);
    add(kind.constructableTo);
    for (const auto [name, manufacture] : kind.manufactures) add(manufacture.formula);
    return yield;
}

// ---- What is wanted ----

// What is built of wood is needed, so wood is needed too.
void Garden::AddNeeds(const Wish& wish) {
    // Gives the weight to the goal and to the mergeable kinds of lower level in its chain. The
    // larger weight stays when several wishes need the same kind, so needs do not add up.
    const auto needUpTo = [this](const EntityDescription& goal, float weight) {
        if (const GameEntityChain* chain = EntityFactory::Current().TryGetChain(goal.entityType))
            for (const EntityDescription* kind : chain->entities)
                if (kind == &goal || (kind->level < goal.level && kind->mergeableInto))
                    needs[kind->entityType] = std::max(Need(*kind), weight);
    };
    const EntityType preview = wish.filter.GetPreview();
    if (!preview) return;
    needUpTo(KindOf(preview), wish.weight);
    // Has to run after the goal's own needs are entered, since NeedOfYield reads them. Wood gets
    // half the weight: 1 for a story quest, 0.5 for another.
    for (const EntityType site : {"Wood_3", "Wood_4"})
        if (NeedOfYield(KindOf(site)) >= wish.weight) needUpTo(KindOf(site), wish.weight / 2);
}

// The heaviest wish counts, not the sum, and 0 means that nobody asks.
float Garden::Asked(std::string_view action, const EntityDescription& kind) const {
    float weight = 0;
    for (const Wish& wish : wishes)
        if (wish.action == action && wish.filter.CheckEntity(kind)) weight = std::max(weight, wish.weight);
    return weight;
}

float Garden::Need(const EntityDescription& kind) const {
    const float* need = needs.Find(kind.entityType);
    return need ? *need : 0;
}

float Garden::NeedOfYield(const EntityDescription& kind) const {
    float most = 0;
    for (const EntityType type : YieldOf(kind)) most = std::max(most, Need(KindOf(type)));
    return most;
}

// Plays the merges through from this kind upwards, ignoring lower kinds and finished goals on the
// board. If five make two and three make one, five free things of level 1 and one of level 2 give
// 2, then 2 + 1 = 3 give one of level 3. That is enough for a wish that lacks one.
bool Garden::IsGoalInReach(const EntityDescription& kind) const {
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(kind.entityType);
    return chain && std::ranges::any_of(wishes, [&](const Wish& wish) {
               const EntityDescription* goal = MakesThings(wish.action) ? GoalIn(*chain, wish.filter) : nullptr;
               if (!goal || goal->level <= kind.level) return false;
               int made = 0;
               for (const EntityDescription* step : std::span(chain->entities).subspan(kind.indexInChain))
                   if (step->level < goal->level)
                       made = step->mergeRules->CheckCombination(Count(step->entityType) + made).drop;
               return made >= wish.lacking;
           });
}

// ---- Doing ----

bool Garden::Try(const std::string& what, const std::function<bool()>& deed, double putOffSeconds) {
    if (IsPutOff(what)) return false;
    const std::string name = what;  // it may be the id of a thing that the deed uses up
    const double began = clocks.real.value;
    if (deed()) return true;
    player.Note("puts off " + name);
    PutOff(name, putOffSeconds);
    return clocks.real.value != began;
}

void Garden::PutOff(const std::string& what, double seconds) {
    player.Memory<PutOffDeeds>().until[what] = clocks.real + seconds;
}

// Entries are not removed when their time is over; they simply stop holding the deed back, and the
// next PutOff overwrites them.
bool Garden::IsPutOff(const std::string& what) const {
    const auto& until = player.Memory<PutOffDeeds>().until;
    const auto found = until.find(what);
    return found != until.end() && clocks.real < found->second;
}
