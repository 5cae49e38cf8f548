#include <algorithm>

#include "app/assets/AssetType.h"
#include "app/config/AppConfig.h"
#include "engine/core/Random.h"
#include "engine/data/Json.h"
#include "engine/render/Layers.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/IsometricWorld.h"
#include "game/data/DataLimits.h"
#include "game/data/EntityFactory.h"
#include "game/data/FieldArea.h"
#include "game/data/TechEntities.h"
#include "game/data/TextHash.h"
#include "game/designs/GameWorldConfig.h"
#include "levels/GameLevelControllers.h"
#include "tools/packer/tables/Levels.h"
#include "tools/packer/tables/Mists.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/worlds/WorldText.h"

// Turns the texts under worlds/ into world files, and checks those that come from the editor.
namespace Pack {
namespace {

using namespace Game;

constexpr std::string_view scenePrefix = "scene-";
constexpr std::string_view smallPrefix = "small-";  // a landmark as the ornament of a level; see Scenery.yaml
constexpr std::string_view restoredGarden = "restored";
// They lie on the ground, so everything that stands is drawn over them.
constexpr std::string_view flatScenery[] = {"river-", "jetty-"};

constexpr int healOfLetter[] = {10, 15, 20, 30, 40, 60, 80, 120};  // from a
constexpr std::pair<char, std::string_view> tileTypes[] = {{'.', ""},      {'p', "path"}, {'s', "sand"},
                                                           {'r', "stone"}, {'w', "snow"}, {'a', "autumn"}};

struct MistLine {
    std::string name;
    std::string territory;
    Vector2Int heart{};
    Place place;
};
using Mists = OrderedMap<char, MistLine>;

Mists ReadMists(Packer& packer) {
    Mists mists;
    ReadLines(packer, "worlds/mists.txt", [&](const TextLine& line) {
        const Vector2Int heart = line.Cell(4);
        if (mists.Contains(line.words[0][0])) throw DataError("this letter is taken");
        const MistLine& mist = mists[line.words[0][0]] = {line.words[1], line.words[2], heart, line.place};
        const auto agrees = [&](const App::FogConfig& fog) {
            return fog.Name == mist.name && fog.Territory == mist.territory && fog.Premium == (line.words[3] == "yes");
        };
        const MistTable& table = packer.Shared<MistTable>();
        if (!table.empty() && std::ranges::none_of(table, agrees))
            throw DataError("tables/mists.yaml has no such mist");
    });
    return mists;
}

class WorldBuilder {
public:
    WorldBuilder(Packer& packer, const std::string& name, const WorldText& text, const Mists& mists)
        : packer(packer), name(name) {
        world.bounds = text.bounds;
        state.camera = {{text.cameraStart.x, text.cameraStart.y, 0}, text.cameraStart.z, text.farthestZoom};
        for (auto [cell, sign] : text.land) AddGround(cell, sign, text.ground.Find(cell));
        for (const WorldText::Grid* above : {&text.mist, &text.ground})
            for (const auto [cell, sign] : *above)
                if (!text.land.Contains(cell)) packer.Refuse(sign.place, "there is no land at {}:{}", cell.x, cell.y);
        AddMists(text, mists);
        for (const WorldText::Item& thing : text.things) AddThing(thing);
        for (const WorldText::Item& goal : text.goals) AddGoal(goal);
        for (const WorldText::Item& piece : text.scenery) AddScenery(piece);
        packer.WriteDesign(name, BreakIntoLines(WriteJson(world)));
    }

