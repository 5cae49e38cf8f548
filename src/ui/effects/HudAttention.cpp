#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/ui/Canvas.h"

namespace UI {

// The most urgent comes first.
ENUM(AttentionRank, Arrow, Errand, Tooltip, Quests, Chests, Shop, Gift, Prize)

// Lets only one thing of the HUD hop or glow at a time. It goes on an object that is active while it wants the
// player's eye, and keeps that object quiet while another one of a more urgent rank is active.
class HudAttention : public Component {
public:
    AttentionRank rank = AttentionRank::Gift;
    // How it is kept quiet.
    Ref<CanvasGroup> glow;   // becomes invisible
    Ref<ClipPlayer> motion;  // pauses at the start of its clip
    Ref<Animator> animator;  // gets the bool "Quiet"
    FIELDS(HudAttention, rank, Optional(glow), Optional(motion), Optional(animator))

    void OnEnabled() override {
        Frame::Current().Room<Contest>().entrants.push_back(this);
        Decide();
    }
    void OnDisabled() override {
        std::erase(Frame::Current().Room<Contest>().entrants, this);
        Decide();
    }

private:
    struct Contest {
        std::vector<HudAttention*> entrants;
    };

    static void Decide() {
        const auto& entrants = Frame::Current().Room<Contest>().entrants;
        const auto winner = std::ranges::min_element(entrants, {}, &HudAttention::rank);
        for (HudAttention* entrant : entrants) entrant->SetQuiet(entrant->rank != (*winner)->rank);
    }

    void SetQuiet(bool quiet) const {
        if (glow) glow->alpha = quiet ? 0 : 1;
        if (animator) animator->SetBool("Quiet", quiet);
        if (!motion) return;
        if (quiet) motion->Rewind();
        motion->SetEnabled(!quiet);
    }
};
COMPONENT(HudAttention)

}  // namespace UI
