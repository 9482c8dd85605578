/*
 * Runs alpha fades over a list of renderers with two timers, of which a running fade-out goes
 * first. Each frame turns the time left into an alpha, and the end of a fade restores materials
 * and opacity before its callback runs. Starting one direction cuts the other short in the same
 * way.
 */
#include "actors/render/effects/ActorFadeout.h"

#include "engine/object/Describe.h"
#include "render/pipeline/PipelineNames.h"

namespace client {

void ActorFadeout::Describe() {
    Description<RenderItem>("ActorFadeout.RenderItem")
        .Stored("renderer", &RenderItem::renderer)
        .Stored("materal", &RenderItem::materal);
    Description<ActorFadeout>("ActorFadeout").Base<Component>().Stored("renderList", &ActorFadeout::renderList);
}

void ActorFadeout::OnCreated() {
    for (RenderItem& item : renderList)
        if (item.renderer) item.orignalMaterial = item.renderer->GetMaterial();
}

void ActorFadeout::CutShort(Fade& other) {
    if (!other.IsRunning()) return;
    ClearCache();
    other.End();
}

void ActorFadeout::Fadeout(float seconds, const Callback<void()>& complete) {
    fadeout.Start(seconds, complete);
    // Must come before the loop, because it puts the original materials back and would undo the
    // transparent ones.
    CutShort(fadein);
    for (const RenderItem& item : renderList)
        if (item.renderer) item.renderer->SetMaterial(item.materal);
}

void ActorFadeout::Fadein(float seconds, const Callback<void()>& complete) {
    fadein.Start(seconds, complete);
    CutShort(fadeout);
    SetColor(0);
}

void ActorFadeout::OnFrame() {
    const bool isFadeIn = !fadeout.IsRunning();
    Fade& fade = isFadeIn ? fadein : fadeout;
    if (!fade.IsRunning()) return;
    // With 0.125 of 0.5 seconds left, a fade-in shows alpha 0.75 and a fade-out 0.25.
    SetColor(isFadeIn ? 1 - fade.GetLeft() : fade.GetLeft());
    if (fade.Advance()) return;
    // Done before the callback, so that a fade started there keeps its own materials and alpha.
    ClearCache();
    fade.End();
}

void ActorFadeout::SetColor(float alpha) {
    propertyBlock.SetColor(ShaderProperty::MainColor, {1, 1, 1, alpha});
    for (const RenderItem& item : renderList)
        if (item.renderer) item.renderer->SetPropertyBlock(&propertyBlock);
}

void ActorFadeout::ClearCache() {
    for (const RenderItem& item : renderList)
        if (item.renderer) item.renderer->SetMaterial(item.orignalMaterial);
    SetColor(1);
}

}    // namespace client
