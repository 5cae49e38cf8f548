#include "tools/packer/Packer.h"

namespace Pack {
namespace {

// Whoever writes into a file that nothing reads, a copy or one with a wrong ending, would wait for it in vain.
void RefuseUnreadFiles(Packer& packer) {
    for (const char* folder : {"tables", "texts", "worlds"})
        for (const std::string& file : packer.List(folder, ""))
            if (!packer.WasRead(file) && !file.ends_with(".md") && !file.ends_with('~') && NameOf(file)[0] != '.')
                packer.Refuse({file}, "nothing reads this file");
}

const Step step("unread", 95, RefuseUnreadFiles);

}  // namespace
}  // namespace Pack
