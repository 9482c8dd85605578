-- Music and sounds. Music and simple sounds are files in the folder "sounds", played by their path. Sounds of objects in the
-- world are items of the bundle "sounds". They are heard from their position, and each item chooses one of its clips by itself.
local assets = require "assets"
local screens = require "screens"

local sounds = {}
local sea                   -- the sound of the sea while it plays
local sails
local isAshore = false
local visit = 0             -- counts the maps that the player has visited
local playing = {}          -- the audio sources of objects in the world, with their own volumes
local volumes = {Music = 0.7, Sounds = 0.7}

local used, spare = Engine.SceneObject("Sounds"), Engine.SceneObject("Spare sounds")
-- Maps remove objects without a parent.
for _, object in ipairs {used, spare} do object.transform:SetParent(GameRoot.Instance.transform, false) end
local pool = AudioSourcePool(used.transform, spare.transform)

-- Each host platform has its own audio class.
local audio = WebGLWebAudio
if WebGLChannelAgent.IsWeixin() then
    audio = WebGLWXAudio
elseif WebGLChannelAgent.IsHwQuick() then
    audio = WebGLHWQuickAudio
elseif WebGLChannelAgent.IsByteGame() then
    audio = WebGLByteGameAudio
end

-- No sound can be started while sounds are off, so the sea is started again when they are switched on.
local function UpdateSea()
    if isAshore and volumes.Sounds > 0 then
        sea = sea or audio.PlayAudioClipInId(StringPool.LuaStringToId("sea"), true)
    else
        audio.StopAudioClip(sea)
        sea = nil
    end
end

local function SetVolume(kind, volume)
    volumes[kind] = volume
    audio.SetVolume(volume, kind == "Music")
    for source, own in pairs(playing) do source.volume = own * volumes.Sounds end
    UpdateSea()
end

function sounds.Play(path) audio.PlayAudioClip(path, false) end

-- Opens the volume sliders with the saved volumes, and starts the music.
function sounds.Open()
    local screen = screens.Open("sounds")
    for kind in pairs(volumes) do
        local slider = screens.Part(screen, kind, "Slider")
        slider.onValueChanged:RemoveAllListeners()
        local key = "volume of " .. kind
        slider.value = WebGLPlayerPrefs.HasKey(key) and WebGLPlayerPrefs.GetFloat(key) or volumes[kind]
        slider.onValueChanged:AddListener(function(volume)
            SetVolume(kind, volume)
            WebGLPlayerPrefs.SetFloat(key, volume)
        end)
        SetVolume(kind, slider.value)
    end
    local panel = screens.Find(screen, "Panel")
    panel:SetActive(false)
    screens.OnClick(screen, "Open", function()
        panel:SetActive(not panel.activeSelf)
        WebGLPlayerPrefs.Save()
    end)
    audio.PlayBgm("music/login")
end

-- Plays an item of the bundle, and keeps it at the position of a transform. Call it in a routine: it returns when the sound has
-- ended, or when `isWanted` returns false.
local function PlayAt(item, transform, isWanted)
    local count = used.transform.childCount
    local sound = item:Play(pool)
    local source = used.transform.childCount > count and used.transform:GetChild(count).sceneObject:GetComponent("AudioSource")
    if not source then return end    -- the item allows no more sounds at the same time
    playing[source] = source.volume
    source.volume = source.volume * volumes.Sounds
    sound:SetTransform(transform)
    sound:Play()
    while sound.IsPlaying and (not isWanted or isWanted()) do
        sound:Update()
        WaitFrames()
    end
    playing[source] = nil
    sound:FinshAudio()
end

-- Loads an item of the bundle, and tries again while it fails to load. Nil when `isWanted` returns false.
local function Fetch(name, isWanted)
    return assets.KeepTrying(function() return assets.Load("sounds", name, "AudioItem") end, isWanted)
end

-- Plays the sound of a person's steps.
function sounds.Walk(person)
    StartRoutine(function()
        local steps = Fetch("steps.asset", function() return not person.isGone end)
        if not steps then return end
        local feet = Engine.SceneObject("Feet").transform
        while not person.isGone do
            if (person.place - feet.position).magnitude > 0.85 then
                feet.position = person.place
                StartRoutine(PlayAt, steps, feet)
            end
            WaitFrames()
        end
        Engine.SceneObject.Destroy(feet.sceneObject)
    end)
end

-- Starts the sounds of the world. They are heard from the player's position, but left and right are those of the camera.
function sounds.GoAshore(player, camera)
    local screen = screens.Open("sounds")
    -- Hide the screen while the world's camera is off.
    for _, part in ipairs {"CanvasGroup", "MainCameraCullUI"} do screen:AddComponent(part) end
    audio.PlayBgm("music/isle")
    sounds.Walk(player)
    StartRoutine(function()
        while screens.IsShown("login") do WaitFrames() end
        screens.Find(screen, "Corner").transform.anchoredPosition = Vector2(0, -100)
    end)
    StartRoutine(function()
        local ears = Engine.SceneObject("Ears")
        ears:AddComponent("AudioListener")
        while true do
            ears.transform.position, ears.transform.rotation = player.place, camera.transform.rotation
            WaitFrames()
        end
    end)
end

-- The sea and the mill are heard only on the isle.
function sounds.SetAtSea(isNow)
    isAshore, visit = isNow, visit + 1
    UpdateSea()
    if not isAshore then return end
    local mine = visit
    local function IsHere() return visit == mine end
    StartRoutine(function()
        local mill = Fetch("mill.asset", IsHere)
        sails = sails or Engine.SceneObject("Sound of the mill").transform
        sails.position = Vector3(-10.7, 3, 19.75)    -- lower than the axle, so that it is heard at the door
        if mill then PlayAt(mill, sails, IsHere) end
    end)
end

return sounds
