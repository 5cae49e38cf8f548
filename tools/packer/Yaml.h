#pragma once

#include "engine/data/MathFields.h"
#include "tools/packer/YamlNode.h"

namespace Pack {

// A source file in YAML, and the reading of its nodes into the game's records. What does not fit is refused with its
// line, and reading goes on.
//
//     const YamlFile file(packer, "tables/quests.yaml");
//     for (const YamlNode& node : file.ItemsOf(file.root["quests"])) file.Read(quests.emplace_back(), node);
//
// A record is a map of its fields, or the list of its first ones ([x, y]), or a text if it has FromText ("#RRGGBB").
// Enumerations go by name. A pointer to one of several classes says which in `type`. One value may stand for a list of
// one. Fields that are not written keep their value, and ~ empties what can be empty. An AssetName is required.
class YamlFile {
public:
    YamlFile(Packer& packer, const std::string& file);
    // For what a step has generated; refusals name `file`.
    YamlFile(Packer& packer, const std::string& file, const std::string& text);

    Place PlaceOf(const YamlNode& node) const { return {file, node.Line()}; }

    template <class... Args>
    void Refuse(const YamlNode& node, fmt::format_string<Args...> format, Args&&... args) const {
        packer.Refuse(PlaceOf(node), format, std::forward<Args>(args)...);
    }

    // A node that is missing changes nothing.
    void Read(const TypeInfo& type, void* value, const YamlNode& node) const;
    template <class T>
    void Read(T& value, const YamlNode& node) const {
        Read(typeOf<T>, &value, node);
    }
    template <class T>
    T As(const YamlNode& node, T otherwise = {}) const {
        Read(otherwise, node);
        return otherwise;
    }

    // For steps that walk a map themselves. Anything but a map is refused; what is missing or ~ has no entries.
    using Entry = YamlNode::Entry;
    std::vector<Entry> EntriesOf(const YamlNode& map) const;
    // The same where each value must be a map too.
    std::vector<Entry> MapsIn(const YamlNode& map) const;
    // And the same for a list.
    std::vector<YamlNode> ItemsOf(const YamlNode& list) const;

    Packer& packer;
    const std::string file;
    const std::vector<YamlNode> documents;
    const YamlNode root;  // the first of them

    // Binds a Ref to what the path names, or throws DataError. Only templates have one.
    std::function<void(const TypeInfo& type, void* reference, const std::string& path)> bindReference;

private:
    YamlFile(Packer& packer, const std::string& file, std::vector<YamlNode> documents);

    void ReadScalar(const TypeInfo& type, void* value, const YamlNode& node) const;
    void ReadRecord(const RecordInfo& record, void* object, const YamlNode& node) const;
    void ReadField(const RecordInfo& record, const FieldInfo& field, void* object, const YamlNode& node) const;
    void ReadList(const TypeInfo& type, void* list, const YamlNode& node) const;
    void ReadMap(const TypeInfo& type, void* map, const YamlNode& node) const;
    void ReadOptional(const TypeInfo& type, void* holder, const YamlNode& node) const;
};

// Throws DataError unless the enumeration has it. Saves take any number, but in content that is more likely a slip.
void CheckEnumName(const TypeInfo& type, const std::string& text);

}  // namespace Pack
