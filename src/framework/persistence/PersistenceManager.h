#pragma once

#include <functional>

#include "engine/data/JsonSalvage.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/persistence/JsonAsync.h"
#include "framework/persistence/PKey.h"
#include "framework/persistence/SavedNumbers.h"

namespace Orvalib {

// Saves and loads all that the game keeps between two runs, each value in the slot of its key. All that one frame
// saves, queued or immediate, reaches the disk in one transaction or not at all.
//
// Loading never fails loudly: an empty slot gives a new value, and a damaged one its copy or what can be read of it,
// with its numbers bounded. That is logged, and the slot is kept aside. The slots outlive the scene, so what is saved
// while the game ends is still written.
class PersistenceManager : public BaseAppModule {
public:
    // The value is taken as it is now. Unless the save is immediate a worker packs it, and for a frame or more loads
    // still find the old one.
    template <class T>
    static void Save(const T& data, const PKey& key, bool immediate) {
        Save(typeOf<T>, &data, key, immediate);
    }

    // The same for a large value that nobody needs any more: the worker also writes its text.
    template <class T>
    static void SaveSnapshot(T snapshot, const PKey& key, bool immediate) {
        SaveSnapshot(typeOf<T>, std::make_shared<T>(std::move(snapshot)), key, immediate);
    }

    // Ends once all that this frame saves, before or after the call, is on the disk: usually one or two frames later.
    // On a full disk it may never end, so do not keep the screen locked for it.
    static Routine UntilOnDisk();

    // Reads into `data`. An empty slot leaves it as it is. One that is no JSON at all makes it a new value.
    template <class T>
    static bool TryLoad(T& data, const PKey& key);
    template <class T>
    static T Load(const PKey& key) {
        T data{};
        TryLoad(data, key);
        return data;
    }

    // Both read the JSON on a worker, so T must hold no Event or Ref. The task throws what made it unreadable.
    template <class T>
    static bool TryLoadAsync(const PKey& key, Task<T>& awaiter);
    template <class T>
    static Routine LoadAsync(PKey key, std::function<void(T)> callback);

    static void Clear(const PKey& key);
    // Copies the slot to the folder of unreadable saves. Call it before dropping anything that was loaded from it.
    static void KeepAside(const PKey& key);

    // Waits for the queued saves and writes all to the disk. It happens by itself when the game goes to the background
    // or ends. Never call it in the middle of a deed, which it would split.
    static void FinishSaving();

private:
    static void Save(const TypeInfo& type, const void* data, const PKey& key, bool immediate);
    static void SaveSnapshot(const TypeInfo& type, std::shared_ptr<void> snapshot, const PKey& key, bool immediate);
    static std::optional<std::string> LoadJson(const PKey& key);
    static void ReportLoadError(const PKey& key, const std::exception& error);
};

template <class T>
bool PersistenceManager::TryLoad(T& data, const PKey& key) {
    const std::optional<std::string> json = LoadJson(key);
    if (!json) return false;
    try {
        ReadJson(data, *json, key.id);
    } catch (const std::exception& error) {
        ReportLoadError(key, error);
        Copy(data, T{});
        if (!SalvageJson(typeOf<T>, &data, *json)) {
            Copy(data, T{});
            return false;
        }
    }
    SavedNumbers(key).Bound(data);
    return true;
}

template <class T>
bool PersistenceManager::TryLoadAsync(const PKey& key, Task<T>& awaiter) {
    std::optional<std::string> json = LoadJson(key);
    awaiter = json ? JsonAsync::DeserializeObject<T>(std::move(*json), key.id) : Task<T>();
    return json.has_value();
}

template <class T>
Routine PersistenceManager::LoadAsync(PKey key, std::function<void(T)> callback) {
    T data{};
    if (Task<T> reading; TryLoadAsync(key, reading)) {
        co_await Until([&] { return reading.IsDone(); });
        try {
            data = std::move(reading.Result());
            SavedNumbers(key).Bound(data);
        } catch (const std::exception&) {
            TryLoad(data, key);
        }
    }
    callback(std::move(data));
}

}  // namespace Orvalib
