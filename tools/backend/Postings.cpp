/*
 * Keeps an append-only log of what is sent to the players, and answers the requests that depend on
 * it. Post looks up the kind in a table, lets that kind's check validate and complete the JSON,
 * and appends the result as one line. ActionsFor, TakePresent and Mail keep nothing in memory
 * between calls: each reads the whole log and replays it from oldest to newest, so a later posting
 * can replace or withdraw an earlier one. Some checks replay it too, to refuse what would have no
 * effect. What players took or accepted goes into files of its own.
 */
#include "tools/backend/Postings.h"

#include <fmt/format.h>

#include "engine/data/StrictJson.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "services/GiftLimits.h"
#include "services/Protocol.h"
#include "services/ServerText.h"
#include "services/mail/LetterData.h"
#include "tools/backend/Records.h"
#include "tools/backend/WelcomeLetter.h"

using namespace App;
using namespace Orvalib;

namespace Backend {
namespace {

// One entry a line: the player's id, a space, the present's id. A space or line break inside an id
// would make the entry unreadable for IsTaken; RequireId keeps both out of the ids of presents.
constexpr const char* takenFile = "taken.txt";

// A line that a crash has cut short is passed over.
std::vector<Posting> AllPostings(const Store& store) {
    std::vector<Posting> postings;
    const std::string text = store.Read(Posting::fileName).value_or("");
    // Empty lines are normal here, as Post writes a line break before and after each posting.
    for (const std::string_view line : Split(text, '\n'))
        if (!line.empty()) Guard([&] { postings.push_back(Read<Posting>(line)); });
    // The ids go through PresentId before anything compares them with the id of a caller. IsTaken
    // does the same with the ids in its file.
    for (Posting& posting : postings)
        if (posting.to != Posting::everybody) posting.to = store.PresentId(posting.to);
    return postings;
}

// The checks also pass "all" as the player. Then only postings for everybody match, not those for
// single players.
bool IsFor(std::string_view player, const Posting& posting) {
    return posting.to == player || posting.to == Posting::everybody;
}

// All else goes into the summary.
bool IsMail(std::string_view kind) { return kind == "letter" || kind == "withdraw"; }

// A negative time never ends. The end itself no longer counts as banned: with 5000, the ban holds
// at 4999 and is over at 5000.
bool IsOver(const BanData& ban, std::int64_t now) { return ban.untilTimestamp >= 0 && ban.untilTimestamp <= now; }

// The ban that holds for a player, or for everybody. To lift the one for everybody frees nobody who was banned alone.
const Posting* FindBan(std::string_view player, const std::vector<Posting>& postings, std::int64_t now) {
    // The result points into `postings`, so the caller has to keep that vector alive and
    // unchanged. A player's own ban goes before the common one.
    const Posting *own = nullptr, *common = nullptr;
    for (const Posting& posting : postings) {
        if (!IsFor(player, posting)) continue;
        // When asked for "all", each match counts as own, so the common ban is then found in
        // `own`.
        const bool isOwn = posting.to == player;
        if (posting.kind == "ban")
            (isOwn ? own : common) = IsOver(Read<BanData>(posting.body.text), now) ? nullptr : &posting;
        // A later ban replaces the earlier one of the same reach even if it is over by now, which
        // leaves none in force.
        if (posting.kind != "unban") continue;
        // An unban for one player also lifts the common ban for that player. After a ban for all
        // and an unban for p1, p1 is free and p2 is still banned.
        common = nullptr;
        if (isOwn || posting.body.text != "{}") own = nullptr;  // one without a body is from when it freed everybody
    }
    return own ? own : common;
}

// A present as it is posted. The game does not get to know its end.
struct PostedPresent : PresentData {
    // Stays in the log, where PresentsFor compares it with the clock. It is lost on the way to the
    // game, because PresentsFor copies only the PresentData part into its result.
    std::optional<IsoDateTime> activeEndTime;
    FIELDS(PostedPresent, activeEndTime, Inherited<PresentData>(*this))
};

// Without an end it is never over; at the very millisecond of the end it is.
bool IsOver(const std::optional<IsoDateTime>& end, std::int64_t now) { return end && end->UnixMilliseconds() <= now; }

// ---- Checking what is posted ----

struct Draft {
    // Whether something holds for anybody whom this posting is for. `change` says what an earlier one did: gave it,
    // took it back, or neither.
    template <class Change>
    bool FindsInForce(Change change, bool holdsAtFirst = false) const {
        // Holds the state of each addressee after the latest posting that mattered. A letter for
        // all that is then withdrawn from p1 gives {all: true, p1: false}: p1 has it no more,
        // while p2 has no entry and falls back on that of all.
        OrderedMap<std::string, bool> holds;
        holds[Posting::everybody] = holdsAtFirst;
        for (const Posting& posting : earlier) {
            const std::optional<bool> given = change(posting);
            if (!given) continue;
            // A posting for everybody outdoes whatever single players had before. The entry for
            // "all" is set again right after this, so the fallback below finds one.
            if (posting.to == Posting::everybody) holds.Clear();
            holds[posting.to] = *given;
        }
        if (to != Posting::everybody) return holds[holds.Contains(to) ? to : Posting::everybody];
        // For everybody it is enough that one addressee still has it, so a withdrawal from all is
        // accepted even if only p1 ever got the letter.
        for (const auto [player, held] : holds)
            if (held) return true;
        return false;
    }

