/*
 * Animates one mesh by computing its transform and shader values from the progress of a clock.
 * `OnCreated` may fill the modules from the value lists, `OnEnabled` finds the renderer and starts
 * playing, and `OnFrame` passes the frame time to `UpdateParticle`. That collects time until an
 * update is due, advances the clock and calls `UpdateProperty`, which compares each result with
 * the last one to avoid needless writes. The values remembered from the last update also let a
 * restart tell the animation's own changes from those made by the game.
 */
#include "render/optimize/particles/MeshParticleRenderer.h"

#include <cmath>

#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/object/Transform.h"
#include "render/optimize/RendererVisibles.h"

namespace client {
namespace {

// The limit at a `simulationSpeed` of 1. At 0.5 the particle is updated about 30 times per second.
constexpr float greatestFrameRate = 60;

/// Copies each value to the field with its id. If an id occurs several times, the last value is used.
template <class Field, class Value>
void Assign(const std::vector<ParticleValue<Value>>& values, std::initializer_list<std::pair<int, Field&>> fields) {
    // Ids without a field in the list are skipped. The conversion to `Field` drops what does not
    // fit, such as w when a `Vector4` becomes a `Vector3`.
    for (const auto& [id, value] : values)
        for (const auto& [fieldId, field] : fields)
            if (fieldId == id) field = Field(value);
}

}    // namespace

void MeshParticleRenderer::Describe() {
    using This = MeshParticleRenderer;
    Description<This>("MeshParticleRenderer")
        .Base<Component>()
        .Stored("color", &This::color)
        .Stored("startLocalPos", &This::startLocalPos)
        .Stored("startLocalEuler", &This::startLocalEuler)
        .Stored("startLocalScale", &This::startLocalScale)
        .Stored("isLocal", &This::isLocal)
        .Stored("isLoop", &This::isLoop)
        .Stored("enableFollowScale", &This::enableFollowScale)
        .Stored("duration", &This::duration)
        .Stored("startTime", &This::startTime)
        .Stored("startDelay", &This::startDelay)
        .Stored("enableBillBoard", &This::enableBillBoard)
        .Stored("forceInvisiblesUpdate", &This::forceInvisiblesUpdate)
        .Stored("vertColor", &This::vertColor)
        .Stored("moveParticles", &This::moveParticles)
        .Stored("rotationParticles", &This::rotationParticles)
        .Stored("scaleParticles", &This::scaleParticles)
        .Stored("uvAnimation", &This::uvAnimation)
        .Stored("uv0ZWAnimation", &This::uv0ZWAnimation)
        .Stored("enableParticleFunc", &This::enableParticleFunc)
        .Stored("intValueArray", &This::intValueArray)
        .Stored("floatValueArray", &This::floatValueArray)
        .Stored("vector4ValueArray", &This::vector4ValueArray)
        .Stored("vertor3IntValueArray", &This::vertor3IntValueArray)
        .Stored("animCurveValueArray", &This::animCurveValueArray)
        .Stored("gradientValueArray", &This::gradientValueArray);
}

// Modules from lists

void MeshParticleRenderer::SetSerializedData() {
    using particleModules::Move, particleModules::Rotation, particleModules::Scale;
    // Resets a module whose bit is set and switches it on. A module without its bit keeps its
    // state, so 10 (2 + 8) renews movement and scale and leaves the others alone.
    const auto renew = [&](GPUParticlePropertyID bit, auto& module) {
        if ((enableParticleFunc & static_cast<int>(bit)) == 0) return;
        module = {};
        module.enable = true;
    };
    renew(GPUParticlePropertyID::ENABLE_COLOR_GRADIENT, vertColor);
    renew(GPUParticlePropertyID::ENABLE_MOVE, moveParticles);
    renew(GPUParticlePropertyID::ENABLE_ROTATION, rotationParticles);
    renew(GPUParticlePropertyID::ENABLE_SCALE, scaleParticles);
    renew(GPUParticlePropertyID::ENABLE_UVANIMATION, uvAnimation);
    renew(GPUParticlePropertyID::ENABLE_UV0_ZW, uv0ZWAnimation);

    // The lists come after the resets, which would otherwise erase their values. They are applied
    // whether or not the bit of the module is set, but do not switch it on.
    for (const auto& [id, value] : intValueArray) {
        if (id == 101) moveParticles.type = static_cast<Move::MoveType>(value);
        if (id == 105) moveParticles.squareMoveDir = static_cast<Move::SquareMoveDir>(value);
        if (id == 201) rotationParticles.type = static_cast<Rotation::ParticleRotationType>(value);
        if (id == 301) scaleParticles.type = static_cast<Scale::ParticleScaleType>(value);
        // Any number other than 1 turns it off.
        if (id == 305) scaleParticles.enableFollowCurveX = value == 1;
        if (id == 401) uvAnimation.count = value;
    }
    for (const auto& [id, value] : floatValueArray)
        if (id == 402) uvAnimation.cycles = value;
    for (const auto& [id, value] : vector4ValueArray)
        if (id == 104) moveParticles.moveSquareDistance = Vector2(value);
    Assign<Vector3>(vector4ValueArray, {{102, moveParticles.moveAxesPow},
                                        {103, moveParticles.moveDistance},
                                        {109, moveParticles.curveDisScale},
                                        {202, rotationParticles.axesVelocityPow},
                                        {203, rotationParticles.axesVelocity},
                                        {207, rotationParticles.curveScale},
                                        {309, scaleParticles.curveScale},
                                        {310, scaleParticles.scaleAxesOffset}});
    for (const auto& [id, value] : vertor3IntValueArray)
        if (id == 403) uvAnimation.tiles = Vector2(value);
    Assign<Curve>(animCurveValueArray, {{106, moveParticles.curveX},
                                        {107, moveParticles.curveY},
                                        {108, moveParticles.curveZ},
                                        {204, rotationParticles.curveX},
                                        {205, rotationParticles.curveY},
                                        {206, rotationParticles.curveZ},
                                        {306, scaleParticles.curveX},
                                        {307, scaleParticles.curveY},
                                        {308, scaleParticles.curveZ},
                                        {404, uvAnimation.lifeCurve},
                                        {501, uv0ZWAnimation.uvZCurve},
                                        {502, uv0ZWAnimation.uvWCurve}});
    for (const auto& [id, value] : gradientValueArray)
        if (id == 1) vertColor.gradient = value;
}

// Playing

void MeshParticleRenderer::OnCreated() {
    // Otherwise the modules keep the values that were stored in them directly.
    if (SystemInfos::GetIsAssetBundle()) SetSerializedData();
}

void MeshParticleRenderer::OnEnabled() {
    particleType = ParticleType::Mesh;
    playState = ParticlePlayState::Stop;
    // A billboard writes its renderer's own number into the shader values, so it cannot share them
    // with other copies. A later change of `enableBillBoard` affects this at the next enabling.
    sharedBlock = !enableBillBoard;
    // Looked up once and then kept. If there is no renderer yet, the next enabling tries again.
    if (!meshRenderer) {
        meshRenderer = owner.GetComponent<MeshRenderer>();
        if (meshRenderer) {
            meshRenderer->castsShadows = meshRenderer->receivesShadows = false;
            meshRenderer->lightProbes = meshRenderer->reflectionProbes = 0;
        }
    }
    // Hidden until `PlayParticle` has decided between waiting and playing.
    SetHidden(true);
    PlayParticle();
}

void MeshParticleRenderer::OnFrame() { UpdateParticle(Clock::FrameTime()); }

void MeshParticleRenderer::OnDestroyed() {
    RendererVisibles::UnRegister(meshRenderer.Get());
    MaterialPropertyBlocks::UnRegister(meshRenderer.Get());
}

void MeshParticleRenderer::SetHidden(bool isHidden) {
    // The reason marks this request as the particle's own.
    RendererVisibles::SetForceRenderingOff(meshRenderer.Get(), isHidden, RendererVisibles::RenderingReason::MeshParticle);
}

void MeshParticleRenderer::PlayParticle() {
    delayPassTime = simulationFrameRateTime = 0;
    // A start time beyond the duration wraps around: 2.5 in a duration of 2 starts at 0.5. The
    // check avoids `fmod` with 0, which gives NaN.
    passTime = duration > 0 ? std::fmod(startTime, duration) : 0;
    // A speed set before a restart is lost, so it has to be set after this call.
    simulationSpeed = 1;
    isNew = true;
    // Must come before `UpdateProperty`, which overwrites the transform and the `last` values.
    if (!isLocal) TakeStart();
    playState = startDelay > 0 ? ParticlePlayState::Waiting : ParticlePlayState::Playing;
    SetHidden(playState == ParticlePlayState::Waiting);
    // Applies the first state at once, even while waiting, so the object is already in place when
    // it appears.
    UpdateProperty();
}

/// Values that are still as the last update has left them include the animation, so they keep their start.
void MeshParticleRenderer::TakeStart() {
    const Transform& transform = GetTransform();
    // If the start is 2 and the movement has added 3, the object is at 5. A restart finds it still
    // at 5 and keeps 2; taking 5 would move it further with each restart. If the game has put it
    // at 9, the start becomes 9. Before the first update the `last` values are empty, which
    // differs from everything, so all three are taken.
    if (transform.GetLocalPosition() != lastPosition) startLocalPos = transform.GetLocalPosition();
    if (transform.GetLocalRotation() != lastRotation) startLocalEuler = transform.GetLocalEuler();
    if (transform.GetLocalScale() != lastScale) startLocalScale = transform.GetLocalScale();
}

void MeshParticleRenderer::PauseParticle() {
    if (playState == ParticlePlayState::Pause) return;    // `lastState` must not become `Pause`, or nothing could resume it
    // Kept so that a particle paused during its delay goes on waiting, instead of starting to
    // play.
    lastState = playState;
    playState = ParticlePlayState::Pause;
}

void MeshParticleRenderer::ResumeParticle() {
    // Does nothing after `StopParticle`, as the state is then no longer `Pause`.
    if (playState == ParticlePlayState::Pause) playState = lastState;
}

void MeshParticleRenderer::StopParticle() {
    playState = ParticlePlayState::Stop;
    SetHidden(true);
    passTime = 0;
}

void MeshParticleRenderer::UpdateParticle(float deltaTime) {
    // No time is collected while paused, so resuming does not make the particle jump ahead.
    if (playState != ParticlePlayState::Waiting && playState != ParticlePlayState::Playing) return;
    // Written with `!` so that NaN is replaced too. It also keeps the division below away from 0
    // while the minimum is positive.
    if (!(simulationSpeed > minSimulationSpeed)) simulationSpeed = minSimulationSpeed;
    simulationFrameRateTime += deltaTime;
    // On a screen with 60 Hz, some frames are a little shorter.
    if (simulationFrameRateTime < 1 / (simulationSpeed * greatestFrameRate) - 0.002f) return;
    // Passes on all the collected time, so fewer updates mean larger steps and not slower playing.
    // At a speed of 0.5 and 60 Hz, two frames make one step of about 0.033 seconds.
    UpdateTime(std::exchange(simulationFrameRateTime, 0.0f));
    // Comes after the clock, so time goes on for a particle that is not drawn. `isNew` stays set
    // until a renderer is there and not forced off.
    if (playState != ParticlePlayState::Playing || !meshRenderer || meshRenderer->isForcedOff) return;
    // The first time also before it is seen, as an effect often gets its scale right after its start.
    if (std::exchange(isNew, false) || forceInvisiblesUpdate || meshRenderer->IsVisible()) UpdateProperty();
}

void MeshParticleRenderer::UpdateTime(float deltaTime) {
    const ParticlePlayState before = playState;
    ParticleTime::UpdateTime(deltaTime);
    // Shows the renderer when the delay ends and hides it when the particle stops. Comparing the
    // states limits this to real changes.
    if (playState != before) SetHidden(playState == ParticlePlayState::Stop);
}

// What is seen

void MeshParticleRenderer::UpdateProperty() {
    UpdateTrs();
    UpdateVertColor();
    UpdateUV();
}

void MeshParticleRenderer::UpdateTrs() {
    Transform& transform = GetTransform();
    const float progress = Progress();
    // Angles are added in degrees, axis by axis, before the conversion to a quaternion.
    const Vector3 euler = rotationParticles.GetTrsRotation(progress) + startLocalEuler;
    const Vector3 scale = scaleParticles.GetTrsScale(progress) * startLocalScale;
    // Most particles do not turn, and converting angles would cost more than everything else here.
    if (euler != writtenEuler) writtenRotation = glm::normalize(FromEuler(writtenEuler = euler));
    const Vector3 position = moveParticles.GetTrsMove(progress) + startLocalPos;
    // Each value is compared first, so a particle that stands still does not touch its transform.
    if (transform.GetLocalPosition() != position) transform.SetLocalPosition(position);
    if (transform.GetLocalRotation() != writtenRotation) transform.SetLocalRotation(writtenRotation);
    if (!enableFollowScale && transform.GetLocalScale() != scale) transform.SetLocalScale(scale);
    // Read back instead of copied from the results above, as `TakeStart` compares them with what
    // these getters return. With `enableFollowScale` the scale was not written, so this is the
    // object's own.
    lastPosition = transform.GetLocalPosition();
    lastRotation = transform.GetLocalRotation();
    lastScale = transform.GetLocalScale();
    if (!enableBillBoard) return;
    Vector3 seenScale = enableFollowScale ? scale * transform.GetWorldScale() : scale;
    if (const SceneObject* parent = owner.GetParent(); parent && !isLocal && !enableFollowScale) {
        // `GetWorldScale` would pass 0 while something turns below a mirrored object.
        const Matrix4& axes = parent->GetTransform().GetLocalToWorld();
        // The length of a column is the parent's scale along that axis, without its sign: a column
        // (0, -3, 0) gives 3.
        for (int i = 0; i < 3; ++i) seenScale[i] *= glm::length(Vector3(axes[i]));
    }
    // With `enableFollowScale` the values are written in each update, without this comparison.
    if (!enableFollowScale && IsSame(seenScale, blockLocalScale) && IsSame(euler, blockLocalRot)) return;
    blockLocalScale = seenScale;
    // Drops full turns and keeps the sign: 450 becomes 90, and -450 becomes -90.
    blockLocalRot = {std::fmod(euler.x, 360.0f), std::fmod(euler.y, 360.0f), std::fmod(euler.z, 360.0f)};
    const float number = meshRenderer ? static_cast<float>(meshRenderer->GetId()) : 0;
    Write(GPUParticleShaderID::billboardScaleID, Vector4(seenScale, number));
    Write(GPUParticleShaderID::billboardRotID, Vector4(blockLocalRot, 0));
}

void MeshParticleRenderer::UpdateVertColor() {
    // The particle's own colour tints the gradient, so white leaves the gradient as it is.
    const Vector4 wanted = (color * vertColor.GetColor(Progress())).ToVector();
    // Remembers what the shader really got. If a shared block returns another copy's colour that
    // differs from the wanted one, the next update writes again.
    if (!IsSame(wanted, blockVertColor)) blockVertColor = Write(GPUParticleShaderID::vertColorID, wanted);
}

void MeshParticleRenderer::UpdateUV() {
    const Vector4 sheet = uvAnimation.GetSheet(Progress()), uv = uv0ZWAnimation.GetUV(Progress());
    // Not shared: copies change their cells in different frames, so they would flicker between their own cell and another's.
    if (!IsSame(sheet, blockSheetData)) {
        // The wanted value can be remembered directly, as this block belongs to this renderer
        // alone.
        blockSheetData = sheet;
        MaterialPropertyBlocks::SetPropertyBlockVector(meshRenderer.Get(), GPUParticleShaderID::uvAnimationSheetID, sheet, false);
    }
    if (!IsSame(uv, blockUV0_ZW)) blockUV0_ZW = Write(GPUParticleShaderID::uv0_ZWID, uv);
}

/// Returns the value that the shader gets.
Vector4 MeshParticleRenderer::Write(PropertyId id, const Vector4& value) {
    // The result may differ from `value` when the block is shared, so callers that compare later
    // should keep the result.
    return MaterialPropertyBlocks::SetPropertyBlockVector(meshRenderer.Get(), id, value, sharedBlock);
}

}    // namespace client
