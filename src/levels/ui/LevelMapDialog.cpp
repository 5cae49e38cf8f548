#include "levels/ui/LevelMapDialog.h"

#include "economy/chests/TimeChestManager.h"
#include "game/designs/GameLevelConfig.h"
#include "game/land/ui/MistDialogs.h"
#include "game/player/ProfileManager.h"
#include "levels/StartLevelManager.h"

using namespace App;

namespace Game {
namespace {

class LevelMapDialogOpener : public Orvalib::BaseAppModule {
    void Prepare() override {
        untilDestroyed +=
            AppManager::startLevelManager->ShowDialogEvent.Subscribe([](const LevelMapDialogSettings& settings) {
                AppManager::dialogManager->ShowDialog<LevelMapDialog>({settings}, UI::Above);
            });
        untilDestroyed += UI::MistDialog::JourneyEvent.Subscribe([] { AppManager::startLevelManager->ShowDialog(); });
    }
};

// A part of the backdrop that moves with the list, but slower, and comes round again after `period`.
class LevelMapParallax : public RectComponent {
public:
    Ref<ScrollView> scrollRect;
    float speed = 1, period = 2400;
    FIELDS(LevelMapParallax, scrollRect, speed, period)

    void OnLateUpdate() override {
        RectTransform& own = Rectangle();
        const float moved = own.anchoredPosition.x + scrollRect->content->anchoredPosition.x * speed;
        own.nudge.x = std::remainder(moved, period) - own.anchoredPosition.x;
    }
};

}  // namespace

COMPONENT(LevelMapDialogOpener)
COMPONENT(LevelMapParallax)
COMPONENT(LevelMapDialogCardsList)
DIALOG(LevelMapDialog)
DIALOG_SAMPLE(LevelMapDialog, later, [] {
    PassLevels(8);  // there a race waits beside the next level
    return LevelMapDialogData();
})

// ---- The list ----

BaseLevelMapDialogCard& LevelMapDialogCardsList::CreateRenderer(const LevelMapDialogLevelData& level, int index) {
    const bool isRace = !level.timers.empty() && level.stageWins < GameLevelConfig::MAX_TIME_LEVEL_COMPLETIONS;
    const auto takeFrom = [](auto& pool) -> BaseLevelMapDialogCard& {
        auto& card = pool.Create();
        card.putBack = [&pool, &card] { pool.Remove(card); };
        return card;
    };
    BaseLevelMapDialogCard& card = !level.IsOpened() ? takeFrom(Cards().closed)
                                   : isRace          ? takeFrom(Cards().openedTime)
                                                     : takeFrom(Cards().opened);
    card.place = index;
    card.isLast = index == ItemsCount() - 1;
    if (auto* opened = dynamic_cast<LevelMapDialogCardOpenedBase*>(&card))
        opened->onPlayClick = [this](LevelMapDialogCardOpenedBase& pressed) { PlayEvent.Raise(pressed); };
    return card;
}

void LevelMapDialogCardsList::RemoveRenderer(BaseLevelMapDialogCard& card) { card.putBack(); }

Vector2 LevelMapDialogCardsList::RendererSize() { return Ref(Cards().opened.Sample())->Rectangle().Size(); }

void LevelMapDialogCardsList::OnDataSet() {
    actualLevelIndex = FindItem([this](const auto& level) {
        return level.type == LevelMapDialogLevelType::Actual && !(passesRaces && level.config->IsTimeLevel());
    });
    Highlight();
}

// When all levels are won, it scrolls to the last one.
void LevelMapDialogCardsList::ScrollToActualLevel(bool animate) {
    ScrollTo(actualLevelIndex >= 0 ? actualLevelIndex : ItemsCount() - 1, animate);
}

void LevelMapDialogCardsList::DoScroll(float x, bool animate) {
    if (animate) scrollRect->ScrollTo({x, ContentPosition().y}, SCROLL_DURATION);
    else ListScroller::DoScroll(x, false);
}

int LevelMapDialogCardsList::ActualCardVisibility() {
    if (actualLevelIndex < 0) return 0;
    const float x = GetPosition(actualLevelIndex).x + ContentPosition().x;
    if (x + RendererSize().x < 0) return -1;
    return x > ViewportSize().x ? 1 : 0;
}

void LevelMapDialogCardsList::SetSettings(std::optional<LevelMapDialogSettings::CardsListSettings> value) {
    settings = value;
    Highlight();
}

void LevelMapDialogCardsList::Highlight() {
    if (!settings) return;
    if (auto* card =
            dynamic_cast<LevelMapDialogCardOpened*>(TryGetRenderer(settings->highlightGuaranteedRewardOnLevel)))
        card->Highlight(*settings);
}

// ---- The dialog ----

void LevelMapDialog::Prepare() {
    StartLevelManager& starter = *AppManager::startLevelManager;
    OnClick(buttonScrollToActualLevelLeft, [this] { ScrollToActualLevel(); });
    OnClick(buttonScrollToActualLevelRight, [this] { ScrollToActualLevel(); });
    whileShown += cardsList->PlayEvent.Subscribe([&starter](LevelMapDialogCardOpenedBase& card) {
        starter.OnPlay(card.Data()->config, {"play_level", card.iconEnergy});
    });
    whileShown += cardsList->scrollRect->ScrolledEvent.Subscribe([this](Vector2) { UpdateArrows(); });

    // A card tells whether a place is free for its chest.
    const auto load = [this, provider = LevelMapDialogDataProvider()] { cardsList->SetData(provider.SelectItems()); };
    whileShown += AppManager::timeChests->DepositsCompositionChangeEvent.Subscribe(load);
    if (data.settings.passesRaces) cardsList->PassRaces();
    load();
    // A phone that is turned still shows the next level, unless the player has scrolled away from it.
    const auto stay = [this] {
        const bool isAway =
            buttonScrollToActualLevelLeft->Object().IsActive() || buttonScrollToActualLevelRight->Object().IsActive();
        if (!isAway) cardsList->ScrollToActualLevel(false);
        UpdateArrows();
    };
    whileShown += cardsList->scrollRect->Viewport().SizeChangedEvent.Subscribe(stay);
    stay();
    PopCards();
    overlay->SetActive(false);
}

// The cards pop one after the other, from the middle of the screen outwards.
void LevelMapDialog::PopCards() {
    constexpr float gap = 0.06f, seconds = 0.3f, startScale = 0.7f;
    for (BaseLevelMapDialogCard* card : cardsList->Renderers()) {
        const float width = card->Rectangle().Size().x;
        const float middle = cardsList->GetPosition(card->place).x + width / 2 + cardsList->ContentPosition().x;
        card->Object().localScale = Vector3(startScale);
        Tween::Scale(card->Object(), Vector3(1), seconds)
            .SetEase(Ease::OutBack)
            .SetDelay(gap * std::abs(middle - cardsList->ViewportSize().x / 2) / width);
    }
}

void LevelMapDialog::UpdateArrows() {
    const int visibility = cardsList->ActualCardVisibility();
    buttonScrollToActualLevelLeft->Object().SetActive(visibility == -1);
    buttonScrollToActualLevelRight->Object().SetActive(visibility == 1);
}

}  // namespace Game
