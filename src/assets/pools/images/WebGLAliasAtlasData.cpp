/*
 * Registers the stored fields of the alias atlas list and of its items with the object
 * descriptions, each under its name as text. The outer `Describe` calls that of the item type
 * first, so one call covers both.
 */
#include "assets/pools/images/WebGLAliasAtlasData.h"

#include "engine/object/Describe.h"

namespace client {

void WebGLAliasAtlasData::AliasAtlasItem::Describe() {
    Description<AliasAtlasItem>("WebGLAliasAtlasData.AliasAtlasItem")
        .Field("aliasAtlasName", &AliasAtlasItem::aliasAtlasName)
        .Field("isUseCollect", &AliasAtlasItem::isUseCollect)
        .Field("xinshouRoleLevel", &AliasAtlasItem::xinshouRoleLevel)
        .Field("spriteList", &AliasAtlasItem::spriteList);
}

void WebGLAliasAtlasData::Describe() {
    AliasAtlasItem::Describe();
    Description<WebGLAliasAtlasData>("WebGLAliasAtlasData")
        .Base<Object>()
        .Stored("aliasAtlasList", &WebGLAliasAtlasData::aliasAtlasList);
}

}    // namespace client
