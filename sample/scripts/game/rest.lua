-- While a question or a window covers the world, a blurred snapshot replaces it, and the world's camera draws nothing.
local message = require "message"
local world = require "world"

local rest = {}
local snapshot, names    -- the names over people's heads; they must be hidden because people keep walking
local count = 0          -- how many callers need the snapshot

-- Each call with true needs a later call with false.
function rest.Need(isNeeded)
    count = count + (isNeeded and 1 or -1)
    if count ~= (isNeeded and 1 or 0) then return end
    Engine.SceneObject.FindByPath("GameRoot/UILayer/SnapShotBackground"):SetActive(isNeeded)    -- shows the snapshot
    names:SetActive(not isNeeded)
    if isNeeded then snapshot:SnapShot() else snapshot:DelSnapShotImg() end
end

function rest.Open(tags)
    names = tags
    snapshot = world.GetCamera().sceneObject:AddComponent("CameraSnapshot")
    message.OnAsk(rest.Need)
end

return rest
