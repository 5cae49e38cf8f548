// How the editor's world travels between the board, the local file and the repository.
#include "app/AppManager.h"
#include "app/ScreenlockManager.h"
#include "editor/repository/LevelEditorAssetExplorer.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/data/Text.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "framework/persistence/SaveTools.h"
#include "game/data/DataLimits.h"
#include "game/stage/EnvironmentView.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using namespace Orvalib;
using App::AppManager;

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

// The editor does not list what lies in folders, and in the tables a comma or a "#" ends a name.
bool IsFileName(const std::string& name) { return name.find_first_of("/,#") == name.npos; }
constexpr const char* noSuchNames = "A name can not contain \"/\", \",\" or \"#\"";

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

// As Git names the content of a file.
std::string IdOf(const std::string& text) { return ToHex(Sha1(fmt::format("blob {}{}{}", text.size(), '\0', text))); }

GameWorldConfig ReadWorld(const std::string& text, const std::string& name) {
    GameWorldConfig world;
    ReadJson(world, text, name);
    DataLimits::CheckPlaces(world);
    return world;
}

constexpr const char* versionStays = "Your version stays in the list \"Put aside\".";

// The end of a sentence about a file that is gone or has changed. It names the one that holds what the work began with.
std::string NewHomeOf(const FileInfo& work, const std::vector<FileInfo>& listed) {
    const auto home = std::ranges::find(listed, work.id, &FileInfo::id);
    return home == listed.end() ? "" : fmt::format(", and {} holds what you began with", home->ToString());
}

struct Download {
    FileInfo file;
    std::string text;
    GameWorldConfig world;
};

