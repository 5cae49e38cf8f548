#include "engine/device/Preferences.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <thread>

#include "engine/core/Frame.h"
#include "engine/core/ScopeExit.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Files.h"
#include "engine/device/StoreSalvage.h"

namespace fs = std::filesystem;

namespace {

constexpr double secondsBetweenTries = 2;  // while the disk refuses

struct DatabaseError : std::runtime_error {
    DatabaseError(int code, const char* text) : std::runtime_error(text), code(code) {}
    // A damaged header can also make the file read-only, and a damaged schema makes our own statements wrong. What the
    // disk cannot read is an I/O error.
    bool IsDamage() const {
        return code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_READONLY || code == SQLITE_ERROR ||
               code == SQLITE_IOERR;
    }
    int code;
};

fs::path StorePath() { return DataFolder::Root() / "preferences.db"; }

fs::path LogOf(fs::path store) { return store += "-wal"; }

// As another name for the same file, so that it stays as it is even where the disk cannot read it now.
void KeepFile(const fs::path& path, const fs::path& kept) {
    std::error_code unsupported;
    fs::create_hard_link(path, kept, unsupported);
    if (unsupported) WriteFile(kept, ReadDamagedFile(path));
}

void KeepDamagedStore() {
    const fs::path folder = DataFolder::Root() / "unreadable";
    fs::create_directory(folder);
    fs::path kept;
    for (int number = 1; kept.empty() || fs::exists(kept); ++number)
        kept = folder / fmt::format("preferences-{}.db", number);
    KeepFile(StorePath(), kept);
    if (fs::exists(LogOf(StorePath()))) KeepFile(LogOf(StorePath()), LogOf(kept));
    LogWarning("The unreadable preferences store is kept as {}", kept.string());
}

}  // namespace

