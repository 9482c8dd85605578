-- Screens are templates of the bundle "uis/screens". An open one lives on: scripts only change its values, so nothing that
-- was typed is lost.
local assets = require "assets"

local screens = {}
local open = {}    -- by name; false while one is on its way
local click = AssetID.Empty
click.BundleName, click.AssetName = "sounds", "click"    -- what startup.lua's PlayAudio is asked for

-- Waits until the screen is there; nil when it can't be had.
function screens.Open(name)
    while open[name] == false do WaitFrames() end    -- somebody has clicked twice
    if not open[name] then
        open[name] = false
        local layer = Engine.SceneObject.FindByPath("GameRoot/UILayer")
        local screen = assets.Create("uis/screens", name, layer.transform)
        open[name] = screen
        if not screen then return nil end
        screen.name = name
        screen:GetComponent("Canvas").worldCamera = Engine.SceneObject.FindByPath("GameRoot/UICamera"):GetComponent("Camera")
    end
    open[name]:SetActive(true)
    return open[name]
end

function screens.Hide(name)
    if open[name] then open[name]:SetActive(false) end
end

-- For screens that will not be needed again.
function screens.Close(name)
    assets.Release(open[name])
    open[name] = nil
end

-- A component of a part: screens.Part(screen, "Panel/Enter", "Button").
function screens.Part(screen, path, type)
    local part = screen:Find(path) or error(screen.name .. " has no part " .. path, 2)
    return part:GetComponent(type) or error(path .. " of " .. screen.name .. " has no " .. type, 2)
end

function screens.SetText(screen, path, text) screens.Part(screen, path, "Text").text = text end

-- Calls the function, and no older one, at each click.
function screens.OnClick(screen, path, call)
    local button = screens.Part(screen, path, "Button")
    button.onClick:RemoveAllListeners()
    button.onClick:AddListener(call)
    local sound = button.sceneObject:GetComponent("ClickSound") or button.sceneObject:AddComponent("ClickSound")
    sound.audioAsset = click
end

-- Calls the function when Return ends typing in a field.
function screens.OnReturn(screen, path, call)
    local field = screens.Part(screen, path, "InputField")
    field.onEndEdit:RemoveAllListeners()
    field.onEndEdit:AddListener(function()
        if Engine.Input.GetKeyDown(Engine.KeyCode.Return) then call() end
    end)
end

return screens
