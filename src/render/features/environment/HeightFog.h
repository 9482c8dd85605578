#pragma once

#include "engine/base/Color.h"
#include "engine/base/Maths.h"
#include "render/features/IFeature.h"

namespace client {

/// Mist that lies in low places, for the eyes of the main camera alone. Shaders see it as `SeenThroughFog` tells.
class HeightFog : public IFeature {
public:
    using IFeature::Execute;
    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::SingleInPassEvent; }

protected:
    /// What the shaders get, under these names.
    struct Values {
        Color color;    // "_FogHightColor"
        Vector4 hightFogParam1;
        Vector4 hightFogParam2;
    };
    virtual Values GetValues() const = 0;
    /// The values have changed. They are sent when the next main camera begins.
    void SetDirt() { sentRound = -1; }

    void TurnOn(bool ignoreQualityCheck);
    void TurnOff();

private:
    void SendValues(PipelineContext& pipelineContext);

    static inline int round = 0;    // one that goes leaves its values behind, so all others send theirs again
    int sentRound = -1;
    bool isOn = false;
    bool isSound = false;    // all that was sent are numbers
};

}    // namespace client
