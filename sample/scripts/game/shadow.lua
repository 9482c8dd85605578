-- The player's shadow at the lowest quality level, which has no others.
local assets = require "assets"
local world = require "world"

local shadow = {}
local lowest = 3    -- quality level

local function Throw(thing, figure)
    local projector = thing:GetComponent("ShadowProjector")
    projector:SetTarget(figure.transform)    -- which a cutscene leads around without the player's root
    world.OnShow(function() projector:UpdateForward() end)    -- each map has its sun
end

function shadow.Open(player)
    StartRoutine(function()
        local thing
        while true do
            local isNeeded = QualityConfig.QualityLevel == lowest and player.body ~= nil
            if isNeeded and not thing then
                thing = assets.Create("effects/shadow", "shadow")    -- or later, when it can't be had
                if thing then Throw(thing, player.body) end
            end
            if thing then thing:SetActive(isNeeded) end
            WaitSeconds(1)
        end
    end)
end

return shadow
