// The sets of content/animations, and whether they fit the templates that play them.

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/data/Json.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "game/views/entity/KeeperView.h"
#include "tools/packer/templates/Templates.h"

namespace Pack {
namespace {

void Extend(AnimationSet& set, const AnimationSet& more) {
    const auto append = [](auto& list, const auto& added) { list.insert(list.end(), added.begin(), added.end()); };
    append(set.triggers, more.triggers);
    append(set.bools, more.bools);
    append(set.numbers, more.numbers);
    append(set.transitions, more.transitions);
    for (const auto [name, clip] : more.clips) {
        if (!set.clips.Contains(name)) set.clips[name] = clip;
        for (const auto [field, curve] : clip.tracks) set.clips[name].tracks[field] = curve;
    }
}

struct Sets : OrderedMap<Symbol, AnimationSet> {};

AnimationSet ReadSet(const YamlFile& file, bool mayExtend = true) {
    AnimationSet own;
    file.Read(own, file.root);
    const YamlNode like = file.root["like"];
    if (like.IsNull()) return own;

    const std::string base = std::filesystem::path(file.file).replace_filename(file.As<std::string>(like) + ".yaml");
    if (!mayExtend || !file.packer.Exists(base)) {
        file.Refuse(like, "a set can only be like one beside it that is like no other");
        return own;
    }
    AnimationSet set = ReadSet(YamlFile(file.packer, base), false);
    Extend(set, own);
    return set;
}

void CheckStates(const YamlFile& file, const AnimationSet& set, const YamlNode& states) {
    for (const Symbol state : file.As<std::vector<Symbol>>(states))
        if (!set.clips.Contains(state)) file.Refuse(states, "there is no clip '{}'", state);
}

void CheckClip(const YamlFile& file, const AnimationSet& set, const YamlNode& clip) {
    CheckStates(file, set, clip["next"]);
    for (const auto& track : file.EntriesOf(clip["tracks"])) {
        try {
            AnimatedField::Check(track.first.Scalar());
        } catch (const DataError& error) {
            file.Refuse(track.first, "{}", error.what());
        }
    }
}

void CheckTransition(const YamlFile& file, const AnimationSet& set, const YamlNode& node) {
    if (node["to"].IsNull()) file.Refuse(node, "a transition leads 'to' a clip");
    for (const char* key : {"from", "to"}) CheckStates(file, set, node[key]);
    for (const AnimationCondition& condition : file.As<AnimationTransition>(node).when)
        if (!set.HasParameter(condition.parameter))
            file.Refuse(node, "there is no parameter '{}'", condition.parameter);
}

void PackAnimations(Packer& packer) {
    for (const std::string& path : packer.List("animations", ".yaml")) {
        const YamlFile file(packer, path);
        const AnimationSet& set = packer.Shared<Sets>()[Symbol(NameOf(path))] = ReadSet(file);
        for (const auto& clip : file.EntriesOf(file.root["clips"])) CheckClip(file, set, clip.second);
        for (const YamlNode& transition : file.ItemsOf(file.root["transitions"]))
            CheckTransition(file, set, transition);
        packer.Provide(AnimationSet::assetType, NameOf(path));
        packer.Write(AnimationSet::assetType, NameOf(path), WriteJson(set));
    }
}

// A state machine may come to any of its clips. Clip players share sets, so only the clip that one names must fit it.
void CheckPlayer(Packer& packer, const AnimationPlayer& player, const AnimationSet& set, const Place& place) {
    const auto* clipPlayer = dynamic_cast<const ClipPlayer*>(&player);
    const Symbol only = clipPlayer ? clipPlayer->defaultClip : Symbol();
    if (!only.IsEmpty() && !set.clips.Contains(only))
        packer.Refuse(place, "the animations '{}' have no clip '{}'", player.animations, only);

    for (const auto [name, clip] : set.clips) {
        if (!only.IsEmpty() && name != only) continue;
        if (player.Object().Get<Game::KeeperView>()) packer.Require(NameKind::keeperClip, name.Text(), place);
        for (const auto [field, curve] : clip.tracks) {
            try {
                AnimatedField(player.Object(), field);
            } catch (const DataError& error) {
                packer.Refuse(place, "the clip '{}' of '{}' does not fit: {}", name, player.animations, error.what());
            }
        }
    }
}

const TemplateCheck check([](Packer& packer, SceneObject& root, const Place& place) {
    for (const AnimationPlayer* player : root.GetInTree<AnimationPlayer>(SceneObject::Inactive::Include))
        if (const AnimationSet* set = packer.Shared<Sets>().Find(player->animations))
            CheckPlayer(packer, *player, *set, place);
});
const Step step("templates", 60, PackAnimations);

}  // namespace
}  // namespace Pack
