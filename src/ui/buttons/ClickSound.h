#pragma once

#include "core/util/AssetID.h"
#include "engine/base/Callback.h"
#include "engine/object/Component.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Asks the scripts to play a sound when its object is clicked. Silent until they have set `OnClick`.
class ClickSound final : public Component, public PointerClickHandler {
public:
    using ClickDelegate = Callback<void(const std::string& bundleName, const std::string& assetName), struct ClickDelegateTag>;

    static void Describe();

    static inline ClickDelegate OnClick;
    AssetID audioAsset;

    void OnPointerClick(PointerEventData& eventData) override;
};

}    // namespace client
