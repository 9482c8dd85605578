#pragma once

#include "Source.h"
#include "formats/ConfigurationPack.h"

namespace builder {

/// "game.json": what travels together, and what the client fetches ahead. The downloads themselves need no entry.
struct GamePlan {
    static void Describe();

    /// What the client's window is called.
    std::string title;

    /// Bundles that are needed at the same time come in one download. "initres" arrives at every start; the client
    /// knows the others by name too.
    std::map<std::string, std::vector<std::string>> packs;
    /// The same for small versions of pictures, which show until the real ones are there.
    std::map<std::string, std::vector<std::string>> smallPicturePacks;
    /// Bundles and packs that are installed with the app and so never downloaded.
    std::vector<std::string> installed;

    struct Ahead {
        std::string bundle;
        std::string asset;    // empty: only download the bundle
        int level = 1;        // of the player's role
        int profession = -1, sex = -1;
        bool isForLowMemory = true;
    };
    /// What is fetched while the player plays; the scripts may switch to the second list.
    std::vector<Ahead> ahead, ahead2;

    /// Copies of sprites that many screens share, so that one atlas serves them: lists of "bundle/sprite" by the names
    /// that the client knows, such as "Login" and "Common".
    std::map<std::string, std::vector<std::string>> aliasAtlases;

    /// Members of the client that the scripts know by another name than their own. A client that measures itself heeds the
    /// second table alone.
    std::map<std::string, std::string> renamings, profileRenamings;
};

}    // namespace builder
