// The daily gift, the mail, the server's notices and the rating.
#include "tests/player/skills/ServiceSkills.h"

#include "app/AppManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/daily/ui/DailyRewardCardView.h"
#include "services/mail/MailManager.h"
#include "tests/player/garden/Garden.h"
#include "tests/player/skills/Errands.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/elements/ListScroller.h"

using namespace App;

namespace {

bool IsFetching(Player& player) { return player.Memory<ServiceWish>().fetches && IsFreeInGarden(); }

void ClaimDueCard(Player& player) {
    using Cards = UI::ListScroller<DailyRewardCard, DailyRewardCardView>;
    const int day = AppManager::dailyRewardsManager->DaysPassed();
    player.Wait(1);  // the strip scrolls to the card by itself
    if (!IsOnTop("MarketDialog")) return;
    Cards& cards = *Ref(AppManager::dialogManager->Top()->Object().FirstInTree<Cards>());
    if (const DailyRewardCardView* card = cards.TryGetRenderer(cards.FindItem(&DailyRewardCard::IsDue)))
        player.Click(card->buttonClaim->Object());
    if (AppManager::dailyRewardsManager->DaysPassed() == day) player.GiveUp("the daily gift cannot be taken");
}

// Until its lesson the market has no tab for it.
bool FetchDailyGift(Player& player) {
    if (!IsFetching(player) || !AppManager::dailyRewardsManager->IsClaimAvailable()) return false;
    if (!IsTimeFor(player, "gift", 120) || !OpenDialog(player, "market/button", "MarketDialog")) return false;
    if (player.Click("Daily")) ClaimDueCard(player);
    CloseDialog(player, "MarketDialog");
    return true;
}

bool FetchMail(Player& player) {
    return IsFetching(player) && AppManager::mail->GetUnreadLettersCount() > 0 && IsTimeFor(player, "mail", 120) &&
           player.Click("mail/button");
}

void ReadMail(Player& player, UI::BaseDialog&) {
    player.Wait(0.5);
    for (const LetterInfo& letter : AppManager::mail->mailBox.GetLettersInfo()) {
        if (letter.isRead || !player.Click("letter_" + letter.id)) continue;
        if (!AppManager::mail->mailBox.GetPresents(letter.id).empty()) player.Click("actions/action");
    }
    CloseDialog(player, "MailDialog");
}

// It never goes on to the store's page, which would start a browser.
void Rate(Player& player, UI::BaseDialog& dialog) {
    constexpr const char* faces[] = {"rateRedButton", "rateYellowButton", "rateGreenButton"};
    const auto choice = static_cast<std::size_t>(player.Whim() * (std::size(faces) + 1));
    if (choice < std::size(faces)) player.Click(faces[choice]);
    else player.Click(dialog.closeButton->Object());
}

void Confirm(Player& player, UI::BaseDialog&) { player.Click("okButton"); }

const PlayerSkills skills{{PlayerSkill::Errand, FetchDailyGift}, {PlayerSkill::Errand, FetchMail}};

const PlayerSkills dialogs{
    {"MailDialog", ReadMail},
    {"ConsentAlert", Confirm},
    {"PresentAlert", Confirm},
    {"AppRaterEmotionsDialog", Rate},
};

}  // namespace
