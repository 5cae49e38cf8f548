#include "game/core/BaseGameController.h"

namespace Game {
namespace {

// The place for analytics about a stage as a whole. It sends none: each feature reports its own events.
class StageAnalyticsController : public BaseGameController {};

WORLD_CONTROLLER(StageAnalyticsController)

}  // namespace
}  // namespace Game
