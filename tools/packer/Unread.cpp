#include <algorithm>

#include "tools/packer/Packer.h"

namespace Pack {
namespace {

bool IsForPeople(std::string_view file) {
    constexpr std::string_view endings[] = {".md", ".py", "~", "#"};  // and what editors keep beside a file
    return NameOf(file)[0] == '.' || std::ranges::any_of(endings, [&](auto ending) { return file.ends_with(ending); });
}

// Whoever writes into a file that nothing reads, a copy or one with a wrong ending, would wait for it in vain.
void RefuseUnreadFiles(Packer& packer, std::string_view folder, std::string_view ending) {
    for (const std::string& file : packer.List(folder, ""))
        if (!packer.WasRead(file) && !IsForPeople(file))
            packer.Refuse({file}, "nothing reads this file{}",
                          file.ends_with(ending) ? "" : fmt::format(": its name must end in {}", ending));
}

// Media that are kept are not read again, so this is a step of theirs.
const Step media("pictures", 29, [](Packer& packer) {
    RefuseUnreadFiles(packer, "pictures", ".svg");
    RefuseUnreadFiles(packer, "sounds", ".ogg");
});

const Step others("unread", 95, [](Packer& packer) {
    for (const char* folder : {"animations", "scenes", "tables", "templates"})
        RefuseUnreadFiles(packer, folder, ".yaml");
    RefuseUnreadFiles(packer, "texts", ".tsv");
    RefuseUnreadFiles(packer, "worlds", ".txt");
});

}  // namespace
}  // namespace Pack
