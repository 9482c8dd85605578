-- People on the isle: they walk where they are sent, and speak in bubbles over their heads.
local assets = require "assets"

local people = {}
local Person = {}
Person.__index = Person

local speed = 2.2         -- metres a second
local everybody = {}

-- Somebody new, at x and z. He is there at once; his name, on the part `tags` of the screen, and his figure follow.
function people.Add(look, name, x, z, tags)
    local person = setmetatable({name = name, phase = 0, limbs = {}}, Person)
    person.place = ClientUtil.GetFloorY(Vector3(x, 30, z), 80)
    everybody[person] = true
    StartRoutine(function()
        person.tag = assets.Create("uis/screens", "tag", tags)
        person.tag:Find("Name"):GetComponent("Text").text = name
        person.tag:SetActive(false)    -- until it has its place
        while everybody[person] and not person.body do
            person.body = assets.Create("actors/villager", look .. "_model")
            if not person.body then WaitSeconds(10) end    -- a download that failed may succeed later
        end
        if not everybody[person] then return person:Remove() end    -- he left meanwhile
        person.body.transform.position = person.place
        for limb, side in pairs {leg_left = 1, leg_right = -1, arm_left = -0.8, arm_right = 0.8} do
            person.limbs[limb] = {transform = person.body.transform:FindByName(limb), side = side}
        end
    end)
    return person
end

function Person:Remove()
    everybody[self] = nil
    assets.Release(self.tag)
    assets.Release(self.body)
    self.tag, self.body = nil, nil
end

function Person:WalkTo(x, z) self.goal = Vector3(x, 0, z) end

function Person:Say(text)
    self.words, self.silentAt = text, Engine.Time.time + 3
    if not self.tag then return end
    local tag = self.tag.transform
    tag:SetSiblingIndex(tag.parent.childCount - 1)    -- over all others
end

-- Swings arms and legs; `width` is 0 for somebody who stands.
function Person:Swing(width)
    for _, limb in pairs(self.limbs) do
        limb.transform.localEulerAngles = Vector3(math.sin(self.phase) * limb.side * width, 0, 0)
    end
end

function Person:Walk(seconds)
    local way = Vector3(self.goal.x - self.place.x, 0, self.goal.z - self.place.z)
    local ahead, step = way.normalized, speed * seconds
    local next = ClientUtil.GetFloorY(self.place + ahead * step, 3)
    local isBlocked = Engine.Physics.Raycast(self.place + Vector3(0, 0.6, 0), ahead, 0.6)
    if way.magnitude <= step or isBlocked or next.y < -0.1 then    -- nobody here can swim
        self.goal = nil
        return self:Swing(0)
    end
    self.place = next
    self.phase = self.phase + seconds * 8
    self:Swing(30)
    if not self.body then return end
    local transform = self.body.transform
    transform.position = next
    transform.forward = Vector3.Lerp(transform.forward, ahead, math.min(1, seconds * 8))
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

-- Once a frame, with the camera through which the player sees them and the size of a unit of the screen in pixels.
function people.Update(seconds, camera, scale)
    for person in pairs(everybody) do
        if person.goal then person:Walk(seconds) end
        if person.tag then person:ShowTag(camera, scale) end
    end
end

return people
