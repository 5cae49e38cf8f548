#include <algorithm>
#include <bit>

#include <simdjson.h>

#include "engine/core/ScopeExit.h"
#include "engine/data/Json.h"
#include "engine/data/JsonSalvage.h"
#include "engine/data/MemoryBudget.h"
#include "engine/data/StrictJson.h"
#include "engine/data/Text.h"
#include "engine/data/UnknownMembers.h"

using namespace simdjson;

namespace {

// Stage one of simdjson refuses a text without saying where. This finds the character: one that is not UTF-8, or a line
// end in a text, or the end when a text is not closed.
std::size_t FindBroken(std::string_view text) {
    bool quoted = false;
    for (std::size_t i = 0, length; i < text.size(); i += length) {
        length = std::max(1, std::countl_one(static_cast<unsigned char>(text[i])));
        if (!validate_utf8(text.substr(i, length)) || (quoted && text[i] >= 0 && text[i] < ' ')) return i;
        if (text[i] == '"') quoted = !quoted;
        if (text[i] == '\\') length = 2;
    }
    return text.size();
}

// Set while SalvageJson or ReadStrictJson reads, also for the types that read their JSON by themselves.
thread_local bool salvaging = false, strict = false;

// Reads straight into the fields: the type table decides what is read next.
class JsonReader {
public:
    // simdjson wants room behind the text, and every value to stand in something.
    explicit JsonReader(std::string_view source) : budget(source.size()) {
        text.reserve(source.size() + 2 + SIMDJSON_PADDING);
        text.append("[").append(source).append("]");
        place = text.data() + 1;
    }

    void Read(const TypeInfo& type, void* value) {
        ondemand::document document;
        if (const error_code error = parser.iterate(text).get(document)) {
            place = text.data() + FindBroken(text);
            throw simdjson_error(error);
        }
        ondemand::array whole = document.get_array();
        auto next = whole.begin();
        if (next == whole.end()) throw DataError("a value is expected");
        auto json = *next;
        Read(type, value, json.value());
        if (++next != whole.end() || !document.current_location().error()) throw DataError("something follows the end");
    }

    DataError Explain(const simdjson_error& error) const {
        return IsOfOtherType(error) ? Expected(*reading) : DataError(error.what());
    }

    // "asset:line:column: member: [index] " of the value that was read last.
    std::string Where(std::string_view asset) const {
        const std::string_view before(text.data() + 1, place);
        const std::size_t line = 1 + std::count(before.begin(), before.end(), '\n');
        const std::size_t column = before.size() - (before.rfind('\n') + 1);
        std::string where = std::string(asset) + ':' + std::to_string(line) + ':' + std::to_string(column) + ": ";
        for (const Step* step = path; step != path + depth; ++step)
            where += step->member.data() ? std::string(step->member) + ": " : '[' + std::to_string(step->index) + "] ";
        return where;
    }

private:
    static bool IsOfOtherType(const simdjson_error& error) {
        return error.error() == INCORRECT_TYPE || error.error() == NUMBER_ERROR;
    }

    struct Step {
        std::string_view member;
        int index;
    };

