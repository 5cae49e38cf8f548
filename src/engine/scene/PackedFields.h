#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/data/TypeTable.h"

// Values as packed templates hold them: numbers as they lie in memory, counts in as few bytes as they need, the fields
// of a record by name, a Ref as its place among the template's `things`.

class FieldWriter {
public:
    explicit FieldWriter(std::span<const Referable* const> things) : things(things) {}

    void Count(std::size_t count);
    void Text(std::string_view text);
    void Value(const TypeInfo& type, const void* value);
    template <class T>
    void Plain(const T& value) {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }

    std::string bytes;

private:
    std::span<const Referable* const> things;
};

// Throws DataError for bytes that do not fit.
class FieldReader {
public:
    explicit FieldReader(std::string_view bytes, std::span<Referable* const> things = {})
        : bytes(bytes), things(things) {}

    std::size_t Count();
    std::string_view Text() { return Take(Count()); }
    std::string_view Take(std::size_t count);
    void Value(const TypeInfo& type, void* value);
    template <class T>
    void Plain(T& value) {
        Take(sizeof value).copy(reinterpret_cast<char*>(&value), sizeof value);
    }
    // Calls `read` for each packed field of a record. It has to take the field's value.
    template <class Read>
    void Fields(const RecordInfo& record, const Read& read) {
        int place = -1;
        for (std::size_t left = Count(); left > 0; --left) read(record.fields[place = NextField(record, place + 1)]);
    }

private:
    int NextField(const RecordInfo& record, int likely);
    void Reference(const TypeInfo& type, void* reference);

    std::string_view bytes;  // what is left of them
    std::span<Referable* const> things;
};
