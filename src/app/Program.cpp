#include "app/Program.h"

#include <chrono>
#include <cmath>
#include <csignal>
#include <random>

#include "app/AppManager.h"
#include "app/EditorLaunch.h"
#include "app/Restart.h"
#include "app/VirtualClock.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/audio/Audio.h"
#include "engine/core/Random.h"
#include "engine/core/Version.h"
#include "engine/data/Json.h"
#include "engine/device/CrashReport.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Device.h"
#include "engine/device/Http.h"
#include "engine/device/Preferences.h"
#include "engine/render/Screenshot.h"
#include "engine/render/Window.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "framework/GameConfig.h"
#include "framework/assets/ContentTrial.h"
#include "framework/persistence/PersistenceIOManager.h"
#include "framework/persistence/SaveTools.h"
#include "framework/utils/TimeTools.h"
#include "services/consent/GDPRManager.h"

using namespace std::chrono;

namespace App {
namespace {

constexpr const char* startScene = "Start";
constexpr double longestFrameTime = 1.0 / 3;                        // after a hang nothing leaps further than this
constexpr std::int64_t longestRest = 5 * Orvalib::TimeTools::HOUR;  // shorter than a night

volatile std::sig_atomic_t interrupted = false;

UnixMoment DeviceTime() { return {duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count()}; }

// A seeded run without a window starts at a fixed time, so that it can be repeated. Any other uses the device's clock,
// because it may work on a real player's saves.
UnixMoment StartTime(const LaunchOptions& options) {
    return options.seed && !options.window ? VirtualClock::StartOf(options.data) : DeviceTime();
}

std::uint64_t FreshSeed() {
    std::random_device device;
    return std::uint64_t{device()} << 32 | device();
}

// The editor has a folder of its own, so that test play leaves no trace in the designer's own game.
std::filesystem::path DataFolderOf(const LaunchOptions& options) {
    if (!options.data.empty()) return options.data;
    return DataFolder::Default() += options.editor ? "-editor" : "";
}

// What a developer has made outlives the progress: the save archives, and the editor's world with its server.
void RemoveSavesButKeepWork() {
    using namespace Orvalib::PersistenceIOManager;
    using Editor::LevelEditorController;
    std::vector<Path> paths = GetAvailablePersistenceArchives();
    for (const char* name : {LevelEditorController::AssetKey, LevelEditorController::FileInfoKey})
        paths.push_back(Orvalib::FileTools::FilePath(name));
    Preferences& preferences = Preferences::Current();
    std::map<std::string, std::string> settings;
    for (const char* key :
         {LevelEditorController::LevelEditorServerKey, LevelEditorController::LevelEditorProjectIdKey})
        if (preferences.HasKey(key)) settings[key] = preferences.GetString(key);

    Orvalib::SaveTools::RemoveSaves(paths);
    for (const auto& [key, text] : settings) preferences.SetString(key, text);
}

}  // namespace

Program::Program(LaunchOptions launch) : options(std::move(launch)), frame(StartTime(options)) {
    if (options.verbose) SetLogSink(PrintAll);
    StartGame();
}

void Program::StartGame(bool asNewPlayer) {
    Random::SetGameSeed(options.seed.value_or(FreshSeed()));
    DataFolder::Open(DataFolderOf(options));
    ReportFatalSignals();
    Preferences::Current();  // without the player's saves the game must not begin
    if (options.window) {
        Window::Current().Open(applicationName, "ui-icon-heal");
        ShowLoadingScreen();
    }
    OpenDevice();
    if (asNewPlayer) RemoveSavesButKeepWork();
    Configure();
    EditorLaunch::Current().isFirstStage = options.editor;
    Scenes::Current().Load(options.scene.empty() ? startScene : options.scene);
}

// Devices and modules take their time. Meanwhile the player sees the picture with which the start scene begins, too.
void Program::ShowLoadingScreen() {
    constexpr int frames = 2;  // until the window shows
    SceneObject& screen = Template::Get("LoadingScreen").Instantiate(frame.Root());
    for (int i = 0; i < frames; ++i) frame.Step(0, DeviceTime());
    screen.Destroy();
}

void Program::RestartIfAsked() {
    if (Orvalib::ContentTrial::Current().IsRefused() || Restart::Current().wanted) StartAnew(clocks.unixTime);
}

// The whole Frame is made anew, because any room or module may still hold refused content or the old progress. Only a
// start right after a refusal is told of it, for that one tries no offer.
void Program::StartAnew(UnixMoment now) {
    const bool asNewPlayer = Restart::Current().asNewPlayer;
    OrderedSet<std::string> refused;
    if (Orvalib::ContentTrial::Current().IsRefused()) refused = Orvalib::ContentTrial::Current().refused;
    std::destroy_at(&frame);
    std::construct_at(&frame, now);
    Orvalib::ContentTrial::Current().refused = refused;
    StartGame(asNewPlayer);
}

// Presents, new content and more come only with a start, and a phone may keep a game for weeks. What a full disk has
// refused would end with the game.
void Program::ReturnAt(UnixMoment now) {
    const bool isNewVisit = now - clocks.unixTime > longestRest && !options.editor;
    if (isNewVisit && Preferences::Current().Flush()) StartAnew(now);
    else Device::ReturnAt(now);
}

void Program::OpenDevice() {
    Device::Current().Detect();
    if (options.offline) Device::Current().internetReachability = NetworkReachability::NotReachable;
    if (options.window) Http::SetPatience(0);
    if (options.window) Audio::Current().OpenDevice();
}

void Program::Configure() {
    Orvalib::GameConfig::Load();
    Orvalib::BuildConfig& config = Orvalib::GameConfig::buildConfig;
    if (const char* key = std::getenv(LocalBackend::keyVariable)) config.backendSecretKey = key;
    if (options.devBuild) {
        config.android.type = config.ios.type = Orvalib::PhoneBuildType::dev;
        config.windows.type = Orvalib::DesktopBuildType::dev;
    }
    config.console |= options.console;
    // No tutorials in the editor: one would block the exit from test play, and may never end in an edited level.
    if (options.editor) config.tutorial = false;
    if (!options.config.empty()) ReadJson(config, options.config, "--config");
    if (options.offline) config.UseBackend("");
    else if (options.backend == "local" || (options.backend.empty() && config.serverUrl.empty())) StartLocalBackend();
    else if (!options.backend.empty()) config.UseBackend(options.backend);
}

// If the backend cannot be started, the failure is logged and the game runs offline.
void Program::StartLocalBackend() {
    Orvalib::BuildConfig& config = Orvalib::GameConfig::buildConfig;
    config.UseBackend("");
    Guard([&] {
        if (!localBackend) localBackend.emplace(DataFolder::Root() / "backend");
        config.UseBackend(localBackend->Url());
        config.backendSecretKey = localBackend->secretKey;
        if (!options.editor) return;
        EditorLaunch::Current().server = localBackend->Url();
        EditorLaunch::Current().token = localBackend->levelsToken;
    });
}

void Program::Run() {
    if (options.window) return RunInRealTime();
    Advance(options.pictureSeconds);
    if (!options.picture.empty()) Screenshot::Take().Save(options.picture);
}

void Program::Advance(double seconds) {
    framesDue += std::llround(seconds / virtualFrameTime);
    for (; framesDue >= framesAtOnce; framesDue -= framesAtOnce) Step(framesAtOnce * virtualFrameTime);
}

void Program::Step(double seconds) {
    if (givesConsent && AppManager::gdprManager) AppManager::gdprManager->AcceptUnasked();
    frame.Step(seconds);
    RestartIfAsked();
}

void Program::RunInRealTime() {
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, [](int) { interrupted = true; });
    auto last = steady_clock::now();
    bool isAway = false;
    while (!frame.quitRequested && !interrupted) {
        Window& window = Window::Current();
        window.AwaitFrame(last);
        window.DeliverEvents();
        const auto now = steady_clock::now();
        const UnixMoment today = DeviceTime();
        // A computer that falls asleep says nothing, but its clock has gone on.
        const bool hasSlept = today - clocks.unixTime > 5 * Orvalib::TimeTools::SECOND;
        if (!isAway && (window.IsMinimised() || hasSlept)) {
            isAway = true;
            Device::GoToBackground();
        }
        if (isAway && !window.IsMinimised()) {
            isAway = false;
            ReturnAt(today);
        }
        if (!isAway) {
            frame.Step(std::min(duration<double>(now - last).count(), longestFrameTime), today);
            RestartIfAsked();
        }
        last = now;
    }
}

}  // namespace App