    // From a file of the editor, whose names are checked like those of a text.
    WorldBuilder(Packer& packer, const std::string& name, const std::string& file) : packer(packer), name(name) {
        const Place place{file};
        const std::string text = packer.Read(file);
        ReadJson(world, text, file);
        packer.WriteDesign(name, text);
        if (world.bounds == Rect()) packer.Refuse(place, "the world has no bounds for its camera");
        CheckPlaces(place);
        for (const CellTerrainModel& cell : state.terrain.models) ground[Vector2Int(cell.position)] = {cell, place};
        for (auto [id, type] : state.layer.map) {
            packer.Require(NameKind::entityType, type.ToString(), place);
            RequireMistOf(type, place);
            const EntityDescription* description = catalogue.GetEntityDescription(type);
            const LayerInteractionComponent* spot = state.entities.layerInteraction.map.Find(id);
            if (description && description->InLayer() && spot) Occupy(id, *description, spot->SnapTarget(), place);
        }
        for (auto [id, mist] : state.entities.mist.map) packer.Require(mistKind, mist.name, place);
        for (const auto [cell, mist] : MistedCells(state))
            if (!ground.Contains(Vector2Int(cell)))
                packer.Refuse(place, "there is no land under {} at {}:{}", mist, cell.x, cell.y);
        for (auto [id, storehouse] : state.entities.storage.map)
            for (auto [storage, formula] : storehouse.contentFormulaOverrides) {
                formula = PackGift(packer, {formula, place}, {}, name);
                const EntityType* type = state.layer.map.Find(id);
                const EntityDescription* description = type ? catalogue.GetEntityDescription(*type) : nullptr;
                if (description && !description->storages.Contains(storage))
                    packer.Refuse(place, "{} has no storage '{}'", *type, storage);
            }
        for (const auto& part : world.environment.parts) packer.Require(NameKind::objectTemplate, part.id, place);
        for (GameQuestData& quest : world.mainQuest.quests) {
            if (&quest == &world.mainQuest.quests.back()) NameGoalText(packer, quest, name, place);
            PackQuest(packer, quest, place, name);
        }
        for (GameQuestChain& chain : world.quests) {
            if (chain.quests.empty()) packer.Refuse(place, "the chain {} has no quest", chain.id);
            for (GameQuestData& quest : chain.quests) PackQuest(packer, quest, place, name);
        }
        std::erase_if(world.quests, [](const GameQuestChain& chain) { return chain.quests.empty(); });
    }

    void AddNotes(StageNotes& notes) {
        JoinQuests(notes);
        if (notes.isLevel && world.mainQuest.quests.empty()) packer.Refuse(notes.place, "a level needs a main goal");
        if (!notes.isLevel && !world.mainQuest.quests.empty())
            packer.Refuse(notes.place, "an island has no main goal, only chains");
        if (notes.index > 0 && std::ssize(world.quests) != GameLevelController::MAX_QUEST_COUNT)
            packer.Judge(notes.place, "a level has {} stars, each for a wish of its own",
                         GameLevelController::MAX_QUEST_COUNT);
        OrderedSet<std::string> chains;
        if (notes.isLevel) chains.Add(world.mainQuest.id);
        for (const GameQuestChain& chain : world.quests) {
            if (chains.Contains(chain.id)) packer.Refuse(notes.place, "two chains are called {}", chain.id);
            chains.Add(chain.id);
            for (const GameQuestData& quest : chain.quests)
                if (notes.index > 0 && !quest.reward.empty() && quest.reward != starReward)
                    packer.Refuse(notes.place, "{} would bring a star in place of {}", chain.id, quest.reward);
        }
        for (auto [type, packs] : notes.holds)
            if (!Fill(type, packs)) packer.Refuse(notes.place, "no {} of this world can hold things", type);
    }

    // For a world that is no stage of the table.
    void AddNothing(const Place& place) const {
        if (!IsGarden() && name != restoredGarden) packer.Refuse(place, "tables/levels.yaml has no stage '{}'", name);
        else if (!world.mainQuest.quests.empty() || !world.quests.empty())
            packer.Refuse(place, "the garden's quests stand in tables/quests.yaml");
    }

    // The ground stays, with these things on it.
    void Furnish(const WorldText& grown) {
        const OrderedMap<std::string, EntityType> types = std::exchange(state.layer.map, {});
        const EntitiesState before = std::exchange(state.entities, {});
        for (const auto [id, mist] : before.mist.map) {
            state.layer.map[id] = *types.Find(id);
            state.entities.CopyEntity(id, before);
        }
        occupants = {};
        state.interactives = {};
        for (const WorldText::Item& thing : grown.things) AddThing(thing);
        for (const WorldText::Item& piece : grown.scenery) AddScenery(piece);
        packer.WriteDesign(name, BreakIntoLines(WriteJson(world)));
    }

