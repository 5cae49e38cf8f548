#pragma once

#include <source_location>
#include <string_view>

namespace Game {

class BaseGameController;
class GameManager;

// Puts a controller into every world. The line stands in its source file, inside its namespace. Its place among the
// others, and what it prevents, is in WorldControllers.cpp. Everyone finds it with `manager->Get<Type>()`; the few that
// half the game asks for also have a field of GameManager, which is named here.
//
//     WORLD_CONTROLLER(PickController)
//     WORLD_CONTROLLER(DragController, dragController)
#define WORLD_CONTROLLER(Type, ...)                                                 \
    static const ::Game::WorldController worldControllerOf##Type(                   \
        #Type, [](::Game::GameManager& manager) -> ::Game::BaseGameController* {    \
            return __VA_OPT__(manager.__VA_ARGS__ =) manager.AddController<Type>(); \
        });

struct WorldController {
    using Add = BaseGameController* (*)(GameManager& manager);
    WorldController(std::string_view name, Add add, std::source_location place = std::source_location::current());

    static void AddAllTo(GameManager& manager);
};

}  // namespace Game
