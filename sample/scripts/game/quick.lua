-- Three quick slots. The player drags things there from the bag, and a tap on a slot uses its thing.
local screens = require "screens"

local quick = {}
local names = {"First", "Second", "Third"}
local things = {}    -- by slot
local screen
local bag    -- the panel of the bag while it is open

local function ShowSlot(name)
    local thing = things[name]
    if thing and thing.count == 0 then thing, things[name] = nil, nil end
    local slot = screens.Find(screen, name)
    slot:Find("Icon"):SetActive(thing ~= nil)
    slot:Find("Count"):GetComponent("Text").text = thing and thing.count or ""
    if thing then slot:Find("Icon"):GetComponent("ImageAttach"):LoadSprite("uis/bag_atlas", thing.good.icon, nil) end
end

-- Call it after the count of a thing has changed.
function quick.Refresh()
    if not screen then return end
    for _, name in ipairs(names) do ShowSlot(name) end
end

local function PlaceSlots(isColumn, height)
    for number, name in ipairs(names) do
        local place = isColumn and Vector2(-52, 102 * number + 84) or Vector2(102 * number - 374, height)
        screens.Find(screen, name).transform.anchoredPosition = place
    end
end

-- On a nearly square screen the slots are in a column, because a row would overlap the chat. While the bag is open, they are in
-- front of it: beside its panel or, on an upright screen, below it.
local function Place()
    local size = screen.transform.rect
    local isUpright = size.height >= 980    -- units; all screens are at least 900 high
    screen:GetComponent("Canvas").sortingOrder = bag and 52 or 4
    if not bag or not isUpright then
        local isColumn = not isUpright and size.width < 1340
        if bag then bag.anchoredPosition = Vector2(isColumn and -49 or -76, 0) end
        return PlaceSlots(isColumn, 186)
    end
    local room = (size.height - bag.rect.height) / 2
    local below = math.max(108, room)
    bag.anchoredPosition = Vector2(0, below - room)
    PlaceSlots(false, math.min(186, below - 54))
end

-- Keeps the slots in place when the device is rotated.
local function KeepPlace()
    while true do
        Place()
        WaitFrames()
    end
end

-- `use` is called with the thing that the player wants to use.
function quick.Open(use)
    screen = screens.Open("quick")
    if not screen then return end
    for _, name in ipairs(names) do
        screens.OnClick(screen, name, function()
            if things[name] then use(things[name]) end
        end)
        screens.Part(screen, name, "UIDrag"):ListenDropCallback(function(thing)
            things[name] = thing
            ShowSlot(name)
        end)
    end
    StartRoutine(KeepPlace)
end

-- Call it with the bag's panel when the bag opens, and with nil when it closes.
function quick.SetBag(panel)
    bag = panel
    if screen then Place() end
end

-- Lets the player drag a thing's icon to a slot.
function quick.Offer(icon, thing)
    icon:GetComponent("Image").raycastTarget = true
    local drag = icon:GetComponent("UIDrag") or icon:AddComponent("UIDrag")
    drag:SetIsCanDrag(true)
    drag:SetDragData(thing)
end

return quick
