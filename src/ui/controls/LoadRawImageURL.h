#pragma once

#include "core/Client.h"
#include "engine/base/Routine.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

/// Shows a picture from the web, or a file of the device, in the raw image on its object. Of several downloads only the one
/// for the latest address counts.
class LoadRawImageURL final : public Component {
public:
    static void Describe();

    const std::string& GetURL() const { return url; }
    /// An empty URL leaves the picture as it is.
    void SetURL(const std::string& value);
    void ChangeURL(const std::string& newUrl);

    bool autoFitNativeSize = false;
    bool autoUpdateAspectRatio = false;    // of the fitter on the same object
    bool autoDisable = true;               // hides the image while it has no texture; it would be a white rectangle

    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;

private:
    static Routine Download(Ref<LoadRawImageURL> loader);
    void Show(const Ref<Texture>& texture);

    std::string url;
    Ref<RawImage> rawImage;
};

}    // namespace client
