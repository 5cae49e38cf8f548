#pragma once

#include "framework/modules/BaseAppModule.h"
#include "game/data/EntityType.h"

namespace App {

// Switches of the developers' tools, which call ReopenWiki after a change.
struct WikiCheatParams {
    static inline bool unlockAll = false;  // everything is known, and nothing new
    static inline bool showAll = false;    // also what is in no group or in no chain
};

// Opens the album, which the code calls the wiki: its front page, or the cards of one chain.
class WikiManager : public Orvalib::BaseAppModule {
public:
    // Opens the album on the newest card that is still to be turned, or else on the front page.
    void ShowWiki();
    void ShowEntity(Game::EntityType type);
    void ShowMainWiki(Game::EntityChainId chain = {});
    void ReopenWiki();

    void EntityShown(Game::EntityType type);
    // The gems for turning its card.
    int GetOpenEntityRewardValue(Game::EntityType type) const;
};

}  // namespace App
