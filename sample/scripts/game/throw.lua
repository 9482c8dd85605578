-- Players throw stars, which burst where they land.
local assets = require "assets"

local throw = {}
local far = 5    -- metres

function throw.FindGoal(person) return person.place + person.root.transform.forward * far end

-- Throws a star from a person's hand to the ground at a place.
function throw.Star(person, place)
    StartRoutine(function()
        local star = assets.Create("effects/star", "star")
        if not star then return end
        local goal = ClientUtil.GetFloorY(Vector3(place.x, 30, place.z), 80)
        star.transform.position = person.place + (goal - person.place).normalized * 0.4 + Vector3(0, 1.3, 0)
        local effect = star:GetComponent("EffectControl")
        star:GetComponent("Projectile"):Play2(Vector3(1, 1, 1), goal, nil, 0, nil, function()
            effect:WaitFinsh(function() assets.Release(star) end)
            effect:Stop()
        end)
    end)
end

return throw
