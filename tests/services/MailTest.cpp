#include "engine/device/Desktop.h"
#include "game/actions/GameConditionTracker.h"
#include "game/actions/GameEvent.h"
#include "services/mail/LetterBuilder.h"
#include "services/mail/MailManager.h"
#include "services/mail/ui/MailDialog.h"
#include "tests/services/PostTest.h"
#include "tests/support/DeedTest.h"
#include "tests/support/DialogTest.h"

using namespace App;
using namespace testing;

namespace {

Mailbox& Letters() { return AppManager::mail->mailBox; }

Lines Ids() {
    Lines ids;
    for (const LetterInfo& letter : Letters().GetLettersInfo()) ids.push_back(letter.id);
    return ids;
}

LetterBuilder Gift(std::string id = "gift") {
    return LetterBuilder(std::move(id))
        .SetContent("A gift", "For you")
        .AddPresent(MailPresent::entity, {.entityType = "Shell_2", .count = 2})
        .AddPresent(MailPresent::currency, {.currencyType = "Gem", .count = 50})
        .AddPresent(MailPresent::entity, {.entityType = "Shell_1", .count = 1})
        .SetButtonAction(MailButtonAction::take, "Take it");
}

TEST(IsoDateTimeTest, KeepsItsZoneAndRefusesWhatIsNoDate) {
    const std::pair<const char*, const char*> cases[] = {
        {"2023-03-05T10:20:30.5Z", "2023-03-05T10:20:30.5000000Z"},
        {"0001-01-01T00:00:00", "0001-01-01T00:00:00.0000000"},
        {"9999-12-31T23:59:59.9999999-03:30", "9999-12-31T23:59:59.9999999-03:30"}};
    IsoDateTime time;
    for (const auto& [text, full] : cases) {
        time.FromText(text);
        EXPECT_EQ(time.ToText(), text);
        EXPECT_EQ(time.ToFullText(), full);
    }
    time.FromText("1970-01-01T02:00:01+02:00");
    EXPECT_EQ(time.UnixMilliseconds(), 1000);
    for (const char* text : {"", "2023-02-30", "2023-03-05T25:00", "12023-03-05", "2023-03-05T10:20:30 UTC"})
        EXPECT_THROW(time.FromText(text), DataError) << text;
}

using MailboxTest = DialogTest;

TEST_F(MailboxTest, ListsOnlyActiveLettersForThisVersion) {
    Game::GameConditionTracker received({Game::GameEvent::mail_received, "", 1});
    received.Start();
    LetterData later = LetterBuilder("later").SetMinClientVersion({{0, 2}}).Build();
    later.autoOpen = true;
    auto emulator = std::make_unique<MailConnectionEmulator>();
    emulator->SetNextResponse({
        LetterBuilder("now").SetMinClientVersion({{0, 1}}).SetMaxClientVersion({{0, 1, 0}}).Build(),
        later,
        LetterBuilder("earlier").SetMaxClientVersion({{0, 1}}).Build(),
        LetterBuilder("draft", LetterStatus::Template).Build(),
        LetterBuilder("odd", "burning").Build(),
        LetterBuilder("withdrawn", LetterStatus::forceDelete).Build(),
        LetterBuilder("withdrawn").Build(),
    });
    AppManager::mail->connection = std::move(emulator);
    AppManager::mail->RequestMail();
    EXPECT_FALSE(received.IsComplete());
    Wait(1.1);

    EXPECT_THAT(Ids(), ElementsAre("now"));
    EXPECT_TRUE(Letters().TryFindLetter("later"));
    EXPECT_EQ(Letters().TryGetNewestLetterToAutoOpen(), std::nullopt);
    EXPECT_FALSE(Letters().TryFindLetter("earlier"));
    EXPECT_TRUE(received.IsComplete());
    EXPECT_THAT(log.TakeWarnings(), Contains("1 letters are passed over: their status is unknown"));
}

TEST_F(MailboxTest, TheDialogMarksLettersReadRemembersItsChoiceAndCarriesOutButtons) {
    Letters().AddOrUpdateLetters({
        LetterBuilder("link").SetCreateTime({1}).SetButtonAction("url", "Go", {{"https://example.com/a"}}).Build(),
        LetterBuilder("close").SetCreateTime({2}).SetButtonAction("close", "Bye").Build(),
        Gift().Build(),
    });
    AppManager::mail->ShowDialog(true);
    AppManager::mail->ShowDialog("link", true);
    Wait(0.3);
    EXPECT_EQ(TextOf("letterBody/LetterTemplateGifts/title"), "A gift");
    EXPECT_EQ(AppManager::mail->mailNotifier.NotificationsCount(), 3);

    Click("letter_link");
    Click("action");
    EXPECT_THAT(Desktop::OpenedUrls(), ElementsAre("https://example.com/a"));
    Click("letter_close");
    EXPECT_EQ(AppManager::mail->mailNotifier.NotificationsCount(), 1);
    Click("action");
    EXPECT_FALSE(dialogs.HasDialog());

    AppManager::mail->ShowDialog(true);
    const MailListScroller& list = *dialogs.FindDialog<MailDialog>()->mailList;
    EXPECT_EQ(list.SelectedLetterId(), "close");
    Letters().RemoveLetters({"close"});
    EXPECT_EQ(list.SelectedLetterId(), "gift");
    Letters().RemoveLetters(Ids());
    EXPECT_TRUE(Part("letterBody/emptyState").IsActive());
}

TEST_F(MailboxTest, AFloodOfLettersLeavesTheUnreadOnesInReach) {
    std::vector<LetterData> flood;
    for (int i = 0; i < 300; ++i) flood.push_back(LetterBuilder(std::to_string(i)).SetCreateTime({i}).Build());
    flood.back().mailTemplate = "poster";
    Letters().AddOrUpdateLetters(flood);
    for (int i = 1; i < 300; ++i) Letters().SetIsRead(std::to_string(i));
    AppManager::mail->ShowDialog(true);
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Can not create letter body for letter 299, template poster"));
    EXPECT_FALSE(Letters().TryFindLetter("299")->isShown);
    EXPECT_TRUE(Part("letter_0").IsActive());
}

TEST_F(MailboxTest, TheLetterThatIsReadStaysInAFullListOfUnreadOnes) {
    std::vector<LetterData> unread;
    for (int i = 0; i < 300; ++i) unread.push_back(LetterBuilder(std::to_string(i)).SetCreateTime({i}).Build());
    Letters().AddOrUpdateLetters(unread);
    AppManager::mail->ShowDialog(true);
    EXPECT_EQ(dialogs.FindDialog<MailDialog>()->mailList->SelectedLetterId(), "299");
    EXPECT_EQ(AppManager::mail->mailNotifier.NotificationsCount(), 299);
}

using MailTest = PostTest;

TEST_F(MailTest, ALetterFromTheBackendGivesItsGiftOnce) {
    options.config.insert(1, R"("tutorial": false,)");
    Play("start; wait 0.5");
    EXPECT_THAT(Ids(), ElementsAre("welcome"));
    LetterData letter = Gift().Build();
    letter.autoOpen = letter.deleteAfterPresentTake = true;
    ASSERT_TRUE(Post("letter " + PlayerId(), WriteJson(letter)));

    ASSERT_EQ(Load(), "MailDialog");
    EXPECT_THAT(Play("click action; frames 2; dialogs"), ElementsAre(""));

    Kill();
    ASSERT_TRUE(Post("letter all", WriteJson(letter)));
    EXPECT_EQ(Load(), "");
    EXPECT_THAT(Ids(), ElementsAre("welcome"));
    EXPECT_THAT(Play("wallet Gem; count MailGiftOrb; click mail/button; dialogs"),
                ElementsAre("60", "1", "MailDialog"));
    EXPECT_THAT(backend.Requests("/mail").front().body, HasSubstr(R"("lastCheckTime":null)"));
}

TEST_F(MailTest, ALetterThatComesInTheMiddleOfPlayWaitsForAQuietMoment) {
    struct SlowMail final : IMailConnection {
        RoutineOf<std::optional<MailResponse>> RequestMail(std::optional<IsoDateTime>) override {
            co_await Until([this] { return hasArrived; });
            LetterData letter = Gift().Build();
            letter.autoOpen = true;
            co_return MailResponse{{}, {letter}};
        }
        bool hasArrived = false;
    };
    options.config.insert(1, R"("tutorial": false,)");
    Start();
    auto mail = std::make_unique<SlowMail>();
    bool& hasArrived = mail->hasArrived;
    AppManager::mail->connection = std::move(mail);
    Play("start; press 700 400; wait 0.5");
    hasArrived = true;
    EXPECT_THAT(Play("wait 0.5; dialogs; release 700 400; wait 1.2; dialogs"), ElementsAre("", "MailDialog"));
}

TEST_F(MailTest, WhoeverNeverClosesTheGameGetsLettersToo) {
    Play("start; wait 0.5");
    ASSERT_TRUE(Post("letter all", WriteJson(Gift().Build())));
    Play("away 60; wait 0.5");
    EXPECT_THAT(Ids(), ElementsAre("welcome"));
    Play("away 3600; wait 0.5");
    EXPECT_THAT(Ids(), ElementsAre("welcome", "gift"));
}

TEST_F(MailTest, TheBackendSendsALetterOnlyBetweenItsTimes) {
    const auto post = [this](const char* id, const char* start, const char* end) {
        LetterData letter = Gift(id).Build();
        letter.activeStartTime.emplace().FromText(start);
        letter.activeEndTime.emplace().FromText(end);
        ASSERT_TRUE(Post("letter all", WriteJson(letter)));
    };
    post("over", "2001-01-01", "2100-01-01");
    post("running", "2001-01-01", "9000-01-01");
    post("coming", "8000-01-01", "9000-01-01");
    Start();
    clocks.unixTime.value = 4'200'000'000'000;  // 2103
    Play("start; wait 0.5");
    EXPECT_THAT(Ids(), ElementsAre("welcome", "running"));
}

TEST_F(MailTest, AnAnswerThatCannotBeReadChangesNothing) {
    Play("start; wait 0.5");
    const Lines before = Play("slot MailManagerState");
    for (const char* letter : {R"("presents": [{"type": "pony"}]}]})", R"("buttons": [{}]}]})",
                               R"("createTime": "2026-13-01"}]})", R"("minClientVersion": "new"}]})", R"("tit)"}) {
        const std::string beginning = R"({"checkTime": "2030-01-01", "mails": [{"id": "a", "status": "active", )";
        backend.Behave({.path = "/mail", .body = beginning + letter});
        log.TakeWarnings();
        AppManager::mail->RequestMail();
        EXPECT_EQ(Play("frames 6; slot MailManagerState"), before);
        EXPECT_THAT(log.TakeWarnings(), Contains(StartsWith("Unable to parse server response"))) << letter;
    }
}

TEST_F(MailTest, AnUnknownPresentCanBeTakenOnceItIsKnownAndATakenLetterStaysTaken) {
    Play("start");
    LetterData letter = Gift().AddPresent(MailPresent::product, {.productId = "keeper_1_gold"}).Build();
    letter.presents.insert(letter.presents.begin(), {std::nullopt, MailPresent{"product", {.productId = "pony"}}});
    const auto take = [&] {
        Letters().AddOrUpdateLetters({letter});
        AppManager::mail->HandleLetterButtonAction("gift", 0);
        return Letters().GetPresents("gift").size();
    };
    EXPECT_EQ(take(), 1u);
    EXPECT_FALSE(Letters().TryFindLetter("gift")->isActionDisabled);
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Product pony not found"));
    EXPECT_THAT(Play("wallet Gem; count MailGiftOrb"), ElementsAre("60", "1"));

    letter.presents[1]->description.productId = "gems_1";
    for (int times = 0; times < 2; ++times) {
        take();
        EXPECT_TRUE(Letters().TryFindLetter("gift")->isActionDisabled);
        EXPECT_THAT(Play("wallet Gem; count MailGiftOrb"), ElementsAre("110", "1"));
        Letters().RemoveLetters({"gift"});
    }
}

const Deed deeds[] = {
    {.name = "TakeALettersGift",
     .prepare = [](GameTest&) { Letters().AddOrUpdateLetters({Gift().Build()}); },
     .act = [](GameTest&) { AppManager::mail->HandleLetterButtonAction("gift", 0); },
     .watched = {"Gem", "MailGiftOrb"},
     .look = [] { return std::to_string(Letters().TryFindLetter("gift")->isActionDisabled); }},
};
INSTANTIATE_TEST_SUITE_P(Mail, DeedTest, ValuesIn(deeds), Deed::Name);

}  // namespace
