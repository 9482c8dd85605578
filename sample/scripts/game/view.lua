-- The camera. It follows the player; a swipe turns it, and pinch and wheel bring it nearer. It may also look from far away, or up.
local view = {}
local camera, follow    -- and what moves it
local after = {Near = "Far", Far = "Sky", Sky = "Near"}
local wanted, shown = "Near", "Near"
-- How it sees the player at first: pitch and yaw in degrees, metres, and the place that it looks at.
local angle, distance, aim = Vector2(23.8, 0), 17, Vector3(0, 2.16, 0)
local nearest = 7    -- metres, for fingers: the whole player can be seen
local isRising = false    -- from the player's neck to where it sees him from above
local houses = bit.lshift(1, 12)    -- the layer "BigBuilding"

-- Pitch and yaw of a way, and its length.
local function Measure(way)
    return Vector2(math.deg(math.asin(-way.y / way.magnitude)), math.deg(math.atan2(way.x, way.z))), way.magnitude
end

-- What fingers do to it, while it is theirs.
local function Handle(change)
    if shown ~= "Near" then return end
    local before = follow.Distance
    change()
    -- Before a house it is nearer by itself, and that must not become its wish.
    if before >= nearest and follow.Distance < nearest then follow.Distance = nearest end
end

-- At a place until there is somebody to follow.
function view.AddCamera(place)
    local rig = Engine.SceneObject("View")
    camera = Engine.SceneObject("Camera", rig):AddComponent("Camera")
    camera.sceneObject.tag = "MainCamera"
    camera.clearMode = Engine.CameraClearFlags.Sky
    for _, layer in ipairs {"UI3D", "UI3DEffect", "UIEffect1"} do    -- what stands in screens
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
        local way = gesture.swipeVector * (360 / Engine.Screen.width)    -- once across the screen is half around the player
        Handle(function() follow:SwipeManual(way.x, way.y) end)
    end)
    TouchGestures.ListenPinch(function(gesture)
        Handle(function() follow:Pinch(gesture.deltaPinch) end)
    end)
    return camera
end

function view.Follow(thing)
    follow.Target = thing.transform
    RSceneEngine.SetFocusTransform(thing)    -- what is near it is fetched and drawn
end

-- The player has come to another map: nothing glides there.
function view.Jump()
    if shown ~= "Near" then return end
    follow.TargetOffset = aim
    follow:SyncImmediateTransform()
end

-- Goes on to the next view, and answers which one comes after that.
function view.Next()
    wanted = after[wanted]
    return after[wanted]
end

-- Where each view looks, from how far, at which place seen from the player, and how wide.
local views = {
    Near = function() return angle, distance, aim, 50 end,
    -- All of the map. It looks at a point over the roofs, so that no house comes between.
    Far = function(place, map)
        local way, length = Measure(-map.overview)
        return way, length * 0.7 * math.max(1, Engine.Screen.height / Engine.Screen.width), map.overview * 0.3 - place, 50
    end,
    -- From behind the player up to the sun, or to the moon.
    Sky = function(_, _, sun)
        local light = sun.transform.forward
        local way = Measure(Vector3(-light.x, 0, -light.z).normalized * 9 + Vector3(0, 2.8, 0))
        return way, 3.1, Vector3(0, 2.4, 0), 72
    end,
}

-- How far ahead of the camera the first house begins, up to some limit.
local function FindHouse(position, limit)
    for x = 0, 1, 0.25 do
        for y = 0, 1, 0.25 do
            local way = camera:ViewportToWorldPoint(Vector3(x, y, 1)) - position    -- one metre ahead
            local house = Engine.Physics.Raycast(position, way, limit * way.magnitude, houses)
            if house then limit = house.distance / way.magnitude end
        end
    end
    return limit
end

-- A tree right before the camera would hide everything, so the nearest metres are cut off. Never the ground or a house, though.
local function CutNearest(place)
    local near = 0.3
    if shown == "Near" then
        local position = camera.transform.position
        local ground = Engine.Physics.Raycast(position, Vector3(0, -1, 0))
        local most = math.min(0.4 * (position - place).magnitude, ground and 0.6 * ground.distance or 0)
        if most > near then near = math.max(near, 0.8 * FindHouse(position, most / 0.8)) end
    end
    camera.nearPlane = near
end

-- Once a frame.
function view.Update(seconds, place, map, sun)
    local way, length, offset, lens = views[wanted](place, map, sun)
    local isNew = wanted ~= shown
    if isNew then
        follow:ChangeAngle(way)
        follow:TweenFieldOfView(lens, 0.8)
        isRising = shown == "Sky"
    end
    -- It moves back once it looks down: on the ground it would go through lamps, trees and houses.
    local wasRising = isRising
    isRising = isRising and camera.transform.forward.y > -0.2
    if not isRising and (isNew or wasRising or wanted == "Far") then follow.Distance = length end
    shown = wanted
    follow.TargetOffset = Vector3.Lerp(follow.TargetOffset, offset, 1 - math.exp(-3 * seconds))
    CutNearest(place)
end

return view
