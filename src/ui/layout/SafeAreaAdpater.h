#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIBehaviour.h"

namespace client {

/// Keeps its element inside what the device leaves free of notches and round edges. It covers the whole parent, which covers
/// the screen. All of them share the answer of the device, and the size that the first canvas above one was designed for.
class SafeAreaAdpater final : public UIBehaviour {
public:
    static void Describe();

    /// The one on the object, which gets it if need be.
    static SafeAreaAdpater* Bind(SceneObject& go);
    /// Called when an area has been found, or another one; at once when there is one already.
    static void SetSafeAreaChangeCallBack(const Callback<void()>& action);

    /// Asks the device, once a second at most.
    static void TryGetSafeAreaInfo();
    /// Whether the element has to move.
    bool CheckSafeAreaChange();
    void AdjustLayout();

    void OnCreated() override;
    void OnFrame() override;
};

}    // namespace client
