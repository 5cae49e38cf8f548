#include "app/localization/TimeFormat.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "framework/localization/Loc.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/LandComponents.h"
#include "game/keepers/rest/RestController.h"
#include "game/views/entity/GameEntityViewComponent.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/ProgressBars.h"

using Orvalib::Loc;

namespace Game {
namespace {

const RestPlaceResident* FirstSleeper(const RestPlace& place) {
    const auto found = std::ranges::find(place.residents, true, &RestPlaceResident::resting);
    return found == place.residents.end() ? nullptr : &*found;
}

}  // namespace

// The sign over a home: how many sleep there, and a bar that empties until the first of them wakes. A tap on it offers
// to wake them. While it hides a thing at which an arrow points, it is pale and lets touches through. A sign that would
// cover another one, or what the player can carry or has to repair, folds up to its alarm clock.
class RestPlaceProgressBar : public GameProgressBar {
public:
    Ref<Label> guestsCount;
    Ref<Button> wakeUpButton;
    Ref<CanvasGroup> face;
    Ref<SceneObject> details;  // what folds away
    float openWidth = 0, foldedWidth = 0;
    Orvalib::LocalizationKey title;     // {0} the time left
    Orvalib::LocalizationKey barLabel;  // {0} the number of sleepers
    FIELDS(RestPlaceProgressBar, Inherited<GameProgressBar>(*this), guestsCount, wakeUpButton, face, details, openWidth,
           foldedWidth, title, barLabel)

    void Show(GameEntity& shownHome) {
        home = &shownHome;
        shownSeconds = -1;
        openness = -1;
        guestChanges = shownHome.Get<RestPlace>()->ResidentsChangedEvent.Subscribe([this] { ShowGuests(); });
        ShowGuests();
    }

    void OnEnabled() override {
        whileEnabled += wakeUpButton->ClickEvent.Subscribe([this] {
            if (home) GameManager::current->restController->RequestWakeUp(*home->Get<RestPlace>());
        });
        whileEnabled += Loc::LangChangeEvent().Subscribe([this] { ShowGuests(); });
    }

    void OnLateUpdate() override {
        const RestPlaceResident* sleeper = home ? FirstSleeper(*home->Get<RestPlace>()) : nullptr;
        if (!sleeper) return;
        face->blocksPointer = !HidesAnArrowsTarget();
        const float step = static_cast<float>(clocks.engineDelta) / fadeSeconds;
        face->alpha = std::clamp(face->alpha + (face->blocksPointer ? step : -step), paleAlpha, 1.f);
        Unfold(!CoversSigns() && !CoversThings(), step);
        SetProgress(1 - sleeper->RestProgress());
        const std::int64_t left = std::max<std::int64_t>(sleeper->RestTimeLeft(), 0), seconds = (left + 999) / 1000;
        if (std::exchange(shownSeconds, seconds) != seconds)
            SetTitle(Loc::Str(title, App::TimeFormat::TimeDelta(left)));
    }

    void Reset() override {
        guestChanges.End();
        home = {};
        GameProgressBar::Reset();
    }

private:
    static constexpr float paleAlpha = 0.3f, fadeSeconds = 0.3f;

    bool HidesAnArrowsTarget() const {
        // The height of a small thing. One that stands a little below the sign is partly behind it too.
        constexpr Vector2 height{0, 0.5f};
        const std::array<Vector2, 4> corners = RectTransform::Require(face->Object()).WorldCorners();
        const Rect covered{corners[0] - height, corners[2]};
        return std::ranges::any_of(GameManager::current->arrowsController->GetLockedEntities(), [&](GameEntity* thing) {
            return thing != home.Get() && covered.Contains(Vector2(thing->WorldPosition()));
        });
    }

    Vector2 OpenSize() const {
        const RectTransform& plate = RectTransform::Require(face->Object());
        return plate.Object().LocalToWorld().Direction(Vector3(openWidth, plate.sizeDelta.y, 0));
    }

    bool CoversThings() const {
        const GameManager& world = *GameManager::current;
        const auto isCovered = [&](Vector2 point) {
            const Entities& there =
                world.gameFieldController->In(CellAt(world.isometricWorld->GlobalToGrid({point, 0})));
            return std::ranges::any_of(there, [&](const GameEntity* thing) {
                const auto* landmark = thing->Get<TerritoryKey>();
                return (thing->description.draggable || (landmark && !landmark->revived)) &&
                       !world.gameFieldController->IsEntityLocked(*thing);
            });
        };
        const Vector2 middle(face->Object().Position()), half = OpenSize() / 2.f;
        for (const float aside : {-0.8f, -0.4f, 0.f, 0.4f, 0.8f})
            for (const float up : {-2.f, 0.f})  // a small thing below the sign is partly behind it
                if (isCovered(middle + half * Vector2(aside, up))) return true;
        return false;
    }

    bool CoversSigns() const {
        const Vector2 openSize = OpenSize();
        return std::ranges::any_of(Object().Parent()->Children(), [&](const auto& sibling) {
            const auto* other = sibling->template Get<RestPlaceProgressBar>();
            if (!other || other == this || !other->home) return false;
            const Vector2 gap = glm::abs(Vector2(sibling->Position() - Object().Position()));
            return gap.x < openSize.x && gap.y < openSize.y;
        });
    }

    // A new sign has its shape at once.
    void Unfold(bool open, float step) {
        const float next = openness < 0 ? static_cast<float>(open) : Clamp01(openness + (open ? step : -step));
        if (std::exchange(openness, next) == next) return;
        RectTransform::Require(face->Object()).SetSize(0, Lerp(foldedWidth, openWidth, openness));
        details->localScale.x = openness;
        details->SetActive(openness > 0);
    }

    void ShowGuests() const {
        if (home) guestsCount->SetText(Loc::Str(barLabel, home->Get<RestPlace>()->TiredCount()));
    }

    Ref<GameEntity> home;
    std::int64_t shownSeconds = -1;
    float openness = -1;  // from 0 to 1; below 0 until it is first shown
    Subscription guestChanges;
};

// A home has a door, and snores and bears its sign while somebody is in a bed.
class CreatureHomeView : public GameEntityViewComponent, public IWatcher, public IAimPivot {
public:
    Vector2 entrance{};
    float signHeight = 1.35f;
    Ref<SceneObject> sleepEffect;
    FIELDS(CreatureHomeView, entrance, signHeight, sleepEffect)

    Vector3 GetAimPoint() const override { return Object().LocalToWorld().Point(Vector3(entrance, 0)); }

    void Watch() override {
        const RestPlace* place = gameEntity->Get<RestPlace>();
        SetOccupied(place && FirstSleeper(*place));
    }
    void OnRemove() override { SetOccupied(false); }

private:
    void SetOccupied(bool value) {
        if (std::exchange(occupied, value) == value) return;
        sleepEffect->SetActive(occupied);
        if (const Ref<RestPlaceProgressBar> old = std::exchange(sign, {})) old->RemoveToPool();
        if (!occupied) return;

        sign = GameManager::current->Get<ProgressBarsController>()->TryCreateBar<RestPlaceProgressBar>(
            ProgressBarTypes::sleep);
        sign->Root().absoluteCorrection.y = signHeight;
        sign->Root().SetTarget(gameEntity.Get());
        sign->Show(*gameEntity);
    }

    bool occupied = false;
    Ref<RestPlaceProgressBar> sign;
};

COMPONENT(RestPlaceProgressBar)
COMPONENT(CreatureHomeView)

}  // namespace Game
