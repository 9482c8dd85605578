-- The login screen: asks for a name, fetches the rest of the game, and enters the isle.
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

-- The scripts come in stages: those for new players first, then all others.
local function FetchScripts()
    for _, stage in ipairs {"DownloadLuaBundles", "DownloadGameLuaBundles"} do
        local isGood
        GameRoot.Instance[stage](GameRoot.Instance, ShowProgress, function(isDone) isGood = isDone end)
        while isGood == nil do WaitFrames() end
        if not isGood then return false end
    end
    return true
end

-- For what the game can't go on without: after an error, which the log has, the player can only start over.
local function OrStartOver(call)
    local run = errors.Guard(function() call() return true end)
    return function()
        if run() then return end
        message.Ask("Something went wrong", "The game could not open.\nPlease start over.", "Start over")
        GameRoot.Instance:Restart()
    end
end

local function Enter()
    if isBusy then return end    -- Return also ends typing while the game is on its way
    local name = screens.Part(screen, "Name", "InputField").text
    if name == "" then return screens.SetText(screen, "State", "Pick a name first") end
    WebGLPlayerPrefs.SetString("name", name)    -- also the next start knows it
    WebGLPlayerPrefs.Save()
    SetBusy(true)
    WebGLGameEngineEvent.OnExcute("LoginStep_StartGame")
    WebGLGameEngineEvent.OnReqRoleLogin(1, 0, 0)    -- the client prepares the shaders of the game from now on
    GameRoot.Instance:PreDownloadGameScene(0, "", "")    -- and fetches what game.json lists as "ahead"
    if not FetchScripts() then
        message.Ask("Download failed", "Please check the network,\nthen start over.", "Start over")
        return GameRoot.Instance:Restart()
    end
    screens.SetText(screen, "State", "Going ashore...")
    WebGLGameEngineEvent.OnExcute("LoginStep_CloseLoginView")    -- from now on pictures come from the atlas for new players
    local isThere = require("isle").Enter(name)
    SetBusy(false)
    if not isThere then return end
    screens.Hide("login")
    WebGLGameEngineEvent.OnExcute("LoginStep_EnterGameScene")
    GameRoot.OnEnterGameScene()                     -- and lets the scripts of the login go
    GameRoot.OnExtendedListCreateSucc()             -- and the memory of those that have run
end

login.Open = OrStartOver(function()
    screen = screens.Open("login")
    -- The loading screen shows the same picture, so nobody sees it go.
    Engine.SceneObject.FindByPath("GameRoot/UILayer/Loading"):SetActive(false)
    GameRoot.Instance:DestoryLoaderView()
    screens.Part(screen, "Name", "InputField").text = WebGLPlayerPrefs.GetString("name")
    screens.OnClick(screen, "Enter", function() StartRoutine(OrStartOver(Enter)) end)
    screens.OnReturn(screen, "Name", function() StartRoutine(OrStartOver(Enter)) end)
    WebGLGameEngineEvent.OnExcute("LoginStep_OpenLoginView")
    sounds.Open()
end)

return login
