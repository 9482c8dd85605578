#pragma once

#include "render/kernel/RenderService.h"
#include "render/pipeline/PipelineTypes.h"

namespace client {

class PipelineContext;

/// All effect roots: decides by importance which ones play.
class Effects final : public RenderService<Effects> {
public:
    AttributeFlag GetAttributeFlag(PipelineContext& /*pipelineContext*/) { return AttributeFlag::None; }
};

}    // namespace client
