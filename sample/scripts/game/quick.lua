-- Three slots for what the player wants at hand. He drags things there from the bag, and a tap on one uses it.
local screens = require "screens"

local quick = {}
local names = {"First", "Second", "Third"}
local things = {}    -- by slot
local screen

local function ShowSlot(name)
    local thing = things[name]
    if thing and thing.count == 0 then thing, things[name] = nil, nil end
    local slot = screens.Find(screen, name)
    slot:Find("Icon"):SetActive(thing ~= nil)
    slot:Find("Count"):GetComponent("Text").text = thing and thing.count or ""
    if thing then slot:Find("Icon"):GetComponent("ImageAttach"):LoadSprite("uis/bag_atlas", thing.good.icon, nil) end
end

-- After the number of something has changed.
function quick.Refresh()
    if not screen then return end
    for _, name in ipairs(names) do ShowSlot(name) end
end

-- `use` is called with what the player wants to use.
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
end

local function PlaceSlots(isColumn, height)
    for number, name in ipairs(names) do
        local place = isColumn and Vector2(-52, 102 * number + 84) or Vector2(102 * number - 374, height)
        screens.Find(screen, name).transform.anchoredPosition = place
    end
end

-- While the bag is open the slots lie over it, beside its panel: on a nearly square screen one above the other, on an upright one below.
function quick.Raise(panel)
    if not screen then return end
    screen:GetComponent("Canvas").sortingOrder = 52
    local size = screen.transform.rect
    if size.height < 980 then    -- units; all screens have 900 at least
        local isColumn = size.width < 1200
        panel.anchoredPosition = Vector2(isColumn and -49 or -76, 0)
        return PlaceSlots(isColumn, 186)
    end
    local room = (size.height - panel.rect.height) / 2
    local below = math.max(108, room)
    panel.anchoredPosition = Vector2(0, below - room)
    PlaceSlots(false, math.min(186, below - 54))
end

-- Back to their place, below what people say.
function quick.Lower()
    if not screen then return end
    screen:GetComponent("Canvas").sortingOrder = 4
    PlaceSlots(false, 186)
end

-- The picture of a thing can be dragged to a slot from now on.
function quick.Offer(icon, thing)
    icon:GetComponent("Image").raycastTarget = true
    local drag = icon:GetComponent("UIDrag") or icon:AddComponent("UIDrag")
    drag:SetIsCanDrag(true)
    drag:SetDragData(thing)
end

return quick
