#pragma once

#include "engine/ui/Label.h"
#include "framework/localization/LocSync.h"
#include "game/data/Sfx.h"

namespace UI {

// An announcement across the screen. It plays by itself, once, and lets every touch through.
class GameMessageView : public Component {
public:
    Game::Sfx sound = Game::Sfx::none;
    Ref<Orvalib::RichTextLocSync> labelLocSync;  // optional
    FIELDS(GameMessageView, sound, Optional(labelLocSync))

    virtual void SetCustomLabel(const std::string& localizationId);

    bool IsComplete() const { return complete; }
    Event<> CompleteEvent;

    void OnCreated() override { StartRoutine(Play()); }

private:
    Routine Play();
    Routine WaitForAnimation();

    bool complete = false;
};

// Says on a ribbon which landmark is restored. The custom label is the landmark's name.
class KORibbonLocalizedText : public GameMessageView {
public:
    Ref<Label> ribbonText;
    FIELDS(KORibbonLocalizedText, Inherited<GameMessageView>(*this), ribbonText)

    void SetCustomLabel(const std::string& localizationId) override;
};

}  // namespace UI
