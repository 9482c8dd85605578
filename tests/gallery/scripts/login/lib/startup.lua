-- A page for each family of components, to look at:
--     ./play --game tests/gallery
-- A page is a template of the bundle "gallery" and an entry here. What a template can't describe is in a script, which returns
-- a function of the page: {name = "texts", Begin = require "texts"}. The first page opens by itself, visit.input opens the
-- others.
local pages = {
    {name = "controls", Begin = require "controls"},
    {name = "effects"},
    {name = "fonts"},
    {name = "greys", Begin = require "greys"},
    {name = "layouts"},
    {name = "lists", Begin = require "lists"},
    {name = "pictures"},
    {name = "presses", Begin = require "presses"},
    {name = "sounds", Begin = require "sounds"},
    {name = "sparkles", Begin = require "sparkles"},
    {name = "texts", Begin = require "texts"},
    {name = "toolkit"},
    {name = "widgets", Begin = require "widgets"},
}

local assets = require "assets"
local menu, page
WebGLGameEngineEvent.OnExcute("LoginStep_StartGame")    -- or the log asks for an atlas of the login's pictures

-- The buttons of the pages: one row on wide screens, two on high ones.
local function FitButtons()
    local list = menu:Find("Pages")
    local width, rows = list.transform.rect.width, list.transform.rect.width > 1400 and 1 or 2
    list:GetComponent("GridLayoutGroup").cellSize = Vector2((width - 8) / math.ceil(#pages / rows) - 6, 62 / rows - 4)
end

local function Open(entry)
    FitButtons()
    local next = assets.Create("gallery", entry.name, menu.transform)
    if not next then return print_error("There is no page " .. entry.name) end
    assets.Release(page)
    page = next
    page.name = entry.name
    page.transform:SetSiblingIndex(0)
    if entry.Begin then entry.Begin(page) end
end

StartRoutine(function()
    local layer = Engine.SceneObject.FindByPath("GameRoot/UILayer")
    menu = assets.Create("gallery", "menu", layer.transform)
    menu.name = "Gallery"
    menu:GetComponent("Canvas").worldCamera = Engine.SceneObject.FindByPath("GameRoot/UICamera"):GetComponent("Camera")
    local list = menu:Find("Pages").transform
    for _, entry in ipairs(pages) do
        local button = assets.Create("gallery", "button", list)
        button.name = entry.name
        button:Find("Label"):GetComponent("Text").text = entry.name
        button:GetComponent("Button").onClick:AddListener(function() StartRoutine(Open, entry) end)
    end
    Open(pages[1])
    Engine.SceneObject.FindByPath("GameRoot/UILayer/Loading"):SetActive(false)    -- or it takes touches beside the parts of a page
end)

-- The client looks these up by name.
for _, name in ipairs {"GameStop", "GameFocus", "GamePause", "GameUpdate", "ApplicationQuit", "OnPipelineMonitorRenderBegin", "PlayAudio",
                       "ExecuteGm", "SendInfoToLuaConsole", "OnLuaFileChange", "CheckMemoryLeak", "Collectgarbage",
                       "WebGLRuntimeAnalyzeCallback"} do
    _G[name] = function() end
end
function GetMainRoleLevel() return 1 end
function RsceneEngine_GetSceneName() return "" end
function GetDebugTrackback() return debug.traceback() end
function GetLuaMemoryInfo() return Vector2(collectgarbage "count", 0) end
function GetLuaProfileName() return "gallery" end
function GetAbMd5() return "" end
function GetAbSize() return 0 end
function GetABExtension() return "" end
