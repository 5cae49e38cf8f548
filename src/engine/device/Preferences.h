#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Task.h"

class Frame;

// The texts and numbers that the device keeps for the game, by key. What is set can be read at once.
//
// All changes of one frame are one transaction: they reach the disk together or not at all, and never before those of
// an earlier frame. The transaction is closed after the late updates, and written as soon as the workers have finished
// its texts. When the disk refuses, the game goes on with what it has and tries again, now and then and with each
// change.
//
// A damaged store is kept aside, and the game goes on with the values that can still be read from it. Each value has a
// copy elsewhere in the store, made when the player leaves the game, which takes the place of a lost one.
class Preferences {
public:
    static Preferences& Current();

    bool HasKey(std::string_view key) const { return values.contains(key); }
    std::string GetString(std::string_view key, std::string_view otherwise = {}) const;
    int GetInt(std::string_view key, int otherwise = 0) const;
    // As the value was when the player last left the game, for one that turns out to be damaged. Empty without a copy.
    std::string GetCopy(std::string_view key) const;

    void SetString(std::string_view key, std::string value);
    // Sets a text that a worker is still making. Until it is done the key reads as before; if it fails, it stays so.
    void SetString(std::string_view key, Task<std::string> value);
    void SetInt(std::string_view key, int value) { SetString(key, std::to_string(value)); }
    void DeleteKey(std::string_view key);
    void DeleteAll();

    // The frame's transaction is about to close. Whoever saves once for many changes does it now.
    Event<> ClosingEvent;

    // Turns true once all changes of this frame and of the frames before it are on the disk, where they outlive even a
    // power cut. It stays false if the worker of one of this frame's texts fails.
    using Receipt = std::shared_ptr<const bool>;
    Receipt ReceiptOfThisFrame();

    // While somebody holds it, the transaction does not close but takes in the following frames as well. If the game
    // ends meanwhile, the disk gets none of it.
    void HoldOpen(const void* holder, bool held);

    // Writes what is set under this key with this frame, also while the transaction is held open: for what is true
    // whatever becomes of the rest.
    void WriteAnyway(std::string_view key);

    // Closes the transaction now, waits for the workers and writes. Never call it in the middle of a deed, which it
    // would split. False, and an error in the log, when the disk refused.
    bool Flush();
    // Whether the disk has refused the latest changes, so that they end with the game.
    bool IsFailing() const { return failing; }
    int FlushCount() const { return flushCount; }  // of those that wrote something

    explicit Preferences(Frame& frame);
    ~Preferences();

private:
    class Database;
    using Values = std::map<std::string, std::string, std::less<>>;
    using Changes = std::map<std::string, std::optional<std::string>, std::less<>>;  // none: the key is deleted

    struct QueuedText {
        Task<std::string> task;
        bool overtaken = false;  // a later frame has set the key, so this text is only for the disk
    };
    struct Transaction {
        Changes changes;
        std::map<std::string, QueuedText, std::less<>> queued;  // these hold over `changes`
        std::shared_ptr<bool> receipt;
    };

    void Open();
    bool TryOpen();
    void Salvage();
    void Change(std::string_view key, std::optional<std::string> value);
    bool OvertakeQueued(std::string_view key);
    void Close();
    void TakeFinished();
    bool Write();
    void WriteCopies();

    std::unique_ptr<Database> database;
    Values values;

    Transaction open;
    std::vector<const void*> holders;
    std::deque<Transaction> closed;  // the oldest waits for a worker
    Changes unwritten;               // of whole transactions
    std::vector<std::shared_ptr<bool>> unwrittenReceipts;

    bool writeDue = false;
    bool failing = false;
    RealMoment lastTry;
    bool inBackground = false;
    int flushCount = 0;
    Subscriptions subscriptions;
};
