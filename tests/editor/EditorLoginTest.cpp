#include <httplib.h>

#include <thread>

#include "editor/repository/LevelEditorAssetExplorer.h"
#include "engine/core/ScopeExit.h"
#include "engine/device/Preferences.h"
#include "tests/editor/EditorTest.h"

using namespace Editor;
using testing::ElementsAre;

namespace {

using EditorLogin = EditorTest;

TEST_F(EditorLogin, TheTokenGoesToItsOwnHostOnlyAndIntoNoPreferences) {
    httplib::Server server;
    const int port = server.bind_to_any_port("127.0.0.1");
    std::vector<std::string> seen;
    bool redirects = false;
    server.Get("/.*", [&](const httplib::Request& request, httplib::Response& response) {
        seen.push_back(request.target + " " + request.get_header_value("PRIVATE-TOKEN"));
        if (redirects) return response.set_redirect(fmt::format("http://localhost:{}/elsewhere", port));
        // The next page lies on the other host name, so "/2 " must arrive with an empty token. Its
        // path does not end in "/tree/", so it gets no link and the paging stops there.
        if (request.path.ends_with("/tree/"))
            response.set_header("Link", fmt::format("<x>; rel=\"prev\", <http://localhost:{}/2>; rel=\"next\"", port));
        response.set_content(R"([{"name": "a&b/c#", "path": "a.json"}])", "application/json");
    });
    server.set_keep_alive_max_count(1);
    std::thread serving([&] { server.listen_after_bind(); });
    // Stops before joining, as the thread would otherwise listen on. A std::thread destroyed
    // without a join ends the program, so this must also run when the test is left early.
    const ScopeExit stop([&] {
        server.stop();
        serving.join();
    });

    // Set before Open, which starts the editor that reads it.
    Preferences::Current().SetString(LevelEditorController::LevelEditorServerKey,
                                     fmt::format("http://127.0.0.1:{}", port));
    Open();
    EXPECT_FALSE(Stage().IsInitialized());
    EXPECT_EQ(Play("gui-click Answer; type secret; frames 1; gui Answer"), Lines{"******"});
    Play("key Enter; frames 5; gui-click a&b/c#; frames 5");
    // In the query "&" and "#" must be escaped to %26 and %23, or the name would be cut short.
    EXPECT_THAT(seen, ElementsAre("/api/v4/projects/140/repository/branches secret",
                                  "/api/v4/projects/140/repository/tree/?ref=a%26b/c%23 secret", "/2 "));
    EXPECT_FALSE(Preferences::Current().HasKey(LevelEditorController::LevelEditorTokenKey));

    // Another server does not get it, and the first has it again.
    seen.clear();
    const auto name = [&](const char* host) {
        Play(fmt::format("gui-type \"Gitlab server\" http://{}:{}; frames 8", host, port));
    };
    Play("gui-click Preferences");
    name("localhost");
    // The trailing space means that the token header was empty.
    EXPECT_THAT(seen, testing::Contains("/api/v4/projects/140/repository/branches "));
    EXPECT_THAT(seen, testing::Each(testing::Not(testing::HasSubstr("secret"))));
    seen.clear();
    redirects = true;
    name("127.0.0.1");
    EXPECT_EQ(Stage().repository.Token, "secret");
    EXPECT_THAT(seen, testing::Contains("/api/v4/projects/140/repository/branches secret"));
    EXPECT_THAT(seen, testing::Each(testing::Not(testing::StartsWith("/elsewhere"))));
    log.TakeErrors();
    redirects = false;

    // The local backend wants its own token.
    Play("gui-type \"Gitlab server\" \"\"; frames 8");
    EXPECT_FALSE(LevelEditorAssetExplorer::Current().outdated);
    Play("gui-type \"Gitlab token\" wrong; frames 4");
    EXPECT_THAT(log.TakeErrors(), ElementsAre("GIT ERROR: 401 Unauthorized"));

    // A token that is typed before its server belongs to that server.
    name("localhost");
    EXPECT_EQ(Stage().repository.Token, "wrong");
    EXPECT_TRUE(LevelEditorAssetExplorer::Current().files.empty());  // it has no branch "main"
    Stage().UpdateGitServer("levels.invalid/");
    EXPECT_EQ(Stage().repository.Server, "https://levels.invalid");
    EXPECT_EQ(Stage().repository.Token, "");
}

}  // namespace
