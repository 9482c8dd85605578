#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/drawing/RenderContext.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "support/CapturedLog.h"

namespace engine {

/// An empty scene and a small screen, which is really drawn or only traced.
class GraphicsFixture : public testing::Test {
protected:
    static constexpr int size = 32;

    explicit GraphicsFixture(bool isSilent) {
        DescribeObjects();
        DescribeGraphics();
        Start(isSilent);
        log.Clear();
    }
    ~GraphicsFixture() override {
        RenderTrace::Close();
        Scene::Clear();
        Graphics::ShutDown();
    }

    static void Start(bool isSilent, const Path& cache = Path(BUILD_DIR) / "shaders") {
        ASSERT_TRUE(
            Graphics::Initialize({.width = size, .height = size, .isHeadless = true, .isSilent = isSilent, .cache = cache}));
    }

    static Camera& AddCamera(Color background = black) {
        Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
        camera.owner.tag = "MainCamera";
        camera.clearMode = CameraClear::Color;
        camera.background = background;
        return camera;
    }

    /// A shader of one colour. `head` has more fields for its head.
    static Ref<Shader> PlainShader(const std::string& head = "", const std::string& color = "_Color") {
        return Shader::Create("{\"name\": \"Plain\", \"properties\": {\"_Color\": [1, 1, 1, 1]}" +
                              (head.empty() ? "" : ", " + head) +
                              "}\n---\n#ifdef VERTEX\nvoid main() { gl_Position = LocalToClip(vertexPosition); }\n#else\n"
                              "uniform vec4 _Color;\nvoid main() { fragmentColor = " +
                              color + "; }\n#endif\n");
    }
    static Ref<Material> Paint(Color color, const std::string& head = "") {
        Ref<Material> material = Material::Create(PlainShader(head));
        material->properties.SetColor("_Color", color);
        return material;
    }

    static Ref<Shader> SampleShader(const std::string& name) {
        return Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders" / (name + ".shader")));
    }

    static MeshRenderer& Add(const std::string& name, const Ref<Mesh>& mesh, const Ref<Material>& material, Vector3 position) {
        SceneObject& object = SceneObject::Create(name);
        object.AddComponent<MeshFilter>()->mesh = mesh;
        MeshRenderer& renderer = *object.AddComponent<MeshRenderer>();
        renderer.SetMaterial(material);
        object.GetTransform().SetPosition(position);
        return renderer;
    }

    static void Draw() {
        Clock::BeginFrame();
        Graphics::Render();
    }
    /// A pixel of the screen, counted from the bottom left.
    static Color32 PixelAt(int x, int y) { return Screen::ReadPixels()[y * Screen::GetWidth() + x]; }
    static Color32 MiddlePixel() { return PixelAt(size / 2, size / 2); }

    CapturedLog log;
};

const Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

inline void PrintTo(const Color32& color, std::ostream* out) {
    *out << "(" << int(color.r) << ", " << int(color.g) << ", " << int(color.b) << ", " << int(color.a) << ")";
}

}    // namespace engine
