#pragma once

#include <map>
#include <optional>
#include <variant>

#include "engine/data/MathFields.h"
#include "engine/imgui/ToolWindow.h"
#include "framework/modules/BaseAppModule.h"

// Developer panels from declarations. A view lists its controls with their labels and rows, a configuration answers
// them, and the manager knows which panels stand in which window. The test panel in ControlPanel.cpp is the model.
namespace App {

// How a kind of control looks.
struct ControlPrefab {
    Color face{0, 0, 0, 0}, text{1, 1, 1, 1};
    FIELDS(ControlPrefab, face, text)
};

// The template "ControlPanelPrefabsConfig". A new kind of control needs a row in its library, under its class name.
class ControlPanelPrefabsConfig : public Component {
public:
    float panelHeight = 200;
    OrderedMap<std::string, ControlPrefab> library;
    FIELDS(ControlPanelPrefabsConfig, panelHeight, library)

    const ControlPrefab* Find(std::string_view kind) const { return library.Find(kind); }
};

class BaseControlItem {
public:
    // A control's place: its row, its share of the row's width, and its height as a multiple of the row's.
    struct Layout {
        int width = 1, height = 1, row = 0;
    };
    struct Attributes {
        std::string label;
        std::optional<Layout> layout;  // none: one share in the row of the control before
        std::variant<std::monostate, bool, int, std::string> defaultValue;
    };

    explicit BaseControlItem(Attributes attributes = {}) : attributes(std::move(attributes)) {}
    virtual ~BaseControlItem() = default;

    // Returns true when the user changed or pressed it; the panel's configuration then checks its controls.
    virtual bool Draw(const std::string& name, Vector2 size) = 0;

    const Attributes attributes;
    ControlPrefab prefab;  // from the library, once its panel is built

protected:
    template <class T>
    T DefaultValue() const {
        const T* value = std::get_if<T>(&attributes.defaultValue);
        return value ? *value : T();
    }
};

class CPButton : public BaseControlItem {
public:
    using BaseControlItem::BaseControlItem;
    bool Draw(const std::string& name, Vector2 size) override;
    explicit operator bool() { return std::exchange(isPressed, false); }  // a press is read once

private:
    bool isPressed = false;
};

class CPToggle : public BaseControlItem {
public:
    using BaseControlItem::BaseControlItem;
    bool Draw(const std::string& name, Vector2 size) override;

    bool isChecked = DefaultValue<bool>();
};

class CPInput : public BaseControlItem {
public:
    using BaseControlItem::BaseControlItem;
    bool Draw(const std::string& name, Vector2 size) override;

    std::string currentValue;  // empty until it is edited, also while a default text is shown

private:
    std::string shown = DefaultValue<std::string>();
};

class CPDropdown : public BaseControlItem {
public:
    using BaseControlItem::BaseControlItem;
    bool Draw(const std::string& name, Vector2 size) override;
    void SetOptions(const std::vector<std::string>& texts) {
        options.insert(options.end(), texts.begin(), texts.end());
    }
    std::string Text() const { return options.empty() ? "" : options[currentValueInt]; }

    int currentValueInt = 0;

private:
    std::vector<std::string> options;
};

class CPLabel : public BaseControlItem {
public:
    using BaseControlItem::BaseControlItem;
    bool Draw(const std::string& name, Vector2 size) override;
};

// A view is a struct of controls with a function Controls() that lists them by name.
using PanelControls = std::vector<std::pair<std::string, BaseControlItem*>>;

// The place of each control in a panel of this size. Rows are equally high and stand in the order of their first use.
std::vector<Rect> BuildLayout(const PanelControls& controls, Vector2 size);

class BaseControlPanelConfig {
public:
    virtual ~BaseControlPanelConfig() = default;

    virtual std::optional<PanelControls> Controls() = 0;  // none without a view
    virtual void Prepare() {}
    virtual void Check() {}

    // Into the current ImGui window, once the manager has built it.
    void Draw();
};

template <class View>
class ControlPanelConfig : public BaseControlPanelConfig {
public:
    std::optional<PanelControls> Controls() override { return view ? std::optional(view->Controls()) : std::nullopt; }

protected:
    std::unique_ptr<View> view = std::make_unique<View>();
};

// A window that asks for the panels of its id when it starts.
class ControlPanelWindowView : public ToolWindow {
public:
    virtual std::string Id() const = 0;
    // One that cannot be built is left out.
    void AddPanel(std::unique_ptr<BaseControlPanelConfig> panel);

    void OnStart() override;
    void OnGui() override;

private:
    std::vector<std::unique_ptr<BaseControlPanelConfig>> panels;
};

class MainCheatPanelWindowView : public ControlPanelWindowView {
public:
    std::string Id() const override { return "MainCheats"; }
};

class ControlPanelManager : public Orvalib::BaseAppModule {
public:
    using PanelMaker = std::unique_ptr<BaseControlPanelConfig> (*)();

    template <class Config>
    void RegisterPanel(const std::string& id) {
        windowPanelsMap[id].push_back(
            []() -> std::unique_ptr<BaseControlPanelConfig> { return std::make_unique<Config>(); });
    }
    const std::vector<PanelMaker>* TryGetPanelsById(const std::string& id) const { return windowPanelsMap.Find(id); }
    // Throws while another window of the same id lives.
    void RequestWindow(ControlPanelWindowView& window);

    // Gives the panel's controls their looks. Any tool window may then draw it. A panel without a view, or with a
    // control that the library lacks, is logged and gives false.
    bool Build(BaseControlPanelConfig& panel);

    const ControlPanelPrefabsConfig& PrefabsLibrary();  // it is loaded with the first window

    void Prepare() override;

private:
    Ref<ControlPanelPrefabsConfig> prefabsLibrary;
    OrderedMap<std::string, std::vector<PanelMaker>> windowPanelsMap;
    std::map<std::string, Ref<ControlPanelWindowView>> windowMap;
};

}  // namespace App
