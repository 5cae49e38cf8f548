#pragma once

#include "game/quests/GameQuest.h"
#include "ui/elements/DataViews.h"

namespace Game {

// One quest with its picture, text, progress and buttons. Its parts are in QuestCard.cpp.
class QuestCompositeView : public UI::UiCompositeView<GameQuest> {};

}  // namespace Game
