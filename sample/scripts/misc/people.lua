-- People on the isle: they walk where they are sent, wave when they speak, and what they say hangs in bubbles over their heads.
-- Each has a `root` in the world, which walks, and below it his figure as soon as that is there.
local assets = require "assets"
local errors = require "errors"
local ways = require "ways"

local people = {}
local Person = {}
Person.__index = Person

local speed = 2.2         -- metres a second, unless he has a `speed` of his own
local agility = 8         -- of turning
local unclothed = 7       -- the reason for which a figure is hidden until it wears something
local top = 30            -- higher than all ground: from there people are put down
local everybody = {}
local expected = {}       -- of these, who has no figure yet
local isBringing = false
local middle              -- around which the near ones are

-- Who is far away needs fewer corners.
function people.Show(thing)
    local look = thing:GetComponent("ActorRender")
    look:SetUseMeshLODLevel(0)
    look:SetIsUseLODCulling(true, 0)
    look:SetIsCastShadow(true)
end

-- Puts on something that moves with the body, and swings where it hangs down.
local function Wear(body, part)
    part.transform:SetParent(body.transform, false)
    people.Show(part)
    part:GetComponent("Bones"):BindBones(body:GetComponent("BindBones"))
    -- A man's chains, 60 steps a second; damping, elasticity, stiffness, inertia, radius; gravity and force a step.
    body:GetComponent("Swaychain"):InitSwaychain(0, 60, 0.15, 0.06, 0.1, 0.4, 0, 0, -0.004, 0, 0, 0, 0)
end

-- Brings a figure and what it wears, if anything, and shows both at once. Answers them; what can't be had is nil.
function people.Bring(look, partName, parent)
    local part, isPartHere = nil, not partName
    if partName then
        StartRoutine(function()
            part = assets.Create("actors/villager_" .. partName, partName)
            isPartHere = true
        end)
    end
    local body = assets.Create("actors/villager", look, parent)
    while not isPartHere do WaitFrames() end
    if not body then return assets.Release(part) end
    body.transform.localPosition, body.transform.localRotation = Vector3(), Quaternion()
    if part then Wear(body, part) else body:GetComponent("ActorRender"):SetRenderingValue(false, unclothed) end
    return body, part
end

-- Fades somebody in or out, with what he wears.
local function Fade(part, body, isIn, whenDone)
    if part then part:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, nil) end
    body:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, whenDone)
end

-- His name, on the part `tags` of the screen.
local function ShowName(person, tags)
    local tag = assets.Create("uis/screens", "tag", tags)
    if not tag or person.isGone then return assets.Release(tag) end
    tag:Find("Name"):GetComponent("Text").text = person.name
    local follow = tag:GetComponent("UIFollowTarget")
    follow.Target, follow.Canvas = person.head, tags.parent.sceneObject:GetComponent("Canvas")
    follow.Camera = require("world").GetCamera()    -- by itself it would take that of a scene which is playing, and keep it
    tag:GetComponent("UIFollowDistance").TargetTransform = person.head
    person.tag = tag
    person:ShowWords()    -- the last one may have gone in the middle of a word
end

-- His figure. It moves by itself: see villager.controller.json.
local function Appear(person, look, partName)
    local body, part = people.Bring(look, partName, person.root.transform)
    if not body then return end
    people.Show(body)
    body:GetComponent("BindBones").OpenCullingTest = true    -- nobody moves where the camera does not look
    person.body, person.part, person.animator = body, part, body:GetComponent("Animator")
    Fade(part, body, true, nil)
end

local function FindNearest()
    local nearest, least
    for person in pairs(expected) do
        local distance = (person.place - middle).magnitude
        if not nearest or distance < least then nearest, least = person, distance end
    end
    return nearest
end

-- One after the other, and the near ones first: in a crowd the player soon sees those around him.
local function BringAll()
    isBringing = true
    WaitFrames()    -- who comes in the same moment may stand nearer
    while next(expected) do
        local person = FindNearest()
        local bring = expected[person]
        expected[person], person.isOnHisWay = nil, true
        errors.Guard(bring)()    -- the others come even so
        person.isOnHisWay = false
        if person.isGone then
            person:Remove(true)    -- he left meanwhile
        elseif not person.body then
            StartRoutine(function()
                WaitSeconds(10)    -- a download that failed may succeed later
                person:Expect(bring)
            end)
        end
    end
    isBringing = false
end

function Person:Expect(bring)
    if self.isGone then return end
    expected[self] = bring
    if not isBringing then StartRoutine(BringAll) end
end

-- Somebody new, at x and z. He is there at once; his name, on the part `tags` of the screen, and his figure follow. `part` is
-- what he wears, if anything.
function people.Add(look, name, x, z, tags, part)
    local person = setmetatable({name = name, way = {}}, Person)
    person.root = Engine.SceneObject(name)
    person.feet = person.root.transform
    person.head = Engine.SceneObject("Head", person.root).transform    -- over which his name stands
    person:SetHeight()
    person.legs = person.root:AddComponent("MoveableObject")
    person.legs:SetMoveCallback(function(reason)
        if reason == 1 then person:GoOn() end    -- he is there
    end)
    person:Place(x, z)
    middle = middle or person.place
    everybody[person] = true
    person:Expect(function()
        if not person.tag then StartRoutine(ShowName, person, tags) end
        Appear(person, look, part)
    end)
    return person
end

-- The figure fades away, or goes at once with its map. It waits for the next one who looks like that.
function Person:Remove(isAtOnce)
    everybody[self], expected[self], self.isGone = nil, nil, true
    assets.Release(self.tag)
    self.tag = nil
    local root, body, part = self.root, self.body, self.part
    if self.isOnHisWay or not root then return end    -- his figure is about to come, and then he is removed once more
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
    self.place = self.feet.position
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
    self.shownWords = self.words
    local bubble = self.tag:Find("Bubble")
    bubble:SetActive(self.words ~= nil)
    if self.words then bubble:Find("Text"):GetComponent("Text").text = self.words end
end

-- His legs go as fast as he does.
function Person:Animate(pace)
    self.pace = pace
    self.animator:SetInteger("status", pace > 0 and 1 or 0)
    self.animator:SetFloat("speed", pace)
end

-- When something on the map opens or closes.
function people.FindNewWays()
    for person in pairs(everybody) do
        local last = person.goal and (person.way[#person.way] or person.goal)
        if last then person:WalkTo(last.x, last.z) end
    end
end

-- Once a frame, with the place of the player. In a crowd each call to the client counts: what has not changed is not told again.
function people.Update(place)
    middle = place
    local now = Engine.Time.time
    for person in pairs(everybody) do
        person.place = person.feet.position
        if not person:HasGround() then person.legs:SetPosition(person.place.x, top, person.place.z) end
        local pace = person.goal and (person.speed or speed) or 0
        if person.animator and pace ~= person.pace then person:Animate(pace) end
        if person.words and now > person.silentAt then person.words = nil end
        if person.tag and person.words ~= person.shownWords then person:ShowWords() end
    end
end

return people
