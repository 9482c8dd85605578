-- The player's shadow at the lowest quality level, which has no other shadows.
local assets = require "assets"
local world = require "world"

local shadow = {}
local lowest = 3    -- quality level

local function Throw(thing, figure)
    local projector = thing:GetComponent("ShadowProjector")
    projector:SetTarget(figure.transform)    -- not the player's root, because a cutscene moves only the figure
    world.OnShow(function() projector:UpdateForward() end)    -- each map has its own sun direction
end

function shadow.Open(player)
    StartRoutine(function()
        local thing
        while true do
            local isNeeded = QualityConfig.QualityLevel == lowest and player.body ~= nil
            if isNeeded and not thing then
                thing = assets.Create("effects/shadow", "shadow")    -- tried again a second later if it fails
                if thing then Throw(thing, player.body) end
            end
            if thing then thing:SetActive(isNeeded) end
            WaitSeconds(1)
        end
    end)
end

return shadow
