-- How a new player comes ashore: a scene of six seconds, once ever. Whoever touches the screen has seen enough.
local assets = require "assets"
local world = require "world"

local arrival = {}
local stage             -- while it plays
local screen, player    -- what lies over the world, as one group, and who arrives

local function ShowScreen(seconds)
    Tween.Tweens.TweenManager.To(function() return screen.alpha end, function(alpha) screen.alpha = alpha end, 1, seconds)
end

local End
local function Touch() End() end

function End()
    if not stage then return end
    local ended = stage
    stage = nil
    TouchGestures.UnlistenTouchDown(Touch)
    local control = ended:GetComponent("CGController")
    control:Stop()    -- from now on the player's figure is his own
    control:SetCameraActive(false)
    player.body:GetComponent("BindBones").OpenCullingTest = true
    world.GetCamera().enabled = true
    assets.Release(ended)
    ShowScreen(0.2)
end
world.OnShow(End)    -- who travels takes no scene along

-- For a routine. Nobody waits for the scene, and who has things to do just does them.
function arrival.Play()
    local here = world.GetScene()
    local scene = assets.Create("scenes/arrival", "arrival")
    while scene and here == world.GetScene() and not player.body do WaitFrames() end
    if not scene or stage or here ~= world.GetScene() then return assets.Release(scene) end

    stage = scene
    stage.transform.position = world.GetLanding()
    screen.alpha = 0
    local control = stage:GetComponent("CGController")
    control:AddActor(player.body, "MainRoleActTrack")
    control:AddSignalCallBack(0, function() ShowScreen(1) end)
    control:SetPlayEndCallback(End)
    world.GetCamera().enabled = false
    control:SetCameraActive(true)
    control:Play()
    TouchGestures.ListenTouchDown(Touch)
end

function arrival.Open(isle, newcomer)
    screen, player = isle:GetComponent("CanvasGroup") or isle:AddComponent("CanvasGroup"), newcomer
    if WebGLPlayerPrefs.GetInt("arrived") == 1 then return end
    WebGLPlayerPrefs.SetInt("arrived", 1)
    StartRoutine(arrival.Play)
end

return arrival
