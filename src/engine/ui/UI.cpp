#include "engine/ui/UI.h"

#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/ImmediateUI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/SrpGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/graphics/TextMesh.h"
#include "engine/ui/layout/Layout.h"

namespace engine {
namespace {

std::vector<Ref<Graphic>> markedGraphics;

template <class Call>
void ForEachCanvas(Call call) {
    const auto canvases =
        ListPool<Canvas*>::CopyOf(Canvas::All());    // listeners may destroy some; their memory stays valid for the frame
    for (Canvas* canvas : canvases)
        if (canvas->IsActiveAndEnabled()) call(*canvas);
}

void RebuildGraphics() {
    // A rebuild may mark others: if a letter finds no room in the texture of its font, all texts with this font are rebuilt,
    // including those in the world.
    for (int round = 0; round < 10; ++round) {
        TextMesh::UpdateAll();
        if (markedGraphics.empty()) return;
        auto graphics = ListPool<Ref<Graphic>>::Get();
        graphics.swap(markedGraphics);
        for (const Ref<Graphic>& graphic : graphics)
            if (graphic) Guarded("Rebuild of a graphic", [&] { graphic->Rebuild(); });
    }
}

}    // namespace

void UI::Queue(Graphic& graphic) { markedGraphics.emplace_back(&graphic); }

void UI::Update() {
    ImmediateUI::FinishFrame();
    ForEachCanvas([](Canvas& canvas) {
        if (auto* scaler = canvas.owner.GetComponent<CanvasScaler>(); scaler && scaler->IsActiveAndEnabled())
            scaler->UpdateScale();
        canvas.FitToScreen();
    });
    LayoutRebuilder::RebuildMarked();
    RectMask2D::UpdateAll();
    ForEachCanvas([](Canvas& canvas) { canvas.FindMoved(); });
    if (SrpGraphic::FollowAll()) ForEachCanvas([](Canvas& canvas) { canvas.FindMoved(); });
    Text::ShowWaitingLetters();
    RebuildGraphics();
    ForEachCanvas([](Canvas& canvas) { canvas.BuildBatches(); });
}

}    // namespace engine
