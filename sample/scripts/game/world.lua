-- The isle itself: the map, its light by day and by night, and the camera.
local assets = require "assets"

local world = {}
local camera, sun, focus
local surface                  -- the material of the map
local lamps, clouds, sails = {}
local darkness = 0    -- 0 is day, 1 is night
local overview = Vector3(34, 36, -60)    -- from where the camera sees all of it

local day = {
    sun = Color(1, 0.92, 0.76), strength = 0.66, light = Color(0.44, 0.49, 0.58), glow = 0.35, lamp = 0,
    horizon = Color(0.85, 0.93, 0.94),
}
local night = {
    sun = Color(0.55, 0.68, 1), strength = 0.35, light = Color(0.2, 0.24, 0.4), glow = 1, lamp = 0.75,
    horizon = Color(0.2, 0.27, 0.45),
}

local function Light(part)
    darkness = part
    local function Mix(name) return Color.Lerp(day[name], night[name], part) end
    local function Between(name) return day[name] + (night[name] - day[name]) * part end
    sun.color, sun.intensity = Mix("sun"), Between("strength")
    for _, lamp in ipairs(lamps) do lamp.intensity = Between("lamp") end
    surface:SetFloat("_Glow", Between("glow"))
    Engine.RenderSettings.ambient = Mix("light")
    Engine.RenderSettings.fogColor = Mix("horizon")    -- the sky goes by it too
end

-- A thing of the map, by the name that the map gives it.
local function Find(name) return RSceneEngine.GetLinkTransform(name).transform end
local function MaterialOf(name) return Find(name).sceneObject:GetComponent("MeshRenderer").material end

-- Gives each post its light, and answers whether they all have one.
local function HangLamps()
    for number = #lamps + 1, 4 do
        local light = assets.Create("scenes/lights", "lamp", Find("lamp" .. number))
        if not light then return false end
        light.transform.localPosition = Vector3(0, 2.3, 0.45)
        lamps[number] = light:GetComponent("Light")
    end
    return true
end

-- Waits until the map shows, and answers whether it does.
function world.Open()
    if camera then return true end
    local isThere
    RSceneLoads.LoadScene("isle_main", function(ok) isThere = ok end)
    while isThere == nil do WaitFrames() end
    if not isThere then return false end

    sun, surface = RSceneEngine.GetHeroLight(), MaterialOf("ground")
    sun.shadows = Engine.ShadowMode.Soft
    sails, clouds = Find("sails"), {}
    for number = 1, 5 do clouds[number] = Find("cloud" .. number) end
    if not HangLamps() then    -- nobody has to stay outside for that, and a download that failed may succeed later
        StartRoutine(function()
            repeat WaitSeconds(10) until HangLamps()
            Light(darkness)
        end)
    end
    -- What is near the player is fetched and drawn.
    focus = Engine.SceneObject("Focus")
    RSceneEngine.SetFocusTransform(focus)

    camera = Engine.SceneObject("Camera"):AddComponent("Camera")
    camera.sceneObject.tag = "MainCamera"
    camera.clearMode = Engine.CameraClearFlags.Sky
    camera.fieldOfView = 50
    camera.transform.position = overview
    camera.transform:LookAt(Vector3())
    Light(0)
    return true
end

function world.GetCamera() return camera end
function world.GetLanding() return Find("landing").position end

function world.SetNight(isNight)
    Tween.Tweens.TweenManager.To(function() return darkness end, Light, isNight and 1 or 0, 2.5)
end

-- The camera glides to where it sees the place well: from near, or all of the isle.
function world.Update(seconds, place, isFar)
    local eye = isFar and overview or place + Vector3(0, 9, -15.5)
    local aim = isFar and Vector3() or place + Vector3(0, 1.5, 1.5)
    local transform, step = camera.transform, 1 - math.exp(-3 * seconds)
    transform.position = Vector3.Lerp(transform.position, eye, step)
    transform.rotation = Quaternion.Slerp(transform.rotation, Quaternion.LookRotation(aim - transform.position), step)

    focus.transform.position = place
    sails:Rotate(0, 0, 25 * seconds)
    for _, cloud in ipairs(clouds) do    -- they come back from the haze on the other side
        local at = cloud.position
        cloud.position = Vector3((at.x + 0.4 * seconds + 260) % 520 - 260, at.y, at.z)
    end
end

-- Where the ground lies under a point of the screen; nil for the sky.
function world.FindGround(point)
    local ray = camera:ScreenPointToRay(Vector3(point.x, point.y, 0))
    local hit = Engine.Physics.Raycast(ray.origin, ray.direction, 200)
    return hit and hit.point
end

return world
