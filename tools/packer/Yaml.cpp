#include "tools/packer/Yaml.h"

#include <algorithm>

#include "tools/packer/Limits.h"

namespace Pack {
namespace {

// The line, from 1, of the first bracket that has no proper other end; 0 without one. The parser notices only lines
// later.
int LineOfOpenBracket(std::string_view text) {
    std::vector<std::pair<char, int>> open;  // the closing bracket that is due, and the line
    int line = 1;
    char before = ' ', until = 0;  // the end of a comment or a quoted text
    for (const char letter : text) {
        const bool begins = std::string_view(" \n[{,").find(std::exchange(before, letter)) != std::string_view::npos;
        if (until) until = letter == until ? 0 : until;
        else if (begins && letter == '#') until = '\n';
        else if (begins && (letter == '\'' || letter == '"')) until = letter;
        else if (letter == '{' || letter == '[') open.emplace_back(letter == '{' ? '}' : ']', line);
        else if (letter == '}' || letter == ']') {
            if (open.empty()) return line;
            if (open.back().first != letter) return open.back().second;
            open.pop_back();
        }
        line += letter == '\n';
    }
    return open.empty() ? 0 : open.front().second;
}

std::vector<YAML::Node> Parse(Packer& packer, const std::string& file, const std::string& text) {
    try {
        return YAML::LoadAll(text);
    } catch (const YAML::Exception& failure) {
        const auto tells = [&](std::string_view what) { return failure.msg.find(what) != std::string::npos; };
        const int bracket = tells("flow") || tells("block entry") ? LineOfOpenBracket(text) : 0;
        if (bracket > 0) packer.Refuse({file, bracket}, "a bracket has no other end");
        else packer.Refuse({file, failure.mark.line + 1}, "{}", failure.msg);
        if (file.starts_with("tables/")) packer.StopAfterThisStep();
        return {};
    }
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

YamlFile::YamlFile(Packer& packer, std::string file) : YamlFile(packer, file, packer.Read(file)) {}

YamlFile::YamlFile(Packer& packer, std::string file, const std::string& text)
    : packer(packer),
      file(std::move(file)),
      documents(Parse(packer, this->file, text)),
      root(documents.empty() ? YAML::Node() : documents.front()) {}

Place YamlFile::PlaceOf(const YAML::Node& node) const { return {file, node ? node.Mark().line + 1 : 0}; }

std::vector<YamlFile::Entry> YamlFile::EntriesOf(const YAML::Node& map) const {
    if (!map || map.IsNull()) return {};
    if (!map.IsMap()) {
        Refuse(map, "names and their values are expected");
        return {};
    }
    std::vector<Entry> entries;
    std::set<std::string> keys;
    for (const auto& entry : map)
        if (keys.insert(entry.first.Scalar()).second) entries.emplace_back(entry.first, entry.second);
        else Refuse(entry.first, "'{}' is written twice", entry.first.Scalar());
    return entries;
}

std::vector<YamlFile::Entry> YamlFile::MapsIn(const YAML::Node& map) const {
    std::vector<Entry> maps;
    for (const auto& [key, value] : EntriesOf(map))
        if (value.IsMap()) maps.emplace_back(key, value);
        else Refuse(key, "{}: names and their values are expected", key.Scalar());
    return maps;
}

std::vector<YAML::Node> YamlFile::ItemsOf(const YAML::Node& list) const {
    if (!list || list.IsNull()) return {};
    if (list.IsSequence()) return {list.begin(), list.end()};
    Refuse(list, "a list is expected");
    return {};
}

void YamlFile::Read(const TypeInfo& type, void* value, const YAML::Node& node, Keys otherKeys) const try {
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
    if (node.IsScalar()) return ReadScalar(type, value, node);
    if (type.kind != Kind::Record) throw Expected(type);
    ReadRecord(type.record(), value, node, otherKeys);
} catch (const DataError& error) {
    Refuse(node, "{}", error.what());
}

void YamlFile::ReadScalar(const TypeInfo& type, void* value, const YAML::Node& node) const {
    const std::string& text = node.Scalar();
    if (type.bind && bindReference) return bindReference(type, value, text);
    if (type.names) CheckEnumName(type, text);
    ReadText(type, value, text);
    if (type.nameKind && !text.empty()) packer.Require(type.nameKind, text, PlaceOf(node));
}

void YamlFile::ReadRecord(const RecordInfo& record, void* object, const YAML::Node& node, Keys otherKeys) const {
    if (node.IsSequence()) {
        if (node.size() > record.fields.size())
            throw DataError(fmt::format("a {} has only {} values", record.name, record.fields.size()));
        auto field = record.fields.begin();
        for (const YAML::Node& item : node) ReadField(record, *field++, object, item);
        return;
    }
    std::vector<bool> seen(record.fields.size());
    for (const auto& entry : node) {
        const std::string& name = entry.first.Scalar();
        if (std::ranges::find(otherKeys, name) != otherKeys.end()) continue;
        const int place = record.Find(name);
        if (place < 0) {
            Refuse(entry.first, "{} has no field '{}'", record.name, name);
            continue;
        }
        if (seen[place]) Refuse(entry.first, "'{}' is written twice", name);
        seen[place] = true;
        ReadField(record, record.fields[place], object, entry.second);
    }
}

void YamlFile::ReadField(const RecordInfo& record, const FieldInfo& field, void* object, const YAML::Node& node) const {
    Read(*field.type, field.In(object), node);
    const auto check = [&](const YAML::Node& value) {
        try {
            if (value.IsScalar()) CheckLimit(record, field.name, value.Scalar());
        } catch (const DataError& error) {
            Refuse(value, "{}: {}", field.name, error.what());
        }
    };
    if (node.IsSequence()) std::ranges::for_each(node, check);
    else check(node);
}

void YamlFile::ReadList(const TypeInfo& type, void* list, const YAML::Node& node) const {
    const auto add = [&](const YAML::Node& item) {
        if (type.key) TableOf(list).AddValue([&](void* key) { Read(*type.key, key, item); });
        else Read(*type.element, type.add(list, {}), item);
    };
    type.clear(list);
    if (!node.IsSequence()) return add(node);
    for (const YAML::Node& item : node) add(item);
}

void YamlFile::ReadMap(const TypeInfo& type, void* map, const YAML::Node& node) const {
    if (!node.IsMap()) throw Expected(type);
    type.clear(map);
    for (const auto& entry : node) {
        const int countBefore = TableOf(map).Count();
        void* value = TableOf(map).AddValue([&](void* key) { Read(*type.key, key, entry.first); });
        if (TableOf(map).Count() == countBefore) Refuse(entry.first, "'{}' is written twice", entry.first.Scalar());
        Read(*type.element, value, entry.second);
    }
}

void YamlFile::ReadOptional(const TypeInfo& type, void* holder, const YAML::Node& node) const {
    if (node.IsNull()) return type.clear(holder);
    if (!type.subtype) {
        void* held = type.at(holder, 0);
        return Read(*type.element, held ? held : type.add(holder, {}), node);
    }
    if (!node.IsMap() || !node["type"]) throw DataError("a map with a 'type' is expected");
    void* made = type.add(holder, node["type"].Scalar());
    const TypeInfo& madeType = *type.subtype(made).type;
    if (madeType.record().Find("type") < 0) Read(madeType, made, node, {"type"});
    else Read(madeType, made, node);
}

}  // namespace Pack
