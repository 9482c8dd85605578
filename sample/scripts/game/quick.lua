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

-- While the bag is open the slots lie over it, and else below what people say. On a nearly square screen they would cover its
-- button, so there they stand one above the other.
function quick.Raise(isBagOpen)
    if not screen then return end
    screen:GetComponent("Canvas").sortingOrder = isBagOpen and 52 or 4
    local size = screen.transform.rect
    local isColumn = isBagOpen and size.width < 1200 and size.height < 1160
    for number, name in ipairs(names) do
        local place = isColumn and Vector2(-52, 102 * number + 84) or Vector2(102 * number - 374, 186)
        screens.Find(screen, name).transform.anchoredPosition = place
    end
end

-- The picture of a thing can be dragged to a slot from now on.
function quick.Offer(icon, thing)
    icon:GetComponent("Image").raycastTarget = true
    local drag = icon:GetComponent("UIDrag") or icon:AddComponent("UIDrag")
    drag:SetIsCanDrag(true)
    drag:SetDragData(thing)
end

return quick