class Preferences::Database {
public:
    explicit Database(const fs::path& path) {
        AppendToFile(path, "");  // SQLite would let everyone read a new file; its journal takes over these rights
        fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write);
        sqlite3* opened = nullptr;
        const int result = sqlite3_open(path.c_str(), &opened);
        connection.reset(opened);
        Check(result);
        sqlite3_db_config(opened, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, true, nullptr);  // a damaged store stays as it is
        // With the lock held, the journal's index is in memory, so the store can be read even on a full disk.
        // A usual commit does not wait for the disk: it survives the program, and a power cut leaves an earlier one
        // whole.
        Run("PRAGMA page_size = 4096");
        Run("PRAGMA secure_delete = ON");  // or a salvage would find again what was deleted
        Run("PRAGMA locking_mode = EXCLUSIVE");
        Run("PRAGMA journal_mode = WAL");
        Run("PRAGMA synchronous = NORMAL");
        CheckWhole();
        sqlite3_db_config(opened, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, false, nullptr);
        // This takes the place of SQLite's own checkpoints.
        const auto notePages = [](void* known, sqlite3*, const char*, int pages) {
            *static_cast<int*>(known) = pages;
            return SQLITE_OK;
        };
        sqlite3_wal_hook(opened, notePages, &pagesInJournal);
    }
    ~Database() { checkpoint.Wait(); }

    // While it is, a write would have to wait.
    bool IsBusy() const { return !checkpoint.IsDone(); }

    void Read(Values& all) {
        const Statement rows = Prepare("SELECT key, value FROM preferences", {});
        while (Check(sqlite3_step(rows.get())) == SQLITE_ROW) all[Column(rows, 0)] = Column(rows, 1);
    }

    std::string ReadCopy(std::string_view key) {
        checkpoint.Wait();
        const Statement row = Prepare("SELECT value FROM copies WHERE key = ?", {key});
        return Check(sqlite3_step(row.get())) == SQLITE_ROW ? Column(row, 0) : "";
    }

    // With `durable` it waits for the disk, so that not even a power cut takes this or any earlier transaction back.
    void Write(const Changes& changes, bool durable = false) {
        checkpoint.Wait();
        Run(durable ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = NORMAL");
        try {
            Commit(changes);
        } catch (const DatabaseError&) {  // on a full disk, the place that the journal takes up can be used again
            StartCheckpoint();
            checkpoint.Wait();
            Commit(changes);
        }
        if (pagesInJournal >= mostPagesInJournal) StartCheckpoint();
    }

    // In a table of their own, so that no value shares a page with its copy. A copy has the id of its value's row,
    // which every write renews: so those are found that have changed since, also by an earlier release or before a
    // kill. The trigger lets nobody delete a value without its copy. Control characters are damage, which must not
    // reach the copy: no text of the game has them.
    void WriteCopies(const Values& salvaged = {}) {
        checkpoint.Wait();
        Transact([&] {
            Run("CREATE TABLE IF NOT EXISTS copies (key TEXT PRIMARY KEY, value BLOB NOT NULL)");
            Run("CREATE TRIGGER IF NOT EXISTS deletion AFTER DELETE ON preferences "
                "BEGIN DELETE FROM copies WHERE key = old.key; END");
            for (const auto& [key, copy] : salvaged)
                Run("INSERT INTO copies (rowid, key, value) SELECT rowid, key, CAST(? AS BLOB) FROM preferences "
                    "WHERE key = ?",
                    {copy, key});
            Run("INSERT OR REPLACE INTO copies (rowid, key, value) SELECT rowid, key, CAST(value AS BLOB) "
                "FROM preferences WHERE (rowid, key) NOT IN (SELECT rowid, key FROM copies) "
                "AND NOT instr(CAST(value AS BLOB), x'00') AND value NOT GLOB '*[\1-\b]*'");
        });
    }

private:
    using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;
    using Texts = std::initializer_list<std::string_view>;

    static constexpr int mostPagesInJournal = 1000;

    void Commit(const Changes& changes) {
        Transact([&] {
            for (const auto& [key, value] : changes)
                if (value) Run("INSERT OR REPLACE INTO preferences VALUES (?, ?)", {key, *value});
                else Run("DELETE FROM preferences WHERE key = ?", {key});
            if (changes.empty()) Run("PRAGMA user_version = 0");  // without a change SQLite would not touch the disk
        });
    }

    template <class Deed>
    void Transact(Deed&& deed) {
        const ScopeExit rollBack([this] {
            if (!sqlite3_get_autocommit(connection.get())) Run("ROLLBACK");
        });
        Run("BEGIN");
        deed();
        Run("COMMIT");
    }

    // Moving the journal into the store waits for the disk, and so does the write that begins the journal anew: a
    // worker does both. If it fails, the journal stays whole and the next write tries again.
    void StartCheckpoint() {
        checkpoint = RunOnWorker([store = connection.get()] {
            sqlite3_exec(store, "PRAGMA wal_checkpoint; PRAGMA user_version = 0", nullptr, nullptr, nullptr);
        });
    }

    // Reading the rows does not meet damage to the index or to the free pages, but every later write would.
    void CheckWhole() const {
        constexpr const char* schema = "CREATE TABLE preferences (key TEXT PRIMARY KEY, value TEXT NOT NULL)";
        if (Ask("SELECT count(*) FROM sqlite_master") == "0") Run(schema);
        if (Ask("SELECT sql FROM sqlite_master WHERE type = 'table'") != schema)
            throw DatabaseError(SQLITE_CORRUPT, "its schema is not ours");
        if (const std::string verdict = Ask("PRAGMA integrity_check(1)"); verdict != "ok")
            throw DatabaseError(SQLITE_CORRUPT, verdict.c_str());
        Run("DELETE FROM preferences WHERE 0");  // fails if the header says that the file is read-only
    }

    std::string Ask(const char* sql) const {
        const Statement answer = Prepare(sql, {});
        return Check(sqlite3_step(answer.get())) == SQLITE_ROW ? Column(answer, 0) : "";
    }

    static std::string Column(const Statement& row, int place) {
        const auto* text = static_cast<const char*>(sqlite3_column_blob(row.get(), place));
        return std::string(text, text + sqlite3_column_bytes(row.get(), place));
    }

    int Check(int result) const {
        if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return result;
        throw DatabaseError(result, sqlite3_errmsg(connection.get()));
    }

    Statement Prepare(const char* sql, Texts texts) const {
        sqlite3_stmt* prepared = nullptr;
        Check(sqlite3_prepare_v2(connection.get(), sql, -1, &prepared, nullptr));
        Statement statement(prepared, sqlite3_finalize);
        for (int place = 0; const std::string_view text : texts)
            Check(sqlite3_bind_text64(prepared, ++place, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8));
        return statement;
    }

    void Run(const char* sql, Texts texts = {}) const { Check(sqlite3_step(Prepare(sql, texts).get())); }

    std::unique_ptr<sqlite3, decltype(&sqlite3_close)> connection{nullptr, sqlite3_close};
    int pagesInJournal = 0;
    Task<> checkpoint;  // the connection belongs to its worker until it is done
};

