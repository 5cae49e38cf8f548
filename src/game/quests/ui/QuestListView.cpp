#include "game/quests/ui/QuestListView.h"

#include "engine/core/ComponentClass.h"
#include "game/quests/GameQuestController.h"
#include "ui/effects/IUiViewEffect.h"

namespace Game {
namespace {

constexpr double lingerSeconds = 0.5;

GameQuestController& Quests() { return *Ref(GameQuestController::Current()); }

}  // namespace

COMPONENT(QuestListView)
COMPONENT(QuestListLevelView)

void QuestsUpdateObserver::Subscribe() {
    GameQuestController& quests = Quests();
    for (Event<GameQuest&>* event : {&quests.QuestStartEvent, &quests.QuestUpdateEvent, &quests.QuestCompleteEvent,
                                     &quests.QuestRewardReceivedEvent})
        whileEnabled += event->Subscribe([this](GameQuest& quest) { OnQuestChange(quest); });
    whileEnabled += quests.QuestChainCompleteEvent.Subscribe([this](const std::string& id) { OnChainComplete(id); });
}

void QuestListView::Init() {
    if (viewsContainer) viewFactory.emplace(*viewsContainer);
}

void QuestListView::Subscribe() {
    QuestsUpdateObserver::Subscribe();
    lingering.Clear();
    // A chain that was finished while the list was closed may keep its card, which then has to show that.
    for (auto [chain, card] : views) card->Refresh();
    UpdateCards();
}

void QuestListView::OnQuestChange(GameQuest& quest) {
    if (lingering.Contains(quest.Chain())) return;
    if (QuestCompositeView* card = RequireView(quest.Chain())) card->SetData(&quest);
    ApplyFilterAndArrows();
    if (Quests().GetQuestState(quest.UID()) == GameQuestState::ReceivedReward) StartRoutine(Linger(quest.Chain()));
}

Routine QuestListView::Linger(std::string chain) {
    lingering.Add(chain);
    co_await Seconds(lingerSeconds);
    lingering.Remove(chain);
    UpdateCards();
}

void QuestListView::UpdateCards() {
    for (GameQuest* quest : Quests().GetActiveQuests()) OnQuestChange(*quest);
    for (auto [chain, card] : views) {
        if (!removeCompleteChains || lingering.Contains(chain) || !Quests().IsChainComplete(chain)) continue;
        viewFactory->Remove(*card);
        views.Remove(std::string(chain));
    }
    ApplyFilterAndArrows();
}

QuestCompositeView* QuestListView::RequireView(const std::string& chain) {
    if (!viewFactory) return nullptr;
    if (!views.Contains(chain)) views[chain] = &viewFactory->Create();
    return views[chain].Get();
}

QuestCompositeView* QuestListLevelView::RequireView(const std::string& chain) {
    return chain == "main" ? goalView.Get() : QuestListView::RequireView(chain);
}

void QuestListView::SetFilter(std::string chain) {
    chainFilter = std::move(chain);
    ApplyFilterAndArrows();
}

// A card gets its quest only while the list is open.
bool QuestListView::HasShown(const GameQuest& quest) const {
    const Ref<QuestCompositeView>* card = views.Find(quest.Chain());
    return card && (*card)->Data() == &quest && (*card)->Object().IsActive();
}

void QuestListView::SetArrow(const GameQuestUID& id, bool visible, Owner responsibleObject) {
    arrowsMap[id.ToString()].Set(responsibleObject, visible);
    ApplyFilterAndArrows();
}

void QuestListView::ApplyFilterAndArrows() {
    for (auto [chain, card] : views) {
        const bool isAskedBefore = card->Data() && Quests().IsAskedBefore(*card->Data());
        card->Object().SetActive((chainFilter.empty() || chain == chainFilter) && !isAskedBefore);
        const OwnerFlag* arrow = card->Data() ? arrowsMap.Find(card->Data()->UID().ToString()) : nullptr;
        UI::EffectOf(card->Object()).SetArrowPointer(arrow && arrow->Composed());
    }
    if (viewsContainer) viewsContainer->SetActive(views.Count() > 0);
    if (empty) empty->SetActive(views.Count() == 0);
}

}  // namespace Game
