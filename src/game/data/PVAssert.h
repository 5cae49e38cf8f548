#pragma once

#include <string>
#include <vector>

// Collects the messages of failed checks, which the Validator reports.
namespace Game::PVAssert {

// What a failed check does besides: nothing, write an error into the log, or throw std::runtime_error. The Validator
// sets it back to `logs`, so that one failure hides no other.
enum class ExceptionLevel { logs, warning, exception };
void SetExceptionLevel(ExceptionLevel level);

void IsTrue(bool condition, std::string message);
inline void IsFalse(bool condition, std::string message) { IsTrue(!condition, std::move(message)); }
template <class A, class B>
void AreNotEqual(const A& a, const B& b, std::string message) {
    IsTrue(!(a == b), std::move(message));
}

// All since the last call.
std::vector<std::string> TakeLogs();

}  // namespace Game::PVAssert
