#pragma once

#include <vector>

#include "render/kernel/IExecute.h"
#include "render/kernel/RenderService.h"

namespace client {

/// Runs services outside the pipeline at the points of each frame, in the order in which they were added, and before the
/// pipeline's own steps. Don't add or remove services while one of them runs.
class Executers final : public RenderService<Executers>, public IExecute {
public:
    /// Unless `isRunInEditor` is true, the service is skipped when a camera of the editor begins or ends.
    void AddExecuter(IExecute& executer, bool isRunInEditor);
    /// Does nothing if the service was not added.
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
