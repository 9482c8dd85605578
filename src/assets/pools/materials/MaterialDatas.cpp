/*
 * Creates, lends and recycles the materials described by the configuration pack.
 * `ReadDataInBuffer` fills the tables in `lasting`, and `Initialize` then loads one material per
 * shader to get its shader and texture names. Shared materials are counted by material id, and
 * clones are tracked under the shared material they came from. Released ones go to `cleanupList`,
 * from where `Update` resets them into a pool for the next request. Live materials refer to the
 * tables by index, so the tables must not change while `run` holds any.
 */
#include "assets/pools/materials/MaterialDatas.h"

#include <algorithm>

#include "core/log/WebGLLogs.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Text.h"

namespace client {
namespace {

bool IsIndex(int index, std::size_t count) { return index >= 0 && static_cast<std::size_t>(index) < count; }

// Reads a length (int16) and then that many bytes. The result is a view that doesn't own the text,
// so a caller that keeps it must copy it, as the shader names do.
std::string_view ReadText(ByteReader& reader) { return reader.ReadBytes(reader.Read<std::int16_t>()); }

void LogOnce(const std::string& text) { WebGLLogs::LogError(WebGLLogType::Error_One, text); }

}    // namespace

/// The tables of the configuration pack. Kept until the next start reads new ones.
struct MaterialDatas::Lasting {
    /// Many short lists in one block of memory.
    template <class T>
    struct Lists {
        // List `i` runs from the end of the list before it to `ends[i]`. Lists of 2, 0 and 3
        // elements give `ends` of 2, 2 and 5, so list 1 is empty and list 2 covers the elements 2
        // to 4.
        std::vector<T> elements;
        std::vector<std::size_t> ends;

        void EndList() { ends.push_back(elements.size()); }
        // The number of the list isn't checked here, so callers must have checked it. The span
        // points into `elements` and becomes invalid when that grows.
        std::span<const T> operator[](std::size_t list) const {
            const std::size_t begin = list == 0 ? 0 : ends[list - 1];
            return {elements.data() + begin, ends[list] - begin};
        }
    };

    // Read straight from a byte of the pack, so a value beyond `ScaleOffset` can occur; `IsGood`
    // and `SetProperty` handle it.
    enum class PropertyType : std::uint8_t { Float, Color, Vector, ScaleOffset };
    // `Float` uses `value`; the other known types use `float4Index`, which points into
    // `float4Pools`. The field that isn't used stays 0.
    struct PropertyItem {
        std::int16_t nameIndex;
        PropertyType type;
        std::int16_t float4Index;
        float value;
    };
    // `nameIndex` is valid for both `propertyIdPools` and `propertyNameStrIdPools`, since these
    // are filled together.
    struct TextureItem {
        std::int16_t nameIndex;
        std::int32_t guidStrId, guidStrIdLod1;
    };
    struct ShaderItem {
        std::string name;
        std::int16_t propertiePoolIndex;    // default values
    };
    struct MaterialDataItem {
        std::int16_t shaderIndex, propertiePoolIndex, keywordIndex, renderQueue;
    };

    std::vector<PropertyId> propertyIdPools;
    std::vector<std::int32_t> propertyNameStrIdPools;
    std::vector<Vector4> float4Pools;
    Lists<PropertyItem> propertiesPools;
    std::vector<bool> areGoodSets;    // for each of `propertiesPools`: all its indices are valid
    std::vector<TextureItem> texturePools;
    Lists<Keyword> keywordsPools;
    std::vector<ShaderItem> shaders;
    std::vector<MaterialDataItem> matDatas;    // by material id; shader -1 if an index is not valid
    // Its lists must stay in step with `matDatas`, including empty ones, because both are indexed
    // by the material id.
    Lists<std::uint16_t> textureIndices;       // by material id