// A record's id names the content at the time of its listing, so the file is looked up anew. The branch is read first:
// the commit that is noted is then never newer than the content.
RoutineOf<std::optional<Download>> Pull(GitLabConnection* repository, FileInfo file) {
    const std::optional<BranchInfo> branch = co_await repository->LoadBranch(file.branch);
    if (!branch) co_return std::nullopt;
    const std::vector<FileInfo> listed = co_await repository->LoadFiles(*branch, LevelEditorAssetExplorer::FilesFilter);
    if (!repository->LastError().empty()) co_return std::nullopt;
    LevelEditorAssetExplorer::Current().OnFilesLoaded(branch->name, listed, true);
    const auto found = std::ranges::find(listed, file.name, &FileInfo::name);
    if (found == listed.end()) co_return std::nullopt;
    Download download{*found};
    const std::optional<std::string> text = co_await repository->PullFileData(download.file);
    if (!text) co_return std::nullopt;
    download.text = *text;
    download.world = ReadWorld(download.text, file.name);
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

// The record of changes is written before them, and that of none after: wherever this ends, changes that are not pushed
// never count as pushed.
void LevelEditorController::Save() try {
    if (isRepaired) {
        if (const std::optional<GameWorldConfig> original = ReadLocalWorld())
            LocalCopies::PutAside(FileSelected() ? currentFileInfo->name : "a lost file", *original);
        SetDirty();
    }
    if (FileSelected() && currentFileInfo->changed) JsonSaveTool::Save(*currentFileInfo, FileInfoKey);
    world.initialState.camera = cameraState;
    JsonSaveTool::Save(GetCurrentWorldCopy(), AssetKey);
    if (FileSelected()) {
        JsonSaveTool::Save(*currentFileInfo, FileInfoKey);
        LocalCopies::Remove(*currentFileInfo);
    }
    isDirty = isRepaired = false;
    trouble.clear();
} catch (const std::system_error& error) {
    trouble = fmt::format("The world was not saved: {}", error.what());
    throw;
}

// What is on the board is the branch's version.
void LevelEditorController::CountAsPushed() {
    currentFileInfo->changed = false;
    pushedWorld = history.CurrentMemento().state.world;
    JsonSaveTool::Save(*currentFileInfo, FileInfoKey);
}

bool LevelEditorController::ShowVersion(std::string_view what, const std::string& text) try {
    GameWorldConfig version = ReadWorld(text, currentFileInfo->name);
    if (!FilePushed()) LocalCopies::PutAside(currentFileInfo->name, GetCurrentWorldCopy());
    trouble.clear();
    ReplaceWorld(std::move(version), fmt::format("This is {}.", what));
    return true;
} catch (const DataError& error) {
    trouble = fmt::format("It can not be shown: {}", error.what());
    return false;
}

// The local world is opened first in any case, so that it is there when a pull is declined or fails.
Routine LevelEditorController::OpenLastFile() {
    currentFileInfo = ReadLocalFile<FileInfo>(FileInfoKey);
    // Records of older editors do not name it.
    if (FileSelected() && currentFileInfo->origin.empty()) currentFileInfo->origin = repository.Origin();
    CloseForeignFile();
    if (FileSelected() || FileTools::HasFile(AssetKey)) LoadWorldFromLocal();
    if (!FileSelected()) co_return;
    co_await OfferUnsavedChanges();
    co_await OfferPull();
}

void LevelEditorController::LoadWorldFromLocal() {
    std::optional<GameWorldConfig> local = ReadLocalWorld();
    if (!local) {
        trouble = "The local world could not be read, and is kept aside. Load the file to fetch it again.";
        if (FileSelected()) currentFileInfo->changed = false;  // or a push would offer to empty it in the repository
    }
    ImportWorld(local ? std::move(*local) : GameWorldConfig());
}

Routine LevelEditorController::OfferUnsavedChanges() {
    std::optional<LocalCopy> copy = LocalCopies::Find(*currentFileInfo);
    if (!copy || !copy->unsaved) co_return;
    const std::string question = fmt::format(
        "The editor ended before your last changes to {} were saved. Do you want them back?", currentFileInfo->name);
    if (co_await ShowConfirmationDialog(question)) ReplaceWorld(std::move(copy->world));
    else LocalCopies::PutAside(*currentFileInfo);
}

// ---- Pulling and pushing ----

// The work on the open file goes on from this version, which the designer knows.
void LevelEditorController::BuildOn(const FileInfo& version) {
    currentFileInfo->id = version.id;
    currentFileInfo->commitId = version.commitId;
    pushedWorld.reset();
    JsonSaveTool::Save(*currentFileInfo, FileInfoKey);
}

RoutineOf<std::optional<LevelEditorController::TheirVersion>> LevelEditorController::LookUpOpenFile() {
    const DarkLock lock(locker, "LoadBranch");
    const std::optional<FileVersion> theirs = co_await repository.LoadFile(*currentFileInfo);
    if (theirs && theirs->file.id == currentFileInfo->id) co_return TheirVersion{*theirs};
    // An earlier push has arrived, but its answer has not.
    if (theirs && theirs->file.id == currentFileInfo->sent) {
        BuildOn(theirs->file);
        co_return TheirVersion{*theirs};
    }
    const std::string refusal = repository.TakeError();
    const std::vector<FileInfo> listed = co_await repository.LoadFiles({currentFileInfo->branch});
    if (!repository.LastError().empty()) co_return std::nullopt;
    if (!theirs && std::ranges::count(listed, currentFileInfo->name, &FileInfo::name) > 0) throw DataError(refusal);
    co_return TheirVersion{theirs.value_or(FileVersion()), NewHomeOf(*currentFileInfo, listed)};
}

// Whoever has declined a version is not asked again after each test play.
RoutineOf<bool> LevelEditorController::NeedPullOnLoad() {
    const auto theirs = co_await Try("Reading the branch", LookUpOpenFile());
    if (!theirs || theirs->file.id == currentFileInfo->id) co_return false;
    if (theirs->file.id.empty()) {
        currentFileInfo->changed = true;
        pushedWorld.reset();
        trouble = fmt::format("{} is gone from the branch{}. A push creates it again.", currentFileInfo->name,
                              theirs->newHome);
        co_return false;
    }
    std::string& declined = LevelEditorAssetExplorer::Current().declinedVersion;
    if (theirs->file.id == declined) co_return false;
    const bool pulls =
        co_await ShowConfirmationDialog(fmt::format("The remote branch is ahead{}. Do you want to pull the file? {}",
                                                    theirs->newHome, FilePushed() ? "" : versionStays));
    if (!pulls) declined = theirs->file.id;
    co_return pulls;
}

// Whoever comes back to a file hears if somebody else has changed it.
Routine LevelEditorController::OfferPull() {
    const std::string localTrouble = trouble;
    // Not awaited, or the editor would stay locked when the disk refuses the file.
    if (co_await NeedPullOnLoad()) StartRoutine(LoadWorldFromRemote(*currentFileInfo, true));
    else if (!localTrouble.empty()) trouble = localTrouble;
}

// Leaves the open file so that loading it again brings back what was saved last.
void LevelEditorController::KeepLocalCopy() try {
    if (isDirty) Save();
    std::optional<GameWorldConfig> saved = ReadLocalWorld();
    if (!saved) return;
    if (!FileSelected()) LocalCopies::PutAside("a lost file", *saved);
    else if (currentFileInfo->changed) LocalCopies::Keep({*currentFileInfo, std::move(*saved)});
    else LocalCopies::PutAside(*currentFileInfo);  // older editors left a copy there
} catch (const std::system_error& error) {
    trouble = fmt::format("The open file stays, for its changes cannot be kept: {}", error.what());
    throw;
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

// Work belongs to its file's name in its branch.
void LevelEditorController::FindWork() {
    LevelEditorAssetExplorer& explorer = LevelEditorAssetExplorer::Current();
    explorer.work.clear();
    std::string news;
    for (const LocalCopy& copy : LocalCopies::In(repository.Origin())) {
        if (copy.file.IsEqual(currentFileInfo) || !explorer.HasLost(copy.file)) {
            explorer.work.insert(copy.file.ToString());
            continue;
        }
        LocalCopies::PutAside(copy.file);
        news += fmt::format("{} is no longer listed{}. ", copy.file.ToString(), NewHomeOf(copy.file, explorer.files));
    }
    if (!news.empty()) trouble += (trouble.empty() ? "" : "\n") + news + versionStays;
}

Routine LevelEditorController::LoadWorldFromRemote(FileInfo file, bool dropsChanges) {
    std::optional<Download> download;
    {
        const DarkLock lock(locker, "FileLoading");
        download = co_await Try("Loading " + file.name, Pull(&repository, file));
    }
    if (!download) co_return FindWork();  // the file may be gone
    KeepLocalCopy();
    if (dropsChanges) LocalCopies::PutAside(download->file);
    std::optional<LocalCopy> work = LocalCopies::Find(download->file);
    if (work) {
        SwitchToFile(work->file, WriteJson(work->world));
        ImportWorld(std::move(work->world));
    } else {
        SwitchToFile(download->file, download->text);
        ImportWorld(std::move(download->world));
    }
    if (work) co_await OfferPull();
    FindWork();
}

Routine LevelEditorController::Reset() {
    if (!FilePushed() && !co_await ShowConfirmationDialog(fmt::format(
                             "{} is fetched anew. {} Are you sure to continue?", currentFileInfo->name, versionStays)))
        co_return;
    co_await LoadWorldFromRemote(currentFileInfo.value(), true);
}

// Only what somebody else has made of this file is worth a question, and each version only one. It is put aside, for a
// push replaces it, or will do so once the designer has looked at it. If another file holds what the work began with,
// this one may be another level by now, and then nobody replaces it unseen.
RoutineOf<bool> LevelEditorController::GetPushPermission(TheirVersion theirs) {
    if (theirs.file.id == currentFileInfo->id) co_return true;
    const std::string name = currentFileInfo->name;
    if (theirs.file.id.empty())
        co_return co_await ShowConfirmationDialog(
            fmt::format("{} is gone from the branch{}. Do you want to create it again?", name, theirs.newHome));
    std::string doubt = "Are you sure to overwrite the data?";
    if (!theirs.newHome.empty())
        doubt = fmt::format("{} may be another level now, so look at it before you overwrite it.", name);
    bool looks = false;
    UI::AlertDialogData question{
        .title = "Warning",
        .text = fmt::format("There are changes in the branch since the level was loaded{}. {} What is replaced stays "
                            "in the list \"Put aside\".",
                            theirs.newHome, doubt),
        .showCancelButton = true,
        .cancelLabel = "Look first",
        .hideOkButton = !theirs.newHome.empty(),
        .cancelCallback = [&] { looks = true; }};
    const auto overwrites = co_await AppManager::dialogManager->Ask<UI::AlertDialog>(std::move(question), UI::Above);
    if (!looks && overwrites != true) co_return false;
    LocalCopies::PutAside(std::filesystem::path(name).stem().string() + " theirs", theirs.text);
    BuildOn(theirs.file);
    if (!looks) co_return true;
    if (!ShowVersion("the branch's version" + theirs.newHome, theirs.text)) co_return false;
    Save();
    CountAsPushed();
    co_return false;
}

Routine LevelEditorController::Push() {
    if (!FileSelected()) co_return LogError("No write file selected");
    CloseForeignFile();  // the disk may have refused that when the repository changed
    if (!FileSelected()) co_return;
    const auto theirs = co_await Try("The push", LookUpOpenFile());
    if (!theirs || !co_await GetPushPermission(*theirs)) co_return;
    const std::string text = BreakIntoLines(WriteJson(GetCurrentWorldCopy()));
    currentFileInfo->sent = IdOf(text);
    Save();
    const DarkLock lock(locker, "PushLevel");
    currentFileInfo->commitId = theirs->file.commitId;
    const bool isGone = theirs->file.id.empty();
    const auto pushed =
        co_await Try("The push", isGone ? repository.CreateFile(currentFileInfo->name, {currentFileInfo->branch}, text)
                                        : repository.PushFile(*currentFileInfo, text));
    if (!pushed) co_return;
    currentFileInfo = pushed;
    currentFileInfo->id = IdOf(text);
    CountAsPushed();
}

// ---- Other files ----

Routine LevelEditorController::CreateNewFile(std::string fileName, BranchInfo branch) {
    if (!IsFileName(fileName)) {
        co_await Refuse(noSuchNames);
        co_return;
    }
    // The board goes into the new file, but quests and bounds do not.
    if (!fileName.ends_with(fileExtension)) fileName += fileExtension;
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
        CountAsPushed();
    }
}

RoutineOf<bool> LevelEditorController::DeleteFile(FileInfo file) {
    if (file.IsEqual(currentFileInfo)) co_return co_await Refuse("Can not delete currently open file");
    const std::string question =
        fmt::format("Deleting level <color=#555555>{}</color> from repository. Are you sure?", file.name);
    if (!co_await ShowConfirmationDialog(question)) co_return false;
    {
        const Lock lock(locker, "Deleting file from repository", AllHUD);
        const auto theirs = co_await Try("Deleting " + file.name, repository.LoadFile(file));
        if (!theirs) co_return false;
        if (theirs->file.id != file.id) {
            trouble =
                fmt::format("{} has changed in the branch, and was not deleted. Refresh the list first.", file.name);
            co_return false;
        }
        file = theirs->file;
        LocalCopies::PutAside(file.name, theirs->text);
        if (!co_await Try("Deleting " + file.name, repository.DeleteFile(file))) co_return false;
    }
    LocalCopies::PutAside(file);
    co_return true;
}

RoutineOf<bool> LevelEditorController::RenameFile(FileInfo file, std::string newName) {
    if (file.IsEqual(currentFileInfo)) co_return co_await Refuse("Can not rename currently open file");
    if (!IsFileName(newName)) co_return co_await Refuse(noSuchNames);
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
    co_return true;
}

}  // namespace Editor
