-- The login screen: asks for a name, downloads the rest of the game, and enters the isle.
local errors = require "errors"
local message = require "message"
local screens = require "screens"
local sounds = require "sounds"

local login = {}
local screen
local isBusy = false

local function ShowProgress(part)
    screens.Find(screen, "Fill").transform.anchorMax = Vector2(part, 1)
    screens.SetText(screen, "Percent", string.format("%d%%", part * 100))
end

local function SetBusy(isNow)
    isBusy = isNow
    screens.Find(screen, "Enter"):SetActive(not isBusy)
    screens.Find(screen, "Bar"):SetActive(isBusy)
    screens.SetText(screen, "State", isBusy and "Packing your bags" or "")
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
    if isBusy then return end    -- the Return key in the name field still works while the game is loading
    local name = screens.Part(screen, "Name", "InputField").text
    if name == "" then return screens.SetText(screen, "State", "Pick a name first") end
    WebGLPlayerPrefs.SetString("name", name)    -- remembered for the next start
    WebGLPlayerPrefs.Save()
    SetBusy(true)
    WebGLGameEngineEvent.OnExcute("LoginStep_StartGame")
    WebGLGameEngineEvent.OnReqRoleLogin(1, 0, 0)    -- makes the client prepare the game's shaders
    GameRoot.Instance:PreDownloadGameScene(0, "", "")    -- downloads the files that game.json lists as "ahead"
    if not FetchScripts() then
        message.Ask("Download failed", "Please check the network,\nthen start over.", "Start over")
        return GameRoot.Instance:Restart()
    end
    screens.SetText(screen, "State", "Going ashore...")
    WebGLGameEngineEvent.OnExcute("LoginStep_CloseLoginView")    -- switches to the image atlas for new players
    local isThere = require("isle").Enter(name)
    SetBusy(false)
    if not isThere then return end
    screens.Hide("login")
    WebGLGameEngineEvent.OnExcute("LoginStep_EnterGameScene")
    GameRoot.OnEnterGameScene()                     -- also releases the scripts of the login
    GameRoot.OnExtendedListCreateSucc()             -- also frees the memory of scripts that have already run
end

login.Open = OrStartOver(function()
    screen = screens.Open("login")
    -- The loading screen has the same picture, so the change is invisible.
    Engine.SceneObject.FindByPath("GameRoot/UILayer/Loading"):SetActive(false)
    GameRoot.Instance:DestoryLoaderView()
    screens.Part(screen, "Name", "InputField").text = WebGLPlayerPrefs.GetString("name")
    screens.OnClick(screen, "Enter", function() StartRoutine(OrStartOver(Enter)) end)
    screens.OnReturn(screen, "Name", function() StartRoutine(OrStartOver(Enter)) end)
    WebGLGameEngineEvent.OnExcute("LoginStep_OpenLoginView")
    sounds.Open()
end)

return login
