/*
 * Projects a light into the picture, fades its flare in or out depending on whether the light can
 * be seen, and draws a textured quad per sprite along the line through the middle of the picture.
 * Execute fixes the order: it stores the light's pixel position, which IsVisible tests and
 * AddSprite builds on, then lets Fade move fadeoutScale, which Draw turns into size and opacity.
 * Until SetLightData has supplied a transform and data with an asset, Execute does nothing.
 */
#include "render/features/environment/SRPLensFlare.h"

#include "engine/base/Clock.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/object/Transform.h"
#include "engine/physics/Physics.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

constexpr float farAway = 10000;

}    // namespace

void SRPLensFlare::SetLightData(const Ref<Transform>& newLightTransform, const FlareLightData& newLightData) {
    lightTransform = newLightTransform;
    lightData = &newLightData;
    fadeoutScale = 0;
    fadeState = FadeState::FadingIn;
    sourceCoordinate = {};
}

void SRPLensFlare::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (!lightData || !lightData->asset || !lightTransform) return;
    const Camera& camera = *pipelineContext.camera;
    screenHalfSize = camera.GetPixelRectangle().Center();
    const Vector3 place = lightTransform->GetPosition();
    // A directional light shines from no particular point, so a point 10000 units against its
    // direction takes its place.
    sourceCoordinate = camera.WorldToScreen(lightData->directional ? place - lightTransform->GetForward() * farAway : place);
    Fade(IsVisible(camera));
    Draw(pipelineContext);
}

bool SRPLensFlare::IsVisible(const Camera& camera) const {
    const Rectangle area = camera.GetPixelRectangle();
    const Vector3 source = sourceCoordinate, eye = camera.GetTransform().GetPosition(), place = lightTransform->GetPosition();
    if (source.x < area.x || source.x > area.Right() || source.y < area.y || source.y > area.Top()) return false;
    // A point behind the camera can still project into the rectangle, so the test above is not
    // enough.
    if (glm::dot(place - eye, camera.GetTransform().GetForward()) < 0.25f) return false;
    const Vector3 target = lightData->directional ? lightTransform->GetForward() * -farAway : place;
    const auto hit = Physics::Raycast({eye, target - eye}, Physics::unlimited, lightData->ignoreLayers);
    // The ray has no limit and may hit things beyond the light. With a light 20 units away, a wall
    // at 12 hides it and a wall at 25 does not.
    return !hit || glm::distance(eye, hit->point) >= glm::distance(eye, target);
}

void SRPLensFlare::Fade(bool isVisible) {
    if (!isVisible) {
        fadeState = fadeoutScale > 0 ? FadeState::FadingOut : FadeState::Hidden;
    } else if (fadeoutScale < 1) {
        fadeState = FadeState::FadingIn;
    }
    // With a fadeoutTime of 0.1 and frames of 0.02 seconds the step is 0.2, so a full fade takes
    // five frames. A time of zero switches at once instead of dividing by zero.
    const float step = fadeoutTime > 0 ? Clock::FrameTime() / fadeoutTime : 1;
    if (fadeState == FadeState::FadingIn) fadeoutScale = Clamp01(fadeoutScale + step);
    if (fadeState == FadeState::FadingOut) fadeoutScale = Clamp01(fadeoutScale - step);
}

void SRPLensFlare::Draw(PipelineContext& pipelineContext) {
    const Ref<Material>& material = pipelineContext.resources->featureMaterials.lensFlare;
    const LensFlareAsset& asset = *lightData->asset;
    if (fadeoutScale <= 0 || sourceCoordinate.z <= 0 || !asset.flareSprite) return;
    if (!material || !ShaderVariants::AreReady(*material)) return;
    const Camera& camera = *pipelineContext.camera;
    // AddSprite stores the vertices relative to this point and the pose below adds it again, so
    // both must use the same origin.
    const Vector3 origin = camera.GetTransform().GetPosition() + camera.GetTransform().GetForward() * 0.1f;
    mesh->Clear();
    for (const SpriteData& sprite : asset.spriteBlocks) AddSprite(sprite, camera, origin);
    mesh->parts.push_back({0, static_cast<int>(mesh->indices.size())});
    mesh->MarkChanged();
    propertyBlock.SetTexture("_BaseMap", asset.flareSprite);
    const auto cmd = CommandBuffer::Take("LensFlare");
    cmd->DrawMesh(mesh, Pose(origin, noRotation, Vector3(1)), material, 0, 0, &propertyBlock);
    pipelineContext.context->Execute(*cmd);
}

void SRPLensFlare::AddSprite(const SpriteData& sprite, const Camera& camera, Vector3 origin) {
    const LensFlareAsset& asset = *lightData->asset;
    const Rectangle& block = sprite.block;
    const Vector2 way = Vector2(sourceCoordinate) - screenHalfSize;
    const Vector2 center = Vector2(sourceCoordinate) + way * sprite.offset;
    // The last factor gives half extents, as the corners lie on both sides of the centre. Scale 1,
    // a block width of 0.5 and a 256 pixel sprite give 64, a quad 128 pixels wide.
    const float size = sprite.scale * (asset.fadeWithScale ? 0.5f + 0.5f * fadeoutScale : 1) * 0.5f;
    const float width = block.width * asset.flareSprite->GetWidth() * size;
    const float height = block.height * asset.flareSprite->GetHeight() * size;
    std::array<Vector2, 4> corners{Vector2(-width, height), {-width, -height}, {width, height}, {width, -height}};
    if (sprite.useRotation) {
        // Upright while the light is above the middle.
        const float angle = std::atan2(-way.x, way.y) + 45 * degreesToRadians;
        // For a light straight above the middle the angle is 45 degrees. With width and height 10
        // the half diagonal is 14.14 and turned is (10, 10), which gives the same corners in the
        // same order as without rotation.
        const Vector2 turned = Vector2(std::cos(angle), std::sin(angle)) * std::hypot(width, height);
        corners = {Vector2(-turned.y, turned.x), -turned, turned, {turned.y, -turned.x}};
    }

    const Color light = sprite.useLightColor ? lightData->color : white;
    const float bright = lightData->Brightness;
    Color color = ToLinear({light.r * bright * sprite.color.r, light.g * bright * sprite.color.g,
                            light.b * bright * sprite.color.b, sprite.color.a});
    // Sprites far from the light are fainter: an offset of 0 keeps the full alpha, 0.75 halves it,
    // and 1.5 or more on either side makes the sprite invisible.
    color.a *= (asset.fadeWithAlpha ? fadeoutScale : 1) * std::max(0.0f, 1.5f - std::abs(sprite.offset)) / 1.5f;

    const std::uint32_t first = static_cast<std::uint32_t>(mesh->positions.size());
    for (const Vector2& corner : corners) {
        // Unprojecting at the light's depth keeps the size in pixels the same at any distance.
        mesh->positions.push_back(camera.ScreenToWorld(Vector3(center + corner, sourceCoordinate.z)) - origin);
        mesh->wideColors.push_back(color);
    }
    for (const Vector2& place :
         {Vector2(block.x, block.y), {block.Right(), block.y}, {block.x, block.Top()}, {block.Right(), block.Top()}})
        mesh->uvs[0].push_back(place);
    // Two triangles share the diagonal from corner 0 to corner 3. The second sprite starts at
    // vertex 4, so its indices are 4, 7, 5, 4, 6, 7.
    for (const std::uint32_t corner : {0, 3, 1, 0, 2, 3}) mesh->indices.push_back(first + corner);
}

}    // namespace client
