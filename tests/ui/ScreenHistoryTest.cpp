#include <random>

#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/Text.h"
#include "support/Rounds.h"
#include "ui/TemplateFixture.h"
#include "ui/order/OverrideOrderGroupMgr.h"
#include "ui/order/UIOverrideOrder.h"

namespace client {
namespace {

const char* const elements[] = {
    // Its size follows its text.
    R"({"name": "Text", "components": [
        {"type": "Text", "text": "一二三"}, {"type": "ContentSizeFitter", "verticalFit": "PreferredSize"}]})",
    // Has no graphic of its own.
    R"({"name": "Frame", "components": [{"type": "RectTransform", "sizeDelta": [60, 30]}], "children": [
        {"name": "Fill", "components": [
            {"type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [-4, -4]},
            {"type": "Image", "color": [0.8, 0.4, 0.1, 1]}]}]})",
    // A canvas of its own, which is clipped like its neighbours.
    R"({"name": "Badge", "components": [
        {"type": "RectTransform", "sizeDelta": [60, 30]}, {"type": "UIOverrideOrder", "isSupportClip": true}], "children": [
            {"name": "Count", "components": [{"type": "RectTransform", "sizeDelta": [40, 40]}, {"type": "Text", "text": "99"}]}]})",
    R"({"name": "Dot", "components": [
        {"type": "RectTransform", "sizeDelta": [50, 20]}, {"type": "Image", "color": [0.2, 0.6, 0.9, 1]}]})",
    R"({"name": "Line", "components": [
        {"type": "HorizontalLayoutGroup", "childControlWidth": true, "childControlHeight": true},
        {"type": "ContentSizeFitter", "horizontalFit": "PreferredSize", "verticalFit": "PreferredSize"}], "children": [
            {"name": "Left", "components": [{"type": "Text", "text": "攻击"}]},
            {"name": "Right", "components": [{"type": "Text", "text": "12345"}]}]})",
    // Layouts in a picture that takes no part in them.
    R"({"name": "Panel", "components": [
        {"type": "RectTransform", "sizeDelta": [90, 34]}, {"type": "Image", "color": [0.5, 0.2, 0.5, 1]}], "children": [
            {"name": "Tabs", "components": [
                {"type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [-6, -6]},
                {"type": "HorizontalLayoutGroup", "spacing": 2, "childControlWidth": true, "childControlHeight": true}], "children": [
                    {"name": "First", "components": [{"type": "Image", "color": [0.9, 0.9, 0.3, 1]}]},
                    {"name": "Second", "components": [{"type": "Image", "color": [0.3, 0.9, 0.9, 1]}]}]}]})",
    // Groups in groups that leave the sizes to fitters.
    R"({"name": "Talk", "components": [
        {"type": "VerticalLayoutGroup", "childControlWidth": false, "childControlHeight": false,
         "childForceExpandWidth": false, "childForceExpandHeight": false},
        {"type": "ContentSizeFitter", "horizontalFit": "PreferredSize", "verticalFit": "PreferredSize"}], "children": [
            {"name": "Name", "components": [
                {"type": "Text", "text": "名字"},
                {"type": "ContentSizeFitter", "horizontalFit": "PreferredSize", "verticalFit": "PreferredSize"}]},
            {"name": "Bubble", "components": [
                {"type": "Image", "color": [0.2, 0.5, 0.2, 1]},
                {"type": "HorizontalLayoutGroup", "padding": [3, 3, 2, 2],
                 "childControlWidth": true, "childControlHeight": true},
                {"type": "ContentSizeFitter", "horizontalFit": "PreferredSize", "verticalFit": "PreferredSize"}], "children": [
                    {"name": "Words", "components": [{"type": "Text", "text": "你好"}]}]}]})",
    R"({"name": "Flow", "components": [
        {"type": "RectTransform", "sizeDelta": [90, 34]},
        {"type": "Zolten.FlowLayoutGroup2", "spacing": [2, 2]},
        {"type": "ContentSizeFitter", "verticalFit": "PreferredSize"}], "children": [
            {"name": "A", "components": [{"type": "Text", "text": "甲"}]},
            {"name": "B", "components": [{"type": "Text", "text": "乙乙乙"}]},
            {"name": "C", "components": [{"type": "Text", "text": "丙丙"}]}]})",
    R"({"name": "Speech", "components": [
        {"type": "RectTransform", "sizeDelta": [90, 34]}, {"type": "Image", "color": [0.5, 0.5, 0.9, 1]}], "children": [
            {"name": "Said", "components": [
                {"type": "RectTransform", "sizeDelta": [10, 10]}, {"type": "EmojiText", "text": "话话话", "_workingRowWidth": 60}]}]})",
    R"({"name": "Shape", "components": [
        {"type": "RectTransform", "sizeDelta": [30, 20]}, {"type": "Image", "color": [0.9, 0.5, 0.5, 1]},
        {"type": "AspectRatioFitter", "aspectMode": "WidthControlsHeight", "aspectRatio": 3}]})",
    R"({"name": "Faded", "components": [
        {"type": "RectTransform", "sizeDelta": [60, 30]}, {"type": "CanvasGroup", "alpha": 0.5}], "children": [
            {"name": "Inner", "components": [{"type": "RectTransform", "sizeDelta": [40, 40]}, {"type": "RectMask2D"},
                {"type": "Image", "color": [0.9, 0.9, 0.9, 1]}], "children": [
                    {"name": "Deep", "components": [
                        {"type": "RectTransform", "sizeDelta": [50, 20]}, {"type": "Text", "text": "深深深深"}]}]}]})"};

