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

/// Base class of components that read a table once, before the values are first used, so that values set by code are never
/// overwritten.
class UIDataReader {
public:
    void TryReadData() {
        if (m_datareaded || !uiData || !UIData::isAssetBundle) return;
        m_datareaded = true;
        ReadData();
    }

    Ref<UIData> uiData;
    bool m_datareaded = false;    // copied by clones, so that they keep what was set in the original

protected:
    ~UIDataReader() = default;
    virtual void ReadData() = 0;
};

}    // namespace engine
