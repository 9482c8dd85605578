#pragma once

#include "Source.h"
#include "formats/ConfigurationPack.h"

namespace builder {

/// "game.json": what is packed together, and what the client loads in advance. A file needs no entry to be downloadable.
struct GamePlan {
    static void Describe();

    /// The title of the client's window.
    std::string title;

    /// Bundles that are needed at the same time and share one download. "initres" is loaded at every start. The client knows
    /// the names of the other packs, too.
    std::map<std::string, std::vector<std::string>> packs;
    /// Packs with small versions of pictures, which are shown until the real ones have arrived.
    std::map<std::string, std::vector<std::string>> smallPicturePacks;
    /// Bundles and packs that are installed with the app, and so are never downloaded.
    std::vector<std::string> installed;

    struct Ahead {
        std::string bundle;
        std::string asset;    // empty: only download the bundle
        int level = 1;        // of the player's role
        int profession = -1, sex = -1;
        bool isForLowMemory = true;
    };
    /// What is loaded in the background while the player plays. Scripts may switch to the second list.
    std::vector<Ahead> ahead, ahead2;

    /// Atlases with copies of sprites that many screens use, so that these need only one atlas: lists of "bundle/sprite" by the
    /// names that the client knows, such as "Login" and "Common".
    std::map<std::string, std::vector<std::string>> aliasAtlases;

    /// Members of client classes that scripts use under another name. A client in profile mode uses only the second table.
    std::map<std::string, std::string> renamings, profileRenamings;
};

}    // namespace builder
