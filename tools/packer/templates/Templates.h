#pragma once

#include "engine/core/Object.h"
#include "tools/packer/Yaml.h"

namespace Pack {

// What a thing can look like: a picture gives it a template too.
inline constexpr std::string_view viewKind = "picture or template";

// Adds a template that is not written by hand, from a step before the order 90. The text is what a file would hold;
// refusals name `origin`.
//
//     AddTemplate(packer, view, place, fmt::format("{{template: Thing, assetType: EntityView, Sprite: {}}}", picture));
void AddTemplate(Packer& packer, std::string name, Place origin, const std::string& yaml);
// Whether one of this name is written by hand or was added.
bool HasTemplate(Packer& packer, std::string_view name);

// A key of objects in templates, in lower case, that is shorter than the components which it stands for. It works on
// the object itself, which is never active, after the nested template and before the object's own components.
//
//     const Shorthand fill("fill", [](const YamlFile& file, const YamlNode& value, SceneObject& object) {
//         GetOrAdd<RectTransform>(object).Stretch(file.As<float>(value));
//     });
struct Shorthand {
    using Apply = void (*)(const YamlFile& file, const YamlNode& value, SceneObject& object);
    Shorthand(std::string_view key, Apply apply) { All().Add(key, apply); }

    static OrderedMap<std::string, Apply>& All() {
        static OrderedMap<std::string, Apply> all;
        return all;
    }
};

// What is asked of every template once it is built, beyond what reading its fields finds. Refusals go to `place`.
struct TemplateCheck {
    using Run = void (*)(Packer& packer, SceneObject& root, const Place& place);
    explicit TemplateCheck(Run run) { All().push_back(run); }

    static std::vector<Run>& All() {
        static std::vector<Run> all;
        return all;
    }
};

template <class T>
T& GetOrAdd(SceneObject& object) {
    T* found = object.Get<T>();
    return found ? *found : object.Add<T>();
}

}  // namespace Pack
