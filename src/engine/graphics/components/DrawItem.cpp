#include "engine/graphics/components/DrawItem.h"

#include <algorithm>

namespace engine {
namespace {

// Hiding a source leaves a null in the list. So the others keep their order, and a loop over the list can continue.
struct SourceList {
    std::vector<DrawSource*> sources;
    int holes = 0;
};
SourceList& shown = *new SourceList;    // never destroyed, as some sources outlive all statics

}    // namespace

void DrawSource::SetShown(bool isNowShown) {
    if (isShown == isNowShown) return;
    isShown = isNowShown;
    if (isShown) {
        place = shown.sources.size();
        shown.sources.push_back(this);
        return;
    }
    shown.sources[place] = nullptr;
    ++shown.holes;
    for (; !shown.sources.empty() && !shown.sources.back(); --shown.holes) shown.sources.pop_back();
}

void DrawSource::CollectAll(DrawList& list) {
    if (shown.holes > 0) {
        std::size_t kept = 0;
        for (DrawSource* source : shown.sources)
            if (source) {
                source->place = kept;
                shown.sources[kept++] = source;
            }
        shown.sources.resize(kept);
        shown.holes = 0;
    }
    for (std::size_t i = 0; i < shown.sources.size(); ++i)
        if (shown.sources[i]) shown.sources[i]->AddTo(list);
}

}    // namespace engine
