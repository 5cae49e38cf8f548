#pragma once

namespace App {

// A module that is told of the very first start of the game, when all modules are initialized.
class IFirstLaunchObserver {
public:
    virtual void OnFirstLaunch() = 0;

protected:
    ~IFirstLaunchObserver() = default;
};

}  // namespace App
