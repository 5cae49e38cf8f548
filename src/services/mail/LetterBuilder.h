#pragma once

#include "services/mail/LetterData.h"

namespace App {

// Writes a letter in English, for tests and for the samples of the mail dialog.
//
//     LetterBuilder("hello").SetContent("Hello", "A gift").SetButtonAction("take", "Take it").Build()
class LetterBuilder {
public:
    explicit LetterBuilder(std::string id, std::string status = LetterStatus::active);

    LetterBuilder& SetContent(std::string title, std::string text);
    LetterBuilder& SetTemplate(std::string id) { return Set(letter.mailTemplate, std::move(id)); }
    LetterBuilder& SetMinClientVersion(VersionNumber version) { return Set(letter.minClientVersion, version); }
    LetterBuilder& SetMaxClientVersion(VersionNumber version) { return Set(letter.maxClientVersion, version); }
    LetterBuilder& SetCloseable(bool value) { return Set(letter.closeable, value); }
    LetterBuilder& SetCreateTime(IsoDateTime time);
    LetterBuilder& SetIcon(std::string icon) { return Set(letter.icon, std::move(icon)); }
    LetterBuilder& SetRandomIcon();
    // Replaces the button that was set before.
    LetterBuilder& SetButtonAction(std::string_view type, std::string title,
                                   std::optional<MailButtonAction::Description> description = {});
    LetterBuilder& AddPresent(std::string_view type, MailPresent::Description description);

    LetterData Build() { return std::exchange(letter, {}); }

private:
    LetterBuilder& Set(auto& field, auto value) {
        field = std::move(value);
        return *this;
    }

    LetterData letter;
};

}  // namespace App
