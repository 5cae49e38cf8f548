#include "framework/persistence/PersistenceManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/SaveFileHandler.h"

namespace Orvalib {

COMPONENT(PersistenceManager)

namespace {

// The saves that workers are packing.
class QueuedSaves {
public:
    // The preferences store is created first, so that it is destroyed after this.
    static QueuedSaves& Current() {
        Preferences::Current();
        return Frame::Current().Room<QueuedSaves>();
    }

    explicit QueuedSaves(Frame& frame) {
        subscriptions += frame.InputEvent.Subscribe([this] { ForgetFinished(); });
        subscriptions += frame.PauseEvent.Subscribe([](bool paused) {
            if (paused) PKey::MergePKeysToStore();
        });
    }
    ~QueuedSaves() {
        Guard([this] { Finish(); });
    }

    void Add(const PKey& key, std::function<std::string()> writeJson, std::shared_ptr<void> snapshot = {}) {
        const SaveFileHandler slot(key.id);
        saves.push_back({slot, slot.Queue(std::move(writeJson)), std::move(snapshot)});
    }

    void Finish() {
        PKey::MergePKeysToFile();
        for (const Queued& save : saves) save.task.Wait();
        ForgetFinished();
    }

private:
    struct Queued {
        SaveFileHandler slot;
        Task<std::string> task;
        std::shared_ptr<void> snapshot;  // it may hold events, so the main thread destroys it
    };

    void ForgetFinished() {
        for (const Queued& save : saves)
            if (save.task.Failed()) save.slot.ReportSaveError();
        std::erase_if(saves, [](const Queued& save) { return save.task.IsDone(); });
    }

    std::vector<Queued> saves;
    Subscriptions subscriptions;
};

// Creates QueuedSaves if needed, whose destructor stores the registered keys when the game ends.
SaveFileHandler HandlerOf(const PKey& key) {
    QueuedSaves::Current();
    return SaveFileHandler(key.id);
}

Routine WaitFor(Preferences::Receipt receipt) {
    co_await Until([&] { return *receipt; });
}

}  // namespace

void PersistenceManager::Save(const TypeInfo& type, const void* data, const PKey& key, bool immediate) {
    if (key.id.empty()) return;
    try {
        std::string json = WriteJson(type, data);
        if (immediate) HandlerOf(key).Save(json);
        else QueuedSaves::Current().Add(key, [json = std::move(json)]() mutable { return std::move(json); });
    } catch (const std::exception&) {
        HandlerOf(key).ReportSaveError();
    }
}

void PersistenceManager::SaveSnapshot(const TypeInfo& type, std::shared_ptr<void> snapshot, const PKey& key,
                                      bool immediate) {
    if (immediate || key.id.empty()) return Save(type, snapshot.get(), key, true);
    QueuedSaves::Current().Add(key, [&type, data = snapshot.get()] { return WriteJson(type, data); }, snapshot);
}

Routine PersistenceManager::UntilOnDisk() { return WaitFor(Preferences::Current().ReceiptOfThisFrame()); }

std::optional<std::string> PersistenceManager::LoadJson(const PKey& key) {
    if (key.id.empty()) return {};
    try {
        return HandlerOf(key).Load();
    } catch (const DataError& error) {
        ReportLoadError(key, error);
    }
    try {
        return HandlerOf(key).Restore();
    } catch (const DataError&) {
        return {};
    }
}

void PersistenceManager::ReportLoadError(const PKey& key, const std::exception& error) {
    HandlerOf(key).ReportLoadError(error.what());
}

void PersistenceManager::Clear(const PKey& key) {
    if (!key.id.empty()) HandlerOf(key).Clear();
}

void PersistenceManager::KeepAside(const PKey& key) { HandlerOf(key).KeepAside(); }

void PersistenceManager::FinishSaving() { QueuedSaves::Current().Finish(); }

}  // namespace Orvalib