    /// Reads a table: the number of elements (int32), then the elements. Returns false if it is damaged.
    bool Read(SerializeID table, ByteReader& reader);
    bool IsGood(const PropertyItem& item) const;
    bool IsGood(const MaterialDataItem& data, std::span<const std::uint16_t> textures) const;
    bool IsGoodSet(int properties) const { return IsIndex(properties, areGoodSets.size()) && areGoodSets[properties]; }
    void SetProperty(Material& material, const PropertyItem& item) const;
    /// Sets the render queue, the keywords and the values, but no textures.
    void Fill(Material& material, const MaterialDataItem& data) const;
};

// All live objects of one run of the game. `OnGameStop` replaces the whole struct, so a field
// added here is reset with it, but objects that need destroying must also be added there.
struct MaterialDatas::Run {
    bool isInitialized = false;

    struct ShaderMaterials {
        Ref<Material> material;    // from the shader bundle
        Ref<Shader> shader;
        std::vector<PropertyId> textureNameIds;
        std::vector<Ref<Material>> pool;    // reset materials for reuse
    };
    std::vector<ShaderMaterials> shaders;    // same order as in the tables

    struct SharedMaterialItem {
        int refCount = 0;
        Ref<Material> material;
        // Keyed by the object id of the clone. Each entry has a partner in `clonedSharedMatDic`,
        // and both must be added and removed together.
        std::unordered_map<ObjectId, Ref<Material>> clones;
    };
    std::unordered_map<int, SharedMaterialItem> sharedMaterialIdDic;            // by material id
    std::unordered_map<ObjectId, int> sharedMaterialDic, clonedSharedMatDic;    // material ids by object

    struct CleanupMaterialItem {
        std::int16_t shaderIndex;
        Ref<Material> material;
    };
    // Released materials that still carry their old values and textures. They must pass through
    // `Update` before they can be reused.
    std::vector<CleanupMaterialItem> cleanupList;
    // Texture lists built on first use, so that all users of a material id share one list.
    std::unordered_map<int, MaterialAttach::PropertyItems> materialAttachTextureDic;

