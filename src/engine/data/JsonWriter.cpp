#include <algorithm>

#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/data/UnknownMembers.h"

namespace {

// What a text cannot hold as it is, and the letters that stand for it after a backslash.
constexpr std::string_view escaped = "\"\\\b\f\n\r\t", escapeLetters = "\"\\bfnrt";

class JsonWriter {
public:
    std::string text;

    void Write(const TypeInfo& type, const void* value, std::string_view subtype = {}) {
        Separate();
        switch (type.kind) {
        case Kind::Integer: text += std::to_string(GetInteger(type, value)); return;  // also for an enumeration
        case Kind::Bool:
        case Kind::Float: {
            const std::string word = WriteText(type, value);
            text += word.find('n') == word.npos ? word : "null";  // JSON knows neither "inf" nor "nan"
            return;
        }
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
                Write(*all.type, all.value);
            }
            text += '}';
            return;
        case Kind::Pairs:
            text += "{\"keys\":[";
            for (Elements all(type, value); all.Next();) Write(*type.key, all.key);
            text += "],\"values\":[";
            for (Elements all(type, value); all.Next();) Write(*all.type, all.value);
            text += "]}";
            return;
        case Kind::List:
        case Kind::Set:
            text += '[';
            for (Elements all(type, value); all.Next();) Write(*all.type, all.value);
            text += ']';
        }
    }

private:
    void Separate() {
        const char last = text.empty() ? ',' : text.back();
        if (last != ',' && last != ':' && last != '[' && last != '{') text += ',';
    }

    void WriteRecord(const RecordInfo& record, const void* object, std::string_view subtype) {
        text += '{';
        if (!subtype.empty()) WriteName("type"), WriteString(subtype);
        const UnknownMembers* unknown = record.UnknownIn(object);
        const auto writeUnknown = [&](int place) {
            for (const UnknownMembers::Member& member : unknown->members)
                if (member.place == place) WriteName(member.name), text += member.json;
        };
        int place = 0;
        for (const FieldInfo& field : record.fields) {
            if (unknown) writeUnknown(place++);
            const void* value = field.In(object);
            if (!field.saved || (field.unlessDefault && Equal(*field.type, value, field.In(record.defaults)))) continue;
            WriteName(field.name);
            Write(*field.type, value);
        }
        if (unknown) writeUnknown(place);
        text += '}';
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
            text.append(next, special - next);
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
        else text.append("u00").append({"01"[letter >> 4], "0123456789abcdef"[letter & 15]});
    }
};

}  // namespace

std::string WriteJson(const TypeInfo& type, const void* value) {
    JsonWriter writer;
    writer.Write(type, value);
    MendUtf8(writer.text);  // one name that is cut in the middle of a letter must not spoil a whole save
    return std::move(writer.text);
}
