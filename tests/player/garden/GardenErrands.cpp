// What the player does behind the buttons of the garden's HUD. Each errand opens its dialog, uses it and closes it.

#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/chests/ui/TimeChestCard.h"
#include "game/quests/GameQuestController.h"
#include "tests/player/garden/Garden.h"
#include "ui/dialogs/DialogManager.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/ui/DragonBookDialog.h"
#include "wiki/ui/DragonCardsPanel.h"
#include "wiki/ui/WikiDialog.h"

using namespace App;
using namespace Game;

// ---- Hands for dialogs ----

UI::BaseDialog* AwaitDialog(Player& player, std::string_view name) {
    player.Wait(0.75);
    UI::BaseDialog* top = AppManager::dialogManager->Top();
    return top && top->assetKey.name == name ? top : nullptr;
}

void CloseDialog(Player& player, std::string_view name) {
    const UI::BaseDialog* top = AppManager::dialogManager->Top();
    if (top && top->assetKey.name == name) player.Click(top->closeButton->Object());
}

bool ClickIn(Player& player, SceneObject& root, std::string_view name) {
    for (RectTransform* each : root.GetInTree<RectTransform>())
        if (each->Object().name == name) return player.Click(each->Object());
    return false;
}

void ScrollTo(Player& player, UI::BaseListScroller& scroller, int index) {
    const Ref list = &scroller;
    const auto waitUntilItRests = [&] {
        float before = 1e9;
        while (list && std::abs(list->ContentPosition().x - std::exchange(before, list->ContentPosition().x)) >= 1)
            player.Wait(0.2);
    };
    waitUntilItRests();
    for (int swipes = 0; swipes < 12 && list; ++swipes) {
        RectTransform& viewport = list->scrollRect->Viewport();
        const float width = list->ViewportSize().x, before = list->ContentPosition().x;
        const float left = list->GetPosition(index).x + before;
        if (left >= 0 && left < width / 2) return;
        const Vector2 middle = viewport.LocalRect().Center();
        const Vector2 way(std::clamp(width / 4 - left, -0.45f * width, 0.45f * width), 0);
        player.Swipe(viewport.ScreenPoint(middle), viewport.ScreenPoint(middle + way));
        waitUntilItRests();
        if (list && std::abs(list->ContentPosition().x - before) < 10) return;  // it is at its end
    }
}

namespace {

// The place of a chest that is ready, or else of the one whose clock should start; -1 when there is nothing to do.
int ChestToTouch() {
    const TimeChestManager& chests = *AppManager::timeChests;
    int waiting = -1;
    bool isClockRunning = false;
    for (int slot = 0; slot < chests.DepositsCount(); ++slot) {
        const TimeChestState state = chests.TryGetDeposit(slot)->State();
        if (state == TimeChestState::Unlocked) return slot;
        isClockRunning |= state == TimeChestState::Unlocking;
        if (state == TimeChestState::Locked && waiting < 0) waiting = slot;
    }
    return isClockRunning ? -1 : waiting;
}

bool TouchChest(Player& player, UI::BaseDialog& storage) {
    const int slot = ChestToTouch();
    const TimeChestCard* card = slot < 0 ? nullptr : storage.Object().GetInTree<TimeChestCard>().at(slot);
    const bool isDone =
        card && player.Click((card->stateUnlocked->IsActive() ? card->openButton : card->unlockButton)->Object());
    CloseDialog(player, "TimeChestsDialog");
    return isDone;
}

const PlayerSkills dialogs{
    {"TimeChestsDialog", [](Player& player, UI::BaseDialog& storage) { TouchChest(player, storage); }}};

bool IsAlbumAskedFor() {
    return std::ranges::any_of(GameQuestController::Current()->GetActiveQuests(), [](const GameQuest* quest) {
        return quest->data.filter == "Wiki" && !quest->IsComplete();
    });
}

bool TurnCards(Player& player, const Ref<WikiDialog> page) {
    bool hasTurned = false;
    for (int index = 0; page && index < std::ssize(page->Items()); ++index) {
        if (!page->Items()[index].newlyDiscovered) continue;
        ScrollTo(player, *page->itemsList, index);
        const WikiEntityCardView* card = page ? page->itemsList->TryGetRenderer(index) : nullptr;
        hasTurned |= card && player.Click(card->button->Object());
        player.Wait(1);
    }
    return hasTurned;
}

bool MergeInBook(Player& player, const Ref<DragonBookDialog> book, const EntityDescription& kind) {
    ClickIn(player, *book->tabs, kind.chainType.ToString());
    player.Wait(1);
    if (!book) return false;
    DragonCardsList& cards = *book->cardsPanel->dragonCards;
    const int index = cards.FindItem([&](const Ref<GameEntity>& one) { return one && one->Type() == kind.entityType; });
    if (index < 0) return false;
    ScrollTo(player, cards, index);
    const DragonBookDragonView* card = book ? cards.TryGetRenderer(index) : nullptr;
    return card && player.Click(card->mergeButton->Object());
}

}  // namespace

bool ClaimQuest(Garden& garden) {
    return GameQuestController::Current()->HasRewardToClaim() &&
           garden.Try("quests", [&] { return garden.player.Click("questsView/round/button"); }, 5);
}

bool TendTimeChests(Garden& garden) {
    Player& player = garden.player;
    return ChestToTouch() >= 0 && garden.Try("time chests", [&] {
        UI::BaseDialog* storage = player.Click("timeChests") ? AwaitDialog(player, "TimeChestsDialog") : nullptr;
        return storage && TouchChest(player, *storage);
    });
}

// The album's button opens the page of the newest card. Without one it opens the front page.
bool TurnAlbumCards(Garden& garden) {
    Player& player = garden.player;
    if (!AppManager::knownEntitiesController->HasNewEntities() && !IsAlbumAskedFor()) return false;
    return garden.Try("album", [&] {
        if (!player.Click("wiki/button")) return false;
        if (AwaitDialog(player, "MainWikiDialog")) player.Click("HealPlants");
        auto* page = dynamic_cast<WikiDialog*>(AwaitDialog(player, "WikiDialog"));
        const bool hasTurned = page && TurnCards(player, page);
        CloseDialog(player, "WikiDialog");
        garden.PutOff("album", AppManager::knownEntitiesController->HasNewEntities() ? 20 : 240);
        return hasTurned;
    });
}

bool MergeKeepers(Garden& garden) {
    Player& player = garden.player;
    const EntityDescription* kind = KeepersToMerge(garden);
    return kind && garden.Try("keeper book", [&] {
        if (!player.Click("dragonBook/button")) return false;
        auto* book = dynamic_cast<DragonBookDialog*>(AwaitDialog(player, "DragonBookDialog"));
        const bool hasMerged = book && MergeInBook(player, book, *kind);
        if (hasMerged) player.Wait(4);
        else CloseDialog(player, "DragonBookDialog");
        return hasMerged;
    });
}
