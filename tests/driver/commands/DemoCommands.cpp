/*
 * Runs a small set of made-up modules through the real BaseAppManager, to show in which frame each
 * one starts. Every row of the table becomes a child object with one module, whose dependencies
 * are found by name among its siblings. The command waits until all modules are initialized and
 * then destroys their root.
 */
#include "framework/modules/BaseAppManager.h"
#include "tests/driver/Driver.h"

using namespace Orvalib;

// A made-up application that shows how modules start.
namespace {

// The names in waitsFor must be those of other rows, because they are looked up as names of scene
// objects.
struct DemoRow {
    std::string name;
    double initSeconds;
    std::vector<std::string> waitsFor;
};

// The order of rows is not the order of starting: shop comes before the purchases and dialogs it
// waits for. The modules keep references to these rows.
const DemoRow demoRows[] = {
    {"saves", 0, {}},
    {"backend", 0.5, {}},
    {"summary", 0.25, {"backend"}},
    {"resources", 1, {"summary"}},
    {"shop", 0, {"purchases", "dialogs"}},
    {"texts", 0, {"resources"}},
    {"config", 0, {"resources"}},
    {"profile", 0.1, {"config", "saves"}},
    {"sounds", 0.2, {"resources"}},
    {"dialogs", 0, {"sounds", "texts"}},
    {"purchases", 0, {"profile"}},
    {"hints", 0, {"saves"}},
};

class DemoModule : public BaseAppModule {
public:
    DemoModule(const DemoRow& row, Driver& driver) : row(row), driver(driver) {
        // Stored as a function and not worked out here, since siblings from later rows do not
        // exist yet when a module is constructed.
        Dependencies = [this] {
            std::vector<BaseAppModule*> modules;
            for (const std::string& name : this->row.waitsFor) {
                const SceneObject* other = Object().Parent()->FindChild(name);
                modules.push_back(other ? other->Get<BaseAppModule>() : nullptr);
            }
            return modules;
        };
    }

    Routine Init() override {
        driver.Print("frame {}: {}", clocks.frameCount, row.name);
        // The clock counts milliseconds, so 0.25 seconds become 250. A row with 0 skips the wait
        // and is initialized in the frame that it prints.
        if (row.initSeconds > 0) co_await At(clocks.unixTime + std::llround(row.initSeconds * 1000));
        isInitialized = true;
    }

private:
    const DemoRow& row;
    Driver& driver;
};

void StartDemo(Driver& driver, const Arguments&) {
    // The list of modules is shared by the whole program, so the demo cannot run beside a real
    // application.
    if (!BaseAppManager::modules.empty()) throw DataError("an application runs already: start with --scene none");
    SceneObject& root = driver.program.frame.Root().AddChild("Demo");
    for (const DemoRow& row : demoRows) root.AddChild(row.name).Add<DemoModule>(row, driver);
    root.Add<BaseAppManager>();
    driver.WaitUntil("the modules",
                     [] { return std::ranges::all_of(BaseAppManager::modules, &BaseAppModule::IsInitialized); });
    root.Destroy();
}

const DriverCommands commands{
    {"demo-modules", "starts a dozen made-up modules and prints the frame of each", StartDemo}};

}  // namespace
