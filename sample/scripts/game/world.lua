-- The current map: its light by day and by night, and its moving parts.
local assets = require "assets"
local maps = require "map_list"
local skies = require "skies"
local view = require "view"

local world = {}
local scene            -- the number of the current map's scene
local sky              -- the map's entry in skies.lua
local listeners, watchers, things = {}, {}, {}
local camera, sun
local surfaces, water, shaft = {}  -- materials whose colours depend on the time of day
local lamps, clouds, sails = {}, {}
local landing                      -- where players arrive
local darkness = 0                 -- 0 is day, 1 is night

local function Light(part)
    darkness = part
    local day, night = sky.day, sky.night
    local function Mix(name) return Color.Lerp(day[name], night[name], part) end
    local function Between(name) return day[name] + (night[name] - day[name]) * part end
    sun.color, sun.intensity = Mix("sun"), Between("strength")
    for _, lamp in ipairs(lamps) do lamp.intensity = Between("lamp") end
    for _, surface in ipairs(surfaces) do surface:SetFloat("_Glow", Between("glow")) end
    if water then
        water:SetColor("_ShallowColor", Mix("shallow"))
        water:SetColor("_DeepColor", Mix("deep"))
    end
    if shaft then shaft:SetColor("_Color", Mix("shaft")) end
    Engine.RenderSettings.ambient = Mix("light")
    Engine.RenderSettings.fogColor = Mix("horizon")    -- also tints the sky
    camera.background = Mix("horizon")                 -- the colour below the sky
    for _, watcher in ipairs(watchers) do watcher(part) end
end

-- Returns the transform of an object by its link name in the map; nil if there is none.
function world.Find(name)
    local thing = RSceneEngine.GetLinkTransform(name)
    return thing and thing.transform
end
local function MaterialOf(thing) return thing and thing.sceneObject:GetComponent("MeshRenderer").material end

-- Returns all objects "name1", "name2" and so on.
local function FindAll(name)
    local found = {}
    while world.Find(name .. #found + 1) do found[#found + 1] = world.Find(name .. #found + 1) end
    return found
end

-- Creates an instance of a template that is released with the map, and tries again while it fails to load. Call it in a routine.
-- Nil when the map has changed meanwhile.
function world.Add(bundle, name)
    local list = things    -- each visit to a map has its own
    local thing = assets.KeepTrying(function() return assets.Create(bundle, name) end, function() return things == list end)
    if things ~= list then return assets.Release(thing) end
    list[#list + 1] = thing
    return thing
end

-- Adds the light of each lamp post.
local function HangLamps()
    for _, post in ipairs(FindAll("lamp")) do
        local place = post:TransformPoint(Vector3(0, 2.3, 0.45))
        local light = world.Add("scenes/lights", "lamp")
        if not light then return end
        light.transform.position = place
        lamps[#lamps + 1] = light:GetComponent("Light")
        Light(darkness)
    end
end

-- Calls the function with the current map's entry in `map_list`, now and whenever another map is shown. Scripts add and remove
-- the things of a single map there.
function world.OnShow(call)
    listeners[#listeners + 1] = call
    if scene then call(maps[scene]) end
end

-- Calls the function now and whenever the light changes, with a value from 0 (day) to 1 (night).
function world.OnLight(call)
    watchers[#watchers + 1] = call
    if scene then call(darkness) end
end

-- Called when the map of another scene has replaced the old one. Releases the old map's things. The player arrives at the link
-- "from_" plus the old map's name.
local function Show(number)
    local old = scene
    for _, thing in pairs(things) do assets.Release(thing) end
    things, lamps, scene, sky = {}, {}, number, skies[maps[number].name]
    landing = (old and world.Find("from_" .. world.ShortName(old)) or world.Find "landing").position
    camera = camera or view.AddCamera(landing)
    sun, water, shaft = RSceneEngine.GetHeroLight(), MaterialOf(world.Find "water"), MaterialOf(world.Find "shaft")
    sun.shadows = Engine.ShadowMode.Soft
    surfaces = {MaterialOf(world.Find "ground")}
    for _, lamp in ipairs(FindAll "lamp") do surfaces[2] = MaterialOf(lamp) end
    clouds, sails = FindAll "cloud", world.Find "sails"
    Light(darkness)
    StartRoutine(HangLamps)
    for _, listener in ipairs(listeners) do listener(maps[scene]) end
end

-- Opens the map of a scene and waits until it is shown. False when it fails to load; the old map then stays.
function world.Open(number)
    if number == scene then return true end
    local isThere
    RSceneLoads.LoadScene(maps[number].name, function(isGood)
        if isGood and number ~= scene then Show(number) end    -- impatient players may have asked twice
        isThere = isGood
    end)
    while isThere == nil do
        if scene then Light(darkness) end    -- the next map already sets its own light while it is being built
        WaitFrames()
    end
    return isThere
end

function world.GetCamera() return camera end
function world.GetScene() return scene end
function world.GetTitle(number) return skies[maps[number].name].title end
function world.GetLanding() return landing end
function world.ShortName(number) return (maps[number].name:gsub("_main$", "")) end

function world.SetNight(isNight)
    Tween.Tweens.TweenManager.To(function() return darkness end, Light, isNight and 1 or 0, 2.5)
end

-- Call it once a frame with the player's place.
function world.Update(seconds, place)
    view.Update(seconds, place, sky, sun)
    if sails then sails:Rotate(0, 0, 25 * seconds) end
    for _, cloud in ipairs(clouds) do    -- at the edge, they move to the other side, hidden by the haze
        local at = cloud.position
        cloud.position = Vector3((at.x + 0.4 * seconds + 260) % 520 - 260, at.y, at.z)
    end
end

return world
