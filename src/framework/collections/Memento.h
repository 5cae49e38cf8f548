#pragma once

namespace Orvalib {

// A snapshot that its maker can be set back to: a step of an undo history.
template <class State>
struct Memento {
    State state;
};

template <class Snapshot>
class IOriginator {
public:
    virtual Snapshot CreateMemento() const = 0;
    virtual void SetMemento(const Snapshot& memento) = 0;

protected:
    ~IOriginator() = default;
};

}  // namespace Orvalib