    // A draft owns nothing. It refers to the arguments and locals of Post, and is good only while
    // the check runs.
    const Store& store;
    const std::vector<Posting>& earlier;
    const std::string& to;
    std::string_view json;
    // The time that the new posting will bear. The checks take it as the present moment, too.
    std::int64_t time;
};

// The complaint is built before the call, even if the condition holds. So its text must not rely
// on what is being checked, such as an optional that may be empty.
void Require(bool holds, std::string_view complaint) {
    if (!holds) throw DataError(std::string(complaint));
}

template <class T>
T ReadPosted(std::string_view json) {
    T value;
    ReadStrictJson(typeOf<T>, &value, json, "posting");
    return value;
}

// These characters also keep an id in one word, as the file of taken presents needs it.
void RequireId(const std::string& id) {
    // The letter is taken as unsigned because std::isalnum is undefined for negative values, which
    // bytes beyond ASCII can have as plain char.
    const auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '-' || letter == '_'; };
    Require(!id.empty() && id.size() <= 100 && std::ranges::all_of(id, isPlain),
            "an id of letters, digits, - and _ is needed");
}

// An empty text is refused as well; CheckButtonsOf counts on that for a button without a
// description.
void RequireAddress(std::string_view url) {
    Require(url.starts_with("https://") || url.starts_with("http://") || url.starts_with("market://") ||
                url.starts_with("itms-apps://"),
            "a link leads to a web page or to the store");
}

void RequireAmount(int amount, int most) {
    Require(amount >= 1 && amount <= most, fmt::format("an amount lies between 1 and {}", most));
}

void RequireName(const Store& store, std::string_view kind, const std::string& name) {
    Require(store.HasName(kind, name), fmt::format("there is no {} '{}'", kind, name));
}

void RequirePicture(std::string_view field, const std::optional<std::string>& name, const auto& known) {
    Require(!name || std::ranges::count(known, *name),
            fmt::format("{}: there is no '{}', only {}", field, name.value_or(""), fmt::join(known, " and ")));
}

// There is no lower bound, so the -1 of an endless ban passes.
void RequireDate(std::int64_t time) { Require(time <= IsoDateTime::latest, "that time is no date"); }

// The game shows nothing in a language that a text lacks, so English stands in.
template <class Key>
void Translate(OrderedMap<Key, std::string>& texts, std::size_t mostBytes) {
    // The texts are keyed either by Locale or by the name of the language. The branch that does
    // not fit the key is discarded, so the lambda has one return type.
    const auto keyOf = [](Locale locale) {
        if constexpr (std::is_same_v<Key, Locale>) return locale;
        else return EnumTools::NameOf(locale);
    };
    // Has to come first, as the loop below copies the English text without looking whether it
    // exists.
    Require(texts.Contains(keyOf(Locale::en)), "every text is needed in English (\"en\")");
    for (const Locale language : Languages())
        if (const Key key = keyOf(language); !texts.Contains(key)) texts[key] = *texts.Find(keyOf(Locale::en));
    const std::vector<std::string> known = LanguageNames();
    // Every known language has an entry by now, so a surplus can only be an unknown key. With the
    // languages en and de, a posted {en, xx} has grown to {en, xx, de}: three instead of two.
    Require(texts.Count() == std::ssize(known), fmt::format("the languages are {}", fmt::join(known, ", ")));
    for (const auto [language, text] : texts) {
        Require(!Trim(text).empty(), "a text is empty");
        Require(text.size() <= mostBytes, fmt::format("that text has {} bytes at most", mostBytes));
    }
}

std::string CheckBan(const Draft& draft) {
    // Tells seconds from milliseconds: 1'700'000'000 is a recent date in seconds and is refused,
    // while the same moment in milliseconds, 1'700'000'000'000, passes.
    constexpr std::int64_t mostSeconds = 100'000'000'000;
    auto ban = ReadPosted<BanData>(draft.json);
    Require(ban.untilTimestamp != 0, "untilTimestamp is needed; -1 is for ever");
    Require(ban.untilTimestamp < 0 || ban.untilTimestamp > mostSeconds, "untilTimestamp is in milliseconds");
    RequireDate(ban.untilTimestamp);
    Require(!IsOver(ban, draft.time), "that ban is over already");
    Translate(ban.message, longestNoticeText);
    return WriteJson(ban);
}

// The text is compared as it stands, so even "{ }" is refused.
void RequireNoData(const Draft& draft) { Require(draft.json == "{}", "nothing can be added to this kind of posting"); }

std::string CheckUnban(const Draft& draft) {
    RequireNoData(draft);
    // For a single player the common ban counts too, and can be lifted for that player alone. For
    // "all" only a common ban is found, hence the hint in the complaint.
    Require(FindBan(draft.to, draft.earlier, draft.time),
            fmt::format("no ban holds for {}{}", draft.to,
                        draft.to == "all" ? "; whoever was banned alone is freed alone" : ""));
    return "{}";
}

std::string CheckConsent(const Draft& draft) {
    RequireNoData(draft);
    return WriteJson(GdprUpdatedData{draft.time});
}

std::string CheckUpdate(const Draft& draft) {
    const auto versions = ReadPosted<ClientVersionsData>(draft.json);
    // A minimum of 0.0 shuts nobody out, so the link to the store is not checked then.
    if (VersionNumber::Parse(versions.minVersion) > VersionNumber{{0, 0}}) RequireAddress(versions.storeUrl);
    return WriteJson(versions);
}

// Whoever has taken a present gets no other of its id.
std::string CheckPresent(const Draft& draft) {
    auto present = ReadPosted<PostedPresent>(draft.json);
    RequireId(present.presentId);
    Require(!IsOver(present.activeEndTime, draft.time), "its activeEndTime is past");
    // Presents that were withdrawn or are over still count, so an id cannot be used again for the
    // same addressee. One that only p1 got does not stop a posting to all.
    for (const Posting& each : draft.earlier)
        Require(each.kind != "present" || !IsFor(draft.to, each) ||
                    Read<PresentData>(each.body.text).presentId != present.presentId,
                fmt::format("the present '{}' has been sent to {} already", present.presentId, draft.to));
    Require(!present.content.IsEmpty(), "a present has currencies or entities in it");
    Translate(present.message, longestNoticeText);
    for (const auto [currency, amount] : present.content.currencies) {
        RequireName(draft.store, "currency", currency);
        RequireAmount(amount, GiftLimits::mostMoney);
    }
    int things = 0;
    for (const auto [type, count] : present.content.entities) {
        RequireName(draft.store, "thing to give", type);
        RequireAmount(count, GiftLimits::mostThings);
        // The sum is checked after each single count. As a count below 1 is refused before, none
        // can make up for another that is too large.
        RequireAmount(things += count, GiftLimits::mostThings);
    }
    return WriteJson(present);
}

void CheckPresentsOf(const Store& store, const LetterData& letter) {
    Require(std::ssize(letter.presents) <= GiftLimits::mostPresents, "that is too many presents");
    int things = 0;
    for (const std::optional<MailPresent>& present : letter.presents) {
        // Must precede the next line, which reads through the optional.
        Require(present.has_value(), "a present is null");
        const auto& [entityType, currencyType, productId, count] = present->description;
        if (present->type == MailPresent::product) {
            RequireName(store, "product", productId);
        } else if (present->type == MailPresent::currency) {
            RequireName(store, "currency", currencyType);
            RequireAmount(count, GiftLimits::mostMoney);
        } else {
            // Any type that is neither product nor currency ends up here. CheckLetter calls
            // CheckTypes before it comes to the presents.
            RequireName(store, "thing to give", entityType);
            RequireAmount(count, GiftLimits::mostThings);
            RequireAmount(things += count, GiftLimits::mostThings);
        }
    }
}

void CheckReadersOf(const LetterData& letter, std::int64_t now) {
    Require(!letter.playerIds, "the command says who gets the letter, not playerIds");
    Require(!letter.activeStartTime || !letter.activeEndTime ||
                letter.activeStartTime->UnixMilliseconds() < letter.activeEndTime->UnixMilliseconds(),
            "its activeEndTime comes before its activeStartTime");
    Require(!IsOver(letter.activeEndTime, now), "its activeEndTime is past");
    Require(
        !letter.minClientVersion || !letter.maxClientVersion || *letter.minClientVersion <= *letter.maxClientVersion,
        "its maxClientVersion is below its minClientVersion");
}

void CheckButtonsOf(LetterData& letter) {
    Require(letter.buttons.size() <= 2, "a letter has room for two buttons");
    bool takes = false;
    for (std::optional<MailButtonAction>& button : letter.buttons) {
        Require(button.has_value(), "a button is null");
        Translate(button->title, letter.longestTitle);
        // A missing description is passed on as an empty address, which is refused.
        if (button->type == button->url) RequireAddress(button->description ? button->description->url : "");
        takes |= button->type == button->take;
    }
    Require(takes || letter.presents.empty(), "presents need a button of the type \"take\"");
}

std::string CheckLetter(const Draft& draft) {
    using namespace LetterTemplate;
    auto letter = ReadPosted<LetterData>(draft.json);
    RequireId(letter.id);
    letter.CheckTypes();
    CheckReadersOf(letter, draft.time);
    RequirePicture("icon", letter.icon, LetterIcon::names);
    RequirePicture("contentImage", letter.contentImage, LetterContentImage::names);
    Translate(letter.title, letter.longestTitle);
    Translate(letter.contentText, letter.longestText);
    CheckPresentsOf(draft.store, letter);
    CheckButtonsOf(letter);

    // Presents decide first, then buttons: a letter with both needs `gifts`, one with only buttons
    // `button`, and a bare one `text`. A posted template may differ from this only by being
    // `gifts`.
    const std::string needed = !letter.presents.empty() ? gifts : !letter.buttons.empty() ? button : text;
    if (!letter.mailTemplate) letter.mailTemplate = needed;
    Require(letter.mailTemplate == needed || letter.mailTemplate == gifts, "its mailTemplate is " + needed);
    if (!letter.icon && !letter.presents.empty()) letter.icon = LetterIcon::gift;
    letter.status = LetterStatus::active;
    letter.updateTime = IsoDateTime::FromUnixMilliseconds(draft.time);
    // A creation time equal to the default counts as not given. This needs the updateTime from the
    // line above as its last resort.
    if (letter.createTime.ticks == IsoDateTime().ticks)
        letter.createTime = letter.activeStartTime.value_or(letter.updateTime);
    return WriteJson(letter);
}

std::string CheckWithdrawal(const Draft& draft) {
    // Only the id is taken over from what was posted; all else in it is dropped.
    const LetterData letter{.id = ReadPosted<LetterData>(draft.json).id, .status = LetterStatus::forceDelete};
    RequireId(letter.id);
    // Letters and presents share their ids here: one withdrawal takes back both. Other kinds and
    // other ids give no answer, and so leave the state as it was.
    const auto hasIt = [&](const Posting& each) -> std::optional<bool> {
        const bool isPresent = each.kind == "present";
        if (!isPresent && !IsMail(each.kind)) return std::nullopt;
        const std::string id =
            isPresent ? Read<PresentData>(each.body.text).presentId : Read<LetterData>(each.body.text).id;
        return id == letter.id ? std::optional(each.kind != "withdraw") : std::nullopt;
    };
    // The welcome letter is in no posting, since Mail makes it up, so it has to count as given
    // from the start.
    Require(draft.FindsInForce(hasIt, letter.id == welcomeLetterId),
            fmt::format("{} has no letter or present '{}'", draft.to, letter.id));
    return WriteJson(letter);
}

struct PostingKind {
    std::string_view name;
    // Empty for kinds that ActionsFor does not copy straight into the summary.
    std::string_view block;  // of the summary; a later posting takes the place of an earlier one
    // Gives back the completed JSON that goes into the log, or throws, and then nothing is
    // written.
    std::string (*check)(const Draft& draft);
};

constexpr PostingKind postingKinds[] = {
    {"ban", "", CheckBan},
    {"unban", "", CheckUnban},
    {"update", ClientVersionsData::DataName, CheckUpdate},
    {"consent", GdprUpdatedData::DataName, CheckConsent},
    {"present", "", CheckPresent},
    {"letter", "", CheckLetter},
    {"withdraw", "", CheckWithdrawal},
};

const PostingKind* FindKind(std::string_view name) {
    const PostingKind* found = std::ranges::find(postingKinds, name, &PostingKind::name);
    return found == std::end(postingKinds) ? nullptr : found;
}

std::string NamesOfKinds() {
    std::vector<std::string_view> names;
    for (const PostingKind& kind : postingKinds) names.push_back(kind.name);
    return fmt::to_string(fmt::join(names, ", "));
}

// ---- Answering ----

bool IsTaken(const Call& call, std::string_view presentId) {
    const std::string text = call.store.Read(takenFile).value_or("");
    return std::ranges::any_of(Split(text, '\n'), [&](std::string_view line) {
        // Empty lines do not have two words and are passed over.
        const std::vector<std::string_view> words = Split(line, ' ');
        return words.size() == 2 && words[1] == presentId && call.store.PresentId(words[0]) == call.userId;
    });
}

// Without those that were withdrawn or are over.
std::vector<PresentData> PresentsFor(const Call& call, const std::vector<Posting>& postings) {
    std::vector<PresentData> presents;
    // The order of the log matters: a withdrawal removes only what came before it, and a present
    // posted afterwards is offered again.
    for (const Posting& posting : postings) {
        if (!IsFor(call.userId, posting)) continue;
        if (posting.kind == "withdraw")
            std::erase_if(presents, [id = Read<LetterData>(posting.body.text).id](const PresentData& present) {
                return present.presentId == id;
            });
        if (posting.kind != "present") continue;
        const auto present = Read<PostedPresent>(posting.body.text);
        if (!IsOver(present.activeEndTime, call.now)) presents.push_back(present);
    }
    return presents;
}

// One that begins later is offered at every check from then on, since its posting may be older than the last check.
bool IsDue(const LetterData& letter, bool isNews, std::int64_t now) {
    // Both bounds are inclusive. Whether the posting is news matters only for a letter without a
    // start.
    if (letter.activeEndTime && now > letter.activeEndTime->UnixMilliseconds()) return false;
    return letter.activeStartTime ? now >= letter.activeStartTime->UnixMilliseconds() : isNews;
}

}  // namespace