/// A window whose elements are changed at random, and copies of it, which have no history.
class ScreenHistoryTest : public TemplateFixture {
protected:
    ScreenHistoryTest() : TemplateFixture(false) {
        canvas->owner.AddComponent<CanvasScaler>()->referenceResolution = {400, 300};
        OverrideOrderGroupMgr::Instance().SetGroupCanvasOrderInterval(1000);    // enough for the window and its copy
        SceneObject& ground = Add("Ground", {0, 0, 1000, 1000});                // or the last picture would shine through
        AddImage(ground, black);
        window = &Show(
            R"({"name": "Window", "rect": [10, 10, 380, 280], "components": [{"type": "Image", "color": [0.2, 0.2, 0.3, 1]}],
            "children": [
                {"name": "List", "rect": [10, 10, 170, 240], "components": [{"type": "RectMask2D"}], "children": [
                    {"name": "Content", "components": [
                        {"type": "RectTransform", "anchorMin": [0, 1], "anchorMax": [1, 1], "pivot": [0.5, 1], "sizeDelta": [0, 50]},
                        {"type": "VerticalLayoutGroup", "spacing": 3, "childControlWidth": true, "childControlHeight": false,
                         "childForceExpandWidth": true, "childForceExpandHeight": false},
                        {"type": "ContentSizeFitter", "verticalFit": "PreferredSize"}]}]},
                {"name": "Bag", "rect": [200, 130, 150, 120], "components": [
                    {"type": "RectMask2D"}, {"type": "GridLayoutGroup", "cellSize": [45, 40], "spacing": [5, 5]}]},
                {"name": "Picture", "rect": [200, 10, 150, 110], "components": [
                    {"type": "Image", "color": [0.3, 0.5, 0.3, 1]}, {"type": "Mask"}]}]})");
        // In the middle, where its letters have to follow the pixels of each screen.
        RectOf(*window).SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        RectOf(*window).SetAnchoredPosition({-190, -140});
        for (const char* text : elements) templates.push_back(Read(text));
        for (const char* container : {"List/Content", "Bag", "Picture"})
            for (const Ref<SceneObject>& each : templates) Clone(*each, window->Find(container));
    }
    ~ScreenHistoryTest() override {
        OverrideOrderGroupMgr::Instance().OnGameStop();
        OverrideOrderGroupMgr::Instance().SetGroupCanvasOrderInterval(60);
    }

    int Below(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    template <class T>
    T* Pick(const std::vector<T*>& all) {
        return all.empty() ? nullptr : all[Below(static_cast<int>(all.size()))];
    }
    static void Step() {
        OverrideOrderGroupMgr::Instance().Update();
        RunFrame();
    }

    /// Changes one element, and returns what it did.
    std::string Change() {
        std::vector<SceneObject*> containers, elements;
        for (RectTransform* rect : window->GetComponentsInChildren<RectTransform>(true)) {
            const SceneObject* parent = rect->owner.GetParent();
            const bool isContainer = parent == window || rect->owner.name == "Content";
            if (isContainer && rect->owner.name != "List") containers.push_back(&rect->owner);
            if (!isContainer && &rect->owner != window) elements.push_back(&rect->owner);
        }
        SceneObject* element = Pick(elements);
        const std::string name = element ? element->GetParent()->name + "/" + element->name : "";
        switch (Below(16)) {
            case 0:
            case 1:
                if (auto* text = Pick(window->GetComponentsInChildren<Text>(true))) {
                    std::string words;
                    for (int i = Below(30); i >= 0; --i) words += i % 7 == 3 ? "a" : "金";
                    text->SetText(words);
                    return "writes into " + text->owner.GetParent()->name + "/" + text->owner.name;
                }
                return "";
            case 2:
            case 3:
                if (element) element->SetActive(!element->IsActiveSelf());
                return "switches " + name;
            case 4:
                if (element) RectOf(*element).SetSizeDelta({20.0f + Below(60), 10.0f + Below(60)});
                return "resizes " + name;
            case 5: {
                if (!element) return "";
                // As a pool does it: the object is off while it moves.
                const bool isOff = Below(2) == 0;
                if (isOff) element->SetActive(false);
                if (isOff && Below(2) == 0) Step();
                SceneObject* target = Pick(containers);
                element->SetParent(target, false);
                if (isOff) element->SetActive(true);
                return "moves " + name + " to " + target->name;
            }
            case 6:
                if (SceneObject* badge = Pick(elements); badge && badge->name == "Badge") {
                    Clone(*templates[3], badge);
                    return "adds to " + badge->GetParent()->name + "/Badge";
                }
                Clone(*templates[Below(static_cast<int>(templates.size()))], Pick(containers));
                return "adds";
            case 7:
                if (element && elements.size() > 12) Destroy(element);
                return "removes " + name;
            case 8:
                RectOf(*window->Find("List/Content")).SetAnchoredPosition({0, Below(400) * 0.25f});
                return "scrolls";
            case 9:
                RectOf(*window->Find("List")).SetSizeDelta({120 + Below(3) * 25.0f, 240});
                return "resizes the list";
            case 10:
                if (auto* group = Pick(window->GetComponentsInChildren<CanvasGroup>(true))) {
                    group->SetAlpha(Below(3) * 0.5f);
                    return "fades " + group->owner.GetParent()->name + "/" + group->owner.name;
                }
                return "";
            case 11:
                if (element) element->SetSiblingIndex(Below(4));
                return "reorders " + name;
            case 12:
                if (element) element->GetTransform().SetLocalScale(Vector3(0.5f + 0.5f * Below(3)));
                return "scales " + name;
            case 13:
                window->SetActive(!window->IsActiveSelf());    // the next changes find it closed
                return window->IsActiveSelf() ? "opens" : "closes";
            case 14: {
                std::vector<UIBehaviour*> all = window->GetComponentsInChildren<UIBehaviour>(true);
                std::erase_if(all, [](UIBehaviour* each) {
                    return !As<Image>(each) && !As<RectMask2D>(each) && !As<Mask>(each) && !As<CanvasGroup>(each) &&
                           !As<UIOverrideOrder>(each);
                });
                UIBehaviour* each = Pick(all);
                each->SetEnabled(!each->IsEnabled());
                return "switches the " + each->GetType().name + " of " + each->owner.GetParent()->name + "/" + each->owner.name;
            }
            default:
                Screen::Resize(400 + Below(3) * 57, 300 + Below(3) * 41);
                return "resizes the screen";
        }
    }

    struct Look {
        std::vector<std::string> places;    // of all visible elements, and what a tap hits
        std::vector<Color32> pixels;
    };
    Look LookAt(SceneObject& shown) {
        for (int i = 0; i < 3; ++i) Step();
        Graphics::Render();
        Look look{.pixels = Screen::ReadPixels()};
        for (RectTransform* rect : shown.GetComponentsInChildren<RectTransform>()) {
            const auto corners = rect->GetWorldCorners();
            look.places.push_back(Format("{0}/{1}: {2:0.0} {3:0.0} {4:0.0} {5:0.0}", rect->owner.GetParent()->name,
                                         rect->owner.name, corners[0].x, corners[0].y, corners[2].x, corners[2].y));
        }
        const Ref<PointerEventData> data = MakeAsset<PointerEventData>();
        for (int i = 0; i < 100; ++i) {
            data->position = Vector2(i % 10 + 0.5f, i / 10 + 0.5f) * 0.1f * Vector2(Screen::GetWidth(), Screen::GetHeight());
            std::vector<RaycastResult> hits;
            EventSystem::Current()->RaycastAll(*data, hits);
            look.places.push_back(hits.empty() ? "nothing" : hits[0].sceneObject->name);
        }
        return look;
    }

    Ref<SceneObject> window;
    std::vector<Ref<SceneObject>> templates;
    std::minstd_rand random{5};
};

TEST_F(ScreenHistoryTest, AfterAnyChangesAScreenLooksLikeANewOne) {
    for (int round = 0; round < Rounds(30) && !HasFailure(); ++round) {
        std::string course = "Round " + std::to_string(round) + ":";
        for (int i = Below(8); i >= 0; --i) {
            course += " " + Change() + ",";
            for (int frames = Below(3); frames > 0; --frames) Step();
        }
        SCOPED_TRACE(course);
        window->SetActive(true);
        const Look old = LookAt(*window);
        SceneObject& copy = Clone(*window, &canvas->owner);
        copy.name = window->name;
        window->SetActive(false);
        const Look fresh = LookAt(copy);
        ASSERT_EQ(old.places.size(), fresh.places.size());
        for (std::size_t i = 0; i < old.places.size(); ++i) EXPECT_EQ(old.places[i], fresh.places[i]);
        int differences = 0;
        for (std::size_t i = 0; i < old.pixels.size(); ++i) differences += std::abs(old.pixels[i].r - fresh.pixels[i].r) > 8;
        EXPECT_EQ(differences, 0);
        DestroyNow(&copy);
        window->SetActive(true);
    }
}

}    // namespace
}    // namespace client
