#include "engine/core/ComponentClass.h"
#include "engine/render/keepers/KeeperRenderer.h"

namespace UI {

// Keeps a keeper busy who is only there to be looked at: it plays each of these clips once, round and round.
class KeeperShow : public Component {
public:
    std::vector<KeeperClipName> clips;
    FIELDS(KeeperShow, clips)

    void OnUpdate() override {
        if (clips.empty() || clocks.engine < nextAt) return;
        const Symbol clip = clips[played++ % clips.size()];
        Object().Get<KeeperRenderer>()->Play(clip);
        nextAt = clocks.engine + KeeperRenderer::ClipLength(clip);
    }

private:
    std::size_t played = 0;
    EngineMoment nextAt;
};
COMPONENT(KeeperShow)

}  // namespace UI