    /// The data of a material, or null if the material or its shader is unknown.
    const Lasting::MaterialDataItem* FindData(int materialId) const;
    /// A released material with the same shader, or null.
    Ref<Material> TakeFromPool(const Lasting::MaterialDataItem& data);
};

MaterialDatas::Run MaterialDatas::run;
MaterialDatas::Lasting MaterialDatas::lasting;

// ---- The tables ----------------------------------------------------------------------------------------------------

bool MaterialDatas::ReadDataInBuffer(std::string_view section) {
    // The old tables go first and the new ones are read into a local object, so a damaged pack
    // leaves empty tables rather than a mix of old and new.
    lasting = {};
    constexpr auto max = static_cast<std::int32_t>(SerializeID::Max);
    ByteReader head(section);
    const auto headCount = head.Read<std::int32_t>();
    if (!head.IsGood()) return false;
    if (headCount != max) Log::Error("[MaterialDatas] ReadDataInBuffer, Error!, headCount数量不对，{0}", headCount);
    // A pack without tables isn't an error: the tables stay empty and every material id is then
    // unknown.
    if (headCount <= 0) return true;
    // This must come before `substr` below, which throws if the header would end beyond the
    // section.
    if (!head.HasRoomFor(headCount, 8)) return false;
    Lasting tables;
    // Tables beyond `max` are ignored, and missing ones stay empty. They are read in the order of
    // their ids, and that order matters, since indices are checked against the tables read so far.
    for (std::int32_t i = 0; i < std::min(headCount, max); ++i) {
        // Offsets count from the end of the header, which has 4 bytes for the number of tables and
        // 8 for each table. With 7 tables the header takes 60 bytes, so an offset of 0 means byte
        // 60 of the section.
        ByteReader reader(section.substr(4 + std::size_t{8} * headCount));
        reader.Seek(head.Read<std::int32_t>());
        head.Read<std::int32_t>();    // skip the size
        if (!tables.Read(static_cast<SerializeID>(i), reader)) return false;
    }
    lasting = std::move(tables);
    return true;
}

bool MaterialDatas::Lasting::Read(SerializeID table, ByteReader& reader) {
    // Reads the number of elements and calls `readNext` for each. `smallest` is the least number
    // of bytes an element can take; it lets a damaged count be refused before `reserve` asks for
    // memory. `list` is only used for that reservation, so `readNext` has to add the elements
    // itself.
    const auto readEach = [&](std::size_t smallest, auto& list, auto readNext) {
        const auto count = reader.Read<std::int32_t>();
        if (!reader.HasRoomFor(count, smallest)) return false;
        list.reserve(count);
        for (std::int32_t i = 0; i < count && reader.IsGood(); ++i) readNext();
        return reader.IsGood();
    };
    switch (table) {
        case SerializeID::PropertieNamePool:
            // An element takes at least 6 bytes: 2 for the length of an empty name and 4 for the
            // string id.
            return readEach(6, propertyIdPools, [&] {
                propertyIdPools.emplace_back(ReadText(reader));
                propertyNameStrIdPools.push_back(reader.Read<std::int32_t>());
            });
        case SerializeID::Float4Pool:
            return readEach(16, float4Pools, [&] {
                Vector4& value = float4Pools.emplace_back();
                for (int i = 0; i < 4; ++i) value[i] = reader.Read<float>();
            });
        case SerializeID::PropertiesPool:
            return readEach(2, propertiesPools.ends, [&] {
                const auto count = reader.Read<std::int16_t>();
                // A property takes 7 bytes whatever its type: 2 for the name, 1 for the type and 4
                // for the value or index.
                if (!reader.HasRoomFor(count, 7)) return;
                bool isGood = true;
                for (int i = 0; i < count; ++i) {
                    PropertyItem& item = propertiesPools.elements.emplace_back();
                    item.nameIndex = reader.Read<std::int16_t>();
                    item.type = static_cast<PropertyType>(reader.Read<std::uint8_t>());
                    // Unknown types also read 4 bytes here, which keeps the reader at the start of
                    // the next property.
                    if (item.type == PropertyType::Float)
                        item.value = reader.Read<float>();
                    else
                        item.float4Index = static_cast<std::int16_t>(reader.Read<std::int32_t>());
                    // One invalid property marks the whole set, but the set is still stored, so
                    // that the sets after it keep their indices.
                    isGood &= IsGood(item);
                }
                propertiesPools.EndList();
                areGoodSets.push_back(isGood);
            });
        case SerializeID::TexturesPool:
            return readEach(10, texturePools, [&] {
                TextureItem& item = texturePools.emplace_back();
                item.nameIndex = reader.Read<std::int16_t>();
                item.guidStrId = reader.Read<std::int32_t>();
                item.guidStrIdLod1 = reader.Read<std::int32_t>();
            });
        case SerializeID::KeywordsPool:
            return readEach(2, keywordsPools.ends, [&] {
                if (const std::string_view text = ReadText(reader); !text.empty())
                    for (const std::string& keyword : Split(text, ' ')) keywordsPools.elements.emplace_back(keyword);
                // The list is ended even without keywords, because materials refer to it by its
                // position.
                keywordsPools.EndList();
            });
        case SerializeID::ShaderNamePool:
            return readEach(4, shaders, [&] {
                ShaderItem& item = shaders.emplace_back();
                item.name = ReadText(reader);
                item.propertiePoolIndex = reader.Read<std::int16_t>();
            });
        case SerializeID::MaterialData: {
            int badCount = 0;
            // The least size is 9 bytes: four int16 values and the number of textures, which is a
            // single byte.
            const bool isRead = readEach(9, matDatas, [&] {
                MaterialDataItem& data = matDatas.emplace_back();
                data.shaderIndex = reader.Read<std::int16_t>();
                data.propertiePoolIndex = reader.Read<std::int16_t>();
                data.keywordIndex = reader.Read<std::int16_t>();
                data.renderQueue = reader.Read<std::int16_t>();
                for (int rest = reader.Read<std::uint8_t>(); rest > 0; --rest)
                    textureIndices.elements.push_back(reader.Read<std::uint16_t>());
                textureIndices.EndList();
                // `EndList` has just closed the list of this material, so the last entry of
                // `matDatas` and the last list belong together.
                if (IsGood(data, textureIndices[matDatas.size() - 1])) return;
                // The entry stays in the table, since removing it would shift the ids of all later
                // materials. `FindData` rejects it by its shader index.
                data.shaderIndex = -1;
                ++badCount;
            });
            if (badCount > 0) Log::Error("[MaterialDatas] ReadDataInBuffer, {0}个材质球数据错误", badCount);
            return isRead;
        }
        default:
            return true;
    }
}

bool MaterialDatas::Lasting::IsGood(const PropertyItem& item) const {
    if (item.type > PropertyType::ScaleOffset) return true;    // unknown types are ignored
    return IsIndex(item.nameIndex, propertyIdPools.size()) &&
           (item.type == PropertyType::Float || IsIndex(item.float4Index, float4Pools.size()));
}

bool MaterialDatas::Lasting::IsGood(const MaterialDataItem& data, std::span<const std::uint16_t> textures) const {
    // A material that passes this check can be used by `Fill` and
    // `GetSharedMaterialAttachTextures` without further checks of its indices. One invalid texture
    // is enough to refuse the material.
    return IsIndex(data.shaderIndex, shaders.size()) && IsGoodSet(data.propertiePoolIndex) &&
           IsIndex(data.keywordIndex, keywordsPools.ends.size()) &&
           std::all_of(textures.begin(), textures.end(), [this](std::uint16_t index) {
               return index < texturePools.size() && IsIndex(texturePools[index].nameIndex, propertyIdPools.size());
           });
}

void MaterialDatas::Lasting::SetProperty(Material& material, const PropertyItem& item) const {
    if (item.type > PropertyType::ScaleOffset) return;
    const PropertyId id = propertyIdPools[item.nameIndex];
    if (item.type == PropertyType::Float) return material.properties.SetFloat(id, item.value);
    const Vector4& value = float4Pools[item.float4Index];
    // `Color` and `Vector` are both set as four floats. Only `ScaleOffset` is split: (2, 2, 0.5,
    // 0) becomes a scale of (2, 2) and an offset of (0.5, 0).
    if (item.type != PropertyType::ScaleOffset) return material.properties.SetVector(id, value);
    material.SetTextureScale(id, {value.x, value.y});
    material.SetTextureOffset(id, {value.z, value.w});
}

// The indices are used unchecked, so `data` must come from `FindData` or belong to a material that
// is already lent.
void MaterialDatas::Lasting::Fill(Material& material, const MaterialDataItem& data) const {
    material.SetRenderQueue(data.renderQueue);
    const std::span<const Keyword> keywords = keywordsPools[data.keywordIndex];
    material.SetKeywords({keywords.begin(), keywords.end()});
    for (const PropertyItem& item : propertiesPools[data.propertiePoolIndex]) SetProperty(material, item);
}

// ---- The life of the materials -------------------------------------------------------------------------------------

void MaterialDatas::Initialize(const Ref<AssetBundle>& shaderBundle) {
    run.isInitialized = true;
    for (std::size_t i = 0; i < lasting.shaders.size(); ++i) {
        // A shader named "UI/Blur" is looked up as "ui_blur.mat".
        const std::string materialName = ToLower(Replace(lasting.shaders[i].name, "/", "_")) + ".mat";
        // An entry is added even if loading fails, so that the indices match those in the tables.
        // Its shader then stays null, and `FindData` treats all materials with this shader as
        // unknown.
        Run::ShaderMaterials& item = run.shaders.emplace_back();
        if (shaderBundle) item.material = shaderBundle->Load<Material>(materialName);
        if (!item.material) {
            Log::Error("[MaterialDatas] Initialize失败， 找不到对应的材质球，{0}, {1}", i, materialName);
            continue;
        }
        item.shader = item.material->GetShader();
        item.textureNameIds = item.material->GetTextureProperties();
    }
}

void MaterialDatas::Update() {
    constexpr std::size_t maxPoolCount = 1000;
    // Each call handles at most one material, which spreads the cost of a large release over many
    // calls. The last one released is taken first.
    if (run.cleanupList.empty()) return;
    const Run::CleanupMaterialItem item = std::move(run.cleanupList.back());
    run.cleanupList.pop_back();
    // The material may have been destroyed elsewhere while it waited.
    if (!item.material) return;
    Run::ShaderMaterials& shader = run.shaders[item.shaderIndex];
    // A full pool takes no more, so the material is destroyed instead.
    if (shader.pool.size() >= maxPoolCount) return DestroyNow(item.material);

    // Also remove all textures, and values set by effects and scripts.
    item.material->SetShader(shader.shader);
    item.material->isInstanced = false;
    item.material->properties.Clear();
    // The defaults of the shader are set now, because `Fill` only sets the properties listed for a
    // material. The others would otherwise stay without a value after the clearing above. Scale
    // and offset are left out of the defaults.
    if (const std::int16_t defaults = lasting.shaders[item.shaderIndex].propertiePoolIndex; lasting.IsGoodSet(defaults))
        for (const Lasting::PropertyItem& property : lasting.propertiesPools[defaults])
            if (property.type != Lasting::PropertyType::ScaleOffset) lasting.SetProperty(*item.material, property);
    shader.pool.push_back(item.material);
}

void MaterialDatas::OnGameStop() {
    // `run` is emptied before anything is destroyed. Releases that arrive later then find nothing
    // and return quietly: `isInitialized` is false for clones, and `FindData` knows no shader for
    // shared materials.
    const Run ended = std::exchange(run, {});
    for (const Run::ShaderMaterials& shader : ended.shaders) {
        DestroyNow(shader.material);
        for (const Ref<Material>& material : shader.pool) DestroyNow(material);
    }
    for (const auto& [id, item] : ended.sharedMaterialIdDic) {
        DestroyNow(item.material);
        for (const auto& [cloneId, clone] : item.clones) DestroyNow(clone);
    }
    for (const Run::CleanupMaterialItem& item : ended.cleanupList) DestroyNow(item.material);
}

const MaterialDatas::Lasting::MaterialDataItem* MaterialDatas::Run::FindData(int materialId) const {
    // The id 0 stands for no material. The checks below also reject entries marked with shader -1
    // and shaders whose material wasn't found in the bundle.
    if (materialId == 0 || !IsIndex(materialId, lasting.matDatas.size())) return nullptr;
    const Lasting::MaterialDataItem& data = lasting.matDatas[materialId];
    return IsIndex(data.shaderIndex, shaders.size()) && shaders[data.shaderIndex].shader ? &data : nullptr;
}

Ref<Material> MaterialDatas::Run::TakeFromPool(const Lasting::MaterialDataItem& data) {
    std::vector<Ref<Material>>& pool = shaders[data.shaderIndex].pool;
    Ref<Material> material;
    // References to destroyed materials are dropped on the way. The step also runs after a
    // material is found, which removes it from the pool: with a null reference on top of A, two
    // rounds remove both and return A.
    for (; !material && !pool.empty(); pool.pop_back()) material = pool.back();
    return material;
}

// ---- Shared materials ----------------------------------------------------------------------------------------------

Ref<Material> MaterialDatas::GetSharedMaterial(int materialId) {
    const Lasting::MaterialDataItem* data = run.FindData(materialId);
    if (!data) return nullptr;
    Run::SharedMaterialItem& item = run.sharedMaterialIdDic[materialId];
    // Only the first reference creates the material. Later ones are counted even if the material
    // has been destroyed, so that the calls to `ReleaseSharedMaterial` still match.
    if (item.refCount++ > 0) {
        if (!item.material) LogOnce("[MaterialDatas] GetMaterial Error, BigBug!!!! 材质球被其他地方非法释放");
        return item.material;
    }
    item.material = run.TakeFromPool(*data);
    if (!item.material) item.material = Material::Create(run.shaders[data->shaderIndex].shader);
    // Needed for pooled materials too, since they only have the defaults of their shader. Textures
    // aren't set here; their list comes from `GetSharedMaterialAttachTextures`.
    lasting.Fill(*item.material, *data);
    run.sharedMaterialDic[item.material.GetId()] = materialId;
    return item.material;
}

void MaterialDatas::ReleaseSharedMaterial(int materialId) {
    const auto found = run.sharedMaterialIdDic.find(materialId);
    if (found == run.sharedMaterialIdDic.end()) {
        // A material that could not be created was never lent, so releasing it is not an error.
        if (run.FindData(materialId))
            LogOnce(
                Format("[MaterialData] ReleaseSharedMaterial BigBug!!! 释放的材质球不是通过MaterialData创建: {0}", materialId));
        return;
    }
    Run::SharedMaterialItem& item = found->second;
    // After two calls of `GetSharedMaterial`, the first release lowers the count from 2 to 1 and
    // stops here; the second reaches 0 and goes on.
    if (--item.refCount > 0) return;
    // The material isn't put into the pool directly, because it still has its textures and values.
    run.cleanupList.push_back({lasting.matDatas[materialId].shaderIndex, item.material});
    run.sharedMaterialDic.erase(item.material.GetId());
    // The clones stay with their renderers.
    for (const auto& [id, clone] : item.clones) run.clonedSharedMatDic.erase(id);
    // This destroys `item` together with its list of clones, so it must come after the last use of
    // them.
    run.sharedMaterialIdDic.erase(found);
}

bool MaterialDatas::IsSharedMaterial(const Ref<Material>& material) { return run.sharedMaterialDic.contains(material.GetId()); }

MaterialAttach::PropertyItems MaterialDatas::GetSharedMaterialAttachTextures(int materialId) {
    // One empty list for all materials without textures and for unknown ids, so that the result is
    // never null.
    static const auto none = std::make_shared<const std::vector<MaterialAttach::PropertyItem>>();
    if (!run.FindData(materialId)) return none;
    const std::span<const std::uint16_t> indices = lasting.textureIndices[materialId];
    if (indices.empty()) return none;
    // `[]` adds a null entry on first use, which the last line fills. The list depends only on the
    // tables, so it is kept when the material is released.
    MaterialAttach::PropertyItems& known = run.materialAttachTextureDic[materialId];
    if (known) return known;
    std::vector<MaterialAttach::PropertyItem> items;
    for (const std::uint16_t index : indices) {
        const Lasting::TextureItem& texture = lasting.texturePools[index];
        items.push_back({lasting.propertyNameStrIdPools[texture.nameIndex], texture.guidStrId, texture.guidStrIdLod1});
    }
    return known = std::make_shared<const std::vector<MaterialAttach::PropertyItem>>(std::move(items));
}

// ---- Clones --------------------------------------------------------------------------------------------------------

Ref<Material> MaterialDatas::GetClonedMaterial(const Ref<Material>& material) {
    if (!material || !run.isInitialized) return nullptr;
    // A clone is returned as it is, without a second registration, so asking again for the same
    // material doesn't use up another one.
    if (IsCloneMaterial(material)) return material;
    const auto shared = run.sharedMaterialDic.find(material.GetId());
    if (shared == run.sharedMaterialDic.end()) {
        Log::Error("[MaterialData] GetCloneMaterial BigBug!!! 提供的材质球不是通过MaterialData创建, {0}", material->name);
        return nullptr;
    }
    // The index needs no check: an id in `sharedMaterialDic` was accepted by `FindData` when the
    // material was created.
    const Lasting::MaterialDataItem& data = lasting.matDatas[shared->second];
    Ref<Material> clone = run.TakeFromPool(data);
    if (clone) {
        // A pooled material has no textures, so those set on the shared material are copied below
        // with their scale and offset. Other values come from the tables, not from the shared
        // material.
        lasting.Fill(*clone, data);
        for (const PropertyId texture : run.shaders[data.shaderIndex].textureNameIds)
            if (material->properties.Has(texture)) {
                clone->properties.SetTexture(texture, material->GetTexture(texture));
                clone->SetTextureScale(texture, material->GetTextureScale(texture));
                clone->SetTextureOffset(texture, material->GetTextureOffset(texture));
            }
    } else {
        clone = material->Copy();
        lasting.Fill(*clone, data);
    }
    // Both records are needed: this one finds the material id from a clone, and the next one finds
    // all clones of a shared material.
    run.clonedSharedMatDic[clone.GetId()] = shared->second;
    run.sharedMaterialIdDic[shared->second].clones[clone.GetId()] = clone;
    return clone;
}

void MaterialDatas::ReleaseClonedMaterial(const Ref<Material>& clonedMaterial) {
    // After `OnGameStop` the tracked clones are already destroyed, so late releases have nothing
    // to do.
    if (!run.isInitialized) return;
    if (!clonedMaterial) return LogOnce("[MaterialData] ReleaseClonedMaterial BigBug!!! 克隆材质球已被其他地方非法释放");
    const auto shared = run.clonedSharedMatDic.find(clonedMaterial.GetId());
    // Clones are also unknown here once the last reference to their shared material is released,
    // since that removes their records. They are then destroyed instead of going back to the pool.
    if (shared == run.clonedSharedMatDic.end()) {
        Log::Error("[MaterialData] ReleaseClonedMaterial BigBug!!！释放的材质球不是通过GetCloneMaterial创建或重复释放1");
        return DestroyNow(clonedMaterial);
    }
    run.cleanupList.push_back({lasting.matDatas[shared->second].shaderIndex, clonedMaterial});
    run.sharedMaterialIdDic[shared->second].clones.erase(clonedMaterial.GetId());
    // Must be last, as it invalidates `shared`, which the two lines above still read.
    run.clonedSharedMatDic.erase(shared);
}

bool MaterialDatas::IsCloneMaterial(const Ref<Material>& material) { return run.clonedSharedMatDic.contains(material.GetId()); }

void MaterialDatas::TryGetClonedMaterials(const Ref<Material>& sharedMaterial, std::vector<Ref<Material>>& materials) {
    const auto shared = run.sharedMaterialDic.find(sharedMaterial.GetId());
    if (shared == run.sharedMaterialDic.end()) return;
    // Clones are added to what `materials` already contains. Those destroyed elsewhere are
    // skipped.
    for (const auto& [id, clone] : run.sharedMaterialIdDic[shared->second].clones)
        if (clone) materials.push_back(clone);
}

// Removes the texture from the shared materials and clones that are in use. Pooled materials need
// no visit because `Update` has cleared their textures, and those in `cleanupList` are cleared
// before reuse.
void MaterialDatas::ForgetTexture(const Texture& texture) {
    for (const auto& [materialId, item] : run.sharedMaterialIdDic) {
        const std::vector<PropertyId>& names = run.shaders[lasting.matDatas[materialId].shaderIndex].textureNameIds;
        const auto forget = [&](const Ref<Material>& material) {
            // Only the texture properties of the shader are compared, and a texture may be set
            // under several of them, so the loop doesn't stop at the first match.
            for (const PropertyId name : names)
                if (material && material->properties.GetTexture(name) == &texture) material->properties.Remove(name);
        };
        forget(item.material);
        for (const auto& [id, clone] : item.clones) forget(clone);
    }
}

int MaterialDatas::GetUsingMaterialCount() {
    // Counts each shared material once, whatever its number of references, plus the registered
    // clones. Materials in `cleanupList` or in a pool aren't included.
    return static_cast<int>(run.sharedMaterialIdDic.size() + run.clonedSharedMatDic.size());
}

int MaterialDatas::GetMaterialPoolCount() {
    std::size_t count = 0;
    // Materials still waiting in `cleanupList` aren't counted until `Update` has moved them into a
    // pool.
    for (const Run::ShaderMaterials& shader : run.shaders) count += shader.pool.size();
    return static_cast<int>(count);
}

}    // namespace client
