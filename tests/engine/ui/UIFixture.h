/*
 * Starts the engine headless for UI tests and takes it down again. Tests build elements below
 * `canvas` with the helpers, set input or change objects, then call RunFrame and read the result
 * with CollectDraws. Scene, Graphics, Clock and Input are global state, so one fixture must end
 * before the next begins.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/shading/Shader.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Image.h"

namespace engine {

/// A canvas on a screen of 400 x 300, one unit for each pixel, with working input.
class UIFixture : public testing::Test {
protected:
    explicit UIFixture(bool isSilent = true) {
        DescribeObjects();
        DescribeGraphics();
        DescribeInput();
        DescribeUI();
        EXPECT_TRUE(Graphics::Initialize({.width = 400, .height = 300, .isHeadless = true, .isSilent = isSilent}));
        for (const char* name : {"UIDefault", "UIWhite", "UIFont"})
            shaders.push_back(
                Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/ui" / (std::string(name) + ".shader")).value()));
        Input::Reset();
        Clock::SetStep(0.1);
        SceneObject::Create("Events").AddComponent<EventSystem>();
        canvas = &AddCanvas("Canvas", nullptr);
    }
    // Objects go before the shaders, and both before the graphics. The step returns to 0 so that
    // later tests in this process don't inherit 0.1.
    ~UIFixture() override {
        Scene::Clear();
        shaders.clear();
        Graphics::ShutDown();
        Clock::SetStep(0);
    }

    static Canvas& AddCanvas(const std::string& name, SceneObject* parent) {
        SceneObject& object = SceneObject::Create(name, parent);
        Canvas& made = *object.AddComponent<Canvas>();
        object.AddComponent<GraphicRaycaster>();
        return made;
    }
    /// Adds an object with its bottom left corner at that place, whatever the size of the parent.
    static SceneObject& Add(const std::string& name, SceneObject& parent, const Rectangle& place) {
        SceneObject& object = SceneObject::Create(name, &parent);
        auto& rect = *object.AddComponent<RectTransform>();
        // With both anchors in the parent's corner, offsets are plain distances from it: {10, 20,
        // 30, 40} gives the corners (10, 20) and (40, 60).
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetOffsets(place.Position(), {place.Right(), place.Top()});
        return object;
    }
    SceneObject& Add(const std::string& name, const Rectangle& place) { return Add(name, canvas->owner, place); }
    static Image& AddImage(SceneObject& object, const Color& color = white) {
        Image& image = *object.AddComponent<Image>();
        image.SetColor(color);
        return image;
    }
    // The cast is unchecked, so the object must have a RectTransform.
    static RectTransform& RectOf(SceneObject& object) { return static_cast<RectTransform&>(object.GetTransform()); }

    // Clock and input step on last, so input set between two calls belongs to the whole next
    // frame. Objects passed to Destroy go after the UI update.
    static void RunFrame() {
        FrameCalls::RunFrame();
        FrameCalls::RunRoutines();
        FrameCalls::RunLateFrame();
        UI::Update();
        FinishDestroys();
        Clock::BeginFrame();
        Input::BeginFrame();
    }
    /// Presses and releases the mouse button, and runs the frames in which the events are sent.
    static void Click(Vector2 point) {
        Input::MoveMouse(point);
        Input::PressMouse(0);
        Input::ReleaseMouse(0);
        RunFrame();
        RunFrame();
    }
    static void Drag(Vector2 from, Vector2 to) {
        Input::MoveMouse(from);
        Input::PressMouse(0);
        RunFrame();
        for (int i = 1; i <= 4; ++i) {
            // Four equal steps with a frame each: from x 0 to 40 the mouse stands at 10, 20, 30
            // and 40.
            Input::MoveMouse(from + (to - from) * (static_cast<float>(i) / 4));
            RunFrame();
        }
        Input::ReleaseMouse(0);
        RunFrame();
    }

    /// Everything that is drawn on top of all cameras, in the order of the draws.
    static std::vector<DrawItem> CollectDraws() {
        // This does not update the UI, so do that first. The items point to the live meshes, not
        // to copies.
        DrawList list;
        DrawSource::CollectAll(list);
        return list.items;
    }

    Ref<Canvas> canvas;
    std::vector<Ref<Shader>> shaders;
};

}    // namespace engine
