#pragma once

#include "ui/features/LifeForceViews.h"
#include "ui/tooltips/DynamicTooltip.h"
#include "ui/tooltips/TooltipSwitcher.h"

// The small views that tell of one keeper.
namespace UI {

ENUM(LocUsage, Stamina, Power)

// Explains one of a keeper's two numbers.
class DragonTooltipView : public CommonTooltipView {
public:
    LocUsage textUsage = LocUsage::Power;
    Ref<Label> tooltipText;
    FIELDS(DragonTooltipView, Inherited<CommonTooltipView>(*this), textUsage, tooltipText)

    void Subscribe() override;
};

// A keeper's stamina, as "4/6".
class UiStaminaView : public UiElementFeature {
public:
    Ref<Label> label;
    Orvalib::LocalizationKey key{"stamina_status"};
    bool showAsFullRested = false;  // the second number is what the keeper will have when it wakes
    Ref<Button> tooltipButton;
    Ref<DragonTooltipView> tooltipView;
    FIELDS(UiStaminaView, label, key, showAsFullRested, Optional(tooltipButton), Optional(tooltipView))

    // It hides itself for what has no stamina.
    void SetEntity(const Game::GameEntity* entity);

    Event<DragonTooltipView&> TooltipSummonedEvent;

private:
    // A young keeper has some to spare. It stands out, and alone: "8/6" would look like a mistake.
    static constexpr Color spareColor{0.25f, 0.48f, 0.2f, 1};

    void Subscribe() override;

    std::optional<Color> usualColor;
};

// Stamina and power of a keeper. For anything else it hides its content.
class UiKeeperInfoView : public UiElementFeature {
public:
    Ref<SceneObject> content;
    Ref<UiStaminaView> staminaView;
    Ref<UiLifeForceView> lifeForceView;
    FIELDS(UiKeeperInfoView, content, staminaView, lifeForceView)

    void SetEntity(Game::GameEntity* value);

    Event<Game::GameEntity*> DataUpdateEvent;
};

struct KeeperInfo {
    Ref<SceneObject> source;  // none: the tooltip stays where it is
    int stamina = 0;
    int power = 0;
    std::string keeperName;
};

// Tells of a keeper that is on offer.
class KeeperInfoTooltip : public DynamicTooltip<KeeperInfo> {
public:
    using Data = KeeperInfo;

    Ref<Label> keeperName, stamina, power;
    FIELDS(KeeperInfoTooltip, keeperName, stamina, power)

private:
    void OnSetData(const KeeperInfo& keeper) override;
};

}  // namespace UI