    // As after weeks of play: all healed, no mist, every landmark standing.
    void Restore() {
        for (CellTerrainModel& cell : state.terrain.models) {
            cell.healSpent = cell.healRequired;
            cell.superDry = false;
        }
        for (auto [id, mist] : state.entities.mist.map) mist.opened = true;
        for (GameWorldState::TerritoryState& territory : state.territories) territory.revived = true;
        for (auto [id, type] : state.layer.map) {
            const EntityDescription& description = *catalogue.GetEntityDescription(type);
            if (description.territoryKey.empty()) continue;
            TerritoryKey& key = state.entities.territoryKeys.map[id];
            key.jobDone = description.territoryKeyReviveJob;
            key.revived = true;
        }
    }

    void Write() {
        if (!hasSoundPlaces) return;
        for (const auto [id, goal] : state.interactives.map) packer.Provide(goalKind, goal.id);
        packer.Write(App::AssetType::LevelAsset, name, WriteJson(world));
        if (!IsGarden() && !packer.Shared<Stages>().Contains(name)) return;
        // In a level it may be an obstacle, but no goal can count it.
        for (const auto& [cell, place] : FindGroundDeadForever()) {
            if (IsGarden()) packer.Judge(place, "the dead ground at {}:{} can never wake", cell.x, cell.y);
            std::erase_if(state.terrain.models, [&](const auto& model) { return Vector2Int(model.position) == cell; });
        }
        CheckView();
        if (IsGarden()) CheckBeginning();
        AddWorld(packer, IsGarden() ? garden : name, state);
    }

private:
    // Each quest has one home: the table, or the file from the editor. Older editors wrote the table's into the file
    // too.
    void JoinQuests(StageNotes& notes) {
        const auto refuseBoth = [&](const char* column) {
            packer.Refuse(notes.place, "worlds/{}.json has quests in place of `{}`: take them out of one of the two",
                          name, column);
        };
        if (world.mainQuest.quests.empty()) world.mainQuest = notes.mainQuest;
        else if (!notes.mainQuest.quests.empty() && WriteJson(world.mainQuest) != WriteJson(notes.mainQuest))
            refuseBoth("main");
        if (world.quests.empty()) world.quests = notes.quests;
        else if (!notes.quests.empty() && WriteJson(world.quests) != WriteJson(notes.quests))
            refuseBoth(notes.isLevel ? "stars" : "chains");
        notes.mainQuest = world.mainQuest;
        notes.quests = world.quests;
        if (world.quests.empty()) return;
        Give(packer, name, starReward);
        Ask(packer, notes.place, ToMeet(packer, {GameEvent::tap, std::string(starReward)}, name));
    }

    // The editor opens a world without what has no place. A packed one must hold all that was designed.
    void CheckPlaces(const Place& place) try {
        DataLimits::CheckPlaces(world);
        const auto& placed = world.initialState.entities.position.map;
        for (const auto [id, type] : world.initialState.layer.map)
            if (!placed.Contains(id)) throw DataError(fmt::format("a {} has no place", type));
        for (const auto [id, mist] : world.initialState.entities.mist.map)
            if (!placed.Contains(id)) throw DataError(fmt::format("{} has no place", mist.name));
    } catch (const DataError& error) {
        packer.Refuse(place, "{}", error.what());
        hasSoundPlaces = false;
    }

    // A gate that opens nothing would only take its key.
    void RequireMistOf(EntityType type, const Place& place) const {
        const EntityDescription* description = catalogue.GetEntityDescription(type);
        if (description && !description->keyEntityType.empty()) packer.Require(gatedMistKind, type.ToString(), place);
    }

