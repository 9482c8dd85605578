#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

enum class SrpQualityLevel { Perfect, Good, Normal, Low };

/// Allows the features of one class to run. Features with settings derive their own class from it:
///     class MirrorSetting final : public SrpFeaturesComponent {
///         const TypeInfo& GetRecordType() const override { return TypeOf<MirrorSetting>(); }
class SrpFeaturesComponent {
public:
    static void Describe();
    virtual ~SrpFeaturesComponent() = default;
    virtual const TypeInfo& GetRecordType() const { return TypeOf<SrpFeaturesComponent>(); }

    bool active = true;
    std::string typeFeatureFullName;    // as returned by `IFeature::GetFeatureType`
    std::string displayName;
    bool isDirty = true;    // cleared by the feature after it has applied the change
};

/// Which features without a name may run at a quality level, and with which settings:
///     {"type": "SrpFeaturesProfile", "components": [
///         {"type": "SrpFeaturesComponent", "typeFeatureFullName": "SrpEngine.Feature.Blur"}]}
class SrpFeaturesProfile final : public Object {
public:
    static void Describe();

    SrpQualityLevel qualityLevel = SrpQualityLevel::Perfect;
    std::vector<std::shared_ptr<SrpFeaturesComponent>> components;

    /// The first component of exactly this class, or null.
    template <class T>
    T* GetCom() const {
        return static_cast<T*>(Find(TypeOf<T>()));
    }
    bool Has(const TypeInfo& type) const { return Find(type) != nullptr; }

    /// Whether the first component with this feature's name is active; false if there is none. The result is cached, so later
    /// changes of `active` need a call of `OnValidate`.
    bool IsQualityEnable(std::string_view featureType);
    void OnValidate() { qualityEnableDic.clear(); }

    void OnLoaded() override;

private:
    SrpFeaturesComponent* Find(const TypeInfo& type) const;

    std::map<std::string, bool, std::less<>> qualityEnableDic;
};

}    // namespace client
