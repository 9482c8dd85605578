-- How a new player comes ashore: a scene of six seconds, once ever. Whoever touches the screen has seen enough.
local assets = require "assets"
local world = require "world"

local arrival = {isDue = WebGLPlayerPrefs.GetInt("arrived") ~= 1}    -- until it has been seen
local stage     -- while it plays
local player    -- who arrives
local veiled = {"isle", "minimap", "quick", "sounds", "stick"}    -- screens that lie over the world
local veil = 0    -- 1 hides them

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
    control:Stop()    -- from now on the player's figure is his own
    control:SetCameraActive(false)
    if player.body then player.body:GetComponent("BindBones").OpenCullingTest = true end
    player.pace = nil    -- his animator begins anew
    world.GetCamera().enabled = true
    assets.Release(ended)
    if veil == 1 then ShowScreens(0.2) end
end
world.OnShow(End)    -- who travels takes no scene along
world.OnLight(function()    -- the colour of the sky is set anew, with each lamp that is hung and on the next map
    if not stage then return end
    local fog = stage:Find("Camera"):GetComponent("CGCameraFog")
    fog.enabled = false
    fog.enabled = true    -- and gives that one back in the end
end)

-- For a routine.
function arrival.Play()
    local here = world.GetScene()
    local scene = assets.Create("scenes/arrival", "arrival")
    if not scene or stage or here ~= world.GetScene() then
        arrival.isDue = false
        return assets.Release(scene)
    end

    stage = scene
    stage.transform.position = world.GetLanding()
    local control = stage:GetComponent("CGController")
    control:AddSignalCallBack(0, function() ShowScreens(1) end)
    control:SetPlayEndCallback(End)
    world.GetCamera().enabled = false
    control:SetCameraActive(true)
    control:Play()
    local isIn = false
    veil = 1
    while veil == 1 do    -- his figure and some of the screens may come only now
        SetVeil(1)
        isIn = isIn or player.body and control:AddActor(player.body, "MainRoleActTrack")
        WaitFrames()
    end
end

-- For a routine that keeps the isle covered until this returns. Nobody waits long for the scene.
function arrival.Open(newcomer)
    player = newcomer
    if not arrival.isDue then return end
    WebGLPlayerPrefs.SetInt("arrived", 1)
    StartRoutine(arrival.Play)
    local latest = Engine.Time.realTime + 3
    while arrival.isDue and not stage and Engine.Time.realTime < latest do WaitFrames() end
end

return arrival
