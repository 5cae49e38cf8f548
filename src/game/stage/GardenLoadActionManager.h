#pragma once

#include "framework/modules/BaseAppModule.h"

namespace App {

class GardenLoadActionBase {
public:
    virtual ~GardenLoadActionBase() = default;
    virtual void Execute() = 0;
};

// Keeps what has to wait until the player is back in the garden, and then does it once, in order. The queue is not
// saved.
class GardenLoadActionManager : public Orvalib::BaseAppModule {
public:
    using Actions = std::vector<std::unique_ptr<GardenLoadActionBase>>;

    void AddGardenLoadActions(std::unique_ptr<GardenLoadActionBase> action);
    void FillGardenLoadActions(Actions actions);
    // Runs the queued actions. One that fails is logged and dropped; one that is queued meanwhile waits for the next
    // visit.
    void ExecuteGardenActions();

    Routine Init() override;

private:
    Actions gardenLoadActions;
};

}  // namespace App
