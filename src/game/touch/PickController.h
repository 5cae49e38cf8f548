#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// Says what a finger on the board means, once it has gone up without a drag or a pinch. A click belongs to the entity
// on which the finger went down, or else to a point of the grid. Under a time lock there are none.
class PickController : public BaseGameController {
public:
    // Before each click: it chooses the thing, or sends the chosen one there.
    Event<GameEntity&> EntityTapEvent;
    Event<Vector3> PointTapEvent;

    Event<GameEntity&> EntityLongTapEvent;  // while the finger is still down

    // The flag tells whether it was a long tap.
    Event<GameEntity&, bool> EntityClickEvent, OnDoubleClickEntity;
    Event<Vector3, bool> PointClickEvent, OnDoubleClickPoint;

    Event<> ReleaseEvent;  // once after every touch, also when the controller is switched off meanwhile

    // What the finger that is down would tap and what it would carry, unless that has been removed or packed away.
    GameEntity* Touched() const { return IfThere(gameEntity); }
    GameEntity* Grasped() const { return IfThere(grasped); }

    // What a finger on this point would tap, or carry, or none.
    GameEntity* FindTarget(Vector2 screenPoint, bool toCarry = false) const;
    // The place in the world where a finger hits the entity, and no button beside it: the nearest to the middle of its
    // picture, or that middle if there is none.
    Vector2 FindPlaceToTouch(const GameEntity& entity) const;
    // Whether a finger would hit it above and below its middle: no cloud and no larger thing hides it.
    bool IsInPlainSight(const GameEntity& entity) const;

    // The hand that shows the player what to touch, if there is one. A finger may miss its tip by a little. A hand
    // without a thing pulls the land its way.
    struct Hand {
        Ref<GameEntity> thing;
        Vector2 tip{}, way{};  // in the world
    } hand;
    // Whether the last finger came down while such a hand was over this thing.
    bool WasShown(const GameEntity& thing) const { return handSeen.thing.Get() == &thing; }
    // Whether a drag that begins there on the screen, and goes that way, does what such a hand has shown.
    bool FollowsLandHand(Vector2 start, Vector2 way) const;

    GameControllerId Id() const override { return GameControllerId::Pick; }
    void Prepare() override;
    void Deactivate() override;

private:
    GameEntity* IfThere(const Ref<GameEntity>& entity) const;
    GameEntity* SeeThrough(GameEntity& top, Vector2 screenPoint, bool toCarry) const;
    void OnFingerDown(Vector2 screenPoint);
    void OnLongTapProgress(float progress);
    void OnClick(Vector2 screenPoint, bool doubleClick, bool longTap);
    void OnFingerUp();

    bool gesture = false, onGround = false;
    Ref<GameEntity> gameEntity, grasped;
    Hand handSeen;  // when the finger came down
    struct {
        Vector2 point{};
        RealMoment at;
    } lastTap;
    Subscription longTapProgress;
};

}  // namespace Game
