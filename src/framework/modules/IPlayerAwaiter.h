#pragma once

namespace Orvalib {

// A module whose Init may hold the loading screen under a dialog. However long that takes, it is no hang.
class IPlayerAwaiter {
public:
    virtual bool AwaitsPlayer() const = 0;

protected:
    ~IPlayerAwaiter() = default;
};

}  // namespace Orvalib
