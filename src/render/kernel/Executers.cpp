#include "render/kernel/Executers.h"

#include "engine/base/Log.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

void Executers::AddExecuter(IExecute& executer, bool isRunInEditor) {
    for (const ExecuterItem& item : list)
        if (item.executer == &executer) return Log::Error("[Executers] AddExecuter，不允许重复添加Executer");
    list.push_back({&executer, isRunInEditor});
}

void Executers::RemoveExectuter(IExecute& executer) {
    std::erase_if(list, [&](const ExecuterItem& item) { return item.executer == &executer; });
}

void Executers::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    const bool isCameraEdge = processStep == ProcessStep::CameraRenderBegin || processStep == ProcessStep::CamerRenderEnd;
    for (std::size_t i = 0; i < list.size(); ++i) {
        const ExecuterItem item = list[i];
        if (isCameraEdge && pipelineContext.isEditModeCamera && !item.isRunInEditor) continue;
        item.executer->Execute(processStep, pipelineContext);
    }
}

}    // namespace client
