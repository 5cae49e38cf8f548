#pragma once

#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/server/Summary.h"
#include "services/ui/Notices.h"

namespace App {

// Acts on one named block of the server's summary.
class IServerActionHandler : public RoutineHolder {
public:
    virtual std::string_view DataName() const = 0;
    // Ends when the saved state is loaded and the summary's block, if it is there already, has been applied.
    virtual Routine Init(Orvalib::BaseSummaryManager* summaryManager) = 0;
    virtual bool BlockLoading() const { return false; }
    // Called in every frame in which the loading screen waits for the handlers.
    virtual void WhileLoading() {}
};

// Reads its block into a TData, at the start or whenever the summary comes, and keeps a TState from run to run.
template <class TData, class TState>
class AbstractServerActionHandler : public IServerActionHandler {
public:
    std::string_view DataName() const final { return TData::DataName; }

    Routine Init(Orvalib::BaseSummaryManager* summaryManager) final {
        co_await Orvalib::PersistenceManager::LoadAsync<TState>(persistenceKey,
                                                                [this](TState saved) { state = std::move(saved); });
        OnInit();
        if (summaryManager->SummaryReceived()) co_return co_await OnSummaryReceived(summaryManager->GetSummary());
        subscriptions += summaryManager->SummaryReceivedEvent.Subscribe(
            [this, summaryManager] { StartRoutine(OnSummaryReceived(summaryManager->GetSummary())); });
    }

protected:
    virtual void OnInit() {}  // the saved state is there
    virtual void OnDataReceived(TData data) = 0;
    virtual void OnNotCameFromServer() {}

    void SaveState() const { Orvalib::PersistenceManager::Save(state, persistenceKey, true); }

    TState state;
    Subscriptions subscriptions;
    const Orvalib::PKey persistenceKey =
        Orvalib::PKey::Create(std::string("server_action_") + TData::DataName, Orvalib::PKey::Type::Tech);

private:
    // A block that cannot be read is logged and changes nothing.
    Routine OnSummaryReceived(const Orvalib::BaseSummary* summary) {
        const std::string* block = summary->GetData(DataName());
        if (!block) co_return OnNotCameFromServer();
        const Task<TData> reading = RunOnWorker([json = *block] {
            TData data;
            ReadJson(data, json, TData::DataName);
            return data;
        });
        co_await Until([&] { return reading.IsDone(); });
        Guard([&] { OnDataReceived(std::move(reading.Result())); });
    }
};

template <class TData>
struct LastBlock {
    std::optional<TData> data;
    FIELDS(LastBlock, data)
};

// Holds the loading screen under a dialog for as long as its block applies, also offline. A block that comes when the
// game runs already is saved, and acts at the next start. What the server orders is written at once: a player who is
// kept from playing never ends the trial of new content, which holds all other saves back.
template <class TData>
class ServerActionStartDialogHandler : public AbstractServerActionHandler<TData, LastBlock<TData>> {
public:
    bool BlockLoading() const final { return this->state.data && IsActual(*this->state.data); }

    // Keeps the dialog in step with the block: shown while the loading screen waits, and closed when the reason is
    // gone.
    void WhileLoading() final {
        if (!BlockLoading()) CancelAction();
        else if (!dialog.IsOpen()) dialog = ShowDialog(*this->state.data);
    }

protected:
    virtual bool IsActual(const TData& data) const = 0;
    virtual Notice ShowDialog(const TData& data) = 0;
    virtual void ResetData() {
        if (std::exchange(this->state.data, std::nullopt)) Orvalib::PersistenceManager::Clear(this->persistenceKey);
    }

    void OnDataReceived(TData data) override {
        this->state.data = std::move(data);
        this->SaveState();
        WriteOrder();
        if (!BlockLoading()) CancelAction();
    }
    void WriteOrder() const { Preferences::Current().WriteAnyway(this->persistenceKey.id); }
    void CancelAction() {
        ResetData();
        dialog.Hide();
    }

private:
    Notice dialog;
};

}  // namespace App
