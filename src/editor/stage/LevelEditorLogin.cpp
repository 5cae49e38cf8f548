// Which repository the editor works with, and by which token.
#include "app/EditorLaunch.h"
#include "editor/repository/LevelEditorAssetExplorer.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/data/Text.h"
#include "engine/device/Keyring.h"
#include "engine/device/Preferences.h"

using App::EditorLaunch;

namespace Editor {
namespace {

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

}  // namespace

void LevelEditorController::LogIn() {
    Preferences& preferences = Preferences::Current();
    if (preferences.HasKey(LevelEditorTokenKey)) {
        Keyring::Set(LevelEditorTokenKey, preferences.GetString(LevelEditorTokenKey));
        preferences.DeleteKey(LevelEditorTokenKey);
    }
    const EditorLaunch& local = EditorLaunch::Current();
    repository.Server = preferences.GetString(LevelEditorServerKey, local.server);
    repository.Project = preferences.GetInt(LevelEditorProjectIdKey, repository.Project);
    noTargetFile.emplace(locker, "No target file", LevelEditorScreenLocker::Level::EditorHUD);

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
    LevelEditorAssetExplorer::Current() = {};
    CloseForeignFile();
}

void LevelEditorController::UpdateGitProjectID(int id) {
    Preferences::Current().SetInt(LevelEditorProjectIdKey, repository.Project = id);
    LevelEditorAssetExplorer::Current() = {};
    CloseForeignFile();
}

Routine LevelEditorController::OnTokenGot(std::string token) {
    if (token != repository.Token) UpdateGitToken(token);
    co_await Until(IsWorldActive);
    co_await OpenLastFile();
    isInitialized = true;
    InitializationCompleteEvent.Raise();
}

}  // namespace Editor
