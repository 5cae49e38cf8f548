#pragma once

#include <map>
#include <optional>
#include <variant>

#include "engine/imgui/ToolWindow.h"
#include "framework/modules/BaseAppModule.h"

// Developer panels from declarations. A view lists its controls with their labels and rows, a configuration answers
// them, and the manager knows which panels stand in which window. The test panel in ControlPanel.cpp is the model.
namespace App {

class BaseControlItem {
public:
    // In row `row` it takes `width` shares of the width, and `height` times the row's height.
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

    // True for an interaction, after which the panel's configuration checks its controls.
    virtual bool Draw(const std::string& name, Vector2 size) = 0;

    const Attributes attributes;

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

    virtual PanelControls Controls() = 0;
    virtual void Prepare() {}
    virtual void Check() {}
};

template <class View>
class ControlPanelConfig : public BaseControlPanelConfig {
public:
    PanelControls Controls() override { return view.Controls(); }

protected:
    View view;
};

// A window that asks for the panels of its id when it starts.
class ControlPanelWindowView : public ToolWindow {
public:
    virtual std::string Id() const = 0;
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
    template <class Config>
    void RegisterPanel(const std::string& id) {
        windowPanelsMap[id].push_back([] { return std::make_unique<Config>(); });
    }
    // Throws while another window of the same id lives.
    void RequestWindow(ControlPanelWindowView& window);

    void Prepare() override;

private:
    std::map<std::string, std::vector<std::function<std::unique_ptr<BaseControlPanelConfig>()>>> windowPanelsMap;
    std::map<std::string, Ref<ControlPanelWindowView>> windowMap;
};

}  // namespace App
