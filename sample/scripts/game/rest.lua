-- While the player is asked something, the world stands still and blurred behind the question, and its camera rests.
local message = require "message"
local world = require "world"

local rest = {}

-- `names` hang over people's heads, who walk on unseen.
function rest.Open(names)
    local snapshot = world.GetCamera().sceneObject:AddComponent("CameraSnapshot")
    local background = Engine.SceneObject.FindByPath("GameRoot/UILayer/SnapShotBackground")    -- where that shows it
    message.OnAsk(function(isAsking)
        background:SetActive(isAsking)
        names:SetActive(not isAsking)
        if isAsking then snapshot:SnapShot() else snapshot:DelSnapShotImg() end
    end)
end

return rest
