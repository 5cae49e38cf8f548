#pragma once

#include "framework/server/Summary.h"

namespace App {

// Asks the backend for the summary of the session that is beginning.
class SummaryManager : public Orvalib::BaseSummaryManager {
public:
    Routine Init() override;

private:
    std::string CreateSummaryRequest() const override;
};

}  // namespace App