    void Read(const TypeInfo& type, void* value, ondemand::value& json) {
        place = json.raw_json_token().data();
        reading = &type;
        if (type.kind == Kind::Record) budget.Spend(type.size);
        if (json.is_null()) {
            if (type.kind == Kind::Optional) type.clear(value);
            if (type.kind == Kind::OwnText) type.read(value, {});
            return;
        }
        // Numbers and records may also stand in a text.
        if (*place == '"' && !type.element && type.kind != Kind::OwnJson)
            return ReadText(type, value, json.get_string());

        switch (type.kind) {
        case Kind::Bool: *static_cast<bool*>(value) = json.get_bool(); return;
        case Kind::Integer: return SetInteger(type, value, json.get_int64());
        case Kind::Float: return SetFloat(type, value, json.get_double());
        case Kind::Text:
        case Kind::OwnText:
            if (*place == '{' || *place == '[') throw Expected(type);
            return ReadText(type, value, TakeRaw(json));
        case Kind::OwnJson: return type.read(value, TakeRaw(json));
        case Kind::Record: return ReadRecord(type.record(), value, json);
        case Kind::Optional: return ReadHeld(type, value, json);
        case Kind::List:
            type.clear(value);
            return ReadList(json, [&](ondemand::value& item) { ReadItem(*type.element, type.add(value, {}), item); });
        case Kind::Set:
            type.clear(value);
            return ReadList(json, [&](ondemand::value& item) { AddKey(type, value, item); });
        case Kind::Map:
            type.clear(value);
            return ReadObject(json, [&](std::string_view name, ondemand::value& item) {
                void* added = TableOf(value).AddValue([&](void* key) { ReadText(*type.key, key, name); });
                ReadPart(*type.element, added, item, [&] { return std::string(name); });
            });
        case Kind::Pairs: ReadPairs(type, value, json); return;
        }
    }

    void ReadHeld(const TypeInfo& type, void* holder, ondemand::value& json) {
        if (!type.subtype && type.element->kind == Kind::Pairs) {
            if (!ReadPairs(*type.element, type.add(holder, {}), json)) type.clear(holder);
            return;
        }
        if (!type.subtype) return Read(*type.element, type.add(holder, {}), json);
        ondemand::object object = json.get_object();
        auto found = object["type"];
        const std::string_view name = Exists(found) ? found.get_string().value() : "";
        object.reset();
        void* held = type.add(holder, name);
        ReadRecord(type.subtype(held).type->record(), held, std::move(object), "type");
    }

    void ReadRecord(const RecordInfo& record, void* object, ondemand::object&& json, std::string_view ignored = {}) {
        const ScopeExit back([this, around = unknown] { unknown = around; });
        if (UnknownMembers* own = record.UnknownIn(object)) {
            own->members.clear();
            unknown = &own->members;
        }
        int place = 0;  // of the field that probably comes next
        ReadObject(std::move(json), [&](std::string_view name, ondemand::value& member) {
            const int found = record.Find(name, place);
            if (found >= 0) {
                place = found + 1;
                const FieldInfo& field = record.fields[found];
                ReadPart(*field.type, field.In(object), member, [&] { return std::string(field.name); });
            } else if (unknown && name != ignored) {
                const auto isOurs = [&](const FieldInfo& field) { return field.writeOnly && field.name == name; };
                if (!std::ranges::any_of(record.fields, isOurs))
                    unknown->push_back({std::string(name), std::string(TakeRaw(member)), place});
            } else if (strict && name != ignored) {
                throw DataError("there is no such field");
            }
        });
    }

    // Either list may come first; what the longer one has more is dropped. False when one of them is missing: there is
    // no map then, or an empty one where there must be one.
    bool ReadPairs(const TypeInfo& type, void* map, ondemand::object json) {
        type.clear(map);
        auto counted = json["values"];
        if (!Exists(counted)) return false;
        const std::size_t count = counted.count_elements();
        if (!Exists(json["keys"])) return false;
        std::vector<void*> values;  // none for a key that cannot be read
        ReadList(json["keys"], [&](ondemand::value& key) {
            if (values.size() == count) return;
            values.push_back(nullptr);
            values.back() = AddKey(type, map, key);
        });
        std::size_t next = 0;
        ReadList(json["values"], [&](ondemand::value& value) {
            void* added = next < values.size() ? values[next++] : nullptr;
            if (added) ReadItem(*type.element, added, value);
        });
        return true;
    }
    void* AddKey(const TypeInfo& type, void* table, ondemand::value& json) {
        return TableOf(table).AddValue([&](void* key) { ReadItem(*type.key, key, json); });
    }

    void ReadItem(const TypeInfo& type, void* item, ondemand::value& json) {
        ReadPart(type, item, json, [&] { return WriteJson(type, item); });
    }