void Post(const Store& store, const std::string& kind, const std::string& to, std::string_view json) {
    const PostingKind* row = FindKind(kind);
    Require(row, "the kinds are " + NamesOfKinds());
    Require(to == Posting::everybody || store.HasUser(to),
            "there is no player " + to + ": the settings of their game show the id, once it has been here");
    const std::vector<Posting> earlier = AllPostings(store);
    const auto now = std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now());
    // Times must grow strictly, as Mail tells postings apart by them. If the last has 1000 and the
    // clock says 990 or 1000, this one gets 1001; at 1200 it gets 1200.
    const std::int64_t time =
        std::max(TimeTools::GetUnixMilliseconds(now), earlier.empty() ? 0 : earlier.back().time + 1);
    const Posting posting{time, kind, to, {row->check({store, earlier, to, json, time})}};
    // The line break in front keeps this posting whole if the line before was cut short.
    AppendToFile(store.folder / Posting::fileName, '\n' + WriteJson(posting) + '\n');
}

// A summary has room for one present: the oldest that the player has not taken.
std::vector<RawJson> ActionsFor(const Call& call) {
    const std::vector<Posting> postings = AllPostings(call.store);
    OrderedMap<std::string, std::string> blocks;
    if (const Posting* ban = FindBan(call.userId, postings, call.now)) blocks[BanData::DataName] = ban->body.text;
    for (const Posting& posting : postings)
        if (const PostingKind* row = FindKind(posting.kind); row && !row->block.empty() && IsFor(call.userId, posting))
            blocks[row->block] = posting.body.text;
    // The first present that was not taken fills the block, and the later ones then find it
    // filled.
    for (const PresentData& present : PresentsFor(call, postings))
        if (!blocks.Contains(present.DataName) && !IsTaken(call, present.presentId))
            blocks[present.DataName] = WriteJson(present);

    std::vector<RawJson> actions;
    for (const auto [name, block] : blocks)
        actions.push_back({fmt::format(R"({{"action":"{}","data":{}}})", name, block)});
    return actions;
}

