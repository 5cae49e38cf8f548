#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "devtools/cheats/CheatManager.h"

namespace App {

// One entry of the cheat menu. It is made when the menu opens, and draws itself with engine/imgui/Widgets.h.
class CheatItem {
public:
    virtual ~CheatItem() = default;

    virtual void Draw() = 0;
    virtual void OnClosing() {}

protected:
    static void SubmitAction(const CheatData& cheat);

    // Draws buttons of equal width that fill the rest of the line. Returns the index of the pressed one, or -1.
    static int Buttons(const std::vector<std::string>& labels);
    // A list that leaves `room` at its right. An index outside the options becomes 0. True when one was chosen.
    static bool List(const std::string& name, const std::vector<std::string>& options, int& index, float room = 0);
    // A list with a button beside it. True when that is pressed, unless the list is empty.
    static bool ListAndButton(const std::string& name, const std::vector<std::string>& options, int& index,
                              const std::string& button);
    // A name and a short field; the line goes on behind them.
    static void BeginField(const std::string& name);
};

// The menu is this table, which stands at the end of CheatItems.cpp. A new cheat is a class and a row there.
struct CheatMenuRow {
    int column;  // of three, on a wide screen
    std::string group;
    std::unique_ptr<CheatItem> item;
};
std::vector<CheatMenuRow> MakeCheatMenu();

}  // namespace App
