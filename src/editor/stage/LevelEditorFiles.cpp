// How the editor's world travels between the board, the local file and the repository.
#include "app/AppManager.h"
#include "app/EditorLaunch.h"
#include "app/ScreenlockManager.h"
#include "editor/repository/LevelEditorAssetExplorer.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/data/Text.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "engine/device/Keyring.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/SaveTools.h"
#include "game/data/DataLimits.h"
#include "game/worlds/EnvironmentView.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using namespace Orvalib;
using App::AppManager;
using App::EditorLaunch;

namespace Editor {
namespace {

using Lock = LevelEditorScreenLocker::Lock;
using enum LevelEditorScreenLocker::Level;

RoutineOf<bool> ShowWarningDialog(std::string text, bool closeButton, bool cancelButton) {
    UI::AlertDialogData alert{.title = "Warning",
                              .text = std::move(text),
                              .showCancelButton = cancelButton,
                              .cancelLabel = "Cancel",
                              .hideCloseButton = !closeButton};
    co_return co_await AppManager::dialogManager->Ask<UI::AlertDialog>(std::move(alert), UI::Above) == true;
}

RoutineOf<bool> ShowConfirmationDialog(std::string text) { return ShowWarningDialog(std::move(text), false, true); }

RoutineOf<bool> Refuse(std::string text) {
    co_await ShowWarningDialog(std::move(text), true, false);
    co_return false;
}

// The listing leaves out what lies in folders, so the editor would never find such a file again.
bool NamesFolder(const std::string& fileName) { return fileName.find('/') != fileName.npos; }
constexpr const char* noFolders = "A name can not contain \"/\": the editor does not open files in folders";

// Darkens the screen for a request.
struct DarkLock {
    DarkLock(LevelEditorScreenLocker& locker, std::string_view name)
        : lock(locker, name, AllHUD), dark(AppManager::screenlocker->Hold(&lock, App::ScreenLockType::dark)) {}
    Lock lock;
    Contribution dark;
};

// None for a file that is missing or damaged; a damaged one is kept aside.
template <class T>
std::optional<T> ReadLocalFile(const char* key, void (*check)(const T&) = nullptr) {
    if (!FileTools::HasFile(key)) return {};
    const std::string text = ReadFile(FileTools::FilePath(key));
    try {
        T value;
        ReadJson(value, text, key);
        if (check) check(value);
        return value;
    } catch (const DataError& error) {
        LogError("{}", error.what());
        DataFolder::KeepAside(key, text);
        return {};
    }
}

std::optional<GameWorldConfig> ReadLocalWorld() {
    return ReadLocalFile<GameWorldConfig>(LevelEditorController::AssetKey, DataLimits::CheckPlaces);
}

// The keyring has a token for each server. One that was typed before a server was named waits under the bare key.
std::string TokenKeyOf(const std::string& server) {
    const std::string key = LevelEditorController::LevelEditorTokenKey;
    return server == EditorLaunch::Current().server ? key : key + ' ' + server;
}

// No server ever gets another's token. The one that waits goes to the first server that is named after it.
std::string TakeTokenFor(const std::string& server) {
    const EditorLaunch& local = EditorLaunch::Current();
    if (server == local.server) return local.token;
    if (const std::string waiting = Keyring::Get(TokenKeyOf(local.server)); !waiting.empty()) {
        Keyring::Set(TokenKeyOf(server), waiting);
        Keyring::Set(TokenKeyOf(local.server), "");
    }
    return Keyring::Get(TokenKeyOf(server));
}

// As Git names the content of a file.
std::string IdOf(const std::string& text) { return ToHex(Sha1(fmt::format("blob {}{}{}", text.size(), '\0', text))); }

struct Download {
    // The commit is still the one that the changes are based on if somebody else has changed the file since then.
    void TakeChangesOf(LocalCopy copy) {
        if (copy.file.id != file.id) file = std::move(copy.file);
        file.changed = true;
        text = WriteJson(copy.world);
        world = std::move(copy.world);
    }

