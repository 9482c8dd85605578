-- The player's shadow at the lowest quality level, which has no others.
local assets = require "assets"
local world = require "world"

local shadow = {}
local lowest = 3    -- quality level

-- Below the player, who is found by the function: his figure may come later, or anew.
function shadow.Open(findBody)
    StartRoutine(function()
        local thing
        repeat
            WaitSeconds(1)
            if QualityConfig.QualityLevel == lowest then thing = assets.Create("effects/shadow", "shadow") end
        until thing
        local projector = thing:GetComponent("ShadowProjector")
        world.OnShow(function() projector:UpdateForward() end)    -- each map has its sun
        while true do
            local body = findBody()
            thing:SetActive(body ~= nil and QualityConfig.QualityLevel == lowest)
            if body then projector:SetTarget(body.transform) end
            WaitSeconds(0.5)
        end
    end)
end

return shadow
