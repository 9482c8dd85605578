#include "assets/pools/warmup/ShaderWarmupSetting.h"

#include "engine/object/Describe.h"

namespace client {

void ShaderWarmupSetting::MaterialGroupItem::Describe() {
    Description<MaterialGroupItem>("ShaderWarmupSetting.MaterialGroupItem")
        .Field("group", &MaterialGroupItem::group)
        .Field("name", &MaterialGroupItem::name);
}

void ShaderWarmupSetting::VariantItem::Describe() {
    Description<VariantItem>("ShaderWarmupSetting.VariantItem")
        .Field("shaderName", &VariantItem::shaderName)
        .Field("keywords", &VariantItem::keywords)
        .Field("passName", &VariantItem::passName);
}

void ShaderWarmupSetting::Describe() {
    DescribeEnum<ShaderGroup>("ShaderWarmupSetting.ShaderGroup", {{"RolePhong", ShaderGroup::RolePhong},
                                                                  {"RolePbr", ShaderGroup::RolePbr},
                                                                  {"MapPhong", ShaderGroup::MapPhong},
                                                                  {"MapPbr", ShaderGroup::MapPbr},
                                                                  {"Effect", ShaderGroup::Effect},
                                                                  {"Other", ShaderGroup::Other}});
    MaterialGroupItem::Describe();
    VariantItem::Describe();
    Description<ShaderWarmupSetting>("ShaderWarmupSetting")
        .Base<Object>()
        .Stored("materialGroups", &ShaderWarmupSetting::materialGroups)
        .Stored("shaderVariants", &ShaderWarmupSetting::shaderVariants);
}

}    // namespace client
