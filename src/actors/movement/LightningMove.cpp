#include "actors/movement/LightningMove.h"

#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void LightningMove::Describe() {
    Description<LightningMove>("LightningMove")
        .Base<Component>()
        .Stored("Width", &LightningMove::Width)
        .Stored("WidthOffset", &LightningMove::WidthOffset)
        .Stored("Speed", &LightningMove::Speed)
        .Stored("PointDistance", &LightningMove::PointDistance)
        .Stored("Offset", &LightningMove::Offset)
        .Variable("Pause", &LightningMove::Pause)
        .Method("StartMove", &LightningMove::StartMove)
        .Method("StopMove", &LightningMove::StopMove);
}

void LightningMove::StartMove(Vector3 startPoint, Vector3 endPoint, const Callback<void()>& callback) {
    StartRoutine(Move(startPoint, endPoint, callback));
}

Routine LightningMove::Move(Vector3 start, Vector3 end, Callback<void()> callback) {
    Pause = false;
    const Vector3 way = end - start, line = Normalized(way);
    int count = 0;    // corners still to come; the last one is the end
    if (IsFinite(start) && IsFinite(end)) {
        if (SceneObject* parent = owner.GetParent()) parent->GetTransform().LookAt(end);
        GetTransform().SetPosition(start);
        GetTransform().LookAt(end);
        if (PointDistance > 0) count = TruncateToInt(glm::length(way) / PointDistance);
    }
    const Vector3 ahead = GetTransform().GetForward(), aside = GetTransform().GetRight();
    bool isRight = Random::Between(0, 1) > 0.5f;

    Vector3 point = start, target = start;
    float distance = 0;
    bool isAtCorner = true;
    while (count > 0 || !isAtCorner) {
        while (Pause) co_await Seconds(0.5f);
        if (isAtCorner) {
            distance += PointDistance + (Random::Between(0, 1) - 0.5f) * Offset;
            const float width = Width - Random::Between(0, 1) * WidthOffset;
            const Vector3 corner = start + ahead * distance + aside * (isRight ? width : -width);
            isRight = !isRight;
            target = --count > 0 && IsFinite(corner) ? corner : end;
            GetTransform().LookAt(target);
        }
        const float step = Speed * Clock::FrameTime();
        point = MoveTowards(point, target, step > 0 ? step : 0);
        if (SceneObject* parent = owner.GetParent())
            parent->GetTransform().SetPosition(start + line * glm::length(Project(point - start, line)));
        GetTransform().SetPosition(point);
        isAtCorner = glm::distance(point, target) <= 0.5f;
        co_await NextFrame();
    }
    if (IsFinite(end)) GetTransform().SetPosition(end);
    callback();
}

}    // namespace client