    void AddGround(Vector2Int cell, const WorldText::Sign& land, const WorldText::Sign* look) {
        CellTerrainModel& model = state.terrain.models.emplace_back();
        model.position = {cell, 0};
        const char sign = land.letter;
        model.isDecorative = sign == '-';
        model.superDry = sign == 'x';
        if (sign >= '1' && sign <= '9') model.healRequired = sign - '0';
        else if (sign >= 'a' && sign <= 'h') model.healRequired = healOfLetter[sign - 'a'];
        else if (sign == 'x') model.healRequired = 1;
        else if (sign != 'o' && sign != '-') packer.Refuse(land.place, "'{}' is no sign of land", sign);
        ground[cell] = {model, land.place};

        if (!look) return;
        const auto kind = std::ranges::find(tileTypes, look->letter, [](const auto& row) { return row.first; });
        if (kind != std::end(tileTypes)) model.tileType = kind->second;
        else packer.Refuse(look->place, "'{}' is no sign of ground", look->letter);
    }

    bool IsGarden() const { return name == packer.Shared<App::AppConfig>().gardenName; }

    void CheckView() const {
        for (const auto [cell, soil] : ground) {
            const Vector3 middle = space.GridToGlobal(Vector3(cell, 0));
            if (!soil.model.isDecorative && !world.bounds.Contains({middle.x, middle.y}))
                return packer.Judge(soil.place, "the bounds of the camera leave out the land at {}:{}", cell.x, cell.y);
        }
    }

    // All begins with a keeper. So one must be there, or hatch from what lies on awake land before the mist.
    void CheckBeginning() const {
        const OrderedMap<Cell, std::string> misted = MistedCells(state);
        OrderedMap<EntityType, int> awake;
        Place place;
        for (const auto [id, type] : state.layer.map) {
            const Cell cell = state.entities.position.map.Find(id)->GetCell();
            const Soil* soil = ground.Find(Vector2Int(cell));
            if (!soil || !soil->model.IsHealed() || misted.Contains(cell)) continue;
            ++awake[type];
            place = soil->place;
        }
        const auto isKeeper = [&](EntityType type) { return catalogue.GetEntityDescription(type)->harvester; };
        for (const auto [type, count] : awake) {
            const EntityDescription& egg = *catalogue.GetEntityDescription(type);
            const bool hatches = egg.mergeableInto && egg.mergeRules->CanBeMerged(count);
            if (isKeeper(type) ||
                (hatches && std::ranges::any_of(egg.mergeableInto->GetAllPossibleProducts(), isKeeper)))
                return;
        }
        packer.Judge(place, "no keeper can hatch from what lies on the awake land of a new garden");
    }

