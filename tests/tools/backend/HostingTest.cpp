#include <httplib.h>

#include "engine/core/ScopeExit.h"
#include "engine/data/Json.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "engine/device/Process.h"
#include "tests/support/BackendTest.h"

namespace {

struct File {
    std::string content, last_commit_id;
    FIELDS(File, content, last_commit_id)
};

// The repository of the levels, asked as the editor asks it.
struct HostingTest : BackendTest {
    std::string Get(const std::string& path) {
        const auto answer = httplib::Client(server.Url()).Get(root + path, {{"PRIVATE-TOKEN", server.levelsToken}});
        return answer ? answer->body : "";
    }

    File Read(const std::string& name) {
        File file;
        ReadJson(file, Get("files/" + name + "?ref=main"), name);
        file.content = Base64::Decode(file.content);
        return file;
    }

    // Gives the status. `seen` is the change after which the author has last read the file.
    int Commit(const std::string& action, const std::string& name, const std::string& content,
               const std::string& seen = "null") {
        const std::string body = fmt::format(
            R"({{"branch": "main", "commit_message": "{0} {1}", "actions": [{{"action": "{0}", "file_path": "{1}{2}",
                 "previous_path": "{1}", "content": "{3}", "last_commit_id": {4}}}]}})",
            action, name, action == "move" ? " moved" : "", content, seen == "null" ? seen : '"' + seen + '"');
        const auto answer =
            httplib::Client(server.Url())
                .Post(root + "commits", {{"PRIVATE-TOKEN", server.levelsToken}}, body, "application/json");
        return answer ? answer->status : 0;
    }

    std::string Git(std::vector<std::string> arguments) const {
        arguments.insert(arguments.begin(), "git");
        return Process{arguments, levels}.Run().output;
    }

    const std::string root = "/api/v4/projects/140/repository/";
    const std::filesystem::path levels = backend.path / "levels";
};

TEST_F(HostingTest, ACommitReplacesOnlyWhatItsAuthorHasSeen) {
    EXPECT_EQ(Commit("create", "a", "1"), 201);
    const std::string seen = Read("a").last_commit_id;
    EXPECT_EQ(Commit("create", "b", "1"), 201);
    EXPECT_EQ(Commit("update", "a", "2", seen), 201);
    for (const char* action : {"update", "move", "delete"}) EXPECT_EQ(Commit(action, "a", "3", seen), 400) << action;
    EXPECT_EQ(Read("a").content, "2");
    EXPECT_EQ(Commit("move", "a", "3", Read("a").last_commit_id), 201);
    EXPECT_EQ(Read("a%20moved").content, "3");
}

TEST_F(HostingTest, NamesThatNoCloneCanHoldAreRefused) {
    EXPECT_EQ(Commit("create", "a", "1"), 201);
    for (const char* name : {"", ".", "..", ".git", ".GIT ", "git~1", "a/b", "a\\nb", "a\\u0000b"})
        EXPECT_EQ(Commit("create", name, "1"), 400) << name;
    EXPECT_EQ(Read("a").content, "1");
    EXPECT_EQ(Git({"clone", "-q", levels, data.path / "clone"}), "");
    EXPECT_TRUE(exists(data.path / "clone" / "a"));
}

TEST_F(HostingTest, ARepositoryBesideItsFilesIsTakenOverWhereverItLies) {
    server.Stop();
    const std::filesystem::path disk = data.path / "disk";
    create_directories(disk / "worlds");
    create_directories(disk / "worlds.old" / "mine");
    create_directory_symlink(disk / "worlds", levels);
    Git({"init", "-q", "-b", "main"});
    WriteFile(levels / "a", "1");
    Git({"add", "a"});
    Git({"-c", "user.name=Ada", "-c", "user.email=ada@localhost", "commit", "-q", "-m", "A world"});
    WriteFile(levels / "a", "2");
    server.Start();
    EXPECT_EQ(Read("a").content, "1");
    EXPECT_EQ(ReadFile(disk / "worlds.old2" / "a"), "2");
    EXPECT_TRUE(exists(disk / "worlds.old" / "mine"));
}

TEST_F(HostingTest, CommitsGoOnAfterAPowerCutInTheMiddleOfOne) {
    EXPECT_EQ(Commit("create", "a", "1"), 201);
    server.Stop();
    for (const char* lock : {"config.lock", "HEAD.lock", "refs/heads/main.lock"}) WriteFile(levels / lock, "");
    server.Start();
    EXPECT_EQ(Commit("update", "a", "2"), 201);
}

TEST_F(HostingTest, CommitsBearTheNameThatGitHasForTheDesigner) {
    const std::string settings = data.path / "gitconfig";
    const ScopeExit back([] { unsetenv("GIT_CONFIG_GLOBAL"); });
    setenv("GIT_CONFIG_GLOBAL", settings.c_str(), true);
    for (const char* name : {"", "Ada"}) {
        WriteFile(settings, *name ? fmt::format("[user]\nname = {}\n", name) : "");
        server.Stop();
        server.Start();
        Commit("create", "by " + std::string(name), "");
    }
    EXPECT_EQ(Git({"log", "-2", "--format=%an <%ae>"}), "Ada <editor@localhost>\nLevel editor <editor@localhost>\n");
}

TEST_F(HostingTest, TheFirstPageOfManyBranchesHasTheMainOne) {
    Commit("create", "a", "1");
    for (int number = 0; number < 30; ++number) Git({"branch", fmt::format("idea-{}", number)});
    EXPECT_THAT(Get("branches"), testing::StartsWith(R"([{"name":"main")"));
}

}  // namespace
