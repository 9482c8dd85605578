#pragma once

#include "engine/graphics/shading/Material.h"
#include "engine/text/FontData.h"
#include "engine/ui/UIBehaviour.h"

namespace engine {

/// A table that the elements of a template take their texts, colours and font settings from, by index. This one is
/// empty; the game derives its own.
class UIData : public Component {
public:
    static void Describe();

    virtual std::string GetString(int /*index*/) { return {}; }
    virtual Ref<Material> GetMaterial(int /*index*/) { return nullptr; }
    virtual Color GetColor(int /*index*/) { return white; }
    virtual FontData GetFontData(int /*index*/);

    /// Whether the client runs from content bundles; the root switches it on. Only then tables are read.
    static bool isAssetBundle;
};

/// What reads a table once: before its first use, so that values set by code are never overwritten later.
class UIDataReader {
public:
    void TryReadData() {
        if (m_datareaded || !uiData || !UIData::isAssetBundle) return;
        m_datareaded = true;
        ReadData();
    }

    Ref<UIData> uiData;
    bool m_datareaded = false;    // copied by clones: what was set in the original stays set in them

protected:
    ~UIDataReader() = default;
    virtual void ReadData() = 0;
};

}    // namespace engine
