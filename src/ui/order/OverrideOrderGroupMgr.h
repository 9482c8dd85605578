#pragma once

#include <bitset>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/schedule/Scheduler.h"
#include "core/util/Singleton.h"
#include "engine/ui/canvas/Canvas.h"
#include "ui/order/IOverrideOrder.h"

namespace client {

/// An effect's name and the canvas that it is on: effects that have both in common share their orders.
struct String_Int_Key {
    std::string strValue;
    int intValue = 0;
};
struct String_Int_Comparer {
    bool operator()(const String_Int_Key& a, const String_Int_Key& b) const {
        return a.intValue == b.intValue && a.strValue == b.strValue;
    }
    std::size_t operator()(const String_Int_Key& key) const {
        return std::hash<std::string>()(key.strValue) ^ static_cast<std::size_t>(key.intValue);
    }
};

/// Gives each screen a band of sorting orders above its own, and assigns these to the models, effects and canvases inside, in
/// the order of the tree. So they are drawn between the screen's images, and below the next screen.
///     groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);                // when created or moved in the tree
///     OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());         // when it needs new orders
///     OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);      // before it is destroyed
/// A canvas with a `CanvasScaler` is a screen. Orders are assigned once a frame, on screens where something has changed.
class OverrideOrderGroupMgr final : public Singleton<OverrideOrderGroupMgr> {
public:
    static void Describe();

    void OnGameStartup();
    void OnGameStop();
    void Update();

    /// The member must be a component. Returns the canvas whose band it gets orders from; null if it is on no screen.
    Canvas* AddToGroup(IOverrideOrder& overrideOrder);
    void RemoveFromGroup(Canvas* groupCanvas, IOverrideOrder& overrideOrder);
    void SetGroupCanvasDirty(Canvas* groupCanvas);

    /// How many orders a screen has: 60, unless something above 0 has been set.
    int GetGroupCanvasOrderInterval() const { return groupCanvasOrderInterval; }
    void SetGroupCanvasOrderInterval(int interval);
    /// The number of screens with members.
    int GetGroupCount() const { return static_cast<int>(overrideOrderDic.size()); }
    /// Assigns new orders on the first screen whose band lies between the two.
    void SetUIBloomOrder(int lowerBound, int upperBound);
    /// The highest order of a screen's band.
    int FindTopOrder(const Canvas& groupCanvas) const;

private:
    friend class Singleton<OverrideOrderGroupMgr>;
    OverrideOrderGroupMgr() = default;

    struct Member {
        Ref<Component> component;
        IOverrideOrder* order = nullptr;    // the same component; only valid while `component` is
    };
    struct OverrideOrderGroupItem {
        Ref<Canvas> groupCanvas;
        int groupOverrideOrder = 0;    // the canvas's order when it was last checked
        std::unordered_map<ObjectId, Member> orderSet;
        bool isDirtry = false;
    };
    using MemberList = std::vector<Member>;

    OverrideOrderGroupItem* FindGroup(const Canvas* canvas);
    void ObserveGroupCanvasOrderChange();
    void RefreshAllOrder();
    void RefreshOrder(const OverrideOrderGroupItem& group, MemberList& members);
    void SortOrderSet(const OverrideOrderGroupItem& group, MemberList& sorted);
    void RecursionTransform(const SceneObject& object, MemberList& sorted);

    std::vector<OverrideOrderGroupItem> overrideOrderDic;    // in order of creation
    int groupCanvasOrderInterval = 60;
    std::unordered_map<String_Int_Key, int, String_Int_Comparer, String_Int_Comparer> uiEffectDic;
    std::optional<Scheduler::FrameListener> updateHandler;
    // Only used while a group is sorted: its members by object, and a quick check whether an object may have one.
    std::unordered_map<ObjectId, Member> filterDic;
    std::bitset<4096> filterBits;
};

}    // namespace client
