#include "engine/graphics/RenderSettings.h"

#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"

namespace engine {

void RenderSettings::Describe() {
    DescribeEnum<AmbientMode>("AmbientMode", {{"Flat", AmbientMode::Flat}, {"Gradient", AmbientMode::Gradient}});
    DescribeEnum<FogMode>("FogMode", {{"Linear", FogMode::Linear},
                                      {"Exponential", FogMode::Exponential},
                                      {"ExponentialSquared", FogMode::ExponentialSquared}});
    // Scene files store the settings as one record; scripts use the same names for those of the current scene.
    Description<RenderSettings> settings("RenderSettings");
    settings.StaticOnly();
    const auto add = [&](const char* name, auto field) {
        using Value = std::remove_reference_t<decltype(Current().*field)>;
        settings.Stored(name, field)
            .StaticProperty(
                name, [field] { return Current().*field; }, [field](const Value& value) { Current().*field = value; });
    };
    add("sky", &RenderSettings::sky);
    add("ambientMode", &RenderSettings::ambientMode);
    add("ambient", &RenderSettings::ambient);
    add("ambientEquator", &RenderSettings::ambientEquator);
    add("ambientGround", &RenderSettings::ambientGround);
    add("ambientIntensity", &RenderSettings::ambientIntensity);
    add("reflection", &RenderSettings::reflection);
    add("reflectionIntensity", &RenderSettings::reflectionIntensity);
    add("subtractiveShadow", &RenderSettings::subtractiveShadow);
    add("hasFog", &RenderSettings::hasFog);
    add("fogMode", &RenderSettings::fogMode);
    add("fogColor", &RenderSettings::fogColor);
    add("fogDensity", &RenderSettings::fogDensity);
    add("fogStart", &RenderSettings::fogStart);
    add("fogEnd", &RenderSettings::fogEnd);
    add("sun", &RenderSettings::sun);
    add("lightmaps", &RenderSettings::lightmaps);
    DescribeSceneSetting<RenderSettings>("renderSettings", [](const RenderSettings& own) { Current() = own; });
}

Color RenderSettings::GetAmbient(Vector3 direction) const {
    Color color = ambient;
    if (ambientMode == AmbientMode::Gradient)
        color = Color::Mix(ambientEquator, direction.y > 0 ? ambient : ambientGround, std::abs(direction.y));
    return {color.r * ambientIntensity, color.g * ambientIntensity, color.b * ambientIntensity, 1};
}

RenderSettings& RenderSettings::Current() {
    static auto* const settings = new RenderSettings;
    return *settings;
}

}    // namespace engine
