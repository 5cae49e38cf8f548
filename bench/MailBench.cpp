/*
 * Times how a mailbox applies a thousand letters at once, each with a text, a present and a
 * button. The batch is built a single time, and the setup copies it for the round that follows.
 */
#include "app/AppManager.h"
#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "services/mail/LetterBuilder.h"
#include "services/mail/MailManager.h"
#include "tests/fixtures/RealModules.h"

using namespace App;

// Each round brings the same letters into an empty mailbox, so all of them are new.
BENCHMARK(Mail) {
    Frame frame;
    const RealModules modules;
    Mailbox& mailbox = AppManager::mail->mailBox;

    MailResponse answer, next;
    std::vector<std::string> ids;
    for (int i = 0; i < 1000; ++i) {
        ids.push_back(fmt::format("letter-{}", i));
        answer.mails.push_back(LetterBuilder(ids.back())
                                   .SetContent("A small thank-you", std::string(300, 'x'))
                                   .AddPresent(MailPresent::currency, {.currencyType = "Gem", .count = 20})
                                   .SetButtonAction(MailButtonAction::take, "Take it")
                                   .Build());
    }
    Limit(
        "1,000 letters are applied", [&] { mailbox.Apply(std::move(next)); }, 5.28e-3,
        [&] {
            mailbox.RemoveLetters(ids);
            frame.Step(0);
            // Apply is handed next as an rvalue, so each round gets a fresh copy and answer keeps
            // the letters for later ones.
            next = answer;
        });
}
