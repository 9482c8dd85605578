-- People on the isle: they walk where they are sent, wave when they speak, and what they say hangs in bubbles over their heads.
-- Each has a `root` in the world, which walks, and below it his figure as soon as that is there.
local assets = require "assets"
local ways = require "ways"

local people = {}
local Person = {}
Person.__index = Person

local speed = 2.2         -- metres a second, unless he has a `speed` of his own
local agility = 8         -- of turning
local unclothed = 7       -- the reason for which a figure is hidden until it wears something
local top = 30            -- higher than all ground: from there people are put down
local everybody = {}

-- Who is far away needs fewer corners.
function people.Show(thing)
    local look = thing:GetComponent("ActorRender")
    look:SetUseMeshLODLevel(0)
    look:SetIsUseLODCulling(true, 0)
    look:SetIsCastShadow(true)
end

-- Puts on something that moves with the body, and swings where it hangs down.
local function Wear(body, name)
    local part = assets.Create("actors/villager_" .. name, name, body.transform)
    if not part then return end
    people.Show(part)
    part:GetComponent("Bones"):BindBones(body:GetComponent("BindBones"))
    -- A man's chains, 60 steps a second; damping, elasticity, stiffness, inertia, radius; gravity and force a step.
    body:GetComponent("Swaychain"):InitSwaychain(0, 60, 0.15, 0.06, 0.1, 0.4, 0, 0, -0.004, 0, 0, 0, 0)
    return part
end

-- Shows a figure as soon as it wears that, or as it is. Answers what it wears.
function people.Dress(body, name)
    local part = name and Wear(body, name)
    if not part then body:GetComponent("ActorRender"):SetRenderingValue(false, unclothed) end
    return part
end

-- Fades somebody in or out, with what he wears.
local function Fade(part, body, isIn, whenDone)
    if part then part:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, nil) end
    body:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, whenDone)
end

-- Brings his figure. It moves by itself: see villager.controller.json.
local function Appear(person, look, part)
    local body = assets.Create("actors/villager", look, person.root.transform)
    if not body then return end
    body.transform.localPosition, body.transform.localRotation = Vector3(), Quaternion()
    people.Show(body)
    body:GetComponent("BindBones").OpenCullingTest = true    -- nobody moves where the camera does not look
    person.part = people.Dress(body, part)
    person.body, person.animator = body, body:GetComponent("Animator")
    Fade(person.part, body, true, nil)
end

-- Somebody new, at x and z. He is there at once; his name, on the part `tags` of the screen, and his figure follow. `part` is
-- what he wears, if anything.
function people.Add(look, name, x, z, tags, part)
    local person = setmetatable({name = name, way = {}}, Person)
    person.root = Engine.SceneObject(name)
    person.head = Engine.SceneObject("Head", person.root).transform    -- over which his name stands
    person:SetHeight()
    person.legs = person.root:AddComponent("MoveableObject")
    person.legs:SetMoveCallback(function(reason)
        if reason == 1 then person:GoOn() end    -- he is there
    end)
    person:Place(x, z)
    everybody[person] = true
    StartRoutine(function()
        person.tag = assets.Create("uis/screens", "tag", tags)
        person.tag:Find("Name"):GetComponent("Text").text = name
        local follow = person.tag:GetComponent("UIFollowTarget")
        follow.Target, follow.Canvas = person.head, tags.parent.sceneObject:GetComponent("Canvas")
        person.tag:GetComponent("UIFollowDistance").TargetTransform = person.head
        while everybody[person] and not person.body do
            Appear(person, look, part)
            if not person.body then WaitSeconds(10) end    -- a download that failed may succeed later
        end
        person.isComplete = true
        if not everybody[person] then person:Remove(true) end    -- he left meanwhile
    end)
    return person
end

-- The figure fades away, or goes at once with its map. It waits for the next one who looks like that.
function Person:Remove(isAtOnce)
    everybody[self], self.isGone = nil, true
    assets.Release(self.tag)
    self.tag = nil
    local root, body, part = self.root, self.body, self.part
    if not self.isComplete or not root then return end    -- the figure is on its way, and then he is removed once more
    self.root, self.body, self.animator = nil, nil, nil
    if not body then return Engine.SceneObject.Destroy(root) end
    local function PutAway()
        if part then part:GetComponent("Bones"):UnBindBones() end
        assets.Release(part)
        body:GetComponent("ActorRender"):Clear()
        assets.Release(body)
        Engine.SceneObject.Destroy(root)
    end
    if isAtOnce then return PutAway() end
    Fade(part, body, false, PutAway)
end

-- Where his name begins.
function Person:SetHeight(height) self.head.localPosition = Vector3(0, height or 2.2, 0) end

-- Puts him somewhere at once.
function Person:Place(x, z)
    self:Stop()
    self.legs:SetPosition(x, top, z)
    self.place = self.root.transform.position
end

-- Whether he stands on something. The ground of a map may come later than its people.
function Person:HasGround() return self.place.y < top end

function Person:Stop()
    self.goal = nil
    self.legs:StopMove()
end

-- To the next place on his way.
function Person:GoOn()
    local goal = table.remove(self.way, 1)
    self.goal = goal
    if not goal then return self.legs:StopMove() end
    self.legs:RotateTo(goal.x, goal.y, goal.z, agility)
    self.legs:MoveTo(goal.x, goal.y, goal.z, self.speed or speed)
end

-- Sends him around all that stands in the way, or as near as he can get. Answers where he will end up; nil when there is no way.
function Person:WalkTo(x, z)
    self.way = ways.Find(self.place, x, z)
    local last = self.way[#self.way]
    self:GoOn()
    return last
end

-- One step of somebody who is led. Nil, and nothing happens, when it would be a longer way than that.
function Person:StepTo(x, z, longest)
    local way, length, last = ways.Find(self.place, x, z), 0, self.place
    for _, place in ipairs(way) do
        length = length + Vector2(place.x - last.x, place.z - last.z).magnitude
        last = place
    end
    if #way == 0 or length > longest then return nil end
    self.way = way
    self:GoOn()
    return last
end

function Person:Say(text)
    self.words, self.silentAt = text, Engine.Time.time + 3
    self:Wave()
end

-- Stops, turns to a place, and speaks.
function Person:Greet(place, text)
    self:Stop()
    self.legs:RotateTo(place.x, place.y, place.z, agility)
    self:Say(text)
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

-- What he says stands over his name.
function Person:ShowWords()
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

-- Once a frame.
function people.Update()
    for person in pairs(everybody) do
        person.place = person.root.transform.position
        if not person:HasGround() then person.legs:SetPosition(person.place.x, top, person.place.z) end
        if person.animator then
            person.animator:SetInteger("status", person.goal and 1 or 0)
            person.animator:SetFloat("speed", person.goal and (person.speed or speed) or 0)
        end
        if person.tag then person:ShowWords() end
    end
end

return people
