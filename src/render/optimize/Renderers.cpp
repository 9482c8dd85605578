/*
 * Records a tag for each renderer and the tags that are hidden at the moment. Hiding goes through
 * the `PowerTesting` reason of `RendererVisibles`, so it leaves the other reasons of a renderer
 * untouched.
 */
#include "render/optimize/Renderers.h"

#include <set>
#include <unordered_map>

#include "render/optimize/RendererVisibles.h"

namespace client {
namespace {

struct TaggedRenderer {
    Ref<Renderer> renderer;
    Renderers::RendererTag tag;
};

std::unordered_map<ObjectId, TaggedRenderer> taggedRenderers;
std::set<Renderers::RendererTag> hiddenTags;

}    // namespace

void Renderers::Add(Renderer* renderer, RendererTag tag) {
    if (!renderer) return;
    taggedRenderers.try_emplace(renderer->GetId(), TaggedRenderer{renderer, tag});
    if (hiddenTags.contains(tag))
        RendererVisibles::SetForceRenderingOff(renderer, true, RendererVisibles::RenderingReason::PowerTesting);
}

// Forgets the tag but leaves a `PowerTesting` reason that is already set, which
// `RendererVisibles::UnRegister` drops.
void Renderers::Remove(Renderer* renderer) {
    if (renderer) taggedRenderers.erase(renderer->GetId());
}

void Renderers::SetForceRenderingOffInPowerTesting(RendererTag tag, bool isForceRendererOff) {
    if (isForceRendererOff)
        hiddenTags.insert(tag);
    else
        hiddenTags.erase(tag);
    // `hiddenTags` covers renderers added later, and this loop covers those already known. Null
    // renderers are ignored by the called function.
    for (const auto& [id, known] : taggedRenderers)
        if (known.tag == tag)
            RendererVisibles::SetForceRenderingOff(known.renderer.Get(), isForceRendererOff,
                                                   RendererVisibles::RenderingReason::PowerTesting);
}

void Renderers::OnGameStop() {
    taggedRenderers.clear();
    hiddenTags.clear();
}

}    // namespace client
