// Draws the sample's village from several places at every quality level. Saves village_0_square.png and so on in the folder given
// as argument, or in the current one. This measures nothing; use it to see how changes affect the picture.
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"
#include "render/settings/QualityConfig.h"
#include "support/Isle.h"

namespace client {
namespace {

// One place to draw the village from. The name becomes part of the picture's file name, and the
// turns go through FromEuler.
struct View {
    const char* name;
    Vector3 position, turns;
};
const View views[] = {{"square", {9, 9.5f, -21}, {19, -22, 0}},
                      {"street", {-1.5f, 2.2f, -12}, {3, 8, 0}},
                      {"island", {-34, 26, -46}, {24, 38, 0}},
                      {"shore", {7, 2.2f, -47}, {3, -14, 0}}};

// Adds transparent objects.
void AddBubbles() {
    // The three bubbles share this one material, whose alpha of 0.35 makes them see-through. The
    // shader comes from a loaded bundle, so an Isle must exist before this runs.
    const Ref<Material> glass = Material::Create(Isle::LoadAsset<Shader>("shaders", "unlit.shader"));
    glass->properties.SetColor("_Color", {0.55f, 0.85f, 1, 0.35f});
    for (const Vector3& place : {Vector3(-1.5f, 3.4f, -1), Vector3(1.2f, 4.2f, 0.5f), Vector3(0.2f, 5.4f, 1.5f)}) {
        SceneObject& bubble = SceneObject::Create("Bubble");
        bubble.GetTransform().SetPosition(place);
        bubble.AddComponent<MeshFilter>()->mesh = Mesh::Sphere();
        bubble.AddComponent<MeshRenderer>()->SetMaterial(glass);
    }
}

// Builds a small panel over the picture. It returns the text, so that Draw can write the current
// quality level into it before each set of views.
Text& AddScreen() {
    constexpr int uiLayer = 5;
    Camera& camera = Isle::AddCamera("UICamera", 1);
    // Clears only the depth, so the picture of the main camera, which has the lower depth 0, stays
    // visible behind the panel.
    camera.clearMode = CameraClear::Depth;
    camera.isOrthographic = true;
    // The mask is 1 << 5 = 32, so this camera sees only layer 5. An object left on another layer
    // would be missing from the panel.
    camera.cullingMask = {1 << uiLayer};
    SceneObject& screen = SceneObject::Create("Screen");
    screen.SetLayer(uiLayer);
    auto* canvas = screen.AddComponent<Canvas>();
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetWorldCamera(&camera);

    // Sets the layer on every part, because the camera's mask tests each object's own layer.
    // Places count from the parent: the bar's {16, 62} is within the panel.
    const auto add = [&](const char* name, SceneObject& parent, Vector2 place, Vector2 size) -> SceneObject& {
        SceneObject& object = SceneObject::Create(name, &parent);
        object.SetLayer(uiLayer);
        object.AddComponent<RectTransform>()->SetPlace(place, size);
        return object;
    };
    SceneObject& panel = add("Panel", screen, {24, 24}, {330, 92});
    panel.AddComponent<Image>()->SetColor({0.08f, 0.12f, 0.2f, 0.72f});
    SceneObject& bar = add("Bar", panel, {16, 62}, {220, 12});
    bar.AddComponent<Image>()->SetColor({0.9f, 0.35f, 0.25f, 1});
    auto* text = add("Name", panel, {16, 10}, {300, 44}).AddComponent<Text>();
    text->owner.AddComponent<Shadow>();
    text->SetFontSize(26);
    text->SetColor(white);
    return *text;
}

int Draw(const Path& folder) {
    if (!Isle::StartDrawing(1334, 750)) return 1;
    // Comes after StartDrawing has succeeded, and before AddBubbles and the quality levels, which
    // load from the bundles that it caches.
    Isle isle(Path(BUILD_DIR) / "village");
    isle.Show();
    AddBubbles();
    Camera& camera = Isle::AddCamera("MainCamera", 0);
    camera.fieldOfView = 48;
    Text& text = AddScreen();

    const Ref<QualityConfig> levels = Isle::LoadAsset<QualityConfig>("misc/bundle", "qualityconfig.asset");
    for (int level = 0; level < levels->GetLevelCount(); ++level) {
        QualityConfig::SetQualityLevel(level);
        text.SetText(Format("画质 {0}  {1}", level, levels->GetLevel(level).name));
        for (const View& view : views) {
            camera.GetTransform().SetPosition(view.position);
            camera.GetTransform().SetRotation(FromEuler(view.turns));
            // Renders each view twice and saves the second frame, so whatever is carried over from
            // the frame before already belongs to this view. UI::Update comes before Render so
            // that the new text gets into the picture.
            for (int i = 0; i < 2; ++i) {
                Clock::BeginFrame();
                UI::Update();
                Graphics::Render();
            }
            const Path picture = folder / Format("village_{0}_{1}.png", level, view.name);
            // The first picture that can't be saved ends the run with 1. The pictures written
            // before it stay in the folder.
            if (!Screen::SavePicture(picture)) {
                Log::Error("The picture can't be written to {0}", picture.string());
                return 1;
            }
            // These figures are read after the second Render, so they describe the saved frame.
            const Graphics::FrameFigures& figures = Graphics::GetFigures();
            std::printf("%d %s: %d draws, %d triangles\n", level, view.name, figures.draws, figures.triangles);
        }
    }
    return 0;
}

}    // namespace
}    // namespace client

// The result of Draw is the exit code: 0 after all pictures, 1 without a usable GPU or when saving
// fails.
int main(int count, char** arguments) { return client::Draw(count > 1 ? arguments[1] : "."); }
