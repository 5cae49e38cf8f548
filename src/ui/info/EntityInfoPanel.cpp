#include "ui/info/EntityInfoPanel.h"

#include "app/AppManager.h"
#include "app/localization/PVLoc.h"
#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "engine/ui/Canvas.h"
#include "framework/localization/Loc.h"
#include "framework/persistence/PersistenceManager.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "game/land/TerrainController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/touch/ConfirmationController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/SelectionController.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using namespace Orvalib;

namespace UI {
namespace {

PKey SettingsKey() { return PKey::Create("EntityInfoPanelSettings", PKey::Type::Game); }
GameEntity* Selected() { return GameManager::current->selectionController->CurrentTarget(); }

void TellWhyItStays(const std::string& reason) {
    App::AppManager::dialogManager->ShowDialog<AlertDialog>({.title = Loc::Str("cant_sell_last_title"), .text = reason},
                                                            Above);
}

// In some levels a tap leaves dew or money where it is.
bool IsKeptForMerging(const GameEntity& entity) {
    const EntityDescription& here = entity.description;
    const EntityDescription& usual = *EntityFactory::Current().GetEntityDescription(entity.Type(), "");
    return here.healSource + here.currencySourceAmount == 0 && usual.healSource + usual.currencySourceAmount > 0;
}

// What keepers could do with a thing is worth no word where they never come.
std::string DescriptionOf(const GameEntity& entity) {
    if (IsKeptForMerging(entity)) return Loc::Str("info_panel_only_merging");
    // In a level it still scores.
    const bool isPreciousDew = StageUtils::IsGarden() && entity.description.healSource > 0 &&
                               ConfirmationController::IsConfirmationRequired(entity);
    if (isPreciousDew && !GameManager::current->healPowerController->IsMoreHealNeeded())
        return Loc::Str("info_panel_no_dry_land");
    const bool isForKeepers = entity.description.harvestable || entity.description.constructableTo;
    return isForKeepers && !GameManager::current->harvestController->MayKeepersCome()
               ? Loc::Str("info_panel_without_keepers")
               : App::PVLoc::EntityDesc(entity.Type().ToString());
}

}  // namespace

COMPONENT(EntityInfoPanel)

void EntityInfoPanel::Init() { settings = PersistenceManager::Load<InfoPanelSettings>(SettingsKey()); }

void EntityInfoPanel::Subscribe() {
    whileEnabled += showBtn->ClickEvent.Subscribe([this] { Show(); });
    whileEnabled += hideBtn->ClickEvent.Subscribe([this] { Hide(); });
    whileEnabled += keeperButton->ClickEvent.Subscribe([] {
        if (Selected()) KeeperBookEvent.Raise(*Selected());
    });
    whileEnabled += Loc::LangChangeEvent().Subscribe([this] { Describe(Selected()); });
    ListenToWorld();

    Animator& animator = *Object().Get<Animator>();
    animator.SetBool("Shown", settings.Shown);
    animator.Play(settings.Shown ? "Open" : "Folded", 1);
    if (Selected()) OnSelected(*Selected());
    else Describe(nullptr);
}

void EntityInfoPanel::ListenToWorld() {
    SelectionController& selection = *GameManager::current->selectionController;
    whileEnabled += selection.OnItemSelected.Subscribe([this](Selectable& item) { OnSelected(*item.entity); });
    whileEnabled += selection.OnItemDeselected.Subscribe([this](Selectable&) { Describe(nullptr); });
    whileEnabled += GameManager::current->Get<EntityMetaDataController>()->NameUpdateEvent.Subscribe(
        [this](GameEntity&) { Describe(Selected()); });
    whileEnabled += GameManager::current->mistController->ClearedEvent.Subscribe([this](const std::string&) {
        if (Selected()) Describe(Selected());  // the new land may need it
    });

    const auto tell = [this](Cell dry, std::string help) {
        StopRoutine(telling);
        telling = StartRoutine(TellWhatWakes(dry, std::move(help)));
    };
    whileEnabled += GameManager::current->terrainLayer->ShowBarEvent.Subscribe(
        [tell](const CellTerrainModel& ground, bool isDewCalled) {
            tell(ground.position,
                 fmt::format("{} {}/{}", Loc::Str(isDewCalled ? "progress_bar_heal_first" : "progress_bar_heal"),
                             ground.healSpent, ground.healRequired));
        });
    whileEnabled += GameManager::current->Get<TerrainController>()->SuperDryClickedEvent.Subscribe(
        [tell](Cell dead) { tell(dead, Loc::Str("game_label_superDry")); });

    EntitySaleController& sale = *GameManager::current->Get<EntitySaleController>();
    whileEnabled += sellRemoveButtons->SellEvent.Subscribe([&sale](GameEntity& entity) { sale.Sell(entity); });
    whileEnabled += sellRemoveButtons->RemoveEvent.Subscribe([&sale](GameEntity& entity) { sale.Remove(entity); });
    // Who looked away for a moment has not seen the question.
    whileEnabled += sellRemoveButtons->NotConfirmedEvent.Subscribe(
        [this] { description->SetText(Loc::Str("info_panel_not_confirmed", Loc::Str("info_panel_confirm"))); });
    whileEnabled +=
        sale.ActiveChangeEvent.Subscribe([this, &sale] { sellRemoveButtons->SetAvailable(sale.IsActive()); });
    whileEnabled += sale.SellAndRemoveLockEvent.Subscribe([this](EntityType type) {
        if (Selected() && Selected()->Type() == type) sellRemoveButtons->SetEntity(Selected());
    });
    whileEnabled += sale.LastOneKeptEvent.Subscribe(
        [](const GameEntity& home) { TellWhyItStays(Loc::Str("cant_sell_last_text", home.ChainType().ToString())); });
    whileEnabled += sale.NeededOneKeptEvent.Subscribe(
        [](const GameEntity& thing) { TellWhyItStays(Loc::Str("cant_sell_needed_text", thing.Type().ToString())); });
    sellRemoveButtons->OnlyRemove = !StageUtils::IsGarden();
    sellRemoveButtons->SetAvailable(sale.IsActive());
}

void EntityInfoPanel::SetShown(bool shown) {
    settings.Shown = shown;
    Object().Get<Animator>()->SetBool("Shown", shown);
    PersistenceManager::Save(settings, SettingsKey(), false);
}

void EntityInfoPanel::OnSelected(GameEntity& entity) {
    Describe(&entity);
    if (settings.ShowOnSelect && !settings.Shown) {
        settings.ShowOnSelect = false;
        Show();
    }
    StartRoutine(KeepInSight(&entity));
}

// The card would lie over a thing at the lower edge, and take the next taps on it. Otherwise it stays under the finger.
Routine EntityInfoPanel::KeepInSight(Ref<GameEntity> entity) const {
    constexpr float roomForWhatComesOut = 0.8f;
    co_await Seconds(TouchInput::Current().doubleClickTime);
    CameraController* camera = StageUtils::CurrentCamera();
    if (!entity || entity != Selected() || !entity->view || !entity->IsOnGround() || !settings.Shown) co_return;
    if (!camera || camera->IsLocked() || GameManager::current->dragController->Target()) co_return;
    RectTransform& itsPlace = RectTransform::Require(card->Object());
    const Rect area = itsPlace.LocalRect(), thing = entity->view->GetBounds();
    const Rect covered{InputTools::ScreenToWorld(itsPlace.ScreenPoint(area.min)),
                       InputTools::ScreenToWorld(itsPlace.ScreenPoint(area.max))};
    if (covered.Contains(thing.Center()))
        camera->MoveTo(camera->Position() - Vector3(0, covered.max.y + roomForWhatComesOut - thing.min.y, 0));
}

Routine EntityInfoPanel::TellWhatWakes(Cell dry, std::string help) {
    constexpr float secondsToRead = 5;
    const Entities asleep = GameManager::current->gameFieldController->GetEntities(dry);
    const Cells ground = asleep.empty() ? Cells{dry} : LayerInteractionController::GetArea(*asleep.front()).GetCells();
    hint->SetText(asleep.empty() ? help : EntityMetaDataController::GetName(*asleep.front()) + " - " + help);
    const Ref<TerrainLayer> terrain = GameManager::current->terrainLayer;
    co_await Until([&, end = clocks.engine + secondsToRead] {
        const auto isDry = [&terrain](Cell cell) { return terrain->IsLocked(cell); };
        return clocks.engine >= end || !terrain || std::ranges::none_of(ground, isDry);
    });
    hint->SetText(Loc::Str("info_panel_nothing_selected"));
}

void EntityInfoPanel::Describe(GameEntity* entity) {
    const bool isKeeper = entity && entity->description.category == EntityCategory::Creature;
    title->SetText(entity ? TitleOf(EntityMetaDataController::GetName(*entity),
                                    EntityFactory::Current().ShownLevel(entity->Type()))
                          : "");
    description->SetText(entity && !isKeeper ? DescriptionOf(*entity) : "");
    description->Object().SetActive(!description->Text().empty());
    card->SetEnabled(entity);
    hideBtn->Object().SetActive(entity);
    nothingSelected->SetActive(!entity);
    hint->SetText(Loc::Str("info_panel_nothing_selected"));
    keeperButton->Object().SetActive(isKeeper && StageUtils::IsGarden() && KeeperBookEvent.HasHandlers());
    keeperInfo->SetEntity(entity);
    sellRemoveButtons->SetEntity(entity);
    EntityChangedEvent.Raise(entity);
}

std::string EntityInfoPanel::TitleOf(const std::string& name, int level) const {
    return level < 1 ? name : name + " - " + Loc::Str(levelLocalizationKey, level);
}

}  // namespace UI
