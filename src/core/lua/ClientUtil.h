#pragma once

#include <string>
#include <vector>

#include "core/lua/ScriptValue.h"
#include "engine/base/Callback.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/Component.h"
#include "engine/web/Web.h"

namespace client {

/// What the scripts need of the world outside: web requests, a place for values that outlives a restart, pictures from
/// text, and the ground below a point.
///     ClientUtil.RequestGet(url, function(ok, text) ... end, 10)
class ClientUtil {
public:
    using Complete = Callback<void(bool ok, const std::string& text)>;

    static void Describe();

    // Each request ends in one call with the answer, or with what went wrong; none comes when the root is destroyed
    // meanwhile. Time-outs are in seconds, 0 is none.
    static void RequestGet(const std::string& url, const Complete& complete, int timeOut);
    static void RequestPost(const std::string& url, const std::string& body, const Complete& complete, int timeOut);
    static void RequestPostForm(const std::string& url, std::vector<WebPart> form, const Complete& complete, int timeOut);
    /// Requests live as long as it does: the root.
    static inline Ref<Component> requestOwner;

    static void CacheData(const std::string& key, ScriptValue value);
    static ScriptValue GetCacheData(const std::string& key);

    /// The picture behind a text that may begin with "data:image/png;base64,". Null, with a line in the log, when the text
    /// is no Base64; when the bytes are no picture, the texture has the given size.
    static Ref<Texture> Base64StringToTexture(std::string text, int width, int height);

    /// What a ray down meets that begins `height` / 2 above the point and is `height` long; the origin when it meets nothing.
    static Vector3 GetFloorY(Vector3 basePosition, float height);
};

}    // namespace client
