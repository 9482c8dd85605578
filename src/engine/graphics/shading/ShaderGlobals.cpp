/*
 * Keeps one set of values and switched-on keywords for all shaders, with a version number by which
 * users of the keywords can notice a change.
 */
#include "engine/graphics/shading/ShaderGlobals.h"

#include <algorithm>

namespace engine {
namespace {

struct Globals {
    PropertySheet properties;
    std::vector<Keyword> keywords;
    unsigned keywordVersion = 1;
};

Globals& AllGlobals() {
    static Globals* const globals = new Globals;
    return *globals;
}

}    // namespace

PropertySheet& ShaderGlobals::Properties() { return AllGlobals().properties; }
const std::vector<Keyword>& ShaderGlobals::GetKeywords() { return AllGlobals().keywords; }
unsigned ShaderGlobals::GetKeywordVersion() { return AllGlobals().keywordVersion; }

bool ShaderGlobals::IsKeywordEnabled(Keyword keyword) {
    const auto& keywords = AllGlobals().keywords;
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}

// The early return keeps duplicates out of the list and the version unchanged when nothing
// changes. A keyword that is switched off keeps a value of 0.
void ShaderGlobals::SetKeyword(Keyword keyword, bool isOn) {
    if (IsKeywordEnabled(keyword) == isOn) return;
    if (isOn)
        AllGlobals().keywords.push_back(keyword);
    else
        std::erase(AllGlobals().keywords, keyword);
    ++AllGlobals().keywordVersion;
    Properties().SetInt(keyword, isOn);
}

// The version goes on counting instead of starting at 1 again, so a remembered number can't match
// by accident.
void ShaderGlobals::Clear() {
    AllGlobals().properties.Clear();
    AllGlobals().keywords.clear();
    ++AllGlobals().keywordVersion;
}

}    // namespace engine
