#include <memory>

#include "app/AppManager.h"
#include "engine/data/IsoDateTime.h"
#include "engine/data/VersionNumber.h"
#include "engine/device/Desktop.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/modules/IPlayerAwaiter.h"
#include "framework/server/BackendServer.h"
#include "framework/server/Summary.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "services/ServerText.h"
#include "services/consent/GDPRManager.h"
#include "services/presents/PresentsManager.h"
#include "services/server_actions/ServerActionHandler.h"
#include "ui/dialogs/DialogManager.h"

using namespace Orvalib;

namespace App {

// Carries out what the server's summary asks: a ban, a forced update, a renewed consent, a present. The first three
// keep the game on its loading screen.
class ServerActionsManager : public BaseAppModule, public IPlayerAwaiter {
public:
    Routine Init() override;
    bool AwaitsPlayer() const override { return HandlersBlockLoading(); }

private:
    bool HandlersBlockLoading() const;
    void ReportUnknownActions() const;

    std::vector<std::unique_ptr<IServerActionHandler>> handlers;
};

namespace {

// A summary without a ban lifts the saved one.
class ServerActionHandlerBan final : public ServerActionStartDialogHandler<BanData> {
    bool IsActual(const BanData& ban) const override {
        return ban.untilTimestamp < 0 || ban.untilTimestamp >= TimeTools::Now().value;
    }
    void OnNotCameFromServer() override {
        CancelAction();
        WriteOrder();
    }

    Notice ShowDialog(const BanData& ban) override {
        std::string message = Localize(ban.message);
        MendNoticeText(message, "the ban");
        return Notice::Ban(message + '\n' + ExpiryLine(ban.untilTimestamp), AppManager::profile->UserId().value_or(""));
    }
    static std::string ExpiryLine(std::int64_t until) {
        if (until > IsoDateTime::latest) LogWarning("The ban ends at {}, which is no date", until);
        if (until <= 0 || until > IsoDateTime::latest) return "";
        return Loc::Str("ban_dialog_expired", IsoDateTime::FromUnixMilliseconds(until).Format(Loc::Str("dateFormat")));
    }
};

// Its block is kept for good, and compared with the version of every later start.
class ServerActionHandlerClientVersions final : public ServerActionStartDialogHandler<ClientVersionsData> {
    bool IsActual(const ClientVersionsData& versions) const override try {
        return VersionNumber::OfApplication() < VersionNumber::Parse(versions.minVersion);
    } catch (const DataError& error) {
        if (!std::exchange(reported, true)) LogError("No update is demanded: {}", error.what());
        return false;
    }
    void ResetData() override {}

    Notice ShowDialog(const ClientVersionsData&) override {
        return Notice::Update([this] { NavigateToAppStore(); });
    }
    void NavigateToAppStore() const { Desktop::OpenUrl(state.data->storeUrl); }

    mutable bool reported = false;
};

class ServerActionHandlerGdprUpdated final : public ServerActionStartDialogHandler<GdprUpdatedData> {
    bool IsActual(const GdprUpdatedData& terms) const override {
        const std::int64_t accepted = AppManager::gdprManager->LastGDPRUpdatedTimestamp();
        return accepted <= 0 || accepted < terms.gdprUpdatedTimestamp;
    }
    void OnInit() override {
        subscriptions += AppManager::gdprManager->GDPRAcceptEvent.Subscribe([this] { CancelAction(); });
    }
    Notice ShowDialog(const GdprUpdatedData& terms) override {
        return AppManager::gdprManager->ShowDialog(terms.gdprUpdatedTimestamp);
    }
};

// The stations of a present, in their order.
struct PresentsState {
    std::vector<PresentData> queue;         // the garden has not been entered yet
    std::vector<PresentData> notConfirmed;  // by the server
    std::vector<PresentData> notTaken;      // by the player, or what the game could not give yet
    OrderedSet<std::string> taken;          // ids, so that a server that repeats itself gives nothing twice
    FIELDS(PresentsState, queue, notConfirmed, notTaken, taken)
};

class ServerActionHandlerPresent final : public AbstractServerActionHandler<PresentData, PresentsState> {
    void OnInit() override {
        PresentsManager& presents = *AppManager::presentsManager;
        subscriptions += presents.PresentConfirmedEvent.Subscribe([this](auto& each) { OnPresentConfirmed(each); });
        subscriptions += presents.PresentTakenEvent.Subscribe([this](auto& each) { OnPresentTaken(each); });
        subscriptions += Game::GameStageController::WorldEnterEvent.Subscribe([this](const auto& stage) {
            if (stage.LevelType() == Game::GameLevelType::Garden && !std::exchange(worldIsLoaded, true)) GiveAll();
        });
    }

