#include <algorithm>
#include <charconv>
#include <cmath>
#include <span>

#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/data/UnknownMembers.h"

namespace {

// What a text cannot hold as it is, and the letters that stand for it after a backslash.
constexpr std::string_view escaped = "\"\\\b\f\n\r\t", escapeLetters = "\"\\bfnrt";

// As most positions are. They read the same as integers, which are written much faster.
bool IsSmallAndWhole(double number) {
    return std::abs(number) < 10000 && static_cast<int>(number) == number && (number != 0 || !std::signbit(number));
}

// A save is millions of pieces of a few letters, and std::string calls the library for each that it appends.
class Output {
public:
    void operator+=(char letter) { *Take(1) = letter; }
    void operator+=(std::string_view letters) { std::ranges::copy(letters, Take(letters.size())); }
    void AddInteger(std::int64_t number) {
        constexpr int longest = 20;
        char* start = Take(longest);
        length = std::to_chars(start, start + longest, number).ptr - room.data();
    }

    char Last() const { return length ? room[length - 1] : '\0'; }
    std::string Finish() { return room.resize(length), std::move(room); }

private:
    char* Take(std::size_t count) {
        if (length + count > room.size()) [[unlikely]]
            Grow(count);
        return room.data() + std::exchange(length, length + count);
    }
    // Memory that is not touched costs nothing, so much is reserved and little is cleared.
    [[gnu::noinline]] void Grow(std::size_t count) {
        const std::size_t size = length + count + std::clamp<std::size_t>(length, 64, 16384);
        if (size > room.capacity()) room.reserve(size < 65536 ? size * 2 : size * 8);
        room.resize(size);
    }

    std::string room;
    std::size_t length = 0;
};

// The unknown members that belong into the value which is written now.
struct UnknownInside {
    // They come mostly in the order in which they were read.
    UnknownInside In(std::string_view part) {
        for (std::size_t i = 0; i < members.size(); ++i, ++likely) {
            if (likely >= members.size()) likely = 0;
            const UnknownMembers::Member& member = members[likely];
            if (member.json.empty() && member.name == part) return {members[likely++].inside};
        }
        return {};
    }

    std::span<const UnknownMembers::Member> members;
    std::size_t likely = 0;
};

class JsonWriter {
public:
    Output text;

    void Write(const TypeInfo& type, const void* value, std::string_view subtype = {}) {
        Separate();
        switch (type.kind) {
        case Kind::Integer: return text.AddInteger(GetInteger(type, value));  // also for an enumeration
        case Kind::Bool: text += *static_cast<const bool*>(value) ? "true" : "false"; return;
        case Kind::Float: return WriteFloat(type, value);
        case Kind::Text: return WriteString(*static_cast<const std::string*>(value));
        case Kind::OwnText: return WriteString(type.write(value));
        case Kind::OwnJson: text += type.write(value); return;
        case Kind::Record: return WriteRecord(type.record(), value, subtype);
        case Kind::Optional:
            if (Elements held(type, value); held.Next()) Write(*held.type, held.value, held.subtype);
            else text += "null";
            return;
        case Kind::Map:
            text += '{';
            for (Elements all(type, value); all.Next();) {
                if (type.key->kind == Kind::Text) WriteName(*static_cast<const std::string*>(all.key));
                else WriteName(WriteText(*type.key, all.key));
                WritePart(*all.type, all.value, [&] { return WriteText(*type.key, all.key); });
            }
            text += '}';
            return;
        case Kind::Pairs:
            text += "{\"keys\":[";
            for (Elements all(type, value); all.Next();) WriteItem(*type.key, all.key);
            text += "],\"values\":[";
            for (Elements all(type, value); all.Next();) WriteItem(*all.type, all.value);
            text += "]}";
            return;
        case Kind::List:
        case Kind::Set:
            text += '[';
            for (Elements all(type, value); all.Next();) WriteItem(*all.type, all.value);
            text += ']';
        }
    }

private:
    void Separate() {
        const char last = text.Last();
        if (last && last != ',' && last != ':' && last != '[' && last != '{') text += ',';
    }

