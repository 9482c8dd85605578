-- The camera. It follows the player; a swipe turns it, and pinch and wheel bring it nearer. Others may look from far away or up.
local view = {}
local camera, follow    -- and what moves it
local focus             -- where the player is
local shown = "Near"
local angle = Vector2(23.8, 0)    -- pitch and yaw in degrees, as the player has left them
local distance = 17
local aim = Vector3(0, 2.16, 0)    -- seen from the player

-- Pitch and yaw of a way, and its length.
local function Measure(way)
    return Vector2(math.deg(math.asin(-way.y / way.magnitude)), math.deg(math.atan2(way.x, way.z))), way.magnitude
end

function view.AddCamera()
    local rig = Engine.SceneObject("View")
    camera = Engine.SceneObject("Camera", rig):AddComponent("Camera")
    camera.sceneObject.tag = "MainCamera"
    camera.clearMode = Engine.CameraClearFlags.Sky
    focus = Engine.SceneObject("Focus")
    RSceneEngine.SetFocusTransform(focus)    -- what is near it is fetched and drawn
    follow = CameraFollow.Bind(rig)
    follow.AllowRotation, follow.AllowXRotation, follow.AllowYRotation = true, true, true
    follow.OriginAngle, follow.Distance, follow.MaxDistance = angle, distance, 22
    follow.TargetOffset, follow.FieldOfView = aim, 50
    follow.Target = focus.transform

    rig:AddComponent("TouchGestures")    -- tells taps, swipes and pinches apart
    TouchGestures.ListenSwipe(function(gesture)
        if shown ~= "Near" then return end
        local part = 360 / Engine.Screen.width    -- once across the screen is half around the player
        follow:SwipeManual(gesture.swipeVector.x * part, gesture.swipeVector.y * part)
    end)
    TouchGestures.ListenPinch(function(gesture)
        if shown == "Near" then follow:Pinch(gesture.deltaPinch) end
    end)
    return camera
end

-- The player has come to another map.
function view.MoveTo(place)
    focus.transform.position = place
    if shown == "Near" then follow:SyncImmediateTransform() end
end

-- What the camera looks at, seen from the player.
local function Change(name, place, map, sun)
    if shown == "Near" then distance = follow.Distance end
    shown = name
    local lens = 50
    if name == "Near" then
        follow:ChangeAngle(angle)
        follow.Distance = distance
    elseif name == "Far" then    -- all of the map
        local way, length = Measure(-map.overview)
        follow:ChangeAngle(way)
        follow.Distance = length * 0.7
    else    -- from behind the player up to the sun, or to the moon
        local light = sun.transform.forward
        follow:ChangeAngle(Measure(Vector3(-light.x, 0, -light.z).normalized * 9 + Vector3(0, 2.8, 0)))
        follow.Distance = 3.1
        lens = 72
    end
    follow:TweenFieldOfView(lens, 0.8)
end

-- Once a frame: from "Near", from "Far", or the "Sky".
function view.Update(seconds, place, name, map, sun)
    if name ~= shown then Change(name, place, map, sun) end
    focus.transform.position = place
    -- From far away it looks at a point over the roofs, so that no house comes between.
    local wanted = name == "Near" and aim or name == "Far" and map.overview * 0.3 - place or Vector3(0, 2.4, 0)
    follow.TargetOffset = Vector3.Lerp(follow.TargetOffset, wanted, 1 - math.exp(-3 * seconds))
end

return view
