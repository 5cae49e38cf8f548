/*
 * OnStart sets up three independent shows, and from then on events and tweens drive them. The race
 * is one sequence that the buttons steer as a whole, the butterfly loops by itself, and the egg's
 * animator decides its own states: the page only passes on a trigger and a flag, and writes down
 * the state entered.
 */
#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"

namespace {

// A race of eases as one sequence, a flight along a path, and an egg with a state machine.
class GalleryMotionPage : public Component {
public:
    std::vector<std::string> eases;
    Ref<SceneObject> lanes, butterfly;
    Ref<Button> forward, backwards, complete, knock;
    Ref<Animator> egg;
    Ref<Label> state;
    Ref<Toggle> warm;

    FIELDS(GalleryMotionPage, eases, lanes, butterfly, forward, backwards, complete, knock, egg, state, warm)

    void OnStart() override {
        const Tween race = Tween::Sequence(*this).Keep();
        // All lanes are inserted at time 0, so they run side by side for the same two seconds and
        // differ only in their ease.
        for (const std::string& ease : eases) race.Insert(0, AddLane(ease));
        // The buttons outlive this method, so they hold copies of the handle and not references to
        // the local one.
        untilDestroyed += forward->ClickEvent.Subscribe([=] { race.PlayForward(); });
        untilDestroyed += backwards->ClickEvent.Subscribe([=] { race.PlayBackwards(); });
        untilDestroyed += complete->ClickEvent.Subscribe([=] { race.Complete(); });

        // The path crosses the middle halfway and ends where it began, so the loop restarts
        // without a jump.
        const std::vector<Vector3> eight{{0, 20, 0},     {220, 220, 0},   {220, -180, 0}, {0, 20, 0},
                                         {-220, 220, 0}, {-220, -180, 0}, {0, 20, 0}};
        Tween::Path(*butterfly, eight, 5, [this](Vector3 point) { butterfly->localPosition = point; })
            .SetEase(Ease::Linear)
            .SetLoops(Tween::forever);

        untilDestroyed += knock->ClickEvent.Subscribe([this] { egg->SetTrigger("Knock"); });
        untilDestroyed += warm->ValueChangedEvent.Subscribe([this](bool on) { egg->SetBool("Warm", on); });
        untilDestroyed +=
            egg->StateEnteredEvent.Subscribe([this](Symbol name) { state->SetText("State: " + name.Text()); });
    }

private:
    Tween AddLane(const std::string& easeName) const {
        SceneObject& lane = Template::Get("GalleryEase").Instantiate(*lanes);
        // The template must have children called title and coin; neither is checked.
        lane.FindChild("title")->Get<Label>()->SetText(easeName);
        RectTransform& coin = *RectTransform::Of(*lane.FindChild("coin"));
        Curve ease;
        ease.FromText(easeName);
        return Tween::Field(coin, coin.anchoredPosition.x, 220, 2).SetEase(ease);
    }
};
COMPONENT(GalleryMotionPage)

}  // namespace
