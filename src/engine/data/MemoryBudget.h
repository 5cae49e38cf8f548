#pragma once

#include "engine/data/TypeTable.h"

// What a reader may allocate for its input. One byte can ask for a record of kilobytes; no honest file does so
// a million times.
class MemoryBudget {
public:
    explicit MemoryBudget(std::size_t inputSize) : left((16 << 20) + 64 * inputSize) {}

    void Spend(std::size_t bytes) {
        isSpent |= bytes > left;
        if (isSpent) throw DataError("it asks for far more memory than its size can justify");
        left -= bytes;
    }
    bool IsSpent() const { return isSpent; }

private:
    std::size_t left;
    bool isSpent = false;
};
