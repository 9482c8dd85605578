#include "render/pipeline/AnalyzeTools.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"

namespace client {

void FlyCamera::Describe() {
    Description<FlyCamera>("SrpEngine.Analyze.FlyCamera")
        .Base<Component>()
        .Stored("mainSpeed", &FlyCamera::mainSpeed)
        .Stored("shiftAdd", &FlyCamera::shiftAdd)
        .Stored("maxShift", &FlyCamera::maxShift)
        .Stored("camSens", &FlyCamera::camSens);
}

void FlyCamera::OnFrame() {
    const std::vector<Touch>& touches = Input::GetTouches();
    const Vector2 pointer = touches.empty() ? Input::GetMousePosition() : touches.front().position;
    // A touch counts only after the frame in which it began, so the pointer's jump to a new touch
    // doesn't turn the object.
    const bool isHeld = !touches.empty() && touches.front().phase != TouchPhase::Began;
    // Updated even when nothing is held, so that `way` never covers more than the movement since
    // the last call.
    const Vector2 way = pointer - std::exchange(lastMouse, pointer);
    if (!isHeld) return;
    Transform& transform = GetTransform();
    // Dragging sideways turns around y, dragging up or down tilts around x. At 0.25, 40 pixels
    // turn it by 10 degrees.
    transform.SetEuler(transform.GetEuler() + Vector3(-way.y, way.x, 0) * camSens);

    const auto axis = [](KeyCode plus, KeyCode minus) {
        return static_cast<float>(Input::IsKeyDown(plus)) - static_cast<float>(Input::IsKeyDown(minus));
    };
    Vector3 direction = touches.size() > 1 ? forward : Vector3(axis(KeyCode::D, KeyCode::A), 0, axis(KeyCode::W, KeyCode::S));
    const float seconds = Clock::FrameTime();
    // With the default values the speed is 250 times `totalRun`, so it meets the limit of 1000,
    // which holds for each axis, when `totalRun` reaches 4. Without Shift, `totalRun` is halved in
    // each held frame, down to 1.
    if (Input::IsKeyDown(KeyCode::LeftShift)) {
        totalRun += seconds;
        direction = glm::clamp(direction * totalRun * shiftAdd, Vector3(-maxShift), Vector3(maxShift));
    } else {
        totalRun = std::clamp(totalRun / 2, 1.0f, 1000.0f);
        direction *= mainSpeed;
    }
    const float height = transform.GetPosition().y;
    transform.Translate(direction * seconds);
    if (!Input::IsKeyDown(KeyCode::Space)) return;
    const Vector3 place = transform.GetPosition();
    transform.SetPosition({place.x, height, place.z});
}

void BatchProfiler::Describe() { Description<BatchProfiler>("SrpEngine.Analyze.BatchProfiler").Base<Component>(); }

void TerrainDebugDraw::Describe() { Description<TerrainDebugDraw>("SrpEngine.Analyze.TerrainDebugDraw").Base<Component>(); }

void TerrainLayerObjectProxy::Describe() {
    Description<TerrainLayerObjectProxy>("TerrainLayerObjectProxy")
        .Base<Component>()
        .Stored("orignalLayerPath", &TerrainLayerObjectProxy::orignalLayerPath);
}

// Walks all roots on each call and caches nothing, so it is costly in large scenes. The path must
// match exactly.
SceneObject* TerrainLayerObjectProxy::SearchLayerObject(std::string_view layerPath) {
    for (SceneObject* root : Scene::Roots())
        for (TerrainLayerObjectProxy* proxy : root->GetComponentsInChildren<TerrainLayerObjectProxy>(true))
            if (proxy->orignalLayerPath == layerPath) return &proxy->owner;
    return nullptr;
}

}    // namespace client
