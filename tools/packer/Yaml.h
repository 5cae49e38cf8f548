#pragma once

#include <yaml-cpp/yaml.h>

#include "engine/data/MathFields.h"
#include "tools/packer/Packer.h"

namespace Pack {

// A source file in YAML, and the reading of its nodes into the game's records. What does not fit is refused with its
// line, and reading goes on.
//
//     const YamlFile file(packer, "tables/quests.yaml");
//     for (const YAML::Node& node : file.root["quests"]) file.Read(quests.emplace_back(), node);
//
// A record is a map of its fields, or the list of its first ones ([x, y]), or a text if it has FromText ("#RRGGBB").
// Enumerations go by name. A pointer to one of several classes says which in `type`. One value may stand for a list of
// one. Fields that are not written keep their value, and ~ empties what can be empty. An AssetName is required.
class YamlFile {
public:
    YamlFile(Packer& packer, std::string file);
    // For what a step has generated; refusals name `file`.
    YamlFile(Packer& packer, std::string file, const std::string& text);

    Place PlaceOf(const YAML::Node& node) const;

    template <class... Args>
    void Refuse(const YAML::Node& node, fmt::format_string<Args...> format, Args&&... args) const {
        packer.Refuse(PlaceOf(node), format, std::forward<Args>(args)...);
    }

    // A node that is missing changes nothing. `otherKeys` are keys of the node that the caller reads itself.
    using Keys = std::initializer_list<std::string_view>;
    void Read(const TypeInfo& type, void* value, const YAML::Node& node, Keys otherKeys = {}) const;
    template <class T>
    void Read(T& value, const YAML::Node& node, Keys otherKeys = {}) const {
        Read(typeOf<T>, &value, node, otherKeys);
    }
    template <class T>
    T As(const YAML::Node& node, T otherwise = {}) const {
        Read(otherwise, node);
        return otherwise;
    }

    // For steps that walk a map themselves. Anything but a map is refused, and so is a key that comes again; what is
    // missing or ~ has no entries.
    using Entry = std::pair<YAML::Node, YAML::Node>;
    std::vector<Entry> EntriesOf(const YAML::Node& map) const;
    // The same where each value must be a map too.
    std::vector<Entry> MapsIn(const YAML::Node& map) const;
    // And the same for a list.
    std::vector<YAML::Node> ItemsOf(const YAML::Node& list) const;

    Packer& packer;
    const std::string file;
    const std::vector<YAML::Node> documents;  // parted by ---; none where the file is no YAML
    const YAML::Node root;                    // the first of them

    // Binds a Ref to what the path names, or throws DataError. Only templates have one.
    std::function<void(const TypeInfo& type, void* reference, const std::string& path)> bindReference;

private:
    void ReadScalar(const TypeInfo& type, void* value, const YAML::Node& node) const;
    void ReadRecord(const RecordInfo& record, void* object, const YAML::Node& node, Keys otherKeys) const;
    void ReadField(const RecordInfo& record, const FieldInfo& field, void* object, const YAML::Node& node) const;
    void ReadList(const TypeInfo& type, void* list, const YAML::Node& node) const;
    void ReadMap(const TypeInfo& type, void* map, const YAML::Node& node) const;
    void ReadOptional(const TypeInfo& type, void* holder, const YAML::Node& node) const;
};

// Throws DataError unless the enumeration has it. Saves take any number, but in content that is more likely a slip.
void CheckEnumName(const TypeInfo& type, const std::string& text);

}  // namespace Pack
