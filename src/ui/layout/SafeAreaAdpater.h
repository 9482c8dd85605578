#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIBehaviour.h"

namespace client {

/// Keeps its element inside the safe area of the device, away from notches and rounded corners. The parent of the element must
/// cover the screen. All instances share the device's answer and the reference resolution of the first canvas found above one
/// of them.
class SafeAreaAdpater final : public UIBehaviour {
public:
    static void Describe();

    /// Returns the adapter of an object, and adds one if it is missing.
    static SafeAreaAdpater* Bind(SceneObject& go);
    /// `action` is called when the safe area becomes known or changes; immediately if it is known already.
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
