#include "framework/persistence/PersistenceManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/SaveFileHandler.h"

namespace Orvalib {

COMPONENT(PersistenceManager)

namespace {

class SaveSlots {
public:
    static SaveSlots& Current() { return Frame::Current().Room<SaveSlots>(); }

    // The store is made first, so it goes later.
    explicit SaveSlots(Frame& frame) : store(Preferences::Current()) {
        subscriptions += frame.InputEvent.Subscribe([this] { WritePacked(SaveFileHandler::Wait::No); });
        subscriptions += frame.PauseEvent.Subscribe([this](bool paused) {
            inBackground = paused;
            if (paused) Finish();
        });
    }
    ~SaveSlots() {
        Guard([this] { Finish(); });
    }

    SaveFileHandler& HandlerOf(const PKey& key) {
        SaveFileHandler* handler = handlers.Find(key.id);
        return handler ? *handler : handlers.Add(key.id, SaveFileHandler(key.id));
    }

    void Save(const PKey& key, std::string json, bool immediate) {
        HandlerOf(key).Save(std::move(json), immediate || inBackground);
        if (inBackground) store.Flush();  // no further frame may come
    }

    bool InBackground() const { return inBackground; }

    void Queue(const PKey& key, const TypeInfo& type, std::shared_ptr<void> snapshot) {
        const auto writeJson = [&type, data = snapshot.get()] { return WriteJson(type, data); };
        lent.push_back({HandlerOf(key).Queue(writeJson), std::move(snapshot)});
    }

    void Finish() {
        WritePacked(SaveFileHandler::Wait::ForAll);
        PKey::MergePKeysToFile();
    }

private:
    // It may hold events, so it is the main thread that destroys it.
    struct Lent {
        Task<std::string> reader;
        std::shared_ptr<void> snapshot;
    };

    void WritePacked(SaveFileHandler::Wait wait) {
        if (wait == SaveFileHandler::Wait::ForAll)
            for (const Lent& each : lent) each.reader.Wait();
        std::erase_if(lent, [](const Lent& each) { return each.reader.IsDone(); });
        for (auto [id, handler] : handlers) handler.WritePacked(wait);
    }

    Preferences& store;
    OrderedMap<std::string, SaveFileHandler> handlers;
    std::vector<Lent> lent;
    bool inBackground = false;
    Subscriptions subscriptions;
};

}  // namespace

void PersistenceManager::Save(const TypeInfo& type, const void* data, const PKey& key, bool immediate) {
    if (key.id.empty()) return;
    try {
        SaveSlots::Current().Save(key, WriteJson(type, data), immediate);
    } catch (const std::exception&) {
        SaveSlots::Current().HandlerOf(key).ReportSaveError();
    }
}

void PersistenceManager::SaveSnapshot(const TypeInfo& type, std::shared_ptr<void> snapshot, const PKey& key,
                                      bool immediate) {
    SaveSlots& slots = SaveSlots::Current();
    if (immediate || slots.InBackground()) Save(type, snapshot.get(), key, true);
    else if (!key.id.empty()) slots.Queue(key, type, std::move(snapshot));
}

std::optional<std::string> PersistenceManager::LoadJson(const PKey& key) {
    if (key.id.empty()) return {};
    try {
        return SaveSlots::Current().HandlerOf(key).Load();
    } catch (const DataError& error) {
        ReportLoadError(key, error);
        return {};
    }
}

void PersistenceManager::ReportLoadError(const PKey& key, const std::exception& error) {
    SaveSlots::Current().HandlerOf(key).ReportLoadError(error.what());
}

void PersistenceManager::Clear(const PKey& key) {
    if (!key.id.empty()) SaveSlots::Current().HandlerOf(key).Clear();
}

void PersistenceManager::FinishSaving() { SaveSlots::Current().Finish(); }

}  // namespace Orvalib
