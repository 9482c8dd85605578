-- What the player hears. Music and plain sounds are files of the folder "sounds", played by their path. Sounds of things in the
-- world are items of the bundle "sounds": each is heard from its place, and chooses among its clips by itself.
local assets = require "assets"
local screens = require "screens"

local sounds = {}
local sea                   -- while it is heard
local sails
local isAshore = false
local playing = {}          -- sources of things in the world, each with the volume that is its own
local volumes = {Music = 0.7, Sounds = 0.7}

local used, spare = Engine.SceneObject("Sounds"), Engine.SceneObject("Spare sounds")
for _, object in ipairs {used, spare} do object.transform:SetParent(GameRoot.Instance.transform, false) end    -- maps come and go
local pool = AudioSourcePool(used.transform, spare.transform)

-- Each host has its own way to play.
local audio = WebGLWebAudio
if WebGLChannelAgent.IsWeixin() then
    audio = WebGLWXAudio
elseif WebGLChannelAgent.IsHwQuick() then
    audio = WebGLHWQuickAudio
elseif WebGLChannelAgent.IsByteGame() then
    audio = WebGLByteGameAudio
end

-- While sounds are off nothing can be started, so the sea comes back with them.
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

-- Opens the sliders for the volumes, which are remembered, and begins with the music.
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

-- Plays an item of the bundle at a transform, and follows that. Call it in a routine: it returns when the sound has ended, or nobody
-- wants it any more.
local function PlayAt(item, transform, isWanted)
    local count = used.transform.childCount
    local sound = item:Play(pool)
    local source = used.transform.childCount > count and used.transform:GetChild(count).sceneObject:GetComponent("AudioSource")
    if not source then return end    -- enough of them play already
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

-- Lets somebody's steps be heard.
function sounds.Walk(person)
    StartRoutine(function()
        local steps = assets.Load("sounds", "steps.asset", "AudioItem")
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

-- The player hears from where he stands, and left and right as he sees it.
function sounds.GoAshore(player, camera)
    local screen = screens.Open("sounds")
    for _, part in ipairs {"CanvasGroup", "MainCameraCullUI"} do screen:AddComponent(part) end    -- shown with the world from now on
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

-- The sea and the mill are heard on the isle alone.
function sounds.SetAtSea(isNow)
    isAshore = isNow
    UpdateSea()
    if not isAshore then return end
    StartRoutine(function()
        local mill = assets.Load("sounds", "mill.asset", "AudioItem")
        sails = sails or Engine.SceneObject("Sound of the mill").transform
        sails.position = Vector3(-10.7, 3, 19.75)    -- the axle is high above, but who stands at the door shall hear it
        if mill then PlayAt(mill, sails, function() return isAshore end) end
    end)
end

return sounds
