#pragma once

#include "framework/modules/BaseAppModule.h"

namespace App {

// In a development build it keeps the statistics of the last levels, as lines for a spreadsheet. In any other it keeps
// nothing and gives the empty text.
class IStatisticsStorageManager : public Orvalib::BaseAppModule {
public:
    virtual void AddStatisticsToStorage(std::string line) = 0;
    virtual void SetTitles(std::string titles) = 0;  // saved with the next line
    // The titles, and then so many lines, the newest first.
    virtual std::string GetCertainAmountOfStatistics(int amount) const = 0;
};

}  // namespace App
