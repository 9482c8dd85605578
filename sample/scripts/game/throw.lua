-- The player throws a star, which bursts where it lands.
local assets = require "assets"

local throw = {}
local far = 5    -- metres

-- Ahead of somebody, from his hand to the ground.
function throw.Star(person)
    StartRoutine(function()
        local star = assets.Create("effects/star", "star")
        if not star then return end
        local place, ahead = person.place, person.root.transform.forward
        local goal = ClientUtil.GetFloorY(place + ahead * far + Vector3(0, 20, 0), 60)
        star.transform.position = place + ahead * 0.4 + Vector3(0, 1.3, 0)
        local effect = star:GetComponent("EffectControl")
        star:GetComponent("Projectile"):Play2(Vector3(1, 1, 1), goal, nil, 0, nil, function()
            effect:WaitFinsh(function() assets.Release(star) end)
            effect:Stop()
        end)
    end)
end

return throw
