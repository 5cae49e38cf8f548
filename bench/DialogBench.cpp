/*
 * Measures dialogs and lists in the real garden: how long the slowest dialog takes to open, what
 * opened and closed dialogs leave behind, and whether the length of a list matters for scrolling
 * it. The dialogs come from the registered samples, and each measurement first brings the garden
 * back to a state without dialogs. The lists are built by hand on a canvas of their own.
 */
#include <map>

#include "bench/Bench.h"
#include "bench/GardenForDialogs.h"
#include "engine/device/Device.h"
#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "ui/dialogs/Dialog.h"
#include "ui/elements/Binder.h"
#include "ui/elements/ListScroller.h"

using App::AppManager;
using namespace UI;

namespace {

struct Garden : GardenForDialogs {
    Garden() : GardenForDialogs("start; wait 1") {}
};

COMPOSITE(NumberCard, int)
BINDER(NumberCardLabel, [](Label& label, int number) { label.SetText(std::to_string(number)); })

ListScroller<int>& MakeStrip(SceneObject& canvas, int count) {
    SceneObject& viewport = canvas.AddChild("strip");
    // The strip stays inactive until the scroll view, the card and the list refer to each other,
    // so that it is activated only as a whole.
    viewport.SetActive(false);
    auto& scroll = viewport.Add<ScrollView>();
    scroll.horizontal = true;
    scroll.vertical = false;
    scroll.content = &viewport.AddChild("content").Add<RectTransform>();
    scroll.content->anchors.FromText("left");
    scroll.content->pivot = {0, 0.5f};
    SceneObject& card = Template::Get("GreenButton").Instantiate(scroll.content->Object());
    card.Add<NumberCard>();
    card.FindChild("face/caption")->Add<NumberCardLabel>();
    auto& strip = viewport.Add<ListScroller<int>>();
    strip.scrollRect = &scroll;
    viewport.SetActive(true);

    std::vector<int> numbers(count);
    // Numbers from 10,000 on have five digits in the long strip as in the short one, up to 19,999,
    // so the labels cost the same in both.
    for (int i = 0; i < count; ++i) numbers[i] = 10'000 + i;
    strip.SetData(numbers);
    return strip;
}

}  // namespace

// With the list of what the blurred board shows, which is a part of drawing.
BENCHMARK(DialogOpening) {
    Garden game;
    // In turn and ten times over, so that a busy moment of the machine does not make a light dialog the heaviest.
    std::map<std::string, double> best;
    for (int round = 0; round < 10; ++round)
        for (const auto [name, open] : DialogSample::All()) {
            game.CloseAll();
            // Started after the closing, so that only the opening and its first frame count.
            const Stopwatch watch;
            open(), game.Step();
            const double took = watch.Seconds();
            // The first round must store its time as it is: a new entry of the map holds 0, and no
            // later minimum could rise above that.
            best[name] = round == 0 ? took : std::min(best[name], took);
        }
    // The search only picks the dialog. Its time is then measured afresh, with the rounds that a
    // limit makes.
    const std::string heaviest =
        std::ranges::max_element(best, {}, [](const auto& each) { return each.second; })->first;
    const DialogSample::Open& open = *DialogSample::All().Find(heaviest);
    Limit("the frame in which " + heaviest + " opens", [&] { open(), game.Step(); }, 3.1e-3, [&] { game.CloseAll(); });
}

// Only dialogs whose samples put nothing into the garden.
BENCHMARK(DialogLeaks) {
    Garden game;
    const auto openAndClose = [&](int rounds) {
        // A round opens four dialogs, so 250 rounds make 1,000, which is past the point where the
        // memory settles, and 50 make the 200 that are measured.
        for (; rounds > 0; --rounds)
            for (const char* name : {"AlertDialog", "SettingsDialog", "NarrativeDialog", "EnergyDialog"}) {
                (*DialogSample::All().Find(name))();
                game.Step(0), game.Step(0);
                game.CloseAll();
            }
    };
    game.driver.Run("sweep");
    openAndClose(250);  // the memory of the process settles only after some 800 dialogs, at 2 MB more
    // Both baselines are taken after the warm-up, or what the first dialogs load once and keep
    // would look like a leak.
    const int objects = Referable::LiveCount();
    const std::int64_t memory = MemoryUse::Measure().current;
    openAndClose(50);
    AtMost("objects that 200 dialogs leave behind", Referable::LiveCount() - objects, 0, "");
    AtMost("memory that they leave behind", (MemoryUse::Measure().current - memory) / 1024.0, 256, "KB");
}

// Both go to and fro over twelve cards, the long one in its middle.
BENCHMARK(ListScrolling) {
    Garden game;
    game.driver.Run("sweep");
    SceneObject& canvas = game.driver.program.frame.Root().AddChild("canvas");
    canvas.Add<Canvas>();
    const auto scroll = [&](ListScroller<int>& strip, float start) {
        strip.Object().SetActive(true);
        for (int frame = 0; frame < 120; ++frame) {
            // The content starts 3000 away from its start position, reaches it in frame 60 and
            // goes back. With cards 256 wide that is a little under twelve cards.
            strip.scrollRect->content->anchoredPosition.x = -start - 50.f * std::abs(frame - 60);
            // Scrolling and layout are called directly, so the rest of the garden does not hide
            // the difference between the strips. One whole frame follows at the end, the same for
            // both.
            strip.scrollRect->OnLateUpdate();
            Canvases::Current().LayOutNow();
        }
        game.Step(0);
        strip.Object().SetActive(false);
    };
    ListScroller<int>& longStrip = MakeStrip(canvas, 10'000);
    ListScroller<int>& shortStrip = MakeStrip(canvas, 20);
    Compare(
        "scrolling 10,000 cards, against 20", [&] { scroll(longStrip, 5000 * 256); }, [&] { scroll(shortStrip, 0); },
        1.33);
}
