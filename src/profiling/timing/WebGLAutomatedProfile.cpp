#include "profiling/timing/WebGLAutomatedProfile.h"

#include "core/schedule/SRPTime.h"
#include "engine/base/Format.h"
#include "engine/object/SceneObject.h"

namespace client {

void WebGLAutomatedProfile::TrackClick(const SceneObject* target) {
    if (!isOpen || !target) return;
    RecordItem click = {GetTransformPath(target), SRPTime::GetFrameTime() - startRecordTime};
    if (click.path.find("ProfileWindow") != std::string::npos) return;
    // One click may be reported twice.
    if (!recordList.empty() && recordList.back().path == click.path && recordList.back().time == click.time) return;
    recordList.push_back(std::move(click));
}

std::string WebGLAutomatedProfile::GetTransformPath(const SceneObject* object) {
    std::string path;
    for (; object; object = object->GetParent())
        path = Format("{0}|{1}", object->name, object->GetSiblingIndex()) + (path.empty() ? "" : "/" + path);
    return path;
}

}    // namespace client
