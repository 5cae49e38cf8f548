#pragma once

#include <string>

#include "engine/data/OrderedMap.h"

// The address of the help centre's web form, with what support wants to know about the player.
namespace Orvalib::SupportDeskHelper {

void SetUserId(std::string value);
void SetPaymentType(int value);

struct Report {
    std::string version, socialNet, os, appName;
    OrderedMap<std::string, std::string> additionalData;
};

std::string GenerateNewReportUrl(const Report& report);
// From the question mark on. Values are percent-encoded.
std::string GenerateRequestParams(const Report& report);

}  // namespace Orvalib::SupportDeskHelper
