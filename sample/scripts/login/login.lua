-- The login screen: asks for a name, downloads the rest of the game, and enters the isle.
local errors = require "errors"
local message = require "message"
local screens = require "screens"
local sounds = require "sounds"

local login = {}
local screen
local step        -- what happens after the player has entered his name; nil while nothing does
local seconds     -- since the step has last made progress
local isSlow = false

-- Shows the step. After ten seconds without progress it names the cause, and the button starts over.
local function ShowStep()
    isSlow = step ~= nil and seconds > 10
    local button = screens.Find(screen, "Enter")
    button:SetActive(not step or isSlow)
    button:Find("Label"):GetComponent("Text").text = isSlow and "Start over" or "Go ashore"
    screens.Find(screen, "Bar"):SetActive(step ~= nil and not isSlow)
    screens.SetText(screen, "State", isSlow and "The network is slow. Still trying..." or step or "")
end

local function SetStep(name)
    step, seconds = name, 0
    ShowStep()
end

local function ShowProgress(part)
    seconds = 0
    screens.Find(screen, "Fill").transform.anchorMax = Vector2(part, 1)
    screens.SetText(screen, "Percent", string.format("%d%%", part * 100))
end

-- Downloads the scripts in two stages: first those for new players, then all others.
local function FetchScripts()
    for _, stage in ipairs {"DownloadLuaBundles", "DownloadGameLuaBundles"} do
        local isGood
        GameRoot.Instance[stage](GameRoot.Instance, ShowProgress, function(isDone) isGood = isDone end)
        while isGood == nil do WaitFrames() end
        if not isGood then return false end
    end
    return true
end

-- Wraps a function that the game can't do without. After an error, which is logged, the player can only start over.
local function OrStartOver(call)
    local run = errors.Guard(function() call() return true end)
    return function()
        if run() then return end
        message.Ask("Something went wrong", "The game could not open.\nPlease start over.", "Start over")
        GameRoot.Instance:Restart()
    end
end

local function Enter()
    if step then return end    -- the Return key in the name field still works while the game is loading
    local name = screens.Part(screen, "Name", "InputField").text
    if name == "" then return screens.SetText(screen, "State", "Pick a name first") end
    WebGLPlayerPrefs.SetString("name", name)    -- remembered for the next start
    WebGLPlayerPrefs.Save()
    SetStep("Packing your bags")
    StartRoutine(function()
        while step do
            ShowStep()
            WaitSeconds(0.5)
            seconds = seconds + 0.5    -- a frame that takes longer is no fault of the network
        end
    end)
    WebGLGameEngineEvent.OnExcute("LoginStep_StartGame")
    WebGLGameEngineEvent.OnReqRoleLogin(1, 0, 0)    -- makes the client prepare the game's shaders
    GameRoot.Instance:PreDownloadGameScene(0, "", "")    -- downloads the files that game.json lists as "ahead"
    if not FetchScripts() then
        message.Ask("Download failed", "Please check the network,\nthen start over.", "Start over")
        return GameRoot.Instance:Restart()
    end
    SetStep("Going ashore...")
    WebGLGameEngineEvent.OnExcute("LoginStep_CloseLoginView")    -- switches to the image atlas for new players
    local isThere = require("isle").Enter(name)
    SetStep(nil)
    if not isThere then return end
    screens.Hide("login")     -- it would be drawn once more, with the button
    screens.Close("login")
    WebGLGameEngineEvent.OnExcute("LoginStep_EnterGameScene")
    GameRoot.OnEnterGameScene()                     -- also releases the scripts of the login
    GameRoot.OnExtendedListCreateSucc()             -- also frees the memory of scripts that have already run
    WaitFrames()                                    -- until the login screen is destroyed
    Engine.Resources.UnloadUnusedAssets()           -- its picture is larger than all others
end

login.Open = OrStartOver(function()
    screen = screens.Open("login")
    -- The login takes over the picture of the loading screen, so the change is invisible.
    local loading = Engine.SceneObject.FindByPath("GameRoot/UILayer/Loading")
    local picture = loading:Find("Background/Isle").transform
    picture:SetParent(screen.transform, false)
    picture:SetSiblingIndex(0)
    Engine.SceneObject.Destroy(loading)
    GameRoot.Instance:DestoryLoaderView()
    local field = screens.Part(screen, "Name", "InputField")
    field.text = WebGLPlayerPrefs.GetString("name")
    field.onValueChanged:AddListener(function()
        if not step then ShowStep() end    -- removes "Pick a name first"
    end)
    screens.OnClick(screen, "Enter", function()
        if isSlow then GameRoot.Instance:Restart() else StartRoutine(OrStartOver(Enter)) end
    end)
    screens.OnReturn(screen, "Name", function() StartRoutine(OrStartOver(Enter)) end)
    WebGLGameEngineEvent.OnExcute("LoginStep_OpenLoginView")
    sounds.Open()
end)

return login
