#include "analytics/adapters/OutsideServices.h"
#include "engine/data/Text.h"
#include "engine/device/Desktop.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "game/player/ProfileManager.h"
#include "services/consent/GDPRManager.h"
#include "services/mail/MailManager.h"
#include "services/presents/PresentsManager.h"
#include "tests/services/PostTest.h"
#include "tests/support/DeedTest.h"

using namespace testing;
using App::AppManager;

namespace {

struct ServerActionsTest : PostTest {
    void SetAction(std::string_view name, std::string_view block) {
        backend.SetSummary(fmt::format(R"({{"actions": [{{"action": "{}", "data": {}}}]}})", name, block));
    }
    static bool IsLoading() { return AppManager::instance->IsLoading(); }

    static constexpr const char* present =
        R"({"presentId": "sorry", "message": {"en": "For you"}, "content": {"currencies": {"Gem": 50}, "entities": {"Shell_2": 2}}})";
};

TEST_F(ServerActionsTest, TheFirstStartWaitsForConsentAndReportsItUntilTheBackendHasIt) {
    givesConsent = false;
    backend.Behave({.path = "/gdprAccept", .status = 500});
    ASSERT_EQ(Load(), "ConsentAlert");
    EXPECT_THAT(Texts(), HasSubstr("https://isle-of-dew.example/privacy"));
    EXPECT_THAT(Play("key Escape; frames 2; dialogs"), ElementsAre("ConsentAlert"));
    driver->program.Step(11);
    EXPECT_THAT(log.TakeWarnings(), Not(Contains(HasSubstr("is not initialized"))));
    EXPECT_TRUE(IsLoading());
    std::set<std::string> asked;
    for (const Backend::Received& request : backend.Requests()) asked.insert(request.path);
    EXPECT_THAT(asked, ElementsAre("/mail", "/register", "/summary", "/time"));
    const auto& calls = Orvalib::OutsideServices::Current().calls;
    EXPECT_THAT(calls, Each(Field(&Orvalib::OutsideServices::Call::method, "CheckDependencies")));

    Play("click okButton");
    driver->WaitUntil("the garden", [] { return !IsLoading(); });
    Play("wait 31");
    EXPECT_THAT(backend.Records("analytics").front(), HasSubstr("sessionStart")) << "what came before follows";
    EXPECT_THAT(calls, Contains(Field(&Orvalib::OutsideServices::Call::method, "SetCustomerUserId")));
    EXPECT_THAT(backend.Requests("/gdprAccept"), SizeIs(1));
    EXPECT_TRUE(AppManager::gdprManager->NeedToNotifyServer());

    backend.Behave({});
    EXPECT_EQ(Load(), "");
    EXPECT_FALSE(AppManager::gdprManager->NeedToNotifyServer());
    EXPECT_THAT(ReadFile(backend.path / "consents.txt"), StartsWith(PlayerId() + " 17778"));

    ASSERT_TRUE(Post("consent all"));
    ASSERT_EQ(Load(), "ConsentAlert") << "the terms have changed";
    const auto reports = [this] { return backend.Requests("/analytics").size(); };
    const std::size_t before = reports();
    Play("wait 31");
    EXPECT_EQ(reports(), before);
    Play("click okButton; wait 31");
    EXPECT_GT(reports(), before);
}

TEST_F(ServerActionsTest, ABanHoldsOfflineUntilItsTimeOrUntilItIsLifted) {
    constexpr std::int64_t until = 4'102'444'800'000;  // 2100
    SetAction("Ban", "{}");
    ASSERT_TRUE(Post("ban all", fmt::format(R"({{"untilTimestamp": {}, "message": {{"en": "No."}}}})", until)));
    ASSERT_EQ(Load(), "BanAlert");
    EXPECT_THAT(Texts(), HasSubstr("No.\nOpens again: 01/01/2100\nYour garden's number\n" + PlayerId()));

    Play("language de");
    options.offline = true;
    EXPECT_EQ(Load(), "BanAlert");
    EXPECT_THAT(Texts(), HasSubstr("Wieder offen ab: 01.01.2100"));
    EXPECT_TRUE(IsLoading());
    clocks.unixTime.value = until;
    EXPECT_THAT(Play("start; dialogs; slot server_action_Ban"), ElementsAre("", "(empty)"));
}

TEST_F(ServerActionsTest, ABanHoldsInTheSameStartIfTheNetworkWakesUpASecondAfterIt) {
    ASSERT_EQ(Load(), "");
    ASSERT_TRUE(Post("ban all", R"({"untilTimestamp": -1, "message": {"en": "No."}})"));
    server.Stop();
    Start();
    for (int frames = 0; frames < 10; ++frames) driver->program.Step(0.1);
    server.Start();
    driver->WaitUntil("the ban", [] { return Dialogs() == "BanAlert"; }, 5);
    EXPECT_TRUE(IsLoading());
}

// Such a player never reaches a stage, and so never ends the trial of that content.
TEST_F(ServerActionsTest, ABanAndADemandedUpdateHoldOfflineAlsoOnPublishedContent) {
    Offer({{"texts/en.tsv", "Play", "Go"}});
    ASSERT_EQ(Load(), "");
    const std::array<const char*, 3> orders[] = {
        {"ban all", R"({"untilTimestamp": -1, "message": {"en": "No."}})", "BanAlert"},
        {"update all", R"({"minVersion": "9.0", "storeUrl": "https://example.com/store"})", "UpdateAlert"}};
    for (const auto& [kind, block, dialog] : orders) {
        options.offline = false;
        ASSERT_TRUE(Post(kind, block));
        ASSERT_EQ(Load(), dialog);
        options.offline = true;
        EXPECT_EQ(Load(), dialog);
        Post("unban all");
    }
}

TEST_F(ServerActionsTest, ASavedBlockShowsItsDialogWhenTheSummaryLacksIt) {
    SetAction("ClientVersions", R"({"minVersion": "0.1.0.1", "storeUrl": "file:///etc/passwd"})");
    ASSERT_EQ(Load(), "UpdateAlert");
    backend.SetSummary("{}");
    ASSERT_EQ(Load(), "UpdateAlert");
    EXPECT_THAT(Play("click okButton; frames 2; dialogs"), ElementsAre("UpdateAlert"));
    EXPECT_THAT(Desktop::OpenedUrls(), IsEmpty());
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("no address of a web page")));

    SetAction("ClientVersions", R"({"minVersion": "0.1"})");
    EXPECT_EQ(Load(), "");
}

TEST_F(ServerActionsTest, BadBlocksAreLoggedAndNeverStallTheLoading) {
    backend.Behave({.path = "/takePresent", .body = R"({"success": true})"});
    backend.SetSummary(R"({"actions": [{"action": "Ban", "data": {"untilTimestamp": "soon"}},
        {"action": "ClientVersions", "data": {"minVersion": "new"}}, {"action": "Reboot", "data": {}},
        {"action": "Present", "data": {"presentId": "bad", "message": {"en": "<color=red>)" +
                       std::string(100'000, 'x') + R"("}, "content": {"entities": {"Nothing": 1, "Shell_2": 2000000000},
         "currencies": {"Gold": 1, "Coin": -5, "Gem": 3}}}}]})");
    ASSERT_EQ(Load(), "PresentAlert");
    EXPECT_THAT(Play("click okButton; wallet Gem; count RewardOrb"), ElementsAre("13", "0"));
    EXPECT_THAT(log.TakeErrors(), SizeIs(6));
    EXPECT_THAT(Play("slot server_action_Present").back(), HasSubstr("Nothing")) << "it waits for a later version";
    EXPECT_THAT(log.TakeWarnings(),
                IsSupersetOf({HasSubstr("Reboot"), HasSubstr("is cut"), HasSubstr("never closes")}));
    EXPECT_EQ(Load(), "") << "no dialog offers what cannot be given yet";
    log.TakeErrors();
}

TEST_F(ServerActionsTest, APresentArrivesOnceWhenAnAnswerIsLostTheGameEndsAndTheServerRepeatsItself) {
    ASSERT_TRUE(Post("present all", present));
    backend.Behave({.path = "/takePresent", .cutOff = true});
    EXPECT_EQ(Load(), "");
    backend.Behave({});
    EXPECT_EQ(Load(), "PresentAlert");

    Kill();
    options.offline = true;
    ASSERT_EQ(Load(), "PresentAlert");
    Play("click okButton; frames 2");

    Kill();
    options.offline = false;
    SetAction("Present", present);
    EXPECT_EQ(Load(), "");
    EXPECT_THAT(Play("wallet Gem; count RewardOrb"), ElementsAre("60", "1"));
}

// Such content is on trial until the garden has run on it, and until then no save reaches the disk.
TEST_F(ServerActionsTest, APresentSurvivesAKillInTheFirstStartOnPublishedContent) {
    ASSERT_TRUE(Post("present all", present));
    Offer({{"texts/en.tsv", "Play", "Go"}});
    Start();
    driver->WaitUntil("the request", [this] { return !backend.Requests("/takePresent").empty(); });
    Kill();
    EXPECT_EQ(Load(), "PresentAlert");
}

TEST_F(ServerActionsTest, NoMessagePushesTheButtonOfAPresentOffTheScreen) {
    Play("start");
    const auto repeated = [](std::string_view part) { return ReplaceAll(std::string(100, '.'), ".", part); };
    for (const std::string& text : {repeated("a\n"), repeated("a<br>"), repeated("<br=1>"), repeated("WWWWW "),
                                    std::string("<size=9900%>WM</size>"), std::string("</b><color=red>x")}) {
        App::PresentData gift{.presentId = text};
        gift.message[Orvalib::Locale::en] = text;
        AppManager::presentsManager->GivePresents({gift}, false);
        ASSERT_EQ(Settle(), "PresentAlert");
        EXPECT_THAT(Texts(), Not(HasSubstr("<")));
        EXPECT_THAT(Play("click okButton; frames 2; dialogs"), ElementsAre("")) << text;
    }
}

TEST_F(ServerActionsTest, WhatWasPostedBySlipCanBeTakenBackAndEnds) {
    ASSERT_EQ(Load(), "");
    const std::string id = PlayerId(), ban = R"({"untilTimestamp": -1, "message": {"en": "No."}})";
    ASSERT_TRUE(Post("present all", present) && Post("withdraw all", R"({"id": "sorry"})"));
    EXPECT_FALSE(Post("withdraw all", R"({"id": "sorry"})"));
    EXPECT_EQ(Load(), "");
    const std::string thanks = ReplaceAll(present, "sorry", "thanks");
    ASSERT_TRUE(
        Post("present all", ReplaceAll(thanks, R"("presentId")", R"("activeEndTime": "2100-01-01", "presentId")")));
    EXPECT_EQ(Load(), "PresentAlert");

    ASSERT_TRUE(Post("ban " + id, ban) && Post("ban all", ban) && Post("unban all"));
    EXPECT_EQ(Load(), "BanAlert") << "the player was banned alone, too";
    ASSERT_TRUE(Post("unban " + id));
    EXPECT_EQ(Load(), "PresentAlert");
}

TEST_F(ServerActionsTest, ThePlayerOfTheSettingsIsTheSameOnEveryBackendAndAlsoInFilesThatCountPlayers) {
    ASSERT_EQ(Load(), "");
    const std::string id = PlayerId(), token = Preferences::Current().GetString("Token");
    Preferences::Current().SetString("UserId", "player-1");
    Kill();

    // An earlier backend had this player as its second, whom it has banned, and somebody else as its first.
    const auto line = [](int number, std::string_view token) {
        return fmt::format("player-{} {}\n", number, ToHex(Sha256(token)));
    };
    const BackendFolder older{data.path / "older"};
    create_directories(older.path);
    WriteFile(older.path / "users.txt", line(1, "somebody") + line(2, token));
    WriteFile(older.path / "taken.txt", "player-2 sorry\n");
    WriteFile(older.path / "post.jsonl",
              fmt::format("{}{}{}\n", R"({"time": 1, "kind": "present", "to": "all", "body": )", present, "}") +
                  R"({"time": 2, "kind": "ban", "to": "player-2", "body": {"untilTimestamp": -1}})");
    const App::LocalBackend other(older.path);
    options.backend = other.Url();
    options.config = fmt::format(R"({{"backendSecretKey": "{}"}})", other.secretKey);
    EXPECT_EQ(Load(), "BanAlert");
    EXPECT_EQ(PlayerId(), id);
    EXPECT_FALSE(Run(older.path, " post unban player-2")) << "another backend may have given that number as well";
    EXPECT_TRUE(Run(older.path, " post unban " + id));
    EXPECT_EQ(Load(), "") << "the present was taken";
    ASSERT_TRUE(Run(older.path, fmt::format(" post present {} '{}'", id, ReplaceAll(present, "sorry", "thanks"))));
    EXPECT_EQ(Load(), "PresentAlert");
}

TEST_F(ServerActionsTest, PresentsWaitForWhateverThePlayerReads) {
    Play("start; click settings");
    AppManager::presentsManager->GivePresents({{.presentId = "first"}, {.presentId = "second"}}, false);
    EXPECT_THAT(Play("wait 2; dialogs"), ElementsAre("SettingsDialog"));
    EXPECT_THAT(Play("key Escape; wait 1; dialogs"), ElementsAre("PresentAlert"));
    EXPECT_THAT(Play("click okButton; wait 1; dialogs"), ElementsAre("PresentAlert"));
    EXPECT_THAT(Play("click okButton; wait 1; dialogs"), ElementsAre(""));
}

TEST_F(ServerActionsTest, APresentWaitsInTheGardenForWhoeverIsOnTheWayIntoALevel) {
    Play("start; wait 0.5; click startLevelBtn/button; wait 0.6");
    AppManager::presentsManager->GivePresents({{.presentId = "first"}}, false);
    EXPECT_THAT(Play("wait 0.5; click buttonPlay; wait 4; dialogs"), ElementsAre("LevelGoalDialog"));
    EXPECT_THAT(Play("key Escape; wait 2; dialogs"), ElementsAre(""));
    EXPECT_THAT(Play("leave; wait 1; dialogs"), ElementsAre("PresentAlert"));
}

TEST_F(ServerActionsTest, APresentIsSavedWholeOrNotAtAll) {
    ASSERT_TRUE(Post("present all", present));
    ExpectSavedWhole(*this, {.prepare = [this](GameTest&) { Settle(); },
                             .act = "click okButton",
                             .watched = {"Gem", "RewardOrb"},
                             .look = [this] { return Play("slot server_action_Present").back(); }});
}

TEST_F(ServerActionsTest, ThingsOfAPresentThatIsAcceptedElsewhereWaitForTheGarden) {
    ASSERT_TRUE(Post("present all", present));
    ASSERT_EQ(Load(), "PresentAlert");
    Play("island; wait 0.5; click okButton; garden");
    EXPECT_THAT(Play("count Orb"), ElementsAre("1"));
}

// An example goes on over the lines that are indented further.
Lines ExamplesOfTheReadme() {
    constexpr std::string_view beginning = "    tools/run backend ~/backend";
    const std::string readme = ReadFile(ProjectFolder() / "tools/backend/README.md");
    Lines examples;
    for (const std::string_view line : Split(readme, '\n'))
        if (line.starts_with(std::string(beginning) + " post")) examples.emplace_back(line.substr(beginning.size()));
        else if (line.starts_with("      ") && !examples.empty()) examples.back() += line;
    return examples;
}

TEST_F(ServerActionsTest, TheExamplesOfTheReadmeDoWhatItSays) {
    Play("start; connection online");
    givesConsent = false;
    const Lines examples = ExamplesOfTheReadme();
    ASSERT_THAT(examples, SizeIs(7));
    const auto post = [&](std::string_view kind) {
        const auto isOfKind = [&](const std::string& each) { return each.starts_with(fmt::format(" post {} ", kind)); };
        const std::string example = *std::ranges::find_if(examples, isOfKind);
        EXPECT_TRUE(Run(backend.path, ReplaceAll(example, "player-4c1d9f0e27ab6853", PlayerId()))) << kind;
    };

    for (const char* kind : {"letter", "withdraw", "present", "ban"}) post(kind);
    EXPECT_EQ(Load(), "BanAlert");
    EXPECT_THAT(AppManager::mail->mailBox.GetLettersInfo(), ElementsAre(Field(&App::LetterInfo::id, "thanks")));

    for (const char* kind : {"unban", "consent"}) post(kind);
    server.Stop();
    server.Start();
    ASSERT_EQ(Load(), "ConsentAlert");
    Play("click okButton; start");
    EXPECT_EQ(Settle(), "PresentAlert");

    post("update");
    ASSERT_EQ(Load(), "UpdateAlert");
    Play("click okButton");
    EXPECT_THAT(Desktop::OpenedUrls(), ElementsAre("https://example.com/store"));
    EXPECT_TRUE(Post("update all", R"({"minVersion": "0.0"})"));
    EXPECT_EQ(Load(), "PresentAlert");
}

TEST_F(ServerActionsTest, TheBackendRefusesWhatTheGameCouldNotUse) {
    const auto letter = [](std::string_view more) {
        return fmt::format(R"({{"id": "a", "title": {{"en": "A"}}, "contentText": {{"en": "B"}}{}}})", more);
    };
    const auto fresh = [](std::string_view from, std::string_view to) {
        return ReplaceAll(ReplaceAll(present, "sorry", "thanks"), from, to);
    };
    ASSERT_EQ(Load(), "");
    ASSERT_TRUE(Post("letter all", letter("")));
    ASSERT_TRUE(Post("present all", present));
    const std::pair<const char*, std::string> cases[] = {
        {"letter player-9", letter("")},
        {"parcel all", "{}"},
        {"letter all", letter("").substr(0, 30)},
        {"letter all", letter(R"(, "createTime": "2026-02-30")")},
        {"letter all", letter(R"(, "minClientVersion": "1")")},
        {"letter all", letter(R"(, "mailTemplate": "poster")")},
        {"letter all", letter(R"(, "buttons": [{"type": "run", "title": {"en": "C"}}])")},
        {"letter all",
         letter(R"(, "buttons": [{"type": "url", "title": {"en": "C"}, "description": {"url": "/bin/sh"}}])")},
        {"letter all", letter(R"(, "presents": [{"type": "product", "description": {"productId": "x"}}])")},
        {"letter all",
         letter(R"(, "presents": [{"type": "currency", "description": {"currencyType": "Gems", "count": 1}}],
                                  "buttons": [{"type": "take", "title": {"en": "T"}}])")},
        {"letter all", letter(R"(, "presentz": [])")},
        {"letter all", letter(R"(, "icon": "nonsense")")},
        {"letter all", letter(R"(, "playerIds": ["player-1"])")},
        {"letter all", letter(R"(, "activeStartTime": "2030-02-01", "activeEndTime": "2030-01-31")")},
        {"letter all", letter(R"(, "activeEndTime": "2026-01-31")")},
        {"letter all", R"({"id": "c", "title": {"en": "A"}, "contentText": {"en": " "}})"},
        {"letter all", letter(R"(, "minClientVersion": "2.0", "maxClientVersion": "1.0")")},
        {"withdraw all", R"({"id": "b"})"},
        {"present all", present},
        {"present all", fresh("currencies", "currencis")},
        {"present all", fresh("Gem", "Gems")},
        {"present all", fresh("\"presentId\"", R"("activeEndTime": "2026-01-31", "presentId")")},
        {"present all", R"({"presentId": "empty", "content": {"entities": {}}, "message": {"en": "Thank you!"}})"},
        {"present all", fresh("50", "2000000000")},
        {"present all", fresh("Shell_2", "Mist")},
        {"ban all", R"({"untilTimestamp": -1, "message": {"de": "Nein."}})"},
        {"ban all", R"({"untilTimestamp": 1900000000, "message": {"en": "Seconds."}})"},
        {"ban all", R"({"untilTimestamp": 1770000000000, "message": {"en": "Over."}})"},
        {"unban all", "{}"},
        {"consent all", R"({"message": {"en": "New terms"}})"},
    };
    for (const auto& [kindAndPlayer, json] : cases) EXPECT_FALSE(Post(kindAndPlayer, json)) << kindAndPlayer << json;
    // What has been taken back from everybody cannot be taken back again.
    const std::string ban = R"({"untilTimestamp": -1, "message": {"en": "No."}})", letterA = R"({"id": "a"})";
    const std::string player = PlayerId();
    EXPECT_TRUE(Post("withdraw " + player, letterA) && Post("withdraw all", letterA));
    EXPECT_FALSE(Post("withdraw all", letterA));
    EXPECT_TRUE(Post("ban all", ban) && Post("unban " + player));
    EXPECT_FALSE(Post("unban " + player));
    EXPECT_TRUE(Post("unban all") && Post("ban " + player, ban));
    EXPECT_FALSE(Post("unban all"));

    const std::filesystem::path misspelt = data.path / "bakend";
    EXPECT_FALSE(Run(misspelt, " post consent all"));
    EXPECT_FALSE(exists(misspelt));
}

}  // namespace
