#pragma once

#include "game/player/Profile.h"
#include "ui/elements/UiElement.h"

namespace Game {

// A star that was earned, or its empty place.
class ScoresStarView : public Component {
public:
    Ref<SceneObject> activeStar, emptyStar;
    FIELDS(ScoresStarView, activeStar, emptyStar)

    bool Collected() const { return activeStar->IsActive(); }
    void SetCollected(bool value) {
        activeStar->SetActive(value);
        emptyStar->SetActive(!value);
    }
};

// The stars of a result, on all star views below it.
class ScoresStarsView : public Component {
public:
    void SetStars(App::LevelStars stars) {
        int bit = 1;
        for (ScoresStarView* star : Object().GetInTree<ScoresStarView>(SceneObject::Inactive::Include)) {
            star->SetCollected(static_cast<int>(stars) & static_cast<int>(App::LevelStars::All) & bit);
            bit <<= 1;
        }
    }
};

}  // namespace Game
