#include "tools/packer/Yaml.h"

#include <algorithm>
#include <map>

#include "tools/packer/Limits.h"

namespace Pack {
namespace {

// By the name of the file. All steps that read one want its names together.
struct ReadFiles : std::map<std::string, std::vector<YamlNode>> {};

const std::vector<YamlNode>& DocumentsOf(Packer& packer, const std::string& file) {
    const auto [known, isNew] = packer.Shared<ReadFiles>().try_emplace(file);
    if (isNew) known->second = YamlNode::Parse(packer, file, packer.Read(file));
    return known->second;
}

}  // namespace

void CheckEnumName(const TypeInfo& type, const std::string& text) {
    std::vector<std::string_view> names;
    for (const auto& [name, number] : type.names()) {
        if (name == text || std::to_string(number) == text) return;
        names.push_back(name);
    }
    throw DataError(fmt::format("'{}' is not one of {}", text, fmt::join(names, ", ")));
}

YamlFile::YamlFile(Packer& packer, const std::string& file) : YamlFile(packer, file, DocumentsOf(packer, file)) {}

YamlFile::YamlFile(Packer& packer, const std::string& file, const std::string& text)
    : YamlFile(packer, file, YamlNode::Parse(packer, file, text)) {}

YamlFile::YamlFile(Packer& packer, const std::string& file, std::vector<YamlNode> documents)
    : packer(packer),
      file(file),
      documents(std::move(documents)),
      root(this->documents.empty() ? YamlNode() : this->documents.front()) {}

std::vector<YamlFile::Entry> YamlFile::EntriesOf(const YamlNode& map) const {
    if (!map.IsNull() && !map.IsMap()) Refuse(map, "names and their values are expected");
    return map.Entries();
}

std::vector<YamlFile::Entry> YamlFile::MapsIn(const YamlNode& map) const {
    std::vector<Entry> maps;
    for (const auto& [key, value] : EntriesOf(map))
        if (value.IsMap()) maps.emplace_back(key, value);
        else Refuse(key, "{}: names and their values are expected", key.Scalar());
    return maps;
}

std::vector<YamlNode> YamlFile::ItemsOf(const YamlNode& list) const {
    if (!list.IsNull() && !list.IsSequence()) Refuse(list, "a list is expected");
    return list.Items();
}

void YamlFile::Read(const TypeInfo& type, void* value, const YamlNode& node) const try {
    if (!node) return;
    if (type.kind == Kind::Optional) return ReadOptional(type, value, node);
    if (node.IsNull()) {
        if (type.clear) type.clear(value);
        else if (type.bind) type.bind(value, nullptr);
        else if (type.nameKind) type.read(value, "");
        return;
    }
    if (type.kind == Kind::List || type.kind == Kind::Set) return ReadList(type, value, node);
    if (type.key) return ReadMap(type, value, node);
    if (type.kind == Kind::Record && node.IsScalar() && !type.read)
        throw DataError("names and their values are expected");
    if (node.IsScalar()) return ReadScalar(type, value, node);
    if (type.kind != Kind::Record) throw Expected(type);
    ReadRecord(type.record(), value, node);
} catch (const DataError& error) {
    Refuse(node, "{}", error.what());
}

void YamlFile::ReadScalar(const TypeInfo& type, void* value, const YamlNode& node) const {
    const std::string& text = node.Scalar();
    if (type.bind && bindReference) return bindReference(type, value, text);
    if (type.names) CheckEnumName(type, text);
    ReadText(type, value, text);
    if (type.nameKind && !text.empty()) packer.Require(type.nameKind, text, PlaceOf(node));
}

void YamlFile::ReadRecord(const RecordInfo& record, void* object, const YamlNode& node) const {
    for (const auto& [field, value] : node.Fields(record)) ReadField(record, *field, object, value);
    if (!node.IsSequence()) return;
    if (node.size() > record.fields.size())
        throw DataError(fmt::format("a {} has only {} values", record.name, record.fields.size()));
    auto field = record.fields.begin();
    for (const YamlNode& item : node.Items()) ReadField(record, *field++, object, item);
}

void YamlFile::ReadField(const RecordInfo& record, const FieldInfo& field, void* object, const YamlNode& node) const {
    Read(*field.type, field.In(object), node);
    if (!file.starts_with("tables/")) return;
    const auto check = [&](const YamlNode& value) {
        try {
            if (value.IsScalar()) CheckLimit(record.name, field.name, value.Scalar());
        } catch (const DataError& error) {
            Refuse(value, "{}: {}", field.name, error.what());
        }
    };
    if (node.IsSequence()) std::ranges::for_each(node.Items(), check);
    else check(node);
}

void YamlFile::ReadList(const TypeInfo& type, void* list, const YamlNode& node) const {
    const auto add = [&](const YamlNode& item) {
        if (type.key) TableOf(list).AddValue([&](void* key) { Read(*type.key, key, item); });
        else Read(*type.element, type.add(list, {}), item);
    };
    type.clear(list);
    if (!node.IsSequence()) return add(node);
    for (const YamlNode& item : node.Items()) add(item);
}

void YamlFile::ReadMap(const TypeInfo& type, void* map, const YamlNode& node) const {
    if (!node.IsMap()) throw Expected(type);
    type.clear(map);
    for (const auto& [key, value] : node.Entries())
        Read(*type.element, TableOf(map).AddValue([&](void* held) { Read(*type.key, held, key); }), value);
}

void YamlFile::ReadOptional(const TypeInfo& type, void* holder, const YamlNode& node) const {
    if (node.IsNull()) return type.clear(holder);
    if (!type.subtype) {
        void* held = type.at(holder, 0);
        return Read(*type.element, held ? held : type.add(holder, {}), node);
    }
    if (!node.IsMap() || !node["type"]) throw DataError("a map with a 'type' is expected");
    void* made = type.add(holder, node["type"].Scalar());
    Read(*type.subtype(made).type, made, node);
}

}  // namespace Pack
