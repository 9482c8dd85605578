-- While the player is asked something, or looks at a window that covers the world, the world stands still and blurred behind that, and
-- its camera rests.
local message = require "message"
local world = require "world"

local rest = {}
local snapshot, names    -- those hang over people's heads, who walk on unseen
local count = 0          -- who wants it

-- Each true needs a false later.
function rest.Need(isNeeded)
    count = count + (isNeeded and 1 or -1)
    if count ~= (isNeeded and 1 or 0) then return end
    Engine.SceneObject.FindByPath("GameRoot/UILayer/SnapShotBackground"):SetActive(isNeeded)    -- where the snapshot shows it
    names:SetActive(not isNeeded)
    if isNeeded then snapshot:SnapShot() else snapshot:DelSnapShotImg() end
end

function rest.Open(tags)
    names = tags
    snapshot = world.GetCamera().sceneObject:AddComponent("CameraSnapshot")
    message.OnAsk(rest.Need)
end

return rest
