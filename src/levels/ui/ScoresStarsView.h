#pragma once

#include "game/player/Profile.h"
#include "game/quests/GameQuest.h"
#include "game/quests/ui/QuestCard.h"
#include "ui/elements/UiElement.h"

namespace Game {

// A star that was earned, or its empty place.
class ScoresStarView : public Component {
public:
    Ref<SceneObject> activeStar, emptyStar;
    Ref<QuestCompositeView> missed;  // in the empty place: what the star was for
    FIELDS(ScoresStarView, activeStar, emptyStar, Optional(missed))

    bool Collected() const { return activeStar->IsActive(); }
    void SetCollected(bool value) {
        activeStar->SetActive(value);
        emptyStar->SetActive(!value);
    }
};

// The stars of a result, on all star views below it.
class ScoresStarsView : public Component {
public:
    void SetStars(App::LevelStars stars, std::vector<Ref<GameQuest>> missed = {}) {
        int bit = 1;
        for (ScoresStarView* star : Object().GetInTree<ScoresStarView>(SceneObject::Inactive::Include)) {
            star->SetCollected(static_cast<int>(stars) & static_cast<int>(App::LevelStars::All) & bit);
            bit <<= 1;
            if (star->Collected() || !star->missed || missed.empty()) continue;
            star->missed->SetData(missed.front());
            missed.erase(missed.begin());
        }
    }
};

}  // namespace Game
