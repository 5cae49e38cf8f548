#pragma once

#include "app/assets/AssetType.h"
#include "framework/assets/BaseViewFactory.h"
#include "framework/utils/EnumTools.h"

// The factories of the interface's views. They know these only as templates; the caller says which class it expects.
namespace App {

// A dialog's template bears the name of its class. One without a template is an error and is never shown.
class DialogFactory : public Orvalib::BaseViewFactory {
public:
    DialogFactory()
        : BaseViewFactory({.assetTypes = {AssetType::Dialog},
                           .preloadingAssets = {"MarketDialog", "WikiDialog", "MainWikiDialog"},
                           .lostError = "Lost dialog type: "}) {}

    template <class Dialog>
    Dialog* CreateDialog(std::string_view viewName, SceneObject& container) {
        return CreateView<Dialog>(viewName, container);
    }

    // Whether the dialog goes back to its pool when it is closed, instead of being destroyed.
    static bool IsPooling(const Component& dialog) { return ShortClassName(typeid(dialog)) == "AlertDialog"; }
};

class UiCustomTooltipFactory : public Orvalib::BaseViewFactory {
public:
    static constexpr std::string_view Key = "UiCustomTooltip";

    UiCustomTooltipFactory() : BaseViewFactory({.assetTypes = {AssetType::CustomTooltip}}) {}

    template <class Tooltip>
    Tooltip* CreateTooltip(SceneObject& container) {
        return CreateView<Tooltip>(Key, container);
    }
};

// Each is the name of its template.
ENUM(ArrowType, HudArrow, ArrowSpendCoins, ArrowPlayLevels, ArrowGetKeepers, ArrowBuyEggs)

class UiArrowsFactory : public Orvalib::BaseViewFactory {
public:
    UiArrowsFactory() : BaseViewFactory({.assetTypes = {AssetType::UiArrow}}) {}

    template <class Arrow>
    Arrow* Create(SceneObject& container, ArrowType arrowType) {
        return CreateView<Arrow>(Orvalib::EnumTools::NameOf(arrowType), container);
    }
};

class MarketTabFactory : public Orvalib::BaseViewFactory {
public:
    MarketTabFactory() : BaseViewFactory({.assetTypes = {AssetType::MarketTabView}}) {}

    template <class Tab>
    Tab* CreateTab(SceneObject& container) {
        return CreateView<Tab>(ShortClassName<Tab>(), container);
    }
};

// A live event's widget is the view named by the event's id.
class EventWidgetFactory : public Orvalib::BaseViewFactory {
public:
    EventWidgetFactory()
        : BaseViewFactory({.assetTypes = {AssetType::EventWidget},
                           .isPoolInUse = false,
                           .lostError = "Can't find the widget prefab for "}) {}
};

class EventFxFactory : public Orvalib::BaseViewFactory {
public:
    EventFxFactory() : BaseViewFactory({.assetTypes = {AssetType::EventFx}, .isPoolInUse = false}) {}

    template <class Effect>
    Effect* Create(const Orvalib::AssetKey& assetKey, SceneObject& container) {
        return CreateView<Effect>(assetKey.ToText(), container);
    }
};

}  // namespace App
