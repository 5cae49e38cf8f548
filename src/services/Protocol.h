#pragma once

#include "framework/localization/Loc.h"
#include "framework/server/ServerRequest.h"

// What the game and the backend say to each other about bans, updates, consent and presents. Mail has LetterData.h.
namespace App {

// ---- The blocks of the summary. Times are Unix milliseconds. ----

struct BanData {
    static constexpr const char* DataName = "Ban";

    std::int64_t untilTimestamp = 0;  // negative: for ever
    Orvalib::LocalizationMessage message;
    FIELDS(BanData, untilTimestamp, message)
};

struct ClientVersionsData {
    static constexpr const char* DataName = "ClientVersions";

    std::string minVersion, currentVersion, storeUrl;
    FIELDS(ClientVersionsData, minVersion, currentVersion, storeUrl)
};

struct GdprUpdatedData {
    static constexpr const char* DataName = "GdprUpdated";

    std::int64_t gdprUpdatedTimestamp = 0;  // when the terms changed
    FIELDS(GdprUpdatedData, gdprUpdatedTimestamp)
};

struct PresentData {
    static constexpr const char* DataName = "Present";

    struct Content {
        OrderedMap<std::string, int> currencies, entities;
        bool IsEmpty() const { return currencies.IsEmpty() && entities.IsEmpty(); }
        FIELDS(Content, currencies, entities)
    };

    std::string presentId;
    Content content;
    Orvalib::LocalizationMessage message;
    FIELDS(PresentData, presentId, content, message)
};

// ---- Requests and their answer ----

struct TakePresentData : Orvalib::BaseRequestData {
    std::string presentId;
    FIELDS(TakePresentData, presentId, Inherited<BaseRequestData>(*this))
};

struct GDPRAcceptData : Orvalib::BaseRequestData {
    UnixMoment clientTimestamp;  // when the player agreed
    FIELDS(GDPRAcceptData, clientTimestamp, Inherited<BaseRequestData>(*this))
};

struct SuccessResponse {
    bool success = false;
    FIELDS(SuccessResponse, success)
};

}  // namespace App
