/*
 * Mirrors the sections of a scrolling view as tabs. Clicks are passed on as an index and select
 * nothing here; the selection comes back from the target, polled in each late update or pushed by
 * its event to be shown at once.
 */
#include "ui/features/ScrollSpyBar.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(ScrollSpyBar)

void ScrollSpyBar::Init() {
    untilDestroyed += container->ClickEvent.Subscribe([this](int index) { ClickEvent.Raise(index); });
}

void ScrollSpyBar::SetTarget(IScrollSpyTarget* value) {
    // Target() is null once the old target is destroyed, so a new one at the same address still
    // rebuilds the bar.
    if (value && value == Target()) return;
    following.End();
    container->Clear();
    target = value;
    targetAlive = value ? &value->ImmediateUpdateEvent : nullptr;
    if (!target) return;
    for (const ListItemData& section : target->GetSpyBarContent()) {
        const std::string name = fmt::format("item_{}", container->Count());
        container->AddTab(section.label, section.icon, section.notifications).Object().name = name;
    }
    ShowSelection(true);
    following = target->ImmediateUpdateEvent.Subscribe([this] { ShowSelection(true); });
}

void ScrollSpyBar::OnLateUpdate() {
    if (Target() && target->Selection() != selection) ShowSelection(false);
}

void ScrollSpyBar::ShowSelection(bool immediate) {
    selection = target->Selection();
    // In an empty bar SetSelected would look up a tab that does not exist.
    if (container->Count() == 0) return;
    container->SetSelected(selection);
    if (!immediate) return;
    for (int index = 0; index < container->Count(); ++index) container->Tab(index).UpdateImmediate();
}

}  // namespace UI
