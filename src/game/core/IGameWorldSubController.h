#pragma once

namespace Game {

struct GameStageConfig;
struct GameWorldState;

// Keeps a part of the world's state beside the GameManager, on the object of the stage: the quests, for one.
class IGameWorldSubController {
public:
    virtual void Init(GameStageConfig& config) = 0;
    virtual void LoadFrom(const GameWorldState& state) = 0;
    virtual void Play() = 0;  // before the first frame, in which falls due what the player was away for
    virtual void SaveInto(GameWorldState& state) = 0;

protected:
    ~IGameWorldSubController() = default;
};

}  // namespace Game
