#pragma once

#include "engine/core/OwnerMap.h"
#include "game/quests/ui/QuestCard.h"
#include "ui/elements/LocalFactory.h"

namespace Game {

// A part of the interface that follows the quests of the stage while it is enabled.
class QuestsUpdateObserver : public UI::UiElementFeature {
protected:
    // A quest has started, moved on, completed or been passed.
    virtual void OnQuestChange(GameQuest& quest) = 0;
    virtual void OnChainComplete(const std::string&) {}

    void Subscribe() override;
};

// One card for each chain, with its running quest. A quest that is passed while the list is open shows its tick for a
// moment before the next one takes its card.
class QuestListView : public QuestsUpdateObserver {
public:
    Ref<SceneObject> viewsContainer;  // holds the sample card
    Ref<SceneObject> empty;           // shows while there is no card
    bool removeCompleteChains = false;
    FIELDS(QuestListView, Optional(viewsContainer), Optional(empty), removeCompleteChains)

    // Shows only this chain; an empty id shows all.
    void SetFilter(std::string chain);
    // Whether the list has been open with this quest in it.
    bool HasShown(const GameQuest& quest) const;
    // The quest's card has an arrow while any responsible object wants one.
    void SetArrow(const GameQuestUID& id, bool visible, Owner responsibleObject);

protected:
    virtual QuestCompositeView* RequireView(const std::string& chain);

private:
    void Init() override;
    void Subscribe() override;
    void OnQuestChange(GameQuest& quest) override;
    void OnChainComplete(const std::string&) override { UpdateCards(); }

    Routine Linger(std::string chain);
    void UpdateCards();
    void ApplyFilterAndArrows();

    std::optional<UI::LocalFactory<QuestCompositeView>> viewFactory;
    OrderedMap<std::string, Ref<QuestCompositeView>> views;  // by chain
    OrderedSet<std::string> lingering;                       // chains whose card still shows the quest before
    std::string chainFilter;
    OrderedMap<std::string, OwnerFlag> arrowsMap;  // by the quest's id as text
};

// A level's list, with a fixed card for its goal that no filter hides.
class QuestListLevelView : public QuestListView {
public:
    Ref<QuestCompositeView> goalView;
    FIELDS(QuestListLevelView, Inherited<QuestListView>(*this), goalView)

private:
    QuestCompositeView* RequireView(const std::string& chain) override;
};

}  // namespace Game
