#include "services/support/SupportDeskHelper.h"

#include <fmt/format.h>

#include "engine/core/Frame.h"
#include "engine/data/Text.h"
#include "engine/device/Url.h"
#include "framework/GameConfig.h"
#include "framework/localization/Loc.h"

namespace Orvalib::SupportDeskHelper {
namespace {

struct Player {
    static Player& Current() { return Frame::Current().Room<Player>(); }

    std::string userId;
    int paymentType = 0;
};

}  // namespace

void SetUserId(std::string value) { Player::Current().userId = std::move(value); }

void SetPaymentType(int value) { Player::Current().paymentType = value; }

std::string GenerateNewReportUrl(const Report& report) {
    return fmt::format("{}hc/{}/requests/new{}", GameConfig::buildConfig.helpCentreUrl,
                       EscapeForUrl(Loc::Str("support_desk")), GenerateRequestParams(report));
}

std::string GenerateRequestParams(const Report& report) {
    std::string query;
    const auto add = [&query](std::string_view key, std::string_view value) {
        query += fmt::format("{}{}={}", query.empty() ? '?' : '&', EscapeForUrl(key), EscapeForUrl(value));
    };
    add("zqgt", report.appName);
    add("zqgv", report.version);
    add("zqpl", report.socialNet);
    add("zqos", ToLower(report.os));
    const Player& player = Player::Current();
    if (player.paymentType > 0) add("zqpt", std::to_string(player.paymentType));
    if (!player.userId.empty()) add("zqid", player.userId);
    for (const auto [key, value] : report.additionalData) add(key, value);
    return query;
}

}  // namespace Orvalib::SupportDeskHelper
