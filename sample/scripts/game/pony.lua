-- The pony on the isle. After a tap on it, the player walks up to it and rides, also to other maps. The next tap makes him get
-- off.
local assets = require "assets"
local control = require "control"
local people = require "people"
local world = require "world"

local pony = {}
local animal, player
local isRidden = false
local home, turn = Vector3(3.3, 30, -8.9), -70
local fast = 5    -- metres per second

local function Beside(distance) return animal.transform:TransformPoint(Vector3(distance, 0, 0)) end

local function GetOn()
    local side = Beside(-0.9)
    player:WalkTo(side.x, side.z)
    while player.goal do WaitFrames() end
    if isRidden or not player.body or (player.place - animal.transform.position).magnitude > 1.5 then return end    -- he went elsewhere
    isRidden = true
    local root = player.root.transform
    root.position, root.rotation = animal.transform.position, animal.transform.rotation
    animal.transform:SetParent(root, true)
    player.body:GetComponent("ActorAttachment"):AddMount(animal)
    player.speed = fast
    player:SetHeight(2.65)    -- his name must be higher, too
end

local function GetOff()
    isRidden, player.speed = false, nil
    player.body:GetComponent("ActorAttachment"):RemoveMount()
    player:SetHeight()
    animal.transform:SetParent(nil, true)
    local side = Beside(-0.9)
    player:WalkTo(side.x, side.z)
end

function pony.IsHere() return animal ~= nil and animal.activeInHierarchy end

function pony.Tap()
    if isRidden then GetOff() else StartRoutine(GetOn) end
end

-- Shows the pony on the isle. On other maps it is only visible while the player rides it.
local function Settle(map)
    if isRidden then return end
    animal:SetActive(false)    -- or the search for the floor would hit its own box for taps
    animal.transform.position, animal.transform.eulerAngles = ClientUtil.GetFloorY(home, 80), Vector3(0, turn, 0)
    animal:SetActive(map.name == "isle_main")
end

-- Loads an instance from a bundle, and tries again until that succeeds.
local function Bring(bundle, name, parent)
    local thing
    repeat
        thing = assets.Create(bundle, name, parent)
        if not thing then WaitSeconds(10) end
    until thing
    return thing
end

function pony.Open(me)
    player = me
    StartRoutine(function()
        local body = Bring("actors/pony_template", "pony")
        people.Show(body)
        -- Figures are hidden until they have clothes. The pony has none, so show it now.
        body:GetComponent("ActorRender"):SetRenderingValue(false, 7)
        control.Cover(Bring("effects/tap", "target", body.transform), Vector3(0.9, 2.2, 1.7), pony.Tap)
        animal = body
        world.OnShow(Settle)
    end)
end

return pony
