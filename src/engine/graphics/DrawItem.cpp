#include "engine/graphics/DrawItem.h"

#include <algorithm>

namespace engine {
namespace {

// A hidden source leaves a hole, so that the order of the others stays and a walk over them goes on.
struct SourceList {
    std::vector<DrawSource*> sources;
    int holes = 0;
};

SourceList& Sources() {
    static auto* const list = new SourceList;
    return *list;
}

}    // namespace

void DrawSource::SetShown(bool isNowShown) {
    if (isShown == isNowShown) return;
    isShown = isNowShown;
    SourceList& list = Sources();
    if (isShown) {
        place = list.sources.size();
        list.sources.push_back(this);
    } else {
        list.sources[place] = nullptr;
        ++list.holes;
    }
}

void DrawSource::CollectAll(DrawList& list) {
    SourceList& all = Sources();
    if (all.holes > 0) {
        std::size_t kept = 0;
        for (DrawSource* source : all.sources)
            if (source) {
                source->place = kept;
                all.sources[kept++] = source;
            }
        all.sources.resize(kept);
        all.holes = 0;
    }
    for (std::size_t i = 0; i < all.sources.size(); ++i)
        if (all.sources[i]) all.sources[i]->AddTo(list);
}

}    // namespace engine
