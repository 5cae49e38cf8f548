#pragma once

#include <string>

// Secrets of the user, by name. They lie in the desktop's keyring where there is one, and else only in memory.
namespace Keyring {

std::string Get(const std::string& name);                      // empty when there is none
void Set(const std::string& name, const std::string& secret);  // an empty one is removed

}  // namespace Keyring
