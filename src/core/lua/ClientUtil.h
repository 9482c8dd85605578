#pragma once

#include <string>
#include <vector>

#include "core/lua/ScriptValue.h"
#include "engine/base/Callback.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/Component.h"
#include "engine/web/Web.h"

namespace client {

/// Helpers for the scripts: web requests, a cache for values that survives a restart, pictures from text, and the height of
/// the ground.
///     ClientUtil.RequestGet(url, function(ok, text) ... end, 10)
class ClientUtil {
public:
    using Complete = Callback<void(bool ok, const std::string& text)>;

    static void Describe();

    // Each request calls `complete` once, with the answer or with an error message, unless the root is destroyed before.
    // Without `complete`, the request does not depend on the root, so that the last reports of a game arrive, too.
    // Time-outs are in seconds; 0 means none.
    static void RequestGet(const std::string& url, const Complete& complete, int timeOut);
    static void RequestPost(const std::string& url, const std::string& body, const Complete& complete, int timeOut);
    static void RequestPostForm(const std::string& url, std::vector<WebPart> form, const Complete& complete, int timeOut);
    /// The component that runs the requests: the root. They end when it is destroyed.
    static inline Ref<Component> requestOwner;

    static void CacheData(const std::string& key, ScriptValue value);
    static ScriptValue GetCacheData(const std::string& key);

    /// Decodes a Base64 picture, which may begin with "data:image/png;base64,". Returns null and logs an error if the text is no
    /// Base64 or the size is invalid. If the bytes are no picture, the texture has the given size.
    static Ref<Texture> Base64StringToTexture(std::string text, int width, int height);

    /// The hit point of a downward ray of length `height` that starts `height` / 2 above the point, or the origin.
    static Vector3 GetFloorY(Vector3 basePosition, float height);
};

}    // namespace client
