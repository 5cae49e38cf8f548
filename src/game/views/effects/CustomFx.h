#pragma once

#include "engine/animation/Tween.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "framework/localization/LocalizationKey.h"
#include "game/data/EntityType.h"
#include "game/views/effects/BaseFx.h"

// The effects that are told something before they play. Their waits stand still with the world.
namespace Game {

// The ghost of a thing, gliding again and again to the cell where it would merge. It never completes.
class MergePhantomFx : public BaseFx {
public:
    Ref<SpriteRenderer> spriteRenderer;
    Ref<SpriteRenderer> hand;  // that seems to drag it
    FIELDS(MergePhantomFx, spriteRenderer, hand)

    void SetEntityType(EntityType type);
    void SetTargetCell(Cell cell) { targetCell = cell; }
    void Reset() override;

private:
    Routine Animation() override;

    Cell targetCell{};
    Tween glide;
};

// A text that stays for a while and fades.
class FadingTextFx : public BaseFx {
public:
    Ref<Label> text;
    Ref<CanvasGroup> group;
    float time = 2;
    FIELDS(FadingTextFx, text, group, time)

protected:
    Routine Animation() override;
};

// The points that were just earned here. Where another number shows already, it stands above that.
class ScoreFx : public FadingTextFx {
public:
    void SetText(std::string_view value);

private:
    Routine Animation() override;
};

// Points at what a goal is about.
class GoalArrowFx : public FadingTextFx {
public:
    void SetLoc(const Orvalib::LocalizationKey& key);
    void SetTime(float seconds) { time = seconds; }
};

// Says that its entity is still producing, for as long as that is selected.
class ProductionTooltipFx : public BaseFx {
    Routine Animation() override;
};

// The points of a live event that were gained here.
class EventExperienceFx : public SimpleFx {
public:
    Ref<Label> countLabel;
    FIELDS(EventExperienceFx, countLabel)

    void SetCount(int value);
};
class EventCurrencyFx : public EventExperienceFx {};

// A plain effect with a picture of its entity in it.
class PurchaseFx : public SimpleFx {
public:
    Ref<SceneObject> content;
    FIELDS(PurchaseFx, content)

private:
    Routine Animation() override;
};

}  // namespace Game