    void WriteFloat(const TypeInfo& type, const void* value) {
        const double number =
            type.size == sizeof(float) ? *static_cast<const float*>(value) : *static_cast<const double*>(value);
        if (!std::isfinite(number)) text += "null";  // JSON knows neither "inf" nor "nan"
        else if (IsSmallAndWhole(number)) text.AddInteger(static_cast<int>(number));
        else text += WriteText(type, value);
    }

    void WriteRecord(const RecordInfo& record, const void* object, std::string_view subtype) {
        text += '{';
        if (!subtype.empty()) WriteName("type"), WriteString(subtype);
        const UnknownInside around = unknown;
        if (const UnknownMembers* own = record.UnknownIn(object)) unknown = {own->members};
        const auto writeUnknown = [&](int place) {
            for (const UnknownMembers::Member& member : unknown.members)
                if (member.place == place && !member.json.empty()) WriteName(member.name), text += member.json;
        };
        int place = 0;
        for (const FieldInfo& field : record.fields) {
            writeUnknown(place++);
            const void* value = field.In(object);
            if (!field.saved || (field.unlessDefault && Equal(*field.type, value, field.In(record.defaults)))) continue;
            WriteName(field.name);
            if (field.nullIfEmpty && static_cast<const std::string*>(value)->empty()) text += "null";
            else WritePart(*field.type, value, [&] { return field.name; });
        }
        writeUnknown(place);
        text += '}';
        unknown = around;
    }

    void WriteItem(const TypeInfo& type, const void* item) {
        WritePart(type, item, [&] { return WriteJson(type, item); });
    }

    template <class GetName>
    void WritePart(const TypeInfo& type, const void* part, const GetName& getName) {
        if (unknown.members.empty()) return Write(type, part);
        UnknownInside around = unknown;
        unknown = around.In(getName());
        Write(type, part);
        unknown = around;
    }

    void WriteName(std::string_view name) {
        Separate();
        WriteString(name);
        text += ':';
    }

    void WriteString(std::string_view value) {
        const auto isSpecial = [](unsigned char letter) { return letter == '"' || letter == '\\' || letter < ' '; };
        text += '"';
        for (const char* next = value.begin();; ++next) {
            const char* special = std::find_if(next, value.end(), isSpecial);
            text += std::string_view(next, special);
            if (special == value.end()) break;
            WriteEscape(*special);
            next = special;
        }
        text += '"';
    }
    void WriteEscape(char letter) {
        const std::size_t i = escaped.find(letter);
        text += '\\';
        if (i != escaped.npos) text += escapeLetters[i];
        else text += std::string{'u', '0', '0', "01"[letter >> 4], "0123456789abcdef"[letter & 15]};
    }

    UnknownInside unknown;
};

}  // namespace

std::string WriteJson(const TypeInfo& type, const void* value) {
    JsonWriter writer;
    writer.Write(type, value);
    std::string text = writer.text.Finish();
    MendUtf8(text);  // one name that is cut in the middle of a letter must not spoil a whole save
    return text;
}

std::string BreakIntoLines(std::string_view json) {
    constexpr std::size_t longestLine = 160;
    std::vector<std::vector<std::size_t>> open;  // for each list or object around this place, where its elements begin
    std::vector<std::size_t> lines;              // where the lines begin
    bool inText = false;
    for (std::size_t i = 0; i < json.size(); ++i) {
        const char letter = json[i];
        if (letter == '"') inText = !inText;
        else if (inText) i += letter == '\\';
        else if (letter == '{' || letter == '[') open.push_back({i + 1});
        else if (letter == ',') open.back().push_back(i + 1);
        else if (letter == '}' || letter == ']') {
            if (i - open.back().front() > longestLine) {
                lines.insert(lines.end(), open.back().begin(), open.back().end());
                lines.push_back(i);
            }
            open.pop_back();
        }
    }
    std::ranges::sort(lines);
    std::string text;
    std::size_t begin = 0;
    for (const std::size_t end : lines) {
        text.append(json, begin, end - begin) += '\n';
        begin = end;
    }
    return text.append(json, begin) += '\n';
}
