-- Opens and hides screens, which are templates of the bundle "uis/screens". A hidden screen is kept and shown again later, so
-- typed text is not lost.
local assets = require "assets"
local errors = require "errors"

local screens = {}
local open = {}    -- by name; false while the screen is loading
local areas = {}   -- by name; the area without notches, as fractions of the screen
local shown = {}   -- by name
local click = AssetID.Empty
click.BundleName, click.AssetName = "sounds", "click"    -- passed to PlayAudio in startup.lua

-- Keeps the parts after "Safe" clear of notches and rounded corners, if the screen has a part "Safe". The client moves only
-- "Safe" itself; this moves the other parts in the same way.
local function KeepClear(screen)
    local safe = screen:Find("Safe")
    if not safe then return end
    local size = screen:GetComponent("CanvasScaler").referenceResolution
    local low, high = safe.transform.offsetMin, safe.transform.offsetMax
    local old = areas[screen.name] or Engine.Rectangle(0, 0, 1, 1)
    local new = Engine.Rectangle(low.x / size.x, low.y / size.y, 1 + (high.x - low.x) / size.x, 1 + (high.y - low.y) / size.y)
    areas[screen.name] = new
    local function Move(anchor)
        return Vector2(new.x + (anchor.x - old.x) / old.width * new.width, new.y + (anchor.y - old.y) / old.height * new.height)
    end
    for i = safe.transform:GetSiblingIndex() + 1, screen.transform.childCount - 1 do
        local part = screen.transform:GetChild(i)
        part.anchorMin, part.anchorMax = Move(part.anchorMin), Move(part.anchorMax)
    end
end
SafeAreaAdpater.SetSafeAreaChangeCallBack(function()
    for _, screen in pairs(open) do
        if screen then KeepClear(screen) end
    end
end)

-- Tells the client, whose profiles record how often and how long each screen is open.
local function Tell(name, isShown)
    if (shown[name] or false) == isShown then return end
    shown[name] = isShown
    WebGLGameEngineEvent.OnOtherEvent((isShown and "OpenView " or "CloseView ") .. name)
end

-- Opens a screen and waits until it is there. Nil when it fails to load.
function screens.Open(name)
    while open[name] == false do WaitFrames() end    -- another call is already loading it, for example after a double click
    if not open[name] then
        open[name] = false
        local layer = Engine.SceneObject.FindByPath("GameRoot/UILayer")
        local screen = assets.Create("uis/screens", name, layer.transform, true)
        open[name] = screen
        if not screen then return nil end
        screen.name = name
        screen:GetComponent("Canvas").worldCamera = Engine.SceneObject.FindByPath("GameRoot/UICamera"):GetComponent("Camera")
        KeepClear(screen)
    end
    open[name]:SetActive(true)
    Tell(name, true)
    return open[name]
end

-- Adds a screen of the first scene, so that it is kept clear of notches, too.
function screens.Adopt(screen)
    open[screen.name] = screen
    KeepClear(screen)
end

function screens.Hide(name)
    if open[name] then open[name]:SetActive(false) end
    Tell(name, false)
end

function screens.IsShown(name) return shown[name] == true end

-- For screens that will not be needed soon. The next `Open` creates a new one.
function screens.Close(name)
    assets.Release(open[name])
    open[name], areas[name] = nil, nil
    Tell(name, false)
end

-- Returns a part of a screen by the name to which the template binds it. Objects without such names, like the rows of a list,
-- take a path: screens.Find(row, "Icon/Count").
function screens.Find(screen, name)
    local names = screen:GetComponent("UINameTable")
    return names and names:Find(name) or screen:Find(name) or error(screen.name .. " has no part " .. name, 2)
end

-- Returns a component of a part: screens.Part(screen, "Enter", "Button").
function screens.Part(screen, name, type)
    return screens.Find(screen, name):GetComponent(type) or error(name .. " of " .. screen.name .. " has no " .. type, 2)
end

function screens.SetText(screen, name, text) screens.Part(screen, name, "Text").text = text end

-- Calls the function at each click. Replaces the function set before.
function screens.OnClick(screen, name, call)
    local button = screens.Part(screen, name, "Button")
    button.onClick:RemoveAllListeners()
    button.onClick:AddListener(errors.Guard(call))
    local sound = button.sceneObject:GetComponent("ClickSound") or button.sceneObject:AddComponent("ClickSound")
    sound.audioAsset = click
end

-- Calls the function when the Return key ends typing in a field.
function screens.OnReturn(screen, name, call)
    local field = screens.Part(screen, name, "InputField")
    field.onEndEdit:RemoveAllListeners()
    field.onEndEdit:AddListener(errors.Guard(function()
        if Engine.Input.GetKeyDown(Engine.KeyCode.Return) then call() end
    end))
end

return screens