// A game that never got the answer asks again, and gets the same one.
std::string TakePresent(const Call& call) {
    const std::string id = Read<TakePresentData>(call.body).presentId;
    const bool wasTaken = IsTaken(call, id);
    // A present that was taken and has since ended or been withdrawn still gives success, through
    // `wasTaken`. Looking and then appending is no single step, so it relies on calls coming one
    // at a time.
    const bool exists = std::ranges::count(PresentsFor(call, AllPostings(call.store)), id, &PresentData::presentId) > 0;
    if (exists && !wasTaken) AppendToFile(call.store.folder / takenFile, fmt::format("\n{} {}\n", call.userId, id));
    return WriteJson(SuccessResponse{exists || wasTaken});
}

std::string AcceptTerms(const Call& call) {
    // A repeated request with the same clientTimestamp builds the same line, and is answered with
    // success again.
    const std::string line = fmt::format("{} {}", call.userId, Read<GDPRAcceptData>(call.body).clientTimestamp.value);
    call.store.AppendOnce("consents.txt", line, "consent " + line);
    return WriteJson(SuccessResponse{true});
}

// Its checkTime is that of the latest posting, so no letter is missed whatever the clocks of game and backend say. With
// any other time the game comes from another backend, or from before this one was restored, and gets all letters.
std::string Mail(const Call& call) {
    const std::optional<std::string> lastCheck = Read<MailRequestData>(call.body).lastCheckTime;
    const std::vector<Posting> postings = AllPostings(call.store);
    // At 0 every posting is news. It moves on only if the game's time is exactly that of a
    // posting.
    std::int64_t since = 0;
    OrderedMap<std::string, LetterData> letters;
    if (lastCheck) {
        IsoDateTime time;
        time.FromText(*lastCheck);
        if (std::ranges::count(postings, time.UnixMilliseconds(), &Posting::time)) since = time.UnixMilliseconds();
    } else {
        letters[welcomeLetterId] = WelcomeLetter(IsoDateTime::FromUnixMilliseconds(call.now));
    }

    // With an empty log the game gets 0 back, which matches no posting later, so its next check
    // brings all letters.
    MailResponse response{IsoDateTime::FromUnixMilliseconds(0)};
    for (const Posting& posting : postings) {
        // Set before the filter, so that postings for other players move the time on too.
        response.checkTime = IsoDateTime::FromUnixMilliseconds(posting.time);
        if (!IsFor(call.userId, posting) || !IsMail(posting.kind)) continue;
        const auto letter = Read<LetterData>(posting.body.text);
        // The latest posting with an id wins. A withdrawal that is news goes out as a letter with
        // the status forceDelete in place of the original; one that is not news just removes the
        // entry.
        if (IsDue(letter, posting.time > since, call.now)) letters[letter.id] = letter;
        else letters.Remove(letter.id);
    }
    for (auto [id, letter] : letters) response.mails.push_back(std::move(letter));
    return WriteJson(response);
}

}  // namespace Backend
