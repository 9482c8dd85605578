-- People on the isle: they walk where they are sent, wave when they speak, and what they say hangs in bubbles over their heads.
local assets = require "assets"
local ways = require "ways"

local people = {}
local Person = {}
Person.__index = Person

local speed = 2.2         -- metres a second
local unclothed = 7       -- the reason for which a figure is hidden until it wears something
local everybody = {}

-- Who is far away needs fewer corners.
local function Show(thing)
    local look = thing:GetComponent("ActorRender")
    look:SetUseMeshLODLevel(0)
    look:SetIsUseLODCulling(true, 0)
    look:SetIsCastShadow(true)
end

-- Puts on something that moves with the body, and swings where it hangs down.
local function Wear(body, name)
    local part = assets.Create("actors/villager_" .. name, name, body.transform)
    if not part then return end
    Show(part)
    part:GetComponent("Bones"):BindBones(body:GetComponent("BindBones"))
    -- A man's chains, 60 steps a second; damping, elasticity, stiffness, inertia, radius; gravity and force a step.
    body:GetComponent("Swaychain"):InitSwaychain(0, 60, 0.15, 0.06, 0.1, 0.4, 0, 0, -0.004, 0, 0, 0, 0)
    return part
end

-- Fades somebody in or out, with what he wears.
local function Fade(person, isIn, whenDone)
    if person.part then person.part:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, nil) end
    person.body:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, whenDone)
end

-- Brings his figure. It moves by itself: see villager.controller.json.
local function Appear(person, look, part)
    local body = assets.Create("actors/villager", look)
    if not body then return end
    body.transform.position = person.place
    Show(body)
    body:GetComponent("BindBones").OpenCullingTest = true    -- nobody moves where the camera does not look
    person.part = part and Wear(body, part)
    if not person.part then body:GetComponent("ActorRender"):SetRenderingValue(false, unclothed) end
    person.body, person.animator = body, body:GetComponent("Animator")
    Fade(person, true, nil)
end

-- Somebody new, at x and z. He is there at once; his name, on the part `tags` of the screen, and his figure follow. `part` is
-- what he wears, if anything.
function people.Add(look, name, x, z, tags, part)
    local person = setmetatable({name = name}, Person)
    person.place = ClientUtil.GetFloorY(Vector3(x, 30, z), 80)
    everybody[person] = true
    StartRoutine(function()
        person.tag = assets.Create("uis/screens", "tag", tags)
        person.tag:Find("Name"):GetComponent("Text").text = name
        person.tag:SetActive(false)    -- until it has its place
        while everybody[person] and not person.body do
            Appear(person, look, part)
            if not person.body then WaitSeconds(10) end    -- a download that failed may succeed later
        end
        if not everybody[person] then person:Remove(true) end    -- he left meanwhile
    end)
    return person
end

-- The figure fades away, or goes at once with its map. It waits for the next one who looks like that.
function Person:Remove(isAtOnce)
    everybody[self], self.isGone = nil, true
    assets.Release(self.tag)
    self.tag = nil
    local body, part = self.body, self.part
    if not body then return end    -- it is still on its way, and then he is removed once more
    local function PutAway()
        if part then part:GetComponent("Bones"):UnBindBones() end
        assets.Release(part)
        body:GetComponent("ActorRender"):Clear()
        assets.Release(body)
    end
    if isAtOnce then PutAway() else Fade(self, false, PutAway) end
    self.body, self.animator = nil, nil
end

-- Puts him somewhere at once.
function Person:Place(x, z)
    self.place, self.goal = ClientUtil.GetFloorY(Vector3(x, 30, z), 80), nil
    if self.body then self.body.transform.position = self.place end
end

-- Sends him around all that stands in the way, or as near as he can get. Answers where he will end up; nil when there is no way.
function Person:WalkTo(x, z)
    self.way = ways.Find(self.place, x, z)
    local last = self.way[#self.way]
    self.goal = table.remove(self.way, 1)
    return last
end

function Person:Say(text)
    self.words, self.silentAt, self.other = text, Engine.Time.time + 3, nil
    self:Wave()
    if not self.tag then return end
    local tag = self.tag.transform
    tag:SetSiblingIndex(tag.parent.childCount - 1)    -- over all others
end

-- Stops, turns to a place, and speaks.
function Person:Greet(place, text)
    self.goal = nil
    self:Say(text)
    self.other = place
    if self.body then self.body:GetComponent("ActorRender"):PlayBlinkEffect() end
end

-- The first one who does it waits for the movement to be downloaded.
function Person:Wave()
    local animator = self.animator
    if not animator then return end
    self.body:GetComponent("ActorRender"):PreActiveAnimationClip("villager_wave.clip", false, function()
        animator:SetTrigger("wave")
    end)
end

function Person:Turn(way, seconds)
    local transform = self.body.transform
    transform.forward = Vector3.Lerp(transform.forward, way, math.min(1, seconds * 8))
end

function Person:Walk(seconds)
    local way = Vector3(self.goal.x - self.place.x, 0, self.goal.z - self.place.z)
    local ahead, step = way.normalized, math.min(speed * seconds, way.magnitude)
    self.place = ClientUtil.GetFloorY(self.place + ahead * step, 3)
    if step == way.magnitude then self.goal = table.remove(self.way, 1) end
    if not self.body then return end
    self.body.transform.position = self.place
    self:Turn(ahead, seconds)
end

-- Puts the name over the head, and what is said over the name.
function Person:ShowTag(camera, scale)
    local head = camera:WorldToScreenPoint(self.place + Vector3(0, 2.2, 0))
    self.tag:SetActive(head.z > 0 and head.z < 45)
    self.tag.transform.anchoredPosition = Vector2(head.x / scale, head.y / scale)

    if self.words and Engine.Time.time > self.silentAt then self.words = nil end
    local bubble = self.tag:Find("Bubble")
    bubble:SetActive(self.words ~= nil)
    if self.words then bubble:Find("Text"):GetComponent("Text").text = self.words end
end

-- When something on the map opens or closes.
function people.FindNewWays()
    for person in pairs(everybody) do
        local last = person.goal and (person.way[#person.way] or person.goal)
        if last then person:WalkTo(last.x, last.z) end
    end
end

-- Once a frame, with the camera through which the player sees them and the size of a unit of the screen in pixels.
function people.Update(seconds, camera, scale)
    for person in pairs(everybody) do
        if person.goal then
            person:Walk(seconds)
        elseif person.words and person.other and person.body then
            person:Turn(Vector3(person.other.x - person.place.x, 0, person.other.z - person.place.z).normalized, seconds)
        end
        if person.animator then person.animator:SetBool("walks", person.goal ~= nil) end
        if person.tag then person:ShowTag(camera, scale) end
    end
end

return people
