#pragma once

#include "engine/ui/Label.h"
#include "framework/utils/INotifier.h"
#include "ui/features/Highlights.h"

namespace UI {

// A badge with the sum of its sources' counts, or "!" when one of them has an alert. It stands on the button, because
// the badge's own object is switched off while there is nothing to tell.
class NotificationView : public UiElementFeature {
public:
    Ref<SceneObject> content;
    Ref<Label> label;
    Ref<UiHighlightView> highlight;

    FIELDS(NotificationView, content, Optional(label), Optional(highlight))

    // Adds a source of notifications; null is ignored. A source may be destroyed before the view.
    void SetProvider(INotifier* notifier);
    void RemoveProvider(INotifier* notifier);
    void ClearProviders();

    // For a badge without sources.
    void SetAlert(bool alert);
    void SetCount(int count);
    void Hide() { content->SetActive(false); }

private:
    struct Provider {
        INotifier* notifier;
        Ref<EventBase> alive;
        Subscription following;
    };

    void Subscribe() override;
    void OnSendToPool() override { ClearProviders(); }
    void Dispose() override { providers.clear(); }
    void UpdateState();
    void Show(std::string_view text);

    std::vector<Provider> providers;
    bool setByHand = false;
};

}  // namespace UI