Preferences& Preferences::Current() { return Frame::Current().Room<Preferences>(); }

Preferences::Preferences(Frame& frame) {
    if (DataFolder::IsOpen()) Open();
    subscriptions += frame.PauseEvent.Subscribe([this](bool paused) { inBackground = paused; });
    subscriptions += frame.InputEvent.Subscribe([this] { TakeFinished(); });
    subscriptions += frame.SaveEvent.Subscribe([this] {
        if (inBackground) {  // no further frame may come
            Flush();
            WriteCopies();
            return;
        }
        Close();
        TakeFinished();
        writeDue |= failing && clocks.real - lastTry > secondsBetweenTries;
        if (writeDue && !(database && database->IsBusy())) Write();
    });
}

Preferences::~Preferences() {
    Flush();
    WriteCopies();
}

// Another game may be just closing, or come back after a night and open its store anew, so this one tries for a second.
void Preferences::Open() {
    constexpr int mostTries = 11;
    for (int tries = 1; !TryOpen(); ++tries) {
        if (tries == mostTries)
            throw std::runtime_error(
                fmt::format("Another game is running with {}: give this one its own folder with --data",
                            DataFolder::Root().string()));
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

// False while another game has the store, or is opening it: SQLite's own lock ends where a salvage begins, and two
// games would take each other's unfinished store. A store that is merely out of reach must not look like an empty or a
// damaged one.
bool Preferences::TryOpen() {
    const int folder = ::open(DataFolder::Root().c_str(), O_RDONLY | O_CLOEXEC);
    const ScopeExit unlock([folder] { close(folder); });
    if (flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) return false;
    try {
        database = std::make_unique<Database>(StorePath());
        database->Read(values);
    } catch (const DatabaseError& error) {
        if (error.code == SQLITE_BUSY) return false;
        if (!error.IsDamage()) throw std::runtime_error(fmt::format("{}: {}", StorePath().string(), error.what()));
        LogError("The preferences store cannot be read: {}", error.what());
        database.reset();
        Salvage();
    }
    return true;
}

// The new store takes the place of the damaged one only when it is whole, so a kill meanwhile loses nothing more.
void Preferences::Salvage() {
    const fs::path path = StorePath(), log = LogOf(path), mended = StorePath() += unfinishedFileExtension;
    const auto read = [&] { return std::pair(ReadDamagedFile(path), fs::exists(log) ? ReadDamagedFile(log) : ""); };
    const auto found = read();
    auto [rows, copies, newer] = SalvageRows(found.first, found.second);
    rows.insert(copies.begin(), copies.end());  // only for keys whose value is lost
    const auto removeUnfinished = [&] {
        for (const fs::path& leftOver : {mended, LogOf(mended)}) fs::remove(leftOver);
    };
    removeUnfinished();
    const ScopeExit giveBackRoom(removeUnfinished);
    {
        Database store(mended);
        store.Write({rows.begin(), rows.end()}, true);
        if (!copies.empty()) store.WriteCopies({copies.begin(), copies.end()});
        store.Write({newer.begin(), newer.end()}, true);  // anew, so that their copies do not count as up to date
    }
    // SQLite leaves the log where the disk has no room to move it into the store. If a second reading differs from the
    // first, the disk comes and goes.
    if (fs::exists(LogOf(mended)) || read() != found)
        throw std::runtime_error(fmt::format("{} is out of reach, or its disk is full", path.string()));
    KeepDamagedStore();
    fs::remove(log);
    fs::rename(mended, path);

    database = std::make_unique<Database>(path);
    values = {rows.begin(), rows.end()};
    LogWarning("{} values of the preferences store could still be read", rows.size());
}

// Only with room to spare: on a full disk, copies in the journal would take the place of the next saves.
void Preferences::WriteCopies() {
    constexpr std::uintmax_t leastRoom = 16 << 20;  // bytes
    std::error_code unknown;
    if (!database || failing || fs::space(StorePath(), unknown).available < leastRoom) return;
    Guard([this] { database->WriteCopies(); });
}

std::string Preferences::GetCopy(std::string_view key) const try {
    return database ? database->ReadCopy(key) : "";
} catch (const DatabaseError&) {  // no copies have been made yet
    return {};
}

std::string Preferences::GetString(std::string_view key, std::string_view otherwise) const {
    const auto found = values.find(key);
    return found == values.end() ? std::string(otherwise) : found->second;
}

int Preferences::GetInt(std::string_view key, int otherwise) const {
    const std::string text = GetString(key);
    std::from_chars(text.data(), text.data() + text.size(), otherwise);
    return otherwise;
}

void Preferences::SetString(std::string_view key, std::string value) { Change(key, std::move(value)); }

void Preferences::SetString(std::string_view key, Task<std::string> value) {
    open.queued[std::string(key)] = {std::move(value)};
}

void Preferences::DeleteKey(std::string_view key) { Change(key, std::nullopt); }

void Preferences::DeleteAll() {
    open.queued.clear();
    for (const Transaction& transaction : closed)
        for (const auto& [key, text] : transaction.queued) DeleteKey(key);
    while (!values.empty()) DeleteKey(std::string(values.begin()->first));
}

void Preferences::Change(std::string_view key, std::optional<std::string> value) {
    const bool wasQueued = OvertakeQueued(key);
    const auto found = values.find(key);
    if (!wasQueued && (found == values.end() ? !value : value == found->second)) return;
    if (value) values[std::string(key)] = *value;
    else if (found != values.end()) values.erase(found);
    open.changes[std::string(key)] = std::move(value);
}

// An earlier frame keeps its queued text, for it may be written before this frame is.
bool Preferences::OvertakeQueued(std::string_view key) {
    bool any = open.queued.erase(std::string(key)) > 0;
    for (Transaction& transaction : closed)
        if (const auto found = transaction.queued.find(key); found != transaction.queued.end())
            any = found->second.overtaken = true;
    return any;
}

Preferences::Receipt Preferences::ReceiptOfThisFrame() {
    if (!open.receipt) open.receipt = std::make_shared<bool>(false);
    return open.receipt;
}

void Preferences::HoldOpen(const void* holder, bool held) {
    std::erase(holders, holder);
    if (held) holders.push_back(holder);
}

void Preferences::WriteAnyway(std::string_view key) {
    const auto change = open.changes.find(key);
    if (change != open.changes.end()) closed.emplace_back().changes.insert(open.changes.extract(change));
}

bool Preferences::Flush() {
    Close();
    for (const Transaction& transaction : closed)
        for (const auto& [key, text] : transaction.queued) text.task.Wait();
    TakeFinished();
    return Write();
}

void Preferences::Close() {
    ClosingEvent.Raise();
    const bool isEmpty = open.changes.empty() && open.queued.empty() && !open.receipt;
    if (!isEmpty && holders.empty()) closed.push_back(std::exchange(open, {}));
}

void Preferences::TakeFinished() {
    const auto isDone = [](const auto& entry) { return entry.second.task.IsDone(); };
    for (; !closed.empty() && std::ranges::all_of(closed.front().queued, isDone); closed.pop_front()) {
        Transaction& transaction = closed.front();
        for (auto& [key, value] : transaction.changes) unwritten[key] = std::move(value);
        for (auto& [key, text] : transaction.queued) {
            if (text.task.Failed()) {
                transaction.receipt.reset();
                continue;
            }
            if (!text.overtaken) values[key] = text.task.Result();
            unwritten[key] = std::move(text.task.Result());
        }
        if (transaction.receipt) unwrittenReceipts.push_back(transaction.receipt);
        writeDue = true;
    }
}

bool Preferences::Write() {
    writeDue = false;
    lastTry = clocks.real;
    try {
        const bool isAwaited = !unwrittenReceipts.empty();
        if (database && (isAwaited || !unwritten.empty())) database->Write(unwritten, isAwaited);
    } catch (const DatabaseError& error) {
        if (!std::exchange(failing, true)) LogError("The preferences store cannot be written: {}", error.what());
        return false;
    }
    flushCount += !unwritten.empty();
    unwritten.clear();
    failing = false;
    for (const std::shared_ptr<bool>& receipt : std::exchange(unwrittenReceipts, {})) *receipt = true;
    return true;
}
