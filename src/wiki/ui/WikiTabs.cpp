#include "wiki/ui/WikiTabs.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/ui/Layout.h"
#include "framework/localization/Loc.h"
#include "game/data/EntityFactory.h"
#include "ui/elements/FillList.h"
#include "ui/elements/Palette.h"
#include "ui/tools/RectTools.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/ui/WikiManager.h"

using namespace Game;
using namespace UI;
using Orvalib::Loc;

namespace App {
namespace {

// One frame's step of a movement that has all but arrived after a fifth of a second.
float Approach(float value, float goal) {
    constexpr double rate = 15, closeEnough = 0.5;
    const auto left = static_cast<float>((value - goal) * std::exp(-rate * clocks.engineDelta));
    return std::abs(left) < closeEnough ? goal : goal + left;
}

bool HasCards(const GameEntityChain& chain) {
    return std::ranges::any_of(chain.entities, [](const auto* entity) { return entity->wikiEntityConfig.showInWiki; });
}

// A group's button in the bar. The selected one unfolds to tell its name.
class WikiSpyTabSwitch : public TabStateSwitch {
public:
    Ref<Image> activeState;
    Ref<LayoutElement> fold;
    Ref<Label> label;
    FIELDS(WikiSpyTabSwitch, activeState, fold, label)

    void UpdateImmediately() override {
        ChangeState();
        fold->preferredSize.x = width;
    }
    void OnUpdate() override { fold->preferredSize.x = Approach(fold->preferredSize.x, width); }

private:
    void ChangeState() override {
        constexpr float margin = 24;
        activeState->color.a = active ? 1 : 0;
        width = active ? label->PreferredSize(0) + margin : 0;
    }

