#pragma once

#include <list>

#include "engine/scene/Pool.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// Keeps the pools of views that the interface shows outside the world, and which so outlast every stage.
class ViewPoolManager : public Orvalib::BaseAppModule {
public:
    // Adds a pool whose idle views wait under a new child object of this name.
    PoolsMap& AddPool(std::string name) { return pools.emplace_back(&Object().AddChild(std::move(name))); }

    Routine Init() override {
        UIGameEntityViewPool = &AddPool("UI Entities");
        return BaseAppModule::Init();
    }

    PoolsMap* UIGameEntityViewPool = nullptr;

private:
    std::list<PoolsMap> pools;
};

}  // namespace App