    // Only a merge with what stands there wakes dead ground. So it lies beside ground that is useful, or wakes before
    // it.
    OrderedMap<Vector2Int, Place> FindGroundDeadForever() const {
        const auto typeAt = [&](Vector2Int cell) {
            const std::string* id = occupants.Find(cell);
            return id ? catalogue.GetEntityDescription(*state.layer.map.Find(*id)) : nullptr;
        };
        OrderedMap<Vector2Int, Place> dead;
        OrderedSet<Vector2Int> useful;
        for (const auto [cell, soil] : ground) {
            const EntityDescription* type = typeAt(cell);
            if (soil.model.superDry) dead[cell] = soil.place;
            else if (!soil.model.isDecorative && !(type && type->immovable)) useful.Add(cell);
        }
        const auto wakes = [&](Vector2Int cell) {
            const EntityDescription* type = typeAt(cell);
            constexpr Vector2Int beside[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
            return type && type->mergeableInto &&
                   std::ranges::any_of(beside, [&](Vector2Int step) { return useful.Contains(cell + step); });
        };
        for (int left = -1; left != dead.Count();) {
            left = dead.Count();
            for (const auto [cell, place] : dead)
                if (wakes(cell)) {
                    useful.Add(cell);
                    dead.Remove(cell);
                }
        }
        return dead;
    }

    void AddMists(const WorldText& text, const Mists& mists) {
        std::map<char, Game::Cells> offsets;
        for (auto [cell, sign] : text.mist) {
            if (!std::islower(sign.letter)) continue;
            if (const MistLine* mist = mists.Find(sign.letter))
                offsets[sign.letter].emplace_back(cell - mist->heart, 0);
            else packer.Refuse(sign.place, "there is no mist '{}'", sign.letter);
        }
        const EntityDescription* description = catalogue.GetEntityDescription(TechEntities::Mist);
        if (!description) return;
        for (const auto& [letter, influence] : offsets) {
            const MistLine& mist = *mists.Find(letter);
            if (!std::ranges::count(influence, Cell()))
                packer.Refuse(mist.place, "the heart of {} does not lie under it", mist.name);
            MistGenerator& generator = state.entities.mist.map[AddEntity(*description, mist.heart)];
            generator.name = mist.name;
            generator.territory = mist.territory;
            generator.influence = influence;
            // A save keeps the revival of only those territories that its design lists.
            if (!std::ranges::count(state.territories, mist.territory, &GameWorldState::TerritoryState::name))
                state.territories.push_back({mist.territory});
        }
    }

    void AddThing(const WorldText::Item& thing) {
        const EntityDescription* description = catalogue.GetEntityDescription(thing.name);
        if (!description) return packer.Require(NameKind::entityType, thing.name, thing.place);
        RequireMistOf(thing.name, thing.place);
        const Vector2Int root = thing.at;
        if (state.layer.map.Contains(IdOf(thing.name, root)))
            return packer.Refuse(thing.place, "{}:{} is taken", root.x, root.y);
        const std::string id = AddEntity(*description, root);
        if (description->InLayer()) Occupy(id, *description, {root, 0}, thing.place);
    }

    // Only a landmark may stand on scenery ground, for it never moves.
    void Occupy(const std::string& id, const EntityDescription& description, Cell root, const Place& place) {
        for (const Vector2Int cell : FieldArea{root, description.size.x, description.size.y}) {
            const Soil* soil = ground.Find(cell);
            if (!soil || (soil->model.isDecorative && !description.immovable))
                return packer.Refuse(place, "{} has no ground at {}:{}", description.entityType, cell.x, cell.y);
            if (occupants.Contains(cell)) return packer.Refuse(place, "{}:{} is taken", cell.x, cell.y);
            occupants[cell] = id;
        }
    }

    std::string AddEntity(const EntityDescription& description, Vector2Int cell) {
        const std::string id = IdOf(description.entityType.ToString(), cell);
        state.AddEntity(id, description, {cell, 0});
        if (description.flying) state.entities.position.map[id].SetAltitude(description.altitude);
        return id;
    }

    // A save knows the things of the design by these ids, so they depend on nothing but world, type and cell.
    std::string IdOf(std::string_view type, Vector2Int cell) const {
        std::uint64_t hash = 0xcbf29ce484222325;
        for (const unsigned char letter : fmt::format("{} {} {}:{}", name, type, cell.x, cell.y))
            hash = (hash ^ letter) * 0x100000001b3;
        return Random(hash).Guid();
    }

    void AddGoal(const WorldText::Item& goal) {
        if (const std::string* id = occupants.Find(goal.at)) state.interactives.map[*id].id = goal.name;
        else packer.Refuse(goal.place, "nothing stands there");
    }

    // Scenery is sorted among the things of the board, by its height on the screen.
    void AddScenery(const WorldText::Item& piece) {
        if (!piece.name.starts_with(scenePrefix))
            return packer.Refuse(piece.place, "scenery begins with {}", scenePrefix);
        const std::string id = piece.name.substr(scenePrefix.size());
        const std::string picture = id.starts_with(smallPrefix) ? id.substr(smallPrefix.size()) : id;
        packer.Require(NameKind::picture, std::string(scenePrefix) + picture, piece.place);
        const bool flat =
            std::ranges::any_of(flatScenery, [&](std::string_view start) { return id.starts_with(start); });
        const int layer = SortingLayer::Named(flat ? "EnvironmentFront" : "Content").Id();
        const Vector3 position = space.GridToGlobal(Vector3(piece.at, 0));
        const int order = -10 * RoundToInt(position.y / 0.2f);
        world.environment.parts.push_back({id, layer, order, position});
        if (packer.IsProvided(NameKind::picture, piece.name + "_Shading"))
            world.environment.parts.push_back({id + "_Shading", layer, order + 1, position});
    }

    // Puts the packs into every thing of the type, except those with a formula of their own. False when there is none,
    // or it has no storage.
    bool Fill(EntityType type, const std::vector<std::string>& packs) {
        const EntityDescription* description = catalogue.GetEntityDescription(type);
        if (!description || description->storages.IsEmpty()) return false;
        const auto [storageName, config] = *description->storages.begin();
        std::vector<EntityPack> content;
        for (const std::string& pack : packs) content.push_back(PackOf(DropFormula::Create(pack)));
        bool found = false;
        for (auto [id, placed] : state.layer.map) {
            if (placed != type) continue;
            found = true;
            Storehouse& storehouse = state.entities.storage.map[id];
            if (storehouse.contentFormulaOverrides.Contains(storageName)) continue;
            EntityStorage& storage = storehouse.storageMap[TextHash(storageName)];
            storage.nameHash = TextHash(storageName);
            storage.limit = config.size;
            storage.content = content;
        }
        return found;
    }

    Packer& packer;
    const std::string name;
    const EntityFactory& catalogue = packer.Shared<EntityFactory>();
    const IsometricWorld space;
    GameWorldConfig world;
    GameWorldState& state = world.initialState;
    struct Soil {
        CellTerrainModel model;
        Place place;
    };
    OrderedMap<Vector2Int, Soil> ground;
    OrderedMap<Vector2Int, std::string> occupants;  // the ids of those on the ground
    bool hasSoundPlaces = true;
};

void PackWorlds(Packer& packer) {
    const Mists mists = ReadMists(packer);
    Stages& stages = packer.Shared<Stages>();
    for (auto [id, notes] : stages)
        if (!packer.Exists("worlds/" + id + ".txt") && !packer.Exists("worlds/" + id + ".json"))
            packer.Refuse(notes.place, "there is no worlds/{}.txt", id);

    // Its text has only things and scenery; all else is the garden's. From the editor it comes whole.
    std::optional<WorldText> restored;
    if (packer.Exists("worlds/restored.txt") && !packer.Exists("worlds/restored.json"))
        restored.emplace(packer, "worlds/restored.txt");
    const auto pack = [&](const std::string& file, const auto&... source) {
        const std::string name = NameOf(file);
        WorldBuilder builder(packer, name, source...);
        if (StageNotes* notes = stages.Find(name)) builder.AddNotes(*notes);
        else builder.AddNothing({file});
        if (name == restoredGarden) builder.Restore();
        builder.Write();
        if (name != "garden" || !restored || !restored->hasSoundGround) return;
        WorldBuilder after(packer, std::string(restoredGarden), source...);
        after.Furnish(*restored);
        after.Restore();
        after.Write();
    };
    for (const std::string& file : packer.List("worlds", ".json")) {
        const std::string text = "worlds/" + NameOf(file) + ".txt";
        if (packer.Exists(text)) packer.Refuse({file}, "{} is the same world: delete one of them", text);
        packer.Provide(worldKind, NameOf(file));
        try {
            pack(file, file);
        } catch (const DataError& error) {
            packer.Refuse({file}, "{}", error.what());
        }
    }
    for (const std::string& file : packer.List("worlds", ".txt")) {
        const std::string name = NameOf(file);
        if (packer.Exists("worlds/" + name + ".json")) continue;  // refused above
        if (name != "mists") packer.Provide(worldKind, name);
        if (name == restoredGarden || name == "mists") continue;
        const WorldText text(packer, file);
        if (text.hasSoundGround) pack(file, text, mists);
        else
            for (const WorldText::Item& goal : text.goals) packer.Provide(goalKind, goal.name);
    }
}

const Step step("worlds", 50, PackWorlds);

}  // namespace
}  // namespace Pack
