#include "tools/packer/YamlNode.h"

#include <fmt/ranges.h>
#include <yaml-cpp/eventhandler.h>
#include <yaml-cpp/exceptions.h>
#include <yaml-cpp/parser.h>

#include <algorithm>
#include <deque>
#include <sstream>

#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "framework/collections/ListExtender.h"

namespace Pack {

struct YamlNode::Value {
    enum Kind { Null, Text, List, Map };
    // An entry, or an item, which has no key.
    struct Part {
        Value* key;
        Value* value;
        bool isWanted = false;
    };

    // All that anybody asked this map for.
    std::vector<std::string_view> WantedNames() const {
        std::vector<std::string_view> all(names.begin(), names.end());
        for (const RecordInfo* record : records)
            for (const FieldInfo& field : record->fields)
                if (field.saved) all.push_back(field.name);
        return Orvalib::Distinct(all);
    }

    void RefuseUnwanted(Packer& packer, const std::string& file) {
        if (std::exchange(isChecked, true)) return;
        const bool isByName = !names.empty() || !records.empty();
        if (isByName && kind != Map && kind != Null) packer.Refuse({file, line}, "names and their values are expected");
        if (isByItem && kind == Map) packer.Refuse({file, line}, "a list is expected");
        for (const Part& part : parts)
            if (part.isWanted) part.value->RefuseUnwanted(packer, file);
            else if (isByName && part.key)
                packer.Refuse({file, part.key->line}, "nothing reads '{}' here, only {}", part.key->text,
                              fmt::join(WantedNames(), ", "));
            else if (isByItem && !part.key)
                // Often the list is right, and what it is meant for is missing.
                packer.Judge({file, part.value->line}, "the list has {} values, and only {} are read", parts.size(),
                             std::ranges::count(parts, true, &Part::isWanted));
    }

    Kind kind = Null;
    int line = 0;
    std::string text;
    std::vector<Part> parts;

    std::vector<std::string> names;
    std::vector<const RecordInfo*> records;
    bool isByItem = false, isChecked = false;
};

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

// Whether the others in its folder can be judged without it.
bool IsOneOfMany(std::string_view file) {
    return file.starts_with("templates/") || file.starts_with("scenes/") || file.starts_with("animations/");
}

// The parser's own words help only who knows how it works.
void RefuseText(Packer& packer, const std::string& file, const std::string& text, const YAML::Exception& failure) {
    const auto tells = [&](std::string_view what) { return failure.msg.find(what) != std::string::npos; };
    const Place place{file, failure.mark.line + 1};
    const int bracket = tells("flow") || tells("block entry") ? LineOfOpenBracket(text) : 0;
    const std::string_view before = std::string_view(text).substr(0, std::max(failure.mark.pos, 0));
    if (bracket > 0) packer.Refuse({file, bracket}, "a bracket has no other end");
    else if (LineOfOpenBracket(before) > 0)
        packer.Refuse(place, "between brackets, a comma follows each value, and a colon with a space each name");
    else if (tells("map") || tells("sequence") || tells("tab") || tells("block entry"))
        packer.Refuse(place,
                      "this line does not fit those above: names that belong together begin in the same column, "
                      "behind spaces and no tabs, one colon with a space follows each, and a quote has its other end");
    else packer.Refuse(place, "{}", failure.msg);
}

}  // namespace

// Builds the values of a text.
class YamlNode::Reader : YAML::EventHandler {
public:
    Reader(Packer& packer, const std::string& file, const std::string& text) : packer(packer), file(file), text(text) {}

    void Read() {
        std::istringstream stream(text);
        YAML::Parser parser(stream);
        while (parser.HandleNextDocument(*this)) {
        }
        if (lastQuote && !HasOtherEnd(*lastQuote))
            packer.Refuse({file, lastQuote->line + 1}, "a quote has no other end");
    }

    std::deque<Value> values;
    std::vector<YamlNode> documents;

private:
    // Without the dashes, a text has two documents if its first lines are indented, and the others are not.
    void OnDocumentStart(const YAML::Mark& mark) override {
        if (!documents.empty() && !From(mark).starts_with("---"))
            packer.Refuse({file, mark.line + 1}, "the lines above are indented, and this one is not");
    }
    void OnDocumentEnd() override {}

    void OnNull(const YAML::Mark& mark, YAML::anchor_t anchor) override { Add(Value::Null, mark, anchor); }
    void OnAlias(const YAML::Mark&, YAML::anchor_t anchor) override { Place(*anchors.at(anchor)); }
    void OnScalar(const YAML::Mark& mark, const std::string& tag, YAML::anchor_t anchor,
                  const std::string& written) override {
        if (tag == "!") lastQuote = mark;
        Add(Value::Text, mark, anchor).text = written;
    }
    void OnSequenceStart(const YAML::Mark& mark, const std::string&, YAML::anchor_t anchor,
                         YAML::EmitterStyle::value) override {
        open.push_back(&Add(Value::List, mark, anchor));
    }
    void OnSequenceEnd() override { open.pop_back(); }
    void OnMapStart(const YAML::Mark& mark, const std::string&, YAML::anchor_t anchor,
                    YAML::EmitterStyle::value) override {
        open.push_back(&Add(Value::Map, mark, anchor));
    }
    void OnMapEnd() override {
        std::vector<Value::Part> parts;
        for (const Value::Part& part : open.back()->parts)
            if (part.value->kind == Value::Null && TryParseInt(part.key->text))
                packer.Refuse({file, part.key->line},
                              "'{}' stands alone behind a comma: a number has none, and a text with one needs quotes",
                              part.key->text);
            else if (std::ranges::none_of(parts, [&](auto& other) { return other.key->text == part.key->text; }))
                parts.push_back(part);
            else packer.Refuse({file, part.key->line}, "'{}' is written twice", part.key->text);
        open.back()->parts = std::move(parts);
        open.pop_back();
    }

