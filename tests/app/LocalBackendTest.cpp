#include <csignal>
#include <cstdio>

#include "app/AppManager.h"
#include "engine/data/Text.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "engine/device/Http.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/SaveFileHandler.h"
#include "framework/server/Summary.h"
#include "tests/support/BackendTest.h"
#include "tests/support/RunningDriver.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

TEST_F(BackendTest, TheGameGoesOfflineAndReturnsWithWhatHappenedInBetween) {
    backend.SetSummary(R"({"abTests":{"shop":2}})");
    EXPECT_THAT(Play("connection online"), ElementsAre(StartsWith("online, registered as player-")));
    driver->WaitUntil("the summary", [] { return App::AppManager::summaryManager->IsInitialized(); });
    Play("frames 1");
    EXPECT_THAT(log.TakeInfos(), Contains("[AB] AB-Test \"shop\", group = 2"));
    EXPECT_THAT(backend.Requests("/summary").at(0).body, HasSubstr(R"({"sessionNumber":1,"clientTime":)"));
    const std::string token = Preferences::Current().GetString("Token");

    server.Stop();
    EXPECT_THAT(Play("connection offline; warning before; error between"),
                ElementsAre(StartsWith("offline, registered as player-")));
    EXPECT_THAT(log.TakeErrors(), ElementsAre("between"));
    server.Start();
    Start();
    EXPECT_THAT(Play("connection online; wait 6"), ElementsAre(StartsWith("online, registered as player-")));
    EXPECT_THAT(backend.Records("error"), ElementsAre(HasSubstr(R"("[Warning] Connection lost","[Warning] before"])")));
    EXPECT_EQ(backend.Requests("/register").size(), 1u);

    Quit();
    for (const auto& entry : std::filesystem::recursive_directory_iterator(data.path)) {
        if (!entry.is_regular_file() || entry.path().filename() == "preferences.db") continue;
        const std::string text = ReadFile(entry);
        EXPECT_EQ(text.find(token), text.npos) << entry;
        EXPECT_EQ(text.find(server.secretKey), text.npos) << entry;
    }
}

TEST_F(BackendTest, TheGardenOpensWhateverIsWrongWithThePageOrTheSummary) {
    const Backend::Behaviour cases[] = {
        {.path = "/register", .status = 503},
        {.path = "/register", .body = "<html>Welcome to our hotel</html>"},
        {.path = "/summary", .status = 500},
        {.path = "/summary", .cutOff = true},
        {.path = "/summary", .body = R"({"assetBundles":[{"name":"../up","url":"file:///etc/passwd"}]})"},
        {.delay = 600},
    };
    for (const Backend::Behaviour& behaviour : cases) {
        backend.Behave(behaviour);
        Start();
        if (behaviour.delay > 0) Http::SetPatience(0);
        EXPECT_THAT(Play("stage"), ElementsAre("Garden Garden")) << WriteJson(behaviour);
    }
}

TEST_F(BackendTest, WhoPlayedBehindAHotelsPageRegistersLaterAndKeepsEverything) {
    const auto look = [this] { return Play("fingerprint; wallet Coin"); };
    backend.Behave({.path = "/register", .body = "<html>Welcome to our hotel</html>"});
    Play("start; wallet Coin 77; bustle 1; frames 2");
    const Lines progress = look();
    EXPECT_THAT(log.TakeWarnings(), Contains(HasSubstr("The registration failed")));

    options.offline = true;
    Start();
    EXPECT_EQ(look(), progress);

    options.offline = false;
    backend.Behave({});
    Start();
    EXPECT_EQ(look(), progress);
    EXPECT_THAT(Play("connection online"), ElementsAre(HasSubstr("online, registered")));
}

using ProgressTest = GameTest;

TEST_F(ProgressTest, SurvivesAKillWhichAlsoEndsTheBackend) {
    // The backend shares the error stream, so that ends only when both are gone.
    const std::string command =
        fmt::format("exec {} --data {} --backend local '{}' 2>&1", Quoted(BuildFolder() / "driver"), Quoted(data.path),
                    "connection online; profile questsDone 7; frames 1; kill");
    FILE* output = popen(command.c_str(), "r");
    while (std::fgetc(output) != EOF) {
    }
    EXPECT_EQ(WTERMSIG(pclose(output)), SIGKILL);

    EXPECT_THAT(Play("profile questsDone; profile userId"), ElementsAre("7", StartsWith("\"player-")));
}

TEST_F(ProgressTest, KilledInsideALevelTheGameOpensThereAgain) {
    Lines said;
    {
        RunningDriver game(data.path, 1, "level 1; leave; level 1; fingerprint; bustle 1; frames 2; kill", "--offline");
        for (std::string line; !(line = game.ReadLine()).empty();) said.emplace_back(Trim(line));
    }
    ASSERT_EQ(said.size(), 2u);
    EXPECT_NE(said[0], said[1]);
    EXPECT_THAT(Play("stage; fingerprint; leave; stage"), ElementsAre("Level level_1", said[1], "Garden Garden"));
}

TEST_F(ProgressTest, AnUnreadableProfileIsKeptAsideAndTheGameStarts) {
    Start();
    Preferences::Current().SetString("profile", Orvalib::SaveFileHandler::Encode(R"({"questsDone":7,"storages":[]})"));
    Start();
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("Loading [profile] file error: ")));
    EXPECT_THAT(log.TakeWarnings(), Contains(HasSubstr("unreadable/profile-")));
    EXPECT_THAT(Play("wait 8; profile questsDone; profile sessionNumber"), ElementsAre("0", "1"));
}

}  // namespace
