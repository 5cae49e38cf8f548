#pragma once

#include <deque>

#include "engine/animation/Tween.h"
#include "engine/content/AssetName.h"
#include "engine/ui/ScrollView.h"
#include "game/data/GameEntityChain.h"
#include "ui/features/ScrollSpyBar.h"

// The two tabs of the album's front page. Both scroll sideways, or downwards on a screen that is held upright.
namespace App {

class BaseWikiTab : public Component {
public:
    Ref<ScrollView> scroller;
    FIELDS(BaseWikiTab, scroller)

    // Finds its chains; their cards are made when it is first shown.
    void Init();
    void Show();
    void Hide() { Object().SetActive(false); }
    // Brings the chain's card to the middle. One that the tab does not list changes nothing.
    virtual void ScrollTo(Game::EntityChainId chain);

    UI::Notifier notifier;  // counts its chains that have new cards

protected:
    using Chains = std::vector<const Game::GameEntityChain*>;

    virtual Chains FindChains() = 0;
    virtual void Draw() = 0;
    virtual void UpdateNotifications() { notifier.SetCount(CountWithNewEntities(chains)); }

    static int CountWithNewEntities(const Chains& among);
    void DrawCards(SceneObject& container, const Chains& shown);

    Chains chains;
    OrderedMap<Game::EntityChainId, Ref<RectTransform>> cards;

private:
    bool shownOnce = false;
    Subscription updates;
};

// The keepers, one card for each kind.
class EggsWikiTab : public BaseWikiTab {
    Chains FindChains() override;
    void Draw() override { DrawCards(scroller->content->Object(), chains); }
};

// The cards of one group of chains, under its name.
class EntityChainGroupView : public UI::UiElementFeature {
public:
    Ref<Label> title;
    Ref<SceneObject> content;
    FIELDS(EntityChainGroupView, title, content)
};

// All other things, group by group, below a bar that tells which group is in view and leads to the others.
class ChainsWikiTab : public BaseWikiTab, public UI::IScrollSpyTarget {
public:
    Ref<UI::ScrollSpyBar> scrollSpy;
    TemplateName icons;  // a palette with a picture for each group
    float maxTweenScrollTime = 1;
    FIELDS(ChainsWikiTab, Inherited<BaseWikiTab>(*this), scrollSpy, icons, maxTweenScrollTime)

    void ScrollTo(Game::EntityChainId chain) override;
    void ScrollToFirstNew();

    std::vector<UI::ListItemData> GetSpyBarContent() override;
    int Selection() const override { return selection; }

    void OnLateUpdate() override;

private:
    struct Group {
        const Game::GameEntityChainGroup* group;
        Chains chains;  // those that have a card
        Ref<EntityChainGroupView> view;
        UI::Notifier notifier;
    };

    Chains FindChains() override;
    void Draw() override;
    void UpdateNotifications() override;
    void AddGroup(const Game::GameEntityChainGroup& group, bool alsoHidden);
    void ScrollToGroup(int index);
    int GroupInFocus() const;
    void Select(int index);
    void MoveBar(bool atOnce);

    std::deque<Group> groups;
    int selection = 0;
    std::optional<Vector2> selectedAt;  // a group that was asked for stays selected while the content rests here
    Tween tween;
    bool barFollows = false;
};

}  // namespace App
