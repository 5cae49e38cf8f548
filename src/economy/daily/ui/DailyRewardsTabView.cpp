// The market's tab of daily gifts.
#include "economy/daily/DailyRewardsManager.h"
#include "economy/daily/ui/DailyRewardCardView.h"
#include "economy/market/ui/BaseMarketTabView.h"
#include "economy/market/ui/MarketDialog.h"
#include "engine/ui/Canvas.h"
#include "ui/elements/ListScroller.h"

namespace App {
namespace {

void OnPurchase(int day) {
    if (!AppManager::dialogManager->FindDialog<MarketDialog>())
        throw std::logic_error("Can't get market dialog lifetime. The dialog is closed");
    AppManager::dailyRewardsManager->TryClaimReward(day);
}

}  // namespace

class DailyRewardsListScroller : public UI::ListScroller<DailyRewardCard, DailyRewardCardView> {
public:
    // With `clearUnused` the cards that the pack lacks leave: those in view when they have hidden, the others at once.
    void Update(const DailyRewardsPack& pack, bool clearUnused) {
        for (int index = ItemsCount(); clearUnused && index-- > std::ssize(pack.cards);)
            if (!TryGetRenderer(index)) RemoveItem(DailyRewardCard(Item(index)));
        SetData(pack.cards, clearUnused ? UI::ListUpdateMethod::AdditiveClearUnused : UI::ListUpdateMethod::Additive);
    }

    // A card says that it has left from within its animation, which is no moment to put it away.
    void OnLateUpdate() override {
        for (const DailyRewardCard& card : std::exchange(obsoleteCards, {})) RemoveItem(card);
    }
    void OnDisabled() override { obsoleteCards.clear(); }

private:
    DailyRewardCardView& CreateRenderer(const DailyRewardCard& card, int index) override {
        DailyRewardCardView& view = ListScroller::CreateRenderer(card, index);
        view.onClaim = OnPurchase;
        view.onObsolete = [this](const DailyRewardCard& left) { obsoleteCards.push_back(left); };
        return view;
    }
    bool IsDataMatch(const DailyRewardCard& a, const DailyRewardCard& b) const override { return a.id == b.id; }
    void SetRendererData(DailyRewardCardView& view, const DailyRewardCard* card) override { view.Show(card); }

    std::vector<DailyRewardCard> obsoleteCards;
};

class DailyRewardsTabView : public BaseMarketTabView {
public:
    Ref<DailyRewardsListScroller> listScroller;
    Ref<CanvasGroup> sideShining;  // hints at the grand gift while that is out of view
    FIELDS(DailyRewardsTabView, listScroller, sideShining)

    void Open(BaseTabModule&, const MarketSettings&) override {
        DailyRewardsManager& gifts = *AppManager::dailyRewardsManager;
        whileOpen += gifts.ViewSetEvent.Subscribe([this](const DailyRewardsPack& pack) { OnDataSet(pack); });
        whileOpen += gifts.ViewUpdatedEvent.Subscribe([this](const DailyRewardsPack& pack, bool clearUnused) {
            listScroller->Update(pack, clearUnused);
            ScrollToDueAfter(0.4);
        });
        // Who looks around is not led away from there.
        whileOpen += listScroller->scrollRect->DragBeginEvent.Subscribe([this] { StopRoutine(scrolling); });
        sideShining->alpha = 0;
        OnDataSet(gifts.GetDailyRewardsPack());
    }

    void OnSendToPool() override {
        whileOpen.Clear();
        listScroller->SetData({});
        listScroller->ResetScroll();
    }

    void OnUpdate() override {
        const float step = static_cast<float>(clocks.engineDelta) / GLOW_FADE_SECONDS;
        sideShining->alpha = std::clamp(sideShining->alpha + (IsEpicCardVisible() ? -step : step), 0.f, 1.f);
    }

private:
    static constexpr float GLOW_FADE_SECONDS = 0.2f;

    void OnDataSet(const DailyRewardsPack& pack) {
        listScroller->SetData(pack.cards);
        ScrollToDueAfter(0.2);
    }

    bool IsEpicCardVisible() const {
        for (int index = 0; index < listScroller->ItemsCount(); ++index)
            if (listScroller->Item(index).cardRarity == Game::EntityRarity::Epic && listScroller->TryGetRenderer(index))
                return true;
        return false;
    }

    void ScrollToDueAfter(double seconds) {
        StopRoutine(scrolling);
        if (IsActiveInTree()) scrolling = StartRoutine(ScrollToDue(seconds));
    }
    Routine ScrollToDue(double delay) {
        co_await Seconds(delay);
        if (const int due = listScroller->FindItem(&DailyRewardCard::IsDue); due >= 0)
            listScroller->ScrollTo(due, true);
    }

    Subscriptions whileOpen;
    RoutineRef scrolling;
};

COMPONENT(DailyRewardsListScroller)
COMPONENT(DailyRewardsTabView)

DIALOG_SAMPLE(MarketDialog, daily, [] {
    AppManager::dailyRewardsManager->SetDayTimer(1);
    AppManager::dailyRewardsManager->SetRewardTimer(0);
    return MarketSettings{.tab = MarketTabId::Daily};
})
DIALOG_SAMPLE(MarketDialog, dailyWaiting, [] {
    AppManager::dailyRewardsManager->SetDayTimer(12);
    AppManager::dailyRewardsManager->SetRewardTimer(
        AppManager::dailyRewardsManager->CurrentConfig().timeGapBetweenRewards * 2 / 3);
    return MarketSettings{.tab = MarketTabId::Daily};
})

}  // namespace App
