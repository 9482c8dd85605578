#pragma once

#include <vector>

#include "render/kernel/IExecute.h"
#include "render/kernel/RenderService.h"

namespace client {

/// Lets services outside the pipeline run at the points of a frame, in the order in which they were added and before
/// the pipeline's own steps. No adding or removing from inside a step.
class Executers final : public RenderService<Executers>, public IExecute {
public:
    /// Without `isRunInEditor` it is left out when the editor's own cameras begin and end.
    void AddExecuter(IExecute& executer, bool isRunInEditor);
    /// Harmless when it is not there.
    void RemoveExectuter(IExecute& executer);

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

private:
    struct ExecuterItem {
        IExecute* executer;
        bool isRunInEditor;
    };
    void OnInitialize() override { list.clear(); }

    std::vector<ExecuterItem> list;
};

}    // namespace client
