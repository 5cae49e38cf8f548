#include "engine/device/StoreSalvage.h"

#include <cstdint>
#include <cstring>
#include <optional>
#include <stdexcept>

#include "engine/data/Text.h"

namespace {

constexpr std::size_t pageSize = 4096;  // the store is always made with these
constexpr char leafOfTable = 13;

using Pages = std::map<std::uint64_t, std::string_view>;  // by their number, from 1

// Reading beyond the end throws std::out_of_range.
struct Cursor {
    std::string_view Take(std::uint64_t count) {
        if (count > rest.size()) throw std::out_of_range("the bytes end");
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(count);
        return taken;
    }

    std::uint64_t BigEndian(int size) {
        std::uint64_t number = 0;
        for (const unsigned char byte : Take(size)) number = number << 8 | byte;
        return number;
    }

    std::uint64_t Varint() {
        std::uint64_t number = 0;
        for (int i = 0; i < 8; ++i) {
            const std::uint64_t byte = BigEndian(1);
            number = number << 7 | (byte & 0x7F);
            if (byte < 0x80) return number;
        }
        return number << 8 | BigEndian(1);
    }

    std::string_view rest;
};

// The running checksum of the log. Words are in the order of this machine, which wrote them.
struct Checksum {
    void Add(std::string_view bytes) {
        for (std::uint32_t words[2]; bytes.size() >= sizeof words; bytes.remove_prefix(sizeof words)) {
            std::memcpy(words, bytes.data(), sizeof words);
            first += words[0] + second;
            second += words[1] + first;
        }
    }
    std::uint64_t Value() const { return std::uint64_t{first} << 32 | second; }

    std::uint32_t first = 0, second = 0;
};

// The log holds newer versions of pages. Only whole transactions count, up to the first damaged frame.
void ApplyLog(Pages& pages, std::string_view log) {
    constexpr std::size_t headerSize = 32, frameHeaderSize = 24;
    if (log.size() < headerSize) return;
    Checksum checksum;
    checksum.Add(log.substr(0, headerSize - 8));
    Pages transaction;
    for (Cursor in{log.substr(headerSize)}; in.rest.size() >= frameHeaderSize + pageSize;) {
        checksum.Add(in.rest.substr(0, 8));
        checksum.Add(in.rest.substr(frameHeaderSize, pageSize));
        const std::uint64_t number = in.BigEndian(4);
        const bool commits = in.BigEndian(4) != 0;
        in.Take(8);  // the salt, which the checksum covers through the header
        if (in.BigEndian(8) != checksum.Value()) return;
        transaction[number] = in.Take(pageSize);
        if (!commits) continue;
        for (const auto& [changed, bytes] : transaction) pages[changed] = bytes;
        transaction.clear();
    }
}

// What does not fit into the row's own page goes on in a chain of others.
std::string ReadPayload(Cursor cell, std::uint64_t size, const Pages& pages) {
    constexpr std::uint64_t most = pageSize - 35, least = (pageSize - 12) * 32 / 255 - 23, perPage = pageSize - 4;
    if (size <= most) return std::string(cell.Take(size));
    if (size / perPage > pages.size()) throw std::out_of_range("the row is larger than the file");
    const std::uint64_t filling = least + (size - least) % perPage;
    std::string payload(cell.Take(filling <= most ? filling : least));
    std::uint64_t next = cell.BigEndian(4);
    while (payload.size() < size) {
        Cursor page{pages.at(next)};
        next = page.BigEndian(4);
        payload += page.Take(std::min(perPage, size - payload.size()));
    }
    if (next != 0) throw std::out_of_range("the chain does not end");
    return payload;
}

struct Row {
    std::uint64_t id;
    std::string key, value;
    bool isCopy = false;
};

// A bad sector may begin in the middle of a value, whose row then looks whole.
bool IsText(std::string_view bytes) {
    std::string text(bytes);
    MendUtf8(text);
    return text == bytes && text.find('\0') == text.npos;
}

// None for what is damaged, or is neither a pair of texts nor a copy, whose value is a blob.
std::optional<Row> ReadRow(std::string_view page, std::size_t offset, const Pages& pages) try {
    Cursor cell{page.substr(offset)};
    const std::uint64_t size = cell.Varint(), id = cell.Varint();
    const std::string payload = ReadPayload(cell, size, pages);

    Cursor record{payload};
    const std::uint64_t headerSize = record.Varint(), keyType = record.Varint(), valueType = record.Varint();
    if (headerSize != size - record.rest.size() || keyType < 13 || keyType % 2 == 0 || valueType < 12) return {};
    Row row{id, std::string(record.Take((keyType - 13) / 2)), std::string(record.Take((valueType - 12) / 2)),
            valueType % 2 == 0};
    return record.rest.empty() && IsText(row.key + row.value) ? std::optional(std::move(row)) : std::nullopt;
} catch (const std::out_of_range&) {
    return {};
}

}  // namespace

SalvagedRows SalvageRows(std::string_view file, std::string_view writeAheadLog) {
    // A page of zeros is none: the disk has lost it.
    Pages pages;
    for (Cursor in{file}; in.rest.size() >= pageSize;) pages.emplace(pages.size() + 1, in.Take(pageSize));
    std::erase_if(pages, [](const auto& page) { return page.second.find_first_not_of('\0') == page.second.npos; });
    ApplyLog(pages, writeAheadLog);

    // A page that is no longer in use may hold an older row of the same key, which has a lower id.
    SalvagedRows rows;
    std::map<std::string, std::uint64_t> idsOfValues, idsOfCopies;
    for (const auto& [number, page] : pages) {
        if (page[0] != leafOfTable) continue;
        Cursor offsets{page.substr(8)};
        for (auto left = Cursor{page.substr(3)}.BigEndian(2); left > 0 && !offsets.rest.empty(); --left) {
            std::optional<Row> row = ReadRow(page, offsets.BigEndian(2), pages);
            if (!row) continue;
            std::uint64_t& latest = (row->isCopy ? idsOfCopies : idsOfValues)[row->key];
            if (row->id < latest) continue;
            latest = row->id;
            (row->isCopy ? rows.copies : rows.values)[row->key] = std::move(row->value);
        }
    }
    for (const auto& [key, id] : idsOfCopies)
        if (idsOfValues[key] > id) rows.newer[key] = rows.values[key];
    return rows;
}
