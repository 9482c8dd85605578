-- A window that shows the player's own figure. Dragging turns it, and a neighbour can be shown beside it.
local rest = require "rest"
local screens = require "screens"
local stage = require "stage"

local mirror = {}
local screen, mine      -- the window, and the stage with the player's figure
local other             -- the stage with the neighbour, in a smaller window
local neighbours, latest = {"baker", "fisher", "miller"}, 0

local function SlideIn(panel)
    panel.anchoredPosition = Vector2(0, -900)
    Tween.Tweens.TweenManager.To(function() return -900 end, function(y) panel.anchoredPosition = Vector2(0, y) end, 0, 0.35)
end

-- Dragging up and down scrolls the list that contains the picture. Dragging sideways turns the player's figure.
local function ListenToDrags(picture, list)
    local isTurning
    picture:AddBeginDragListener(function(data)
        isTurning = math.abs(data.delta.x) >= math.abs(data.delta.y)
        if not isTurning then list:OnBeginDrag(data) end
    end)
    picture:AddDragListener(function(data)
        if isTurning then mine:Turn(-360 * data.delta.x / Engine.Screen.height) else list:OnDrag(data) end
    end)
    picture:AddEndDragListener(function(data)
        if not isTurning then list:OnEndDrag(data) end
    end)
end

local function CloseNeighbour()
    if other then other:Close() end
    other = nil
    screens.Hide("neighbour")
end

local function Close()
    CloseNeighbour()
    mine:Close()
    mine = nil
    screens.Hide("mirror")
    rest.Need(false)
end

local function ShowNeighbour()
    local window = screens.Open("neighbour")
    if not window or other then return end
    if not mine then return screens.Hide("neighbour") end
    latest = latest % #neighbours + 1
    screens.SetText(window, "Name", "The " .. neighbours[latest])
    screens.OnClick(window, "Close", CloseNeighbour)
    other = stage.Open(screens.Find(window, "Picture"), 155, -130, neighbours[latest])
end

local function Prepare()
    ListenToDrags(screens.Part(screen, "Picture", "EventTriggerListener"), screens.Part(screen, "List", "ScrollView"))
    screens.OnClick(screen, "Close", Close)
    screens.OnClick(screen, "Wave", function() mine:Wave() end)
    screens.OnClick(screen, "Beside", function() StartRoutine(ShowNeighbour) end)
    screens.Part(screen, "Look", "Dropdown").onValueChanged:AddListener(function(choice) mine:SetIsStone(choice == 1) end)
end

function mirror.Open(player)
    local window = screens.Open("mirror")
    if not window or mine then return end
    if not screen then
        screen = window
        Prepare()
    end
    rest.Need(true)
    screens.SetText(screen, "Name", player.name)
    screens.Part(screen, "Look", "Dropdown"):SetValueWithoutNotify(0)
    screens.Part(screen, "List", "ScrollView").verticalNormalizedPosition = 1
    SlideIn(screens.Find(screen, "Panel").transform)
    mine = stage.Open(screens.Find(screen, "Picture"), 240, -202, "villager", "scarf")
end

return mirror
