#include "app/AppManager.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceIOManager.h"
#include "framework/persistence/SaveFileHandler.h"
#include "game/player/ProfileManager.h"
#include "levels/LevelMapData.h"
#include "tests/driver/Driver.h"

using namespace Orvalib;
using App::AppManager;

namespace {

void Profile(Driver& driver, const Arguments& arguments) {
    if (!AppManager::profile) throw DataError("this scene has no application");
    App::ProfileManager& profile = *AppManager::profile;
    const std::string name = arguments.Get<std::string>(0, "");
    if (name.empty()) return driver.Print("{}", WriteJson(profile.State()));
    const RecordInfo& record = RecordOf<App::Profile>();
    const int place = record.Find(name);
    if (place < 0) throw DataError("the profile has no " + name);
    const FieldInfo& field = record.fields[place];
    if (arguments.words.size() == 1) return driver.Print("{}", WriteJson(*field.type, field.In(&profile.State())));
    ReadText(*field.type, const_cast<void*>(field.In(&profile.State())), arguments.Get(1));
    profile.Save();
    if (name == "LevelsProgress") Game::PassLevels(profile.LevelsProgress());
}

void PrintKeys(Driver& driver) {
    PKey::MergePKeysToStore();
    PKey::Load();  // with those of earlier runs
    for (const PKey::Type type : PKey::GetTypes())
        for (const PKey& key : PKey::GetKeys(type))
            if (Preferences::Current().HasKey(key.id)) driver.Print("{}", key.id);
}

void Slot(Driver& driver, const Arguments& arguments) {
    if (arguments.words.empty()) return PrintKeys(driver);
    driver.Print("{}", SaveFileHandler(arguments.Get(0)).Load().value_or("(empty)"));
}

void Archive(Driver& driver, const Arguments&) {
    const std::filesystem::path path = PersistenceIOManager::CreatePersistenceArchive();
    driver.Print("{}", path.filename().string());
}

void Restore(Driver&, const Arguments& arguments) {
    const std::filesystem::path path = PersistenceIOManager::PersistenceArchivesDirectoryPath() / arguments.Get(0);
    if (!exists(path)) throw DataError("there is no archive " + path.string());
    PersistenceIOManager::SetAutoloadPersistenceArchive(absolute(path));
}

const DriverCommands commands{
    {"profile [MEMBER [VALUE]]", "prints the profile or a member of it, or sets that", Profile},
    {"slot [ID]", "prints what is saved under a key, or all keys", Slot},
    {"archive", "keeps the player's progress in an archive, and prints its name", Archive},
    {"restore NAME", "lets the next start begin with this archive", Restore},
};

}  // namespace