    float width = 0;
};

}  // namespace

COMPONENT(EggsWikiTab)
COMPONENT(EntityChainGroupView)
COMPONENT(ChainsWikiTab)
COMPONENT(WikiSpyTabSwitch)

void BaseWikiTab::Init() {
    chains = FindChains();
    updates = AppManager::knownEntitiesController->UpdateEvent.Subscribe([this] { UpdateNotifications(); });
    UpdateNotifications();
}

void BaseWikiTab::Show() {
    Object().SetActive(true);
    if (!std::exchange(shownOnce, true)) Draw();
}

int BaseWikiTab::CountWithNewEntities(const Chains& among) {
    return AppManager::knownEntitiesController->ChainsWithNewEntities(
        [&](EntityChainId chain) { return std::ranges::count(among, chain, &GameEntityChain::type) > 0; });
}

void BaseWikiTab::DrawCards(SceneObject& container, const Chains& shown) {
    for (const auto& card : FillList(container, shown)) cards[card->Data()->type] = &card->Rectangle();
}

void BaseWikiTab::ScrollTo(EntityChainId chain) {
    const Ref<RectTransform>* card = cards.Find(chain);
    if (card) scroller->content->anchoredPosition = ScrollUtils::GetCenteredPosition(*scroller, **card);
}

BaseWikiTab::Chains EggsWikiTab::FindChains() {
    return EntityFactory::Current().chains.GetChains(
        [](const GameEntityChain& chain) { return chain.isDragon && chain.Length() > 0; });
}

// ---- The tab of things ----

BaseWikiTab::Chains ChainsWikiTab::FindChains() {
    const CSVChainsMap& catalogue = EntityFactory::Current().chains;
    for (const GameEntityChainGroup* group : catalogue.objectChainGroups) AddGroup(*group, false);
    if (WikiCheatParams::showAll) {
        AddGroup(catalogue.ungroupedChainsGroup, true);
        AddGroup(catalogue.unchainedEntitiesGroup, true);
    }
    Chains all;
    for (const Group& group : groups) std::ranges::copy(group.chains, std::back_inserter(all));
    return all;
}

void ChainsWikiTab::AddGroup(const GameEntityChainGroup& group, bool alsoHidden) {
    Chains listed = group.chains;
    std::erase_if(listed, [=](const auto* chain) { return alsoHidden ? chain->Length() == 0 : !HasCards(*chain); });
    if (!listed.empty()) groups.emplace_back(&group, std::move(listed));
}

void ChainsWikiTab::UpdateNotifications() {
    BaseWikiTab::UpdateNotifications();
    for (Group& group : groups) group.notifier.SetCount(CountWithNewEntities(group.chains));
}

void ChainsWikiTab::Draw() {
    LocalFactory<EntityChainGroupView> factory(scroller->content->Object());
    for (Group& group : groups) {
        group.view = &factory.Create();
        group.view->Object().name = group.group->id.Text();
        group.view->title->SetText(Loc::Optional(group.group->name));
        DrawCards(*group.view->content, group.chains);
    }
    scrollSpy->SetTarget(this);
    RectTransform& bar = *scrollSpy->container->Object().Get<RectTransform>();
    untilDestroyed += bar.SizeChangedEvent.Subscribe([this] { barFollows = true; });
    untilDestroyed +=
        scrollSpy->Object().Get<ScrollView>()->Viewport().SizeChangedEvent.Subscribe([this] { MoveBar(true); });
    untilDestroyed += scrollSpy->ClickEvent.Subscribe([this](int index) { ScrollToGroup(index); });
}

std::vector<ListItemData> ChainsWikiTab::GetSpyBarContent() {
    std::vector<ListItemData> sections;
    for (Group& group : groups)
        sections.push_back(
            {group.view->title->Text(), Palette::Get(icons).GetSprite(group.group->id.Text()), &group.notifier});
    return sections;
}

void ChainsWikiTab::ScrollTo(EntityChainId chain) {
    scroller->StopMovement();
    BaseWikiTab::ScrollTo(chain);
    for (int index = 0; index < std::ssize(groups); ++index) {
        if (std::ranges::count(groups[index].chains, chain, &GameEntityChain::type) == 0) continue;
        Select(index);
        selectedAt = scroller->content->anchoredPosition;
    }
    ImmediateUpdateEvent.Raise();
}

void ChainsWikiTab::ScrollToFirstNew() {
    const auto first = std::ranges::find_if(chains, [](const GameEntityChain* chain) {
        return AppManager::knownEntitiesController->ChainHasNewEntities(chain->type);
    });
    if (first != chains.end()) ScrollTo((*first)->type);
    else ImmediateUpdateEvent.Raise();
}

void ChainsWikiTab::ScrollToGroup(int index) {
    selectedAt = ScrollUtils::GetCenteredPosition(*scroller, *cards[groups[index].chains.front()->type]);
    Select(index);
    tween = scroller->ScrollTo(*selectedAt, maxTweenScrollTime / 2);
}

void ChainsWikiTab::OnLateUpdate() {
    if (barFollows) MoveBar(false);
    if (groups.empty() || !groups.front().view || tween.IsActive()) return;
    if (selectedAt && glm::distance(*selectedAt, scroller->content->anchoredPosition) < 1) return;
    selectedAt = {};
    Select(GroupInFocus());
}

// The line of focus crosses the viewport as the content scrolls, so that the first and the last group get their turn.
int ChainsWikiTab::GroupInFocus() const {
    const int axis = scroller->horizontal ? 0 : 1;
    const float sign = axis == 0 ? 1 : -1;
    const float length = scroller->content->Size()[axis];
    const float range = length - scroller->Viewport().Size()[axis];
    const float focusLine = range > 0 ? -sign * scroller->content->anchoredPosition[axis] / range * length : 0;
    if (focusLine <= 0) return 0;
    for (int index = 0; index + 1 < std::ssize(groups); ++index) {
        const EntityChainGroupView& view = *groups[index].view;
        const float end = sign * view.Object().localPosition[axis] + view.Rectangle().Size()[axis] / 2;
        if (focusLine <= end) return index;
    }
    return static_cast<int>(groups.size()) - 1;
}

void ChainsWikiTab::Select(int index) { barFollows |= std::exchange(selection, index) != index; }

// Where the bar is too long for the screen, it follows so that the selected button stays in sight.
void ChainsWikiTab::MoveBar(bool atOnce) {
    ScrollView& bar = *scrollSpy->Object().Get<ScrollView>();
    const float overflow = std::max(bar.content->Size().x - bar.Viewport().Size().x, 0.f);
    const auto last = static_cast<float>(std::max<std::size_t>(groups.size(), 2) - 1);
    const float goal = -overflow * static_cast<float>(selection) / last;
    float& position = bar.content->anchoredPosition.x;
    position = atOnce ? goal : Approach(position, goal);
    barFollows = position != goal && !bar.IsDragging();
}

}  // namespace App
