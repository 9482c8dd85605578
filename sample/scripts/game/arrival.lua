-- Shows a new player's arrival: a scene of six seconds that plays only once ever. A touch of the screen ends it.
local assets = require "assets"
local world = require "world"

local arrival = {isDue = WebGLPlayerPrefs.GetInt("arrived") ~= 1}    -- until it has been seen
local stage     -- the scene; nil while it is not playing
local player    -- the person who arrives
local veiled = {"isle", "minimap", "quick", "sounds", "stick"}    -- screens in front of the world
local veil = 0    -- how far they are faded out; 1: invisible

local function SetVeil(part)
    veil = part
    for _, name in ipairs(veiled) do
        local screen = Engine.SceneObject.FindByPath("GameRoot/UILayer/" .. name)
        local group = screen and (screen:GetComponent("CanvasGroup") or screen:AddComponent("CanvasGroup"))
        if group then group.alpha = 1 - part end
    end
end

local function ShowScreens(seconds)
    arrival.isDue = false
    Tween.Tweens.TweenManager.To(function() return veil end, SetVeil, 0, seconds)
end

local function End()
    if not stage then return end
    local ended = stage
    stage = nil
    local control = ended:GetComponent("CGController")
    control:Stop()    -- the player controls his figure again
    control:SetCameraActive(false)
    if player.body then player.body:GetComponent("BindBones").OpenCullingTest = true end
    player.pace = nil    -- makes `people.Update` tell the restarted animator his speed
    world.GetCamera().enabled = true
    assets.Release(ended)
    if veil == 1 then ShowScreens(0.2) end
end
world.OnShow(End)    -- travelling ends the scene
world.OnLight(function()    -- the fog's colour has changed, for example because a lamp was added
    if not stage then return end
    local fog = stage:Find("Camera"):GetComponent("CGCameraFog")
    fog.enabled = false
    fog.enabled = true    -- makes the scene restore the new colour at its end
end)

-- Call it in a routine. A scene that loads only after the time `latest` plays at the next visit, because it would take the camera
-- from a player who is already walking.
function arrival.Play(latest)
    local here = world.GetScene()
    local scene = assets.Create("scenes/arrival", "arrival")
    if not scene or stage or here ~= world.GetScene() or latest and Engine.Time.realTime >= latest then
        arrival.isDue = false
        return assets.Release(scene)
    end

    WebGLPlayerPrefs.SetInt("arrived", 1)
    stage = scene
    stage.transform.position = Vector3(player.place.x, world.GetLanding().y, player.place.z)
    local control = stage:GetComponent("CGController")
    control:AddSignalCallBack(0, function() ShowScreens(1) end)
    control:SetPlayEndCallback(End)
    world.GetCamera().enabled = false
    control:SetCameraActive(true)
    control:Play()
    local isIn = false
    veil = 1
    while veil == 1 do    -- the player's figure and some of the screens may still be loading
        SetVeil(1)
        isIn = isIn or player.body and control:AddActor(player.body, "MainRoleActTrack")
        WaitFrames()
    end
end

-- Call it in a routine that keeps the isle covered until this returns: when the scene begins, or after three seconds at most.
function arrival.Open(newcomer)
    player = newcomer
    if not arrival.isDue then return end
    local latest = Engine.Time.realTime + 3
    StartRoutine(arrival.Play, latest)
    while arrival.isDue and not stage and Engine.Time.realTime < latest do WaitFrames() end
    if not stage then arrival.isDue = false end
end

return arrival
