#pragma once

#include "engine/base/Color.h"
#include "engine/base/Maths.h"
#include "render/features/IFeature.h"

namespace client {

/// Mist in low places, visible only to the main camera. Shaders apply it with `SeenThroughFog`.
class HeightFog : public IFeature {
public:
    using IFeature::Execute;
    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::SingleInPassEvent; }

protected:
    /// The values for the shaders, with their names there.
    struct Values {
        Color color;    // "_FogHightColor"
        Vector4 hightFogParam1;
        Vector4 hightFogParam2;
    };
    virtual Values GetValues() const = 0;
    /// Call it after a change of the values. They are sent when the next main camera begins.
    void SetDirt() { sentVersion = -1; }

    void TurnOn(bool ignoreQualityCheck);
    void TurnOff();

private:
    void SendValues(PipelineContext& pipelineContext);

    /// Increased when a fog is turned off. Its values remain in the shaders, so all others must send theirs again.
    static inline int valuesVersion = 0;
    int sentVersion = -1;
    bool isOn = false;
    bool areValuesFinite = false;    // all values sent are finite
};

}    // namespace client
