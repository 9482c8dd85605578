#include "ui/controls/LoadRawImageURL.h"

#include "core/schedule/Scheduler.h"
#include "engine/base/Files.h"
#include "engine/object/Describe.h"
#include "engine/ui/layout/AspectRatioFitter.h"
#include "engine/web/Web.h"
#include "ui/extensions/WebPicture.h"

namespace client {

void LoadRawImageURL::Describe() {
    Description<LoadRawImageURL>("Zolten.LoadRawImageURL")
        .Base<Component>()
        .Stored("url", &LoadRawImageURL::url)
        .Stored("autoFitNativeSize", &LoadRawImageURL::autoFitNativeSize)
        .Stored("autoUpdateAspectRatio", &LoadRawImageURL::autoUpdateAspectRatio)
        .Stored("autoDisable", &LoadRawImageURL::autoDisable);
}

void LoadRawImageURL::SetURL(const std::string& value) {
    if (url == value) return;
    url = value;
    if (!url.empty()) ChangeURL(url);
}

void LoadRawImageURL::ChangeURL(const std::string& newUrl) {
    if (newUrl.find("://") != newUrl.npos) {
        Scheduler::RunRoutine(Download(this));
        return;
    }
    const std::optional<std::string> file = ReadFile(newUrl);
    Show(file ? ReadWebPicture(*file) : nullptr);
}

Routine LoadRawImageURL::Download(Ref<LoadRawImageURL> loader) {
    const std::string from = loader->url;
    WebCall call({.url = from});
    const WebAnswer answer = co_await call;
    if (answer.result == WebResult::NetworkFailure) {
        Log::Error("Load image from url failed: {0}", answer.error);
        co_return;
    }
    if (!loader || loader->url != from) co_return;    // another address was set during the download
    loader->Show(answer ? ReadWebPicture(answer.body) : nullptr);
}

void LoadRawImageURL::Show(const Ref<Texture>& texture) {
    if (!rawImage) return;
    rawImage->SetTexture(texture);
    if (autoDisable) rawImage->SetEnabled(static_cast<bool>(texture));
    if (!texture) return;
    texture->wrap = TextureWrap::Clamp;
    if (autoFitNativeSize) rawImage->SetNativeSize();
    auto* fitter = autoUpdateAspectRatio ? owner.GetComponent<AspectRatioFitter>() : nullptr;
    if (fitter) fitter->SetAspectRatio(static_cast<float>(texture->GetWidth()) / static_cast<float>(texture->GetHeight()));
}

void LoadRawImageURL::OnCreated() { rawImage = owner.GetComponent<RawImage>(); }

void LoadRawImageURL::OnEnabled() {
    if (!rawImage || rawImage->GetTexture()) return;
    if (!url.empty())
        ChangeURL(url);
    else if (autoDisable)
        rawImage->SetEnabled(false);
}

void LoadRawImageURL::OnDestroyed() {
    if (rawImage) rawImage->SetTexture(nullptr);
}

}    // namespace client
