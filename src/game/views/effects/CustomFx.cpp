#include "game/views/effects/CustomFx.h"

#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/ScopeExit.h"
#include "framework/localization/LocSync.h"
#include "game/core/GameYield.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/touch/SelectionController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"

namespace Game {
namespace {

// Marks an effect's template as an asset that the factory of live-event effects can create.
class EventFx : public Orvalib::BaseAssetComponent {
public:
    bool BundleDependent() const override { return true; }
};

}  // namespace

COMPONENT(MergePhantomFx)
COMPONENT(ScoreFx)
COMPONENT(GoalArrowFx)
COMPONENT(ProductionTooltipFx)
COMPONENT(EventFx)
COMPONENT(EventExperienceFx)
COMPONENT(EventCurrencyFx)
COMPONENT(PurchaseFx)

void MergePhantomFx::SetEntityType(EntityType type) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    const Symbol picture(description ? description->view : "");
    spriteRenderer->sprite = Sprite::Exists(picture) ? Sprite(picture) : Sprite();
}

Routine MergePhantomFx::Animation() {
    const PhantomAnimation& config = AnimationsConfig::Current().phantomAnimation;
    const auto setAlpha = [this](float alpha) { spriteRenderer->color.a = hand->color.a = alpha; };
    setAlpha(0);
    co_await GameYield::WaitFor(config.waitBeforeAnimation);
    // The phantom starts exactly over its entity, so it needs no fade-in.
    const auto place = [this](Vector3 position) { Root().Place(position); };
    while (true) {
        setAlpha(1);
        place(startPosition);
        const auto& [move, fade] = std::tie(config.moveTween, config.alphaTween);
        glide =
            Tween::Sequence(*this)
                .Append(
                    Tween::Value(*this, startPosition, Vector3(targetCell), move.duration, place).SetEase(move.ease))
                .Join(Tween::Value(*this, 1.f, 0.f, fade.duration, setAlpha).SetEase(fade.ease));
        co_await glide;
        co_await GameYield::WaitFor(config.waitBetweenMoves);
    }
}

void MergePhantomFx::Reset() {
    BaseFx::Reset();
    glide.Kill();
    spriteRenderer->color.a = hand->color.a = 1;
}

Routine FadingTextFx::Animation() {
    group->alpha = 1;
    co_await GameYield::WaitFor(time);
    co_await Fade(group, 0.5f);
}

void ScoreFx::SetText(std::string_view value) { text->SetText(value); }

Routine ScoreFx::Animation() {
    constexpr Vector2 room{0.62f, 0.27f};  // world units that a number takes
    constexpr int mostRows = 6;
    const std::vector<ScoreFx*> shown = Object().Parent()->GetInTree<ScoreFx>();
    const auto isInTheWay = [&](const ScoreFx* other) {
        const Vector2 apart = glm::abs(other->Object().localPosition - Object().localPosition);
        return other != this && apart.x < room.x && apart.y < room.y;
    };
    for (int step = 0; step < 4 * mostRows && std::ranges::any_of(shown, isInTheWay); ++step)
        Object().localPosition.y += room.y / 4;
    return FadingTextFx::Animation();
}

void GoalArrowFx::SetLoc(const Orvalib::LocalizationKey& key) {
    auto& sync = *text->Object().Get<Orvalib::RichTextLocSync>();
    sync.key = key;
    sync.UpdateValue();
}

Routine ProductionTooltipFx::Animation() {
    const SelectionController* selection = GameManager::current->selectionController;
    while (selection && TargetEntity() && selection->CurrentTarget() == TargetEntity()) co_await NextFrame();
}

void EventExperienceFx::SetCount(int value) { countLabel->SetText(fmt::format("+{}", value)); }

Routine PurchaseFx::Animation() {
    Ref<GameEntityView> picture;
    if (const GameEntity* target = TargetEntity())
        picture = &App::ResourcesProvider::EntityViewFactory->CreateView(target->Type(), *content);
    const ScopeExit giveBack([picture] {
        if (picture) picture->RemoveToPool();
    });
    co_await SimpleFx::Animation();
}

}  // namespace Game
