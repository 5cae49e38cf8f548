#include <filesystem>

#include "engine/core/Frame.h"
#include "game/merge/MergeController.h"
#include "game/merge/ScoreController.h"
#include "game/merge/SelectionController.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

struct Album {
    std::filesystem::path folder;
    int count = 0;
};

void PrintHand(Driver& driver, const Arguments&) {
    const GameEntity* selected = World().selectionController->CurrentTarget();
    if (!selected) return driver.Print("nothing is selected");
    driver.Print("{} {} {}", selected->Type(), selected->GetCell().x, selected->GetCell().y);
    if (const MergeCombination* group = World().mergeController->DragHandler().Combination())
        driver.Print("group of {}{}", group->Count(), group->mergeAllowed ? ", ready to merge" : "");
}

void OpenAlbum(Driver&, const Arguments& arguments) {
    std::filesystem::create_directories(arguments.Get(0));
    Frame::Current().Room<Album>() = {arguments.Get(0)};
}

void Still(Driver& driver, const Arguments& arguments) {
    Album& album = Frame::Current().Room<Album>();
    if (album.folder.empty()) return;
    driver.Run(fmt::format("picture \"{}/{:02}-{}.png\"", album.folder.string(), ++album.count, arguments.Get(0)));
}

const DriverCommands commands{
    {"hand", "prints what is selected, and the group that it would merge with", PrintHand},
    {"score", "prints the score of the world",
     [](Driver& driver, const Arguments&) { driver.Print("{}", World().scoreController->TotalScore()); }},
    {"album FOLDER", "keeps the stills of a script in this folder", OpenAlbum},
    {"still NAME", "takes a numbered picture, if an album is open", Still},
};

}  // namespace
