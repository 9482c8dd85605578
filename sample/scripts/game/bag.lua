-- The player's bag. It has thousands of things, but only the visible ones have a cell. While the bag is open, the tide brings
-- more.
local assets = require "assets"
local errors = require "errors"
local goods = require "goods"
local quick = require "quick"
local screens = require "screens"

local bag = {}
local things, shown = {}, {}    -- all, and those of the open tab: {good = , count = }
local screen, scroll, list
local kind, chosen              -- the open tab; the thing in the detail box
local isFlood = false           -- the tide is bringing things
local top                       -- where a pending rebuild of the list will begin, from the top; nil when none is pending

for i = 1, 2000 do things[i] = {good = goods[i * 7 % #goods + 1], count = i * 13 % 99 + 1} end

local function SetIcon(part, thing) part:GetComponent("ImageAttach"):LoadSprite("uis/bag_atlas", thing.good.icon, nil) end

-- ---- The list

-- Updates what can change while a cell shows the same thing.
local function ShowState(cell, thing)
    cell:GetComponent("Image").color = thing == chosen and Color(1, 0.8, 0.55, 1) or Color(1, 1, 1, 1)
    cell:Find("Count"):GetComponent("Text").text = thing.count
    cell:Find("Rare/Count"):GetComponent("Text").text = thing.count
end

local function ShowThing(index, cell)
    local thing = shown[index + 1]
    cell.name = index + 1
    ShowState(cell, thing)
    SetIcon(cell:Find("Icon"), thing)
    cell:Find("Count"):SetActive(not thing.good.isRare)
    cell:Find("Rare"):SetActive(thing.good.isRare == true)
    cell:GetComponent("Button"):AddClickListener(errors.Guard(function() bag.Choose(thing) end))
end

-- Rebuilds the cells of the list, once for any number of calls. The list builds its cells in both directions, so it needs to know
-- where to begin: at the current place, or at `newTop`. Scrolling continues at the same speed.
local function Reload(newTop)
    local isWaiting = top ~= nil
    top = newTop or top or (1 - scroll.verticalNormalizedPosition) * (scroll.content.rect.height - list.transform.rect.height)
    list:JumpToIndex(0, top, -1)
    if isWaiting then return end
    local speed = scroll.velocity
    list:Reload(function()
        top = nil
        scroll.velocity = speed
    end)
end

-- Updates the existing cells. This is enough while all things keep their places, and unlike a rebuild it doesn't restart the
-- sparkles.
local function Refresh()
    if top then return end
    local content = scroll.content
    for i = 0, content.childCount - 1 do
        local cell = content:GetChild(i).sceneObject
        if cell.activeSelf then ShowState(cell, shown[tonumber(cell.name)]) end
    end
end

local function Fill()
    shown = {}
    for _, thing in ipairs(things) do
        if not kind or thing.good.kind == kind then shown[#shown + 1] = thing end
    end
end

local function ShowTab(newKind)
    kind = newKind
    Fill()
    scroll.velocity = Vector2()
    Reload(0)
end

local function ShowCount() screens.SetText(screen, "Count", ("%d things"):format(#things)) end

function bag.Add(good)
    local thing = {good = good, count = 1}
    things[#things + 1] = thing
    if not screen or not screen.activeSelf then return end
    ShowCount()
    if kind and good.kind ~= kind then return end
    shown[#shown + 1] = thing
    -- Far from the end, the new thing is not visible. The list then learns of it when it is next rebuilt.
    local view = list.transform.rect.height
    if scroll.verticalNormalizedPosition * (scroll.content.rect.height - view) < view then Reload() end
end

-- ---- The detail box

function bag.Choose(thing)
    chosen = thing
    SetIcon(screens.Find(screen, "Icon"), thing)
    quick.Offer(screens.Find(screen, "Icon"), thing)
    screens.SetText(screen, "Name", ("%s  x%d"):format(thing.good.name, thing.count))
    screens.SetText(screen, "Text", thing.good.text)
    Refresh()
end

-- Also works while the bag is closed.
function bag.Use(thing)
    thing.count = thing.count - 1
    quick.Refresh()
    if thing.count == 0 then
        for i, other in ipairs(things) do
            if thing == other then table.remove(things, i) break end
        end
        if thing == chosen then chosen = nil end
    end
    if not screen or not screen.activeSelf then return end
    if thing.count == 0 then
        Fill()
        Reload()
    end
    ShowCount()
    bag.Choose(chosen or shown[1] or things[1])
end

-- ---- The screen

local function Prepare()
    scroll = screens.Part(screen, "List", "ScrollView")
    list = screens.Part(screen, "List", "GridView")
    local source = screens.Part(screen, "List", "PageViewSimpleDelegate")
    source.NumberOfCellsDel = function() return #shown end
    source.CellRefreshDel = ShowThing
    for _, tab in ipairs {"All", "Food", "Tools", "Finds"} do
        screens.Part(screen, tab, "Toggle"):AddClickListener(errors.Guard(function() ShowTab(tab ~= "All" and tab or nil) end))
    end
    screens.OnClick(screen, "Close", function()
        screens.Hide("bag")
        quick.SetBag(nil)
    end)
    screens.OnClick(screen, "Use", function() bag.Use(chosen) end)
end

-- Without this, the things would show without their pictures for a moment. On a slow line the bag opens anyway, and the pictures
-- follow by themselves.
local function WaitForPictures()
    local isThere, latest = false, Engine.Time.realTime + 2
    StartRoutine(function()
        assets.Load("uis/bag_atlas", "images_atlas.atlas", "SpriteAtlas")
        isThere = true
    end)
    while not isThere and Engine.Time.realTime < latest do WaitFrames() end
end

function bag.Open()
    if not screen then WaitForPictures() end
    screen = screens.Open("bag")
    if not screen then return end
    if not list then Prepare() end
    quick.SetBag(screens.Find(screen, "Panel").transform)
    ShowCount()
    ShowTab(kind)
    bag.Choose(chosen or things[1])
    if isFlood then return end
    isFlood = true
    while screen.activeSelf do
        WaitSeconds(1 + math.random() * 2)
        while Engine.Input.touchCount > 0 do WaitFrames() end    -- a rebuild during a tap would lose the tap
        bag.Add(goods[math.random(17, 24)])
    end
    isFlood = false
end

return bag
