#include "ui/widgets/GuideMask.h"

#include "engine/base/Clock.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/graphics/Image.h"
#include "render/features/Features.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTarget.h"

namespace client {
namespace {

struct MaskProperties {
    PropertyId radius = "_Radius";
    // Both ends of the lit area, in fractions of the screen.
    PropertyId x = "_Center_X", y = "_Center_Y", xr = "_Center_XR", yr = "_Center_YR";
};
const MaskProperties maskIds;

constexpr float slowDistance = 0.25f;    // the light closes slower when its radius is this near to the final one
constexpr float lowestSpeed = 0.05f;

/// The distances from a corner of the target to the two ends of the light, added up. `a` is the target's short side, `b` the
/// long one.
float FindSmallestRadius(float a, float b) { return std::sqrt(a * a / 2) + std::sqrt(a * a / 2 + b * b - a * b); }

}    // namespace

void GuideMask::Describe() {
    Description<GuideMask>("GuideMask")
        .Base<Component>()
        .Field("ma", &GuideMask::ma)
        .Field("ChangeSpeed", &GuideMask::ChangeSpeed)
        .Field("Acceleration", &GuideMask::Acceleration)
        .Field("waitTime", &GuideMask::waitTime)
        .Field("uiRect", &GuideMask::uiRect)
        .Field("cam", &GuideMask::cam)
        .Field("rootRect", &GuideMask::rootRect)
        .StaticVariable("radius", &radius)
        .StaticProperty("Instance", [] { return Instance; })
        .Method("DoChangeEffect", &GuideMask::DoChangeEffect);
}

void GuideMask::OnCreated() { Instance = this; }

void GuideMask::OnStart() {
    auto* image = owner.GetComponent<Image>();
    if (!ma && image && image->HasOwnMaterial()) ma = image->GetMaterial();
    if (!ma) return Log::Error("Can not find GuideMaskShader!");
    if (std::exchange(isPlay, false)) DoChangeEffect();
}

void GuideMask::DoChangeEffect() {
    isPlay = !ma;
    if (!ma) return;
    StopAllRoutines();
    StartRoutine(ChangeEffect());
}

Routine GuideMask::ChangeEffect() {
    ma->properties.SetFloat(maskIds.radius, radius);
    if (!HasTarget() || rootRect->GetSize().x <= 0 || rootRect->GetSize().y <= 0) {
        co_await NextFrame();
        co_await NextFrame();
        co_return;
    }
    for (const PropertyId center : {maskIds.x, maskIds.y, maskIds.xr, maskIds.yr}) ma->properties.SetFloat(center, 0.5f);
    co_await RealSeconds(waitTime);
    if (!HasTarget()) co_return;

    float addDis = ChangeSpeed;
    const Vector2 size = uiRect->GetSize(), part = size / rootRect->GetSize();
    const float min_radius = size.x > size.y ? FindSmallestRadius(part.y, part.x) : FindSmallestRadius(part.x, part.y);
    count = radius;
    co_await NextFrame();
    while (HasTarget() && ma->GetFloat(maskIds.radius) > min_radius) {
        Follow();
        if (count - min_radius <= slowDistance) addDis = std::max(addDis * Acceleration, lowestSpeed);
        count = ma->GetFloat(maskIds.radius) - addDis * std::min(Clock::fixedStep, 0.03f);
        ma->properties.SetFloat(maskIds.radius, std::max(count, min_radius));
        co_await NextFrame();
    }
    co_await NextFrame();
}

void GuideMask::Follow() const {
    const Vector2 root = rootRect->GetSize(), size = uiRect->GetSize(), pivot = uiRect->GetPivot();
    Vector2 place;
    if (!ScreenPointToLocalPointInRectangle(*rootRect, WorldToScreenPoint(cam.Get(), uiRect->GetPosition()), cam.Get(), place))
        return;
    const Vector2 middle = (place + (Vector2(0.5f) - pivot) * size + root / 2.0f) / root;
    if (!IsFinite({middle, 0})) return;
    // The ends are half the short side away from the edges.
    const Vector2 way = glm::max(size - Vector2(size.y, size.x), Vector2(0.0f)) / 2.0f / root;
    ma->properties.SetFloat(maskIds.x, middle.x - way.x);
    ma->properties.SetFloat(maskIds.y, middle.y - way.y);
    ma->properties.SetFloat(maskIds.xr, middle.x + way.x);
    ma->properties.SetFloat(maskIds.yr, middle.y + way.y);
}

// ---- On a camera

void GuideMask::OnEnabled() {
    if (const Camera* camera = owner.GetComponent<Camera>())
        Features::Instance().AddFeature(this, FlagOf(Cameras::GetCameraTag(camera)), PassEvent::AfterRenderingPostProcessing,
                                        false, nullptr, true);
}

void GuideMask::OnDisabled() { Features::Instance().RemoveFeature(this); }    // the camera may be gone already

bool GuideMask::IsOwnPicture(const PipelineContext& pipelineContext) const {
    return ma && pipelineContext.camera && &pipelineContext.camera->owner == &owner;
}

AttributeFlag GuideMask::GetAttributeFlag(PipelineContext& pipelineContext) {
    return IsOwnPicture(pipelineContext) ? AttributeFlag::Intermediate : AttributeFlag::None;
}

void GuideMask::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (IsOwnPicture(pipelineContext) && ShaderVariants::AreReady(*ma))
        RenderTarget::Instance().Redraw(pipelineContext, "GuideMask", ma);
}

}    // namespace client
