#include "game/data/AnimationsConfig.h"

#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/core/Random.h"
#include "engine/data/Json.h"

namespace Game {

static const AssetCheck check(AnimationsConfig::assetType, AssetCheck::IsJsonOf<AnimationsConfig>);

AnimationsConfig& AnimationsConfig::Current() {
    struct Loaded : AnimationsConfig {
        Loaded() { ReadJson<AnimationsConfig>(*this, Content::Current().Get(assetType, assetType), assetType); }
    };
    return Frame::Current().Room<Loaded>();
}

float StorageAttentionViewConfig::GetAttentionTime() const {
    return Random::Cosmetic().Range(minAttentionTime, maxAttentionTime);
}

float StorageAttentionViewConfig::GetTimeWithoutAttention() const {
    return Random::Cosmetic().Range(minTimeWithoutAttention, maxTimeWithoutAttention);
}

}  // namespace Game