    Value& Add(Value::Kind kind, const YAML::Mark& mark, YAML::anchor_t anchor) {
        Value& value = values.emplace_back(Value{.kind = kind, .line = mark.line + 1});
        if (anchor) anchors[anchor] = &value;
        Place(value);
        return value;
    }

    // In a map, keys and values take turns.
    void Place(Value& value) {
        if (open.empty()) return documents.push_back(YamlNode(&value));
        std::vector<Value::Part>& parts = open.back()->parts;
        if (open.back()->kind == Value::List) parts.push_back({nullptr, &value});
        else if (parts.empty() || parts.back().value) parts.push_back({&value, nullptr});
        else parts.back().value = &value;
    }

    std::string_view From(const YAML::Mark& mark) const {
        std::string_view rest = text;
        for (int line = 0; line < mark.line; ++line) rest.remove_prefix(rest.find('\n') + 1);
        return rest.substr(mark.column);
    }

    // The parser takes the end of the text for one. Inside, '' and \" stand for the quotes themselves.
    bool HasOtherEnd(const YAML::Mark& quote) const {
        const std::string_view quoted = From(quote);
        for (std::size_t at = 1; at < quoted.size(); ++at) {
            const bool isDoubled = quoted[0] == '\'' && quoted.substr(at, 2) == "''";
            if (isDoubled || (quoted[0] == '"' && quoted[at] == '\\')) ++at;
            else if (quoted[at] == quoted[0]) return true;
        }
        return false;
    }

    Packer& packer;
    const std::string& file;
    const std::string& text;
    std::vector<Value*> open;
    std::map<YAML::anchor_t, Value*> anchors;
    std::optional<YAML::Mark> lastQuote;
};

std::vector<YamlNode> YamlNode::Parse(Packer& packer, const std::string& file, const std::string& text) {
    Reader reader(packer, file, text);
    try {
        reader.Read();
    } catch (const YAML::Exception& failure) {
        RefuseText(packer, file, text, failure);
        if (!IsOneOfMany(file)) packer.StopAfterThisStep();
        return {};
    }
    const auto values = std::make_shared<std::deque<Value>>(std::move(reader.values));
    packer.AtTheEnd([&packer, file, values, documents = reader.documents] {
        for (const YamlNode& document : documents) document.value->RefuseUnwanted(packer, file);
    });
    return reader.documents;
}

bool YamlNode::IsScalar() const { return value && value->kind == Value::Text; }
bool YamlNode::IsSequence() const { return value && value->kind == Value::List; }
bool YamlNode::IsMap() const { return value && value->kind == Value::Map; }
bool YamlNode::IsNull() const { return !value || value->kind == Value::Null; }

int YamlNode::Line() const { return value ? value->line : 0; }
std::size_t YamlNode::size() const { return value ? value->parts.size() : 0; }

const std::string& YamlNode::Scalar() const {
    static const std::string none;
    return value ? value->text : none;
}

YamlNode YamlNode::operator[](std::string_view name) const {
    if (!value) return {};
    if (!std::ranges::count(value->names, name)) value->names.emplace_back(name);
    for (Value::Part& part : value->parts)
        if (part.key && part.key->text == name) {
            part.isWanted = true;
            return YamlNode(part.value);
        }
    return {};
}

YamlNode YamlNode::operator[](std::size_t item) const {
    if (!value) return {};
    value->isByItem = true;
    if (!IsSequence() || item >= size()) return {};
    value->parts[item].isWanted = true;
    return YamlNode(value->parts[item].value);
}

std::vector<YamlNode::Entry> YamlNode::Entries() const {
    std::vector<Entry> entries;
    if (!IsMap()) return entries;
    for (Value::Part& part : value->parts) {
        part.isWanted = true;
        entries.emplace_back(YamlNode(part.key), YamlNode(part.value));
    }
    return entries;
}

std::vector<YamlNode> YamlNode::Items() const {
    std::vector<YamlNode> items;
    if (!IsSequence()) return items;
    for (Value::Part& part : value->parts) {
        part.isWanted = true;
        items.push_back(YamlNode(part.value));
    }
    return items;
}

std::vector<std::pair<const FieldInfo*, YamlNode>> YamlNode::Fields(const RecordInfo& record) const {
    std::vector<std::pair<const FieldInfo*, YamlNode>> fields;
    if (!IsMap()) return fields;
    if (!std::ranges::count(value->records, &record)) value->records.push_back(&record);
    for (Value::Part& part : value->parts) {
        const int place = record.Find(part.key->text);
        if (place < 0) continue;
        part.isWanted = true;
        fields.emplace_back(&record.fields[place], YamlNode(part.value));
    }
    return fields;
}

// JSON is YAML too.
std::string YamlNode::ToYaml() const {
    if (IsNull()) return "~";
    if (IsScalar()) return WriteJson(Scalar());
    std::vector<std::string> parts;
    for (const Value::Part& part : value->parts)
        parts.push_back((part.key ? WriteJson(part.key->text) + ": " : "") + YamlNode(part.value).ToYaml());
    return fmt::format(fmt::runtime(IsMap() ? "{{{}}}" : "[{}]"), fmt::join(parts, ", "));
}

}  // namespace Pack
