#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>

#include "engine/core/Event.h"

class Frame;

// The texts and numbers that the device keeps for the game, by key. What is set can be read at once; it reaches the
// disk at the end of the frame, all changes together or none. When the disk refuses, the game goes on with what it has
// and tries again with the next change.
class Preferences {
public:
    static Preferences& Current();

    bool HasKey(std::string_view key) const { return values.contains(key); }
    std::string GetString(std::string_view key, std::string_view otherwise = {}) const;
    int GetInt(std::string_view key, int otherwise = 0) const;

    void SetString(std::string_view key, std::string value);
    void SetInt(std::string_view key, int value) { SetString(key, std::to_string(value)); }
    void DeleteKey(std::string_view key);
    void DeleteAll();

    // For what must not wait for the end of the frame. False, and an error in the log, when it could not be written.
    bool Flush();
    int FlushCount() const { return flushCount; }  // of those that wrote something

    explicit Preferences(Frame& frame);
    ~Preferences();

private:
    class Database;

    void Open();
    void MarkChanged(std::string_view key);

    std::unique_ptr<Database> database;
    std::map<std::string, std::string, std::less<>> values;
    std::set<std::string, std::less<>> unwritten;
    bool flushDue = false;
    bool failing = false;
    int flushCount = 0;
    Subscriptions subscriptions;
};
