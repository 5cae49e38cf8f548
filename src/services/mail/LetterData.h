#pragma once

#include <algorithm>

#include "engine/data/IsoDateTime.h"
#include "engine/data/VersionNumber.h"
#include "framework/localization/Loc.h"
#include "framework/server/ServerRequest.h"

// Letters as the backend sends them and the mailbox saves them.
namespace App {

namespace LetterStatus {
inline constexpr const char *Template = "template", *active = "active", *forceDelete = "forceDelete";
}
// In each of these three, the first is the default.
namespace LetterTemplate {
inline constexpr const char *gifts = "gifts", *button = "button", *text = "text";
}
namespace LetterIcon {
inline constexpr const char *keeper = "keeper", *gift = "gift";
inline constexpr std::string_view names[] = {keeper, gift};
}  // namespace LetterIcon
namespace LetterContentImage {
inline constexpr const char* keeper = "keeper";
inline constexpr std::string_view names[] = {keeper};
}  // namespace LetterContentImage

struct MailPresent {
    static constexpr std::string_view entity = "entity", currency = "currency", product = "product";
    static constexpr std::string_view types[] = {entity, currency, product};

    // Each type of present uses its own name field; the first two types also use the count.
    struct Description {
        std::string entityType, currencyType, productId;
        int count = 0;
        FIELDS(Description, UnlessDefault(entityType), UnlessDefault(currencyType), UnlessDefault(productId),
               UnlessDefault(count))
        bool operator==(const Description&) const = default;
    };

    std::string type;
    Description description;
    FIELDS(MailPresent, type, description)
    bool operator==(const MailPresent&) const = default;
};

struct MailButtonAction {
    static constexpr std::string_view url = "url", none = "none", close = "close", take = "take";
    static constexpr std::string_view types[] = {url, none, close, take};

    struct Description {
        std::string url;
        FIELDS(Description, url)
    };

    std::string type;
    Orvalib::LocalizationMap title;
    std::optional<Description> description;
    FIELDS(MailButtonAction, type, title, UnlessDefault(description))
};

struct LetterData {
    static constexpr std::size_t longestTitle = 200, longestText = 8000;  // bytes

    // Throws DataError for a present or a button of a type that the game does not know.
    void CheckTypes() const {
        const auto check = [](const auto& items) {
            for (const auto& item : items)
                if (item && !std::ranges::count(item->types, item->type))
                    throw DataError(fmt::format("Can't find {:.100} data type", item->type));
        };
        check(presents);
        check(buttons);
    }

    std::string id, status;
    IsoDateTime createTime, updateTime;
    std::optional<IsoDateTime> activeStartTime, activeEndTime;  // for the backend, as is playerIds
    std::optional<VersionNumber> minClientVersion, maxClientVersion;
    std::optional<std::vector<std::string>> playerIds;
    std::optional<std::string> mailTemplate;
    bool autoOpen = false;  // it opens the dialog by itself, once
    bool closeable = false;
    bool deleteAfterPresentTake = false;
    std::optional<std::string> icon, contentImage;
    Orvalib::LocalizationMap title, contentText;
    std::vector<std::optional<MailPresent>> presents;  // a null in either list is passed over
    std::vector<std::optional<MailButtonAction>> buttons;

    FIELDS(LetterData, id, status, createTime, updateTime, activeStartTime, activeEndTime, minClientVersion,
           maxClientVersion, playerIds, mailTemplate, autoOpen, closeable, deleteAfterPresentTake, icon, contentImage,
           title, contentText, presents, buttons)
};

struct MailRequestData : Orvalib::BaseRequestData {
    std::optional<std::string> lastCheckTime;  // of the last answer that was applied, in its full form
    FIELDS(MailRequestData, lastCheckTime, Inherited<BaseRequestData>(*this))
};

struct MailResponse {
    IsoDateTime checkTime;
    std::vector<LetterData> mails;  // new, changed or withdrawn
    FIELDS(MailResponse, checkTime, mails)
};

}  // namespace App
