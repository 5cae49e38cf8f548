#pragma once

#include <functional>

#include "engine/data/Symbol.h"
#include "engine/ui/RectTransform.h"
#include "ui/elements/UiElement.h"

namespace Game {
struct CurrencyAnimationConfig;
struct CurrencySpendAnimationConfig;
struct CurrencySpendParameters;
}  // namespace Game

namespace UI {

class CurrencyStorageView;

// Lets money fly into the counter on its object and out of it, as content/tuning.yaml says for that currency. It hears
// of both before the wallet changes. A spend that it takes is answered exactly once, also when the flight is cut short.
class CurrencyStorageAnimationController : public UiElementFeature {
public:
    // From a point of the board, or from something in the interface. Call it before the wallet gets the amount.
    void ShowCollectAnimation(const std::string& currency, Vector3 worldPosition, int amount);
    void ShowCollectAnimation(const std::string& currency, RectTransform& source, int amount, Vector2 offset = {});

    void Init() override;
    void Subscribe() override;

private:
    struct Flight;

    // Points are in the world of the interface.
    void StartCollect(const std::string& currency, Vector2 from, int amount);
    void TakeSpend(Game::CurrencySpendParameters& spend);
    Routine CollectAnimation(Game::CurrencyAnimationConfig config, Vector2 from, int amount);
    Routine SpendAnimation(Game::CurrencySpendAnimationConfig config, Ref<RectTransform> target, int amount,
                           std::function<void()> callback);
    Routine Fly(Flight flight);
    Routine Burst(Symbol effect, Vector2 at);
    SceneObject& Sky() const;  // what the flying pieces are drawn in

    Ref<CurrencyStorageView> storage;
};

}  // namespace UI
