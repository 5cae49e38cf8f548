#pragma once

#include "editor/repository/LocalCopies.h"
#include "editor/stage/HistoryController.h"
#include "editor/stage/LevelEditorScreenLocker.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/stage/GameStageController.h"

namespace Editor {

// The level editor's stage. It shows one world with the game's own layers, but never lets it run. The world is kept in
// three places: on the board, in a local file (Save), and in a file of the repository (Push). A file that is left with
// changes that are not pushed keeps its local state until somebody comes back to it. Each change that is not saved is
// on the disk too, and is offered at the next start if the program dies.
class LevelEditorController : public Game::GameStageController, private Orvalib::IOriginator<GameWorldMemento> {
public:
    static constexpr const char* fileExtension = ".json";
    static constexpr const char *AssetKey = "LevelEditorAsset", *FileInfoKey = "LevelEditorFile";
    static constexpr const char *LevelEditorTokenKey = "levelEditorGitToken",
                                *LevelEditorServerKey = "LevelEditorServerKey",
                                *LevelEditorProjectIdKey = "LevelEditorProjectIdKey";

    // Throws when the editor is not the current stage.
    static LevelEditorController& Current();

    bool IsInitialized() const { return isInitialized; }
    bool IsWorldLoaded() const { return isWorldLoaded; }
    bool IsDirty() const { return isDirty || isRepaired; }  // the board differs from the local file
    bool FileSelected() const { return currentFileInfo.has_value(); }
    bool FilePushed() const { return !currentFileInfo || !(currentFileInfo->changed || isRepaired); }

    // ---- The world ----

    // Repairs the world, shows it on the board, and begins a new undo history. The local file stays as it is: another
    // build may know what this one had to drop.
    void ImportWorld(Game::GameWorldConfig imported);
    Game::GameWorldConfig GetCurrentWorldCopy() const;
    void OnChange(std::string newNote = {});  // dirty, and one step to undo
    // A file whose world had to be repaired is put aside first.
    void Save();
    void Undo() { history.Undo(); }
    void Redo() { history.Redo(); }
    void TestLevel();
    // Brings another version of the open file onto the board, as one step to undo. What was there is put aside. A text
    // that is no world changes nothing, and gives false.
    bool ShowVersion(std::string_view what, const std::string& text);

    // The world's bounds, camera and quests, edited in place. Everything else lives on the board.
    Game::GameWorldConfig world;
    Game::CameraState cameraState;  // as typed; the world takes it with the next change or save
    HistoryController history{*this};

    Event<> WorldUnloadEvent, BeforeWorldDrawEvent, WorldDrawEvent, WorldImportEvent;  // in this order

    // ---- The repository (LevelEditorLogin.cpp) ----

    void UpdateGitToken(const std::string& token);
    // These two close the open file when they name another server or project.
    void UpdateGitServer(std::string server);  // empty: the local backend
    void UpdateGitProjectID(int id);

    // ---- Its files (LevelEditorFiles.cpp) ----

    // As it was left here, or else as the repository has it. Changes that are dropped are put aside.
    Routine LoadWorldFromRemote(FileInfo file, bool dropsChanges = false);
    // Asks first if that replaces what somebody else has made of the file.
    Routine Push();
    // Fetches the open file anew. It asks the user first if that replaces changes that are not pushed.
    Routine Reset();
    // The new file holds what is on the board, but not the current bounds and quests.
    Routine CreateNewFile(std::string fileName, BranchInfo branch);
    RoutineOf<bool> DeleteFile(FileInfo file);
    RoutineOf<bool> RenameFile(FileInfo file, std::string newName);
    // Finds out on which files work was left. What the lists have no more is put aside, and `trouble` says so.
    void FindWork();

    GitLabConnection repository;
    std::optional<FileInfo> currentFileInfo;
    LevelEditorScreenLocker locker;
    std::string trouble;  // what went wrong last, until the next operation begins
    std::string note;     // about the world on the board; it comes and goes with that, also by Undo and Redo

    // Raised when no token is stored. The listener asks the user, and hands the answer to the callback.
    Event<std::function<void(std::string)>> RequestTokenEvent;
    Event<> InitializationCompleteEvent;

    Game::GameLevelType LevelType() const override { return Game::GameLevelType::Editor; }
    bool SupportsScenarios() const override { return false; }
    void OnUpdate() override;

    float velocity = 0.1f;  // of panning with the keys
    FIELDS(LevelEditorController, velocity)

private:
    Plan Prepare() override;
    bool Playable() const override { return false; }
    bool IsPersistenceSavingEnabled() const override { return false; }
    GameWorldMemento CreateMemento() const override;
    void SetMemento(const GameWorldMemento& memento) override;

    void Draw(Game::GameWorldConfig drawn);
    Game::GameWorldState ReadBoard() const;
    void SetDirty();
    void UpdateLevelId();
    void CountAsPushed();
    bool Repair(Game::GameWorldConfig& damaged);  // whether it had parts that cannot be shown
    void ReplaceWorld(Game::GameWorldConfig other, std::string about = {});

    void LogIn();
    Routine OnTokenGot(std::string token);
    Routine OpenLastFile();
    void LoadWorldFromLocal();
    Routine OfferUnsavedChanges();
    Routine OfferPull();
    void BuildOn(const FileInfo& version);
    // The open file as its branch has it now; without an id when it is gone from there.
    struct TheirVersion : FileVersion {
        std::string newHome;  // the end of a sentence, if another file holds what the work began with
    };
    RoutineOf<std::optional<TheirVersion>> LookUpOpenFile();
    RoutineOf<bool> NeedPullOnLoad();
    RoutineOf<bool> GetPushPermission(TheirVersion theirs);
    void KeepLocalCopy();
    void CloseForeignFile();
    void SwitchToFile(FileInfo file, const std::string& text);
    // Runs the request and returns its result. When it fails, `trouble` says why.
    template <class T>
    RoutineOf<T> Try(std::string what, RoutineOf<T> request);

    Game::GameLevelConfig stage;
    std::optional<LevelEditorScreenLocker::Lock> noTargetFile;
    std::shared_ptr<const Game::GameWorldConfig> pushedWorld;  // the snapshot that is in the branch too, or none
    bool isInitialized = false, isWorldLoaded = false;
    bool isDirty = false;     // the designer has made changes that are not saved
    bool isRepaired = false;  // the local file has parts that the board lacks
};

}  // namespace Editor