    FileInfo file;
    std::string text;
    GameWorldConfig world;
    std::vector<FileInfo> listed;  // all files of its branch; none if the listing broke off
};

// A record's id names the content at the time of its listing, so the file is looked up anew. The branch is read first:
// the commit that is noted is then never newer than the content.
RoutineOf<std::optional<Download>> Pull(GitLabConnection* repository, FileInfo file) {
    const std::optional<BranchInfo> branch = co_await repository->LoadBranch(file.branch);
    if (!branch) co_return std::nullopt;
    std::vector<FileInfo> listed = co_await repository->LoadFiles(*branch);
    const auto found = std::ranges::find(listed, file.name, &FileInfo::name);
    if (found == listed.end()) co_return std::nullopt;
    Download download{.file = *found};
    if (repository->LastError().empty()) download.listed = std::move(listed);
    const std::optional<std::string> text = co_await repository->PullFileData(download.file);
    if (!text) co_return std::nullopt;
    download.text = *text;
    ReadJson(download.world, download.text, file.name);
    DataLimits::CheckPlaces(download.world);
    co_return download;
}

}  // namespace

template <class T>
RoutineOf<T> LevelEditorController::Try(std::string what, RoutineOf<T> request) {
    trouble.clear();
    std::string reason;
    try {
        T result = co_await request;
        if (result) co_return result;
        reason = repository.TakeError();
        if (reason.empty()) reason = "the branch has no such file";
    } catch (const DataError& error) {
        reason = error.what();
        LogError("GIT ERROR: {}", reason);
    }
    trouble = fmt::format("{} has failed: {}", what, reason);
    co_return T{};
}

// ---- The local file ----

// The record goes first: wherever this ends, changes that are not pushed never count as pushed.
void LevelEditorController::Save() try {
    if (isRepaired) {
        if (const std::optional<GameWorldConfig> original = ReadLocalWorld())
            LocalCopies::PutAside(FileSelected() ? currentFileInfo->name : "a lost file", *original);
        SetDirty();
    }
    if (FileSelected()) JsonSaveTool::Save(*currentFileInfo, FileInfoKey);
    world.initialState.camera = cameraState;
    JsonSaveTool::Save(GetCurrentWorldCopy(), AssetKey);
    isDirty = isRepaired = false;
    trouble.clear();
} catch (const std::system_error& error) {
    trouble = fmt::format("The world was not saved: {}", error.what());
    throw;
}

void LevelEditorController::SaveCurrentFileInfo() {
    currentFileInfo->changed = false;
    JsonSaveTool::Save(*currentFileInfo, FileInfoKey);
}

// ---- Logging in ----

void LevelEditorController::LogIn() {
    Preferences& preferences = Preferences::Current();
    if (preferences.HasKey(LevelEditorTokenKey)) {
        Keyring::Set(LevelEditorTokenKey, preferences.GetString(LevelEditorTokenKey));
        preferences.DeleteKey(LevelEditorTokenKey);
    }
    const EditorLaunch& local = EditorLaunch::Current();
    repository.Server = preferences.GetString(LevelEditorServerKey, local.server);
    repository.Project = preferences.GetInt(LevelEditorProjectIdKey, repository.Project);
    noTargetFile.emplace(locker, "No target file", EditorHUD);

    repository.Token = TakeTokenFor(repository.Server);
    if (repository.Token.empty())
        RequestTokenEvent.Raise([this](std::string token) { StartRoutine(OnTokenGot(token)); });
    else StartRoutine(OnTokenGot(repository.Token));
}

void LevelEditorController::UpdateGitToken(const std::string& token) {
    repository.Token = Trim(token);
    Keyring::Set(TokenKeyOf(repository.Server), repository.Token);
    LevelEditorAssetExplorer::Current().outdated = true;
}

void LevelEditorController::UpdateGitServer(std::string server) {
    server = Trim(server);
    while (server.ends_with('/')) server.pop_back();
    // Without a scheme the request would go by http, and the token in the clear.
    if (!server.empty() && server.find("://") == server.npos) server.insert(0, "https://");
    const EditorLaunch& local = EditorLaunch::Current();
    const bool isLocal = server.empty() || server == local.server;
    if (isLocal) Preferences::Current().DeleteKey(LevelEditorServerKey);
    else Preferences::Current().SetString(LevelEditorServerKey, server);
    repository.Server = isLocal ? local.server : server;
    repository.Token = TakeTokenFor(repository.Server);
    LevelEditorAssetExplorer::Current().outdated = true;
    CloseForeignFile();
}

void LevelEditorController::UpdateGitProjectID(int id) {
    Preferences::Current().SetInt(LevelEditorProjectIdKey, repository.Project = id);
    LevelEditorAssetExplorer::Current().outdated = true;
    CloseForeignFile();
}

// The local world is opened first in any case, so that it is there when a pull is declined or fails.
Routine LevelEditorController::OnTokenGot(std::string token) {
    if (token != repository.Token) UpdateGitToken(token);
    co_await Until(IsWorldActive);
    currentFileInfo = ReadLocalFile<FileInfo>(FileInfoKey);
    // Records of older editors do not name it.
    if (FileSelected() && currentFileInfo->origin.empty()) currentFileInfo->origin = repository.Origin();
    CloseForeignFile();
    if (FileSelected() || FileTools::HasFile(AssetKey)) LoadWorldFromLocal();
    if (FileSelected()) {
        const std::string localTrouble = trouble;
        // Not awaited, or the editor would stay locked when the disk refuses the file.
        if (co_await NeedPullOnLoad()) StartRoutine(Reset());
        else if (!localTrouble.empty()) trouble = localTrouble;
    }
    isInitialized = true;
    InitializationCompleteEvent.Raise();
}

void LevelEditorController::LoadWorldFromLocal() {
    std::optional<GameWorldConfig> local = ReadLocalWorld();
    if (!local) {
        trouble = "The local world could not be read, and is kept aside. Load the file to fetch it again.";
        if (FileSelected()) currentFileInfo->changed = false;  // or a push would offer to empty it in the repository
    }
    ImportWorld(local ? std::move(*local) : GameWorldConfig());
}

// ---- Pulling and pushing ----

RoutineOf<bool> LevelEditorController::NeedPullOnLoad() {
    std::optional<BranchInfo> branch;
    {
        const Lock lock(locker, "CheckOnLoad", AllHUD);
        branch = co_await Try("Reading the branch", repository.LoadBranch(currentFileInfo->branch));
    }
    if (!branch || branch->LastCommit() == currentFileInfo->commitId) co_return false;
    co_return co_await ShowConfirmationDialog("The remote branch is ahead. Do you want to pull the file?");
}

// Leaves the open file so that loading it again brings back what was saved last.
void LevelEditorController::KeepLocalCopy() {
    if (isDirty) Save();
    std::optional<GameWorldConfig> saved = ReadLocalWorld();
    if (!saved) return;
    if (!FileSelected()) LocalCopies::PutAside("a lost file", *saved);
    else if (!currentFileInfo->changed) LocalCopies::Remove(*currentFileInfo);
    else LocalCopies::Keep({*currentFileInfo, std::move(*saved)});
}

// A file of another server or project is left as it is, or a push would carry it into this one. The board stays, so
// that a new file can begin with it.
void LevelEditorController::CloseForeignFile() {
    if (!FileSelected() || currentFileInfo->origin == repository.Origin()) return;
    KeepLocalCopy();
    FileTools::RemoveFile(FileInfoKey);
    FileTools::RemoveFile(AssetKey);
    currentFileInfo.reset();
    isWorldLoaded = isRepaired = false;
    history.Clear();
    noTargetFile.emplace(locker, "No target file", EditorHUD);
}

// Wherever the program ends in between, the record never names a file whose world is another's.
void LevelEditorController::SwitchToFile(FileInfo file, const std::string& text) {
    FileTools::RemoveFile(FileInfoKey);
    try {
        FileTools::Write(text, AssetKey);
    } catch (const std::system_error& error) {
        trouble = fmt::format("{} was not opened: {}", file.name, error.what());
        if (currentFileInfo) JsonSaveTool::Save(*currentFileInfo, FileInfoKey);
        throw;
    }
    JsonSaveTool::Save(file, FileInfoKey);
    currentFileInfo = std::move(file);
    isDirty = isRepaired = false;
}

Routine LevelEditorController::LoadWorldFromRemote(FileInfo file, bool dropsChanges) {
    const DarkLock lock(locker, "FileLoading");
    std::optional<Download> download = co_await Try("Loading " + file.name, Pull(&repository, file));
    if (!download) co_return;
    KeepLocalCopy();
    if (const auto lost = LocalCopies::Follow(download->listed); !lost.empty())
        trouble =
            fmt::format("{} is gone from the branch. The log says where your changes are kept.", fmt::join(lost, ", "));
    if (dropsChanges) LocalCopies::PutAside(download->file);
    if (std::optional<LocalCopy> copy = LocalCopies::Find(download->file)) download->TakeChangesOf(std::move(*copy));
    SwitchToFile(download->file, download->text);
    ImportWorld(std::move(download->world));
}

Routine LevelEditorController::Reset() {
    if (!FilePushed() && !co_await ShowConfirmationDialog("Not saved changes will be lost. Are you sure to continue?"))
        co_return;
    co_await LoadWorldFromRemote(currentFileInfo.value(), true);
}

// Without the branch nobody knows what the push would overwrite.
RoutineOf<bool> LevelEditorController::GetPushPermission() {
    std::optional<BranchInfo> branch;
    {
        const DarkLock lock(locker, "LoadBranch");
        branch = co_await Try("The push", repository.LoadBranch(currentFileInfo->branch));
    }
    if (!branch || branch->LastCommit() == currentFileInfo->commitId) co_return branch.has_value();
    co_return co_await ShowConfirmationDialog(
        "There are changes in the branch since the level was loaded. Are you sure to overwrite the data?");
}

Routine LevelEditorController::Push() {
    if (!FileSelected()) co_return LogError("No write file selected");
    CloseForeignFile();  // the disk may have refused that when the repository changed
    if (!FileSelected() || !co_await GetPushPermission()) co_return;
    Save();
    const DarkLock lock(locker, "PushLevel");
    const std::string text = BreakIntoLines(WriteJson(GetCurrentWorldCopy()));
    const auto pushed = co_await Try("The push", repository.PushFile(*currentFileInfo, text));
    if (!pushed) co_return;
    currentFileInfo = pushed;
    currentFileInfo->id = IdOf(text);
    SaveCurrentFileInfo();
}

// ---- Other files ----

Routine LevelEditorController::CreateNewFile(std::string fileName, BranchInfo branch) {
    if (NamesFolder(fileName)) {
        co_await Refuse(noFolders);
        co_return;
    }
    // The board goes into the new file, but quests and bounds do not.
    fileName += fileExtension;
    GameWorldConfig fresh{.environment = environment->GetState(), .initialState = ReadBoard()};
    const std::string text = BreakIntoLines(WriteJson(fresh));
    const Lock lock(locker, "file creation", AllHUD);
    auto created = co_await Try("Creating " + fileName, repository.CreateFile(fileName, branch, text));
    if (!created) co_return;
    created->id = IdOf(text);
    KeepLocalCopy();
    LocalCopies::PutAside(*created);  // of an older file with this name
    SwitchToFile(*created, text);
    if (!isWorldLoaded) {
        ImportWorld(std::move(fresh));
    } else {
        Draw(std::move(fresh));
        history.FixMemento();
    }
    co_await LevelEditorAssetExplorer::Current().SelectBranch(&repository, branch);
}

RoutineOf<bool> LevelEditorController::DeleteFile(FileInfo file) {
    if (file.IsEqual(currentFileInfo)) co_return co_await Refuse("Can not delete currently open file");
    if (!co_await ShowConfirmationDialog("Deleting level from repository. Are you sure?")) co_return false;
    {
        const Lock lock(locker, "Deleting file from repository", AllHUD);
        if (!co_await Try("Deleting " + file.name, repository.DeleteFile(file))) co_return false;
    }
    LocalCopies::PutAside(file);
    if (FileSelected()) co_await LoadWorldFromRemote(*currentFileInfo);
    co_return true;
}

RoutineOf<bool> LevelEditorController::RenameFile(FileInfo file, std::string newName) {
    if (file.IsEqual(currentFileInfo)) co_return co_await Refuse("Can not rename currently open file");
    if (NamesFolder(newName)) co_return co_await Refuse(noFolders);
    if (std::ranges::count(LevelEditorAssetExplorer::Current().files, newName, &FileInfo::name) > 0)
        co_return co_await Refuse("That name already using");
    const std::string question = fmt::format(
        "Renaming level <color=#555555>{}</color> to <color=#005500>{}</color> from repository. Are you sure?",
        file.name, newName);
    if (!co_await ShowConfirmationDialog(question)) co_return false;
    {
        const Lock lock(locker, "Renaming file from repository", AllHUD);
        if (!co_await Try("Renaming " + file.name, repository.RenameFile(file, newName))) co_return false;
    }
    LocalCopies::Rename(file, newName);
    if (FileSelected()) co_await LoadWorldFromRemote(*currentFileInfo);
    co_return true;
}

}  // namespace Editor
