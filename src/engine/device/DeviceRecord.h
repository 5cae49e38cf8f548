#pragma once

#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Files.h"

// A record that the device keeps as a JSON file in the data folder. Without a data folder it lives only in memory.
template <class Record>
class DeviceRecord {
public:
    // Reads the file. A damaged one is kept aside, and the record begins anew.
    explicit DeviceRecord(std::string file) : file(std::move(file)) {
        Guard([this] { Load(); });
    }

    const Record& operator*() const { return record; }
    const Record* operator->() const { return &record; }

    // False, and an error in the log, when the disk refuses it; the record then stays as it was.
    bool Keep(Record changed) try {
        if (DataFolder::IsOpen()) WriteFile(DataFolder::Root() / file, WriteJson(changed));
        record = std::move(changed);
        return true;
    } catch (const std::system_error&) {
        LogException();
        return false;
    }

private:
    void Load() {
        if (!DataFolder::IsOpen() || !exists(DataFolder::Root() / file)) return;
        const std::string text = ReadFile(DataFolder::Root() / file);
        try {
            Record read;
            ReadJson(read, text, file);
            record = std::move(read);
        } catch (const DataError&) {
            DataFolder::KeepAside(file, text);
            throw;
        }
    }

    std::string file;
    Record record;
};
