-- What taps do in the world. Those on the screen's own things never get here, and a swipe is no tap.
local assets = require "assets"
local world = require "world"

local control = {}

-- Calls the function with each place on the ground that is tapped.
function control.Open(goTo)
    Engine.SceneObject("Gestures"):AddComponent("TouchGestures")    -- tells taps, swipes and pinches apart
    world.GetCamera().sceneObject:AddComponent("ClickManager")
    ClickManager.Instance:ListenClickGround(function(hit) goTo(hit.point) end)
end

-- Makes a target, the unseen box of "effects/tap", as large as what it covers, and calls the function when that is tapped. What
-- it answers can switch it off and on: `taps:SetClickable(false)`.
function control.Cover(target, size, call)
    target.transform.localScale = size
    local taps = target:GetComponent("ClickableObject")
    taps:SetClickListener(call)
    taps:SetClickable(true)
    return taps
end

-- Calls the function whenever somebody is tapped, as long as he is there.
function control.OnTap(person, call)
    StartRoutine(function()
        local target = assets.Create("effects/tap", "target")
        if not target then return end
        control.Cover(target, Vector3(0.9, 2, 0.9), function()
            if not person.isGone then call() end
        end)
        while not person.isGone do
            target.transform.position = person.place
            WaitFrames()
        end
        assets.Release(target)
    end)
end

return control
