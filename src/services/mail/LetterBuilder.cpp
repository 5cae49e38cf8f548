#include "services/mail/LetterBuilder.h"

#include "framework/utils/RandomUtility.h"

namespace App {
namespace {

Orvalib::LocalizationMap English(std::string text) {
    Orvalib::LocalizationMap texts;
    texts["en"] = std::move(text);
    return texts;
}

}  // namespace

LetterBuilder::LetterBuilder(std::string id, std::string status) {
    letter.id = std::move(id);
    letter.status = std::move(status);
    letter.closeable = true;
    letter.createTime = letter.updateTime = IsoDateTime::FromUnixMilliseconds(Orvalib::TimeTools::Now().value);
    letter.mailTemplate = LetterTemplate::gifts;
    letter.icon = LetterIcon::keeper;
    letter.contentImage = LetterContentImage::keeper;
}

LetterBuilder& LetterBuilder::SetContent(std::string title, std::string text) {
    letter.title = English(std::move(title));
    return Set(letter.contentText, English(std::move(text)));
}

LetterBuilder& LetterBuilder::SetCreateTime(IsoDateTime time) {
    if (letter.updateTime.UnixTicks() < time.UnixTicks()) letter.updateTime = time;
    return Set(letter.createTime, time);
}

LetterBuilder& LetterBuilder::SetRandomIcon() {
    return SetIcon(Orvalib::RandomUtility::Value() < 0.5f ? LetterIcon::keeper : LetterIcon::gift);
}

LetterBuilder& LetterBuilder::SetButtonAction(std::string_view type, std::string title,
                                              std::optional<MailButtonAction::Description> description) {
    letter.buttons = {MailButtonAction{std::string(type), English(std::move(title)), std::move(description)}};
    return *this;
}

LetterBuilder& LetterBuilder::AddPresent(std::string_view type, MailPresent::Description description) {
    letter.presents.push_back(MailPresent{std::string(type), std::move(description)});
    return *this;
}

}  // namespace App
