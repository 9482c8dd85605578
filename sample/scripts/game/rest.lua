-- While the player is asked something, the world stands still and blurred behind the question, and its camera rests.
local message = require "message"
local world = require "world"

local rest = {}

function rest.Open()
    local snapshot = world.GetCamera().sceneObject:AddComponent("CameraSnapshot")
    local background = Engine.SceneObject.FindByPath("GameRoot/UILayer/SnapShotBackground")    -- where that shows it
    message.OnAsk(function(isAsking)
        background:SetActive(isAsking)
        if isAsking then snapshot:SnapShot() else snapshot:DelSnapShotImg() end
    end)
end

return rest