    // What is unknown inside is kept under the name of the part.
    template <class GetName>
    void ReadPart(const TypeInfo& type, void* part, ondemand::value& json, const GetName& getName) {
        const bool mayHoldMembers = type.record || type.element;
        if (!unknown || !mayHoldMembers) return Read(type, part, json);
        std::vector<UnknownMembers::Member> inside;
        {
            const ScopeExit back([this, around = std::exchange(unknown, &inside)] { unknown = around; });
            Read(type, part, json);
        }
        if (!inside.empty()) unknown->push_back({.name = getName(), .inside = std::move(inside)});
    }

    // After any other error there is no document to go on with.
    static bool Exists(const simdjson_result<ondemand::value>& found) {
        if (found.error() && found.error() != NO_SUCH_FIELD) throw simdjson_error(found.error());
        return !found.error();
    }

    template <class ReadItem>
    void ReadList(ondemand::array&& json, const ReadItem& readItem) {
        Step& step = Enter();
        for (auto item : json) {
            ReadOrPassOver([&] { readItem(item.value()); });
            ++step.index;
        }
        --depth;
    }

    template <class ReadMember>
    void ReadObject(ondemand::object&& json, const ReadMember& readMember) {
        Step& step = Enter();
        for (auto member : json) {
            step.member = member.unescaped_key();
            auto value = member.value();
            ReadOrPassOver([&] { readMember(step.member, value.value()); });
        }
        --depth;
    }

    // simdjson passes over what is left of a value, wherever its reading has ended.
    template <class Reading>
    void ReadOrPassOver(const Reading& read) {
        if (!salvaging) return read();
        const std::size_t around = depth;
        try {
            return read();
        } catch (const simdjson_error& error) {
            if (!IsOfOtherType(error)) throw;
        } catch (const DataError&) {
            if (budget.IsSpent()) throw;
        }
        depth = around;
    }

    Step& Enter() {
        if (depth == std::size(path)) throw DataError("nested too deeply");
        return path[depth++] = {};
    }

    // A value as it is written. On-Demand does not look at what it passes over, so the strict parser does.
    std::string_view TakeRaw(ondemand::value& json) {
        const std::string_view raw = to_json_string(json);
        if (const error_code error = strictParser.parse(raw.data(), raw.size(), false).error())
            throw simdjson_error(error);
        return raw;
    }

    std::string text;
    ondemand::parser parser;
    dom::parser strictParser;
    MemoryBudget budget;
    std::vector<UnknownMembers::Member>* unknown = nullptr;  // of what is being read; none if nobody keeps them

    // For messages.
    const char* place;
    const TypeInfo* reading = nullptr;
    Step path[100];
    std::size_t depth = 0;
};

}  // namespace

void ReadJson(const TypeInfo& type, void* value, std::string_view text, std::string_view asset) {
    JsonReader reader(text);
    try {
        reader.Read(type, value);
    } catch (const simdjson_error& error) {
        throw DataError(reader.Where(asset) + reader.Explain(error).what());
    } catch (const DataError& error) {
        throw DataError(reader.Where(asset) + error.what());
    }
}

void ReadStrictJson(const TypeInfo& type, void* value, std::string_view text, std::string_view asset) {
    const ScopeExit done([before = std::exchange(strict, true)] { strict = before; });
    ReadJson(type, value, text, asset);
}

bool SalvageJson(const TypeInfo& type, void* value, std::string_view text) {
    const ScopeExit done([before = std::exchange(salvaging, true)] { salvaging = before; });
    try {
        ReadJson(type, value, text, "");
        return true;
    } catch (const DataError&) {
        return false;
    }
}

// It stands here because simdjson checks a whole text at the speed of memory, and no other file pays for its header.
void MendUtf8(std::string& text) {
    if (validate_utf8(text)) return;
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t length = std::max(1, std::countl_one(static_cast<unsigned char>(text[i])));
        if (validate_utf8(std::string_view(text).substr(i, length))) i += length;
        else text[i++] = '?';
    }
}