    void OnDataReceived(PresentData present) override {
        if (HasPresent(present.presentId)) return;
        state.queue.push_back(std::move(present));
        SaveState();
        if (worldIsLoaded) GiveQueue();
    }

    bool HasPresent(const std::string& id) const {
        for (const auto* list : {&state.queue, &state.notConfirmed, &state.notTaken})
            if (std::ranges::count(*list, id, &PresentData::presentId)) return true;
        return state.taken.Contains(id);
    }

    // What earlier runs have left, once. The server is asked again about what it has not confirmed.
    void GiveAll() {
        AppManager::presentsManager->GivePresents(state.notTaken, false);
        std::ranges::move(std::exchange(state.notConfirmed, {}), std::inserter(state.queue, state.queue.begin()));
        GiveQueue();
    }

    void GiveQueue() {
        if (state.queue.empty()) return;
        const std::vector<PresentData> presents = std::exchange(state.queue, {});
        std::ranges::copy(presents, std::back_inserter(state.notConfirmed));
        SaveState();
        AppManager::presentsManager->GivePresents(presents, true);
    }

    void OnPresentConfirmed(const PresentData& present) {
        Remove(state.notConfirmed, present);
        state.notTaken.push_back(present);
        SaveState();
    }

    void OnPresentTaken(const PresentData& present) {
        Remove(state.notTaken, present);
        if (present.content.IsEmpty()) state.taken.Add(present.presentId);
        else state.notTaken.push_back(present);
        SaveState();
    }

    static void Remove(std::vector<PresentData>& list, const PresentData& present) {
        std::erase_if(list, [&](const PresentData& each) { return each.presentId == present.presentId; });
    }

    bool worldIsLoaded = false;
};

}  // namespace

APP_MODULE(ServerActionsManager, serverActions, connectionStarter, summaryManager, dialogManager)

Routine ServerActionsManager::Init() {
    handlers.push_back(std::make_unique<ServerActionHandlerBan>());
    handlers.push_back(std::make_unique<ServerActionHandlerPresent>());
    handlers.push_back(std::make_unique<ServerActionHandlerClientVersions>());
    handlers.push_back(std::make_unique<ServerActionHandlerGdprUpdated>());
    for (const auto& handler : handlers) co_await handler->Init(AppManager::summaryManager);
    ReportUnknownActions();
    untilDestroyed += AppManager::summaryManager->SummaryReceivedEvent.Subscribe([this] { ReportUnknownActions(); });

    while (true) {
        for (const auto& handler : handlers) handler->WhileLoading();
        if (!HandlersBlockLoading()) break;
        co_await NextFrame();
    }
    isInitialized = true;
}

bool ServerActionsManager::HandlersBlockLoading() const {
    return std::ranges::any_of(handlers, &IServerActionHandler::BlockLoading);
}

void ServerActionsManager::ReportUnknownActions() const {
    const BaseSummary* summary = AppManager::summaryManager->GetSummary();
    if (!summary) return;
    std::vector<std::string_view> unknown;
    for (const auto [name, block] : summary->GetActions())
        if (!std::ranges::count(handlers, name, &IServerActionHandler::DataName)) unknown.push_back(name);
    if (!unknown.empty()) LogWarning("{} server actions are unknown, first '{:.100}'", unknown.size(), unknown[0]);
}

}  // namespace App
