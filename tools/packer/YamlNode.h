#pragma once

#include "engine/data/Types.h"
#include "tools/packer/Packer.h"

namespace Pack {

// A value in a YAML file, or none. It remembers what it was asked for: after the last step, each name and item that no
// step wanted is refused with its line, because such a slip would do nothing in the game. So whoever reads a table
// needs no check of its own for that. A map whose names are free is asked for all its entries.
class YamlNode {
public:
    // The documents of a text, parted by ---; none if it is no YAML, which is refused with this file. They live as long
    // as the packer.
    static std::vector<YamlNode> Parse(Packer& packer, const std::string& file, const std::string& text);

    YamlNode() = default;

    explicit operator bool() const { return value; }
    bool IsScalar() const;
    bool IsSequence() const;
    bool IsMap() const;
    bool IsNull() const;  // ~, nothing behind the colon, or no value at all

    int Line() const;                   // from 1; 0 without a value
    const std::string& Scalar() const;  // empty unless it is a text
    std::size_t size() const;           // of its entries or items

    // None where it is not written. Another kind of value than the one that is asked for is refused.
    YamlNode operator[](std::string_view name) const;
    YamlNode operator[](std::size_t item) const;

    using Entry = std::pair<YamlNode, YamlNode>;
    std::vector<Entry> Entries() const;
    std::vector<YamlNode> Items() const;
    // Those entries that the record has fields for.
    std::vector<std::pair<const FieldInfo*, YamlNode>> Fields(const RecordInfo& record) const;

    // The same value on one line.
    std::string ToYaml() const;

private:
    struct Value;
    class Reader;

    explicit YamlNode(Value* value) : value(value) {}

    Value* value = nullptr;
};

}  // namespace Pack
