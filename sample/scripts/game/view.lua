-- The camera. It follows the player; a swipe turns it, and a pinch or the wheel zooms. There are also a far view and a view of
-- the sky.
local view = {}
local camera, follow    -- the camera, and the component that moves it
local after = {Near = "Far", Far = "Sky", Sky = "Near"}
local wanted, shown = "Near", "Near"
local lens = 50    -- the vertical field of view, in degrees
-- The initial view of the player: pitch and yaw in degrees, distance in metres, and the point to look at, relative to the player.
local angle, distance, aim = Vector2(23.8, 0), 17, Vector3(0, 2.16, 0)
local nearest = 7    -- metres; fingers can't zoom in further, so that the whole player stays visible
local isRising = false    -- the camera is moving from the sky view back to a view from above

-- Returns the pitch and yaw of a vector, and its length.
local function Measure(way)
    return Vector2(math.deg(math.asin(-way.y / way.magnitude)), math.deg(math.atan2(way.x, way.z))), way.magnitude
end

-- Applies a change by fingers. Only the near view allows them.
local function Handle(change)
    if shown ~= "Near" then return end
    local before = follow.Distance
    change()
    -- While the camera rises from the sky view, it is nearer. That distance must not become the chosen one.
    if before >= nearest and follow.Distance < nearest then follow.Distance = nearest end
end

-- Creates the camera. It looks at a place until `view.Follow` is called.
function view.AddCamera(place)
    local rig = Engine.SceneObject("View")
    camera = Engine.SceneObject("Camera", rig):AddComponent("Camera")
    camera.sceneObject.tag = "MainCamera"
    camera.clearMode = Engine.CameraClearFlags.Sky
    for _, layer in ipairs {"UI3D", "UI3DEffect", "UIEffect1"} do    -- layers that are only shown in screens
        camera.cullingMask = bit.band(camera.cullingMask, bit.bnot(bit.lshift(1, GameLayers[layer])))
    end
    follow = CameraFollow.Bind(rig)
    follow.AllowRotation, follow.AllowXRotation, follow.AllowYRotation = true, true, true
    follow.OriginAngle, follow.Distance, follow.MaxDistance = angle, distance, 22
    follow.TargetOffset, follow.FieldOfView = aim, 50
    local landing = Engine.SceneObject("Landing")
    landing.transform.position = place
    view.Follow(landing)

    TouchGestures.ListenSwipe(function(gesture)
        local way = gesture.swipeVector * (360 / Engine.Screen.width)    -- degrees per pixel
        Handle(function() follow:SwipeManual(way.x, way.y) end)
    end)
    TouchGestures.ListenPinch(function(gesture)
        Handle(function() follow:Pinch(gesture.deltaPinch) end)
    end)
    return camera
end

function view.Follow(thing)
    follow.Target = thing.transform
    RSceneEngine.SetFocusTransform(thing)    -- the client loads and draws the things near it
end

-- Call it when the player arrives on another map. The camera jumps there instead of gliding.
function view.Jump()
    if shown ~= "Near" then
        shown = nil    -- makes `Update` turn the camera, because the other views depend on the map
        return
    end
    follow.TargetOffset = aim
    follow:SyncImmediateTransform()
end

-- Switches to the next view, and returns the name of the one after it.
function view.Next()
    wanted = after[wanted]
    return after[wanted]
end

-- Each view returns pitch and yaw, distance, the point to look at relative to the player, and the field of view.
local views = {
    Near = function() return angle, distance, aim, 50 end,
    -- The whole map. The camera looks at a point above the roofs, so that no house blocks the view. On upright screens it has a
    -- wider lens. From farther away, the map would be hidden by fog.
    Far = function(place, map)
        local way, length = Measure(-map.overview)
        local width = math.max(1, Engine.Screen.height / Engine.Screen.width)
        return way, length * 0.7, map.overview * 0.3 - place, 2 * math.deg(math.atan(width * math.tan(math.rad(25))))
    end,
    -- From behind the player up to the sun, or to the moon, which is near the upper edge of the screen. The camera is as low as the
    -- client allows: 1.5 m above the ground.
    Sky = function(_, _, sun)
        local way = Measure(-sun.transform.forward) + Vector2(31, 0)
        return way, 3.1, Vector3(0, 1.5 - 3.1 * math.sin(math.rad(way.x)), 0), 72
    end,
}

-- Call it once a frame.
function view.Update(seconds, place, map, sun)
    local way, length, offset, wantedLens = views[wanted](place, map, sun)
    local isNew = wanted ~= shown
    if wantedLens ~= lens then    -- also after the phone has been turned
        lens = wantedLens
        follow:TweenFieldOfView(lens, 0.8)
    end
    if isNew then
        follow:ChangeAngle(way)
        isRising = shown == "Sky"
    end
    -- After the sky view, the camera moves back only once it looks down. Near the ground it would pass through lamps, trees and
    -- houses.
    local wasRising = isRising
    isRising = isRising and camera.transform.forward.y > -0.2
    if not isRising and (isNew or wasRising or wanted == "Far") then follow.Distance = length end
    shown = wanted
    follow.TargetOffset = Vector3.Lerp(follow.TargetOffset, offset, 1 - math.exp(-3 * seconds))
end

return view
