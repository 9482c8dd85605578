-- Handles taps in the world. Taps on the UI don't arrive here, and a swipe is not a tap.
local assets = require "assets"
local world = require "world"

local control = {}

-- Calls the function with each place on the ground that is tapped.
function control.Open(goTo)
    Engine.SceneObject("Gestures"):AddComponent("TouchGestures")    -- recognises taps, swipes and pinches
    world.GetCamera().sceneObject:AddComponent("ClickManager")
    ClickManager.Instance:ListenClickGround(function(hit) goTo(hit.point) end)
end

-- Makes an object tappable. `target` is the invisible box of "effects/tap"; it gets the size of the object that it covers. Taps
-- on it call the function. The returned component can switch the taps off: `taps:SetClickable(false)`.
function control.Cover(target, size, call)
    target.transform.localScale = size
    local taps = target:GetComponent("ClickableObject")
    taps:SetClickListener(call)
    taps:SetClickable(true)
    return taps
end

-- Calls the function whenever a person is tapped, until that person is removed.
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
