#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

/// Changes the mesh of the graphic on its object. Call `MarkVerticesDirty` when a setting has changed.
class BaseMeshEffect : public UIBehaviour, public MeshModifier, public UIDataReader {
public:
    static void Describe();
    Graphic* GetGraphic() const;
    void MarkVerticesDirty();

    void OnEnabled() override;
    void OnDisabled() override { MarkVerticesDirty(); }
    void OnLoaded() override { MarkVerticesDirty(); }

protected:
    void ReadData() override {}
};

/// Draws the graphic once more under itself, moved and in another colour.
class Shadow : public BaseMeshEffect {
public:
    static void Describe();
    static inline bool enabledShadow = true;    // for all shadows; takes effect when a graphic is rebuilt

    Color GetEffectColor();
    void SetEffectColor(const Color& value);
    Vector2 GetEffectDistance() const { return effectDistance; }
    void SetEffectDistance(Vector2 value);
    bool IsUsingGraphicAlpha() const { return isUsingGraphicAlpha; }
    void SetUsingGraphicAlpha(bool value);

    void ModifyMesh(MeshBuilder& mesh) override;

protected:
    void ReadData() override;
    /// Puts a copy of all quads under what the mesh holds.
    void AddCopies(MeshBuilder& mesh, std::span<const Vector2> moves);

    Color effectColor{0, 0, 0, 0.5f};
    Vector2 effectDistance{1, -1};
    bool isUsingGraphicAlpha = true;

private:
    std::int16_t effectColorIndex = 0;    // in `uiData`
};

/// An outline around the graphic, made of four shadows.
class Outline final : public Shadow {
public:
    static void Describe();
    static inline bool enabledOutLine = true;
    void ModifyMesh(MeshBuilder& mesh) override;
};

}    // namespace engine
