-- The people in the world. They walk where they are sent, wave when they speak, and have speech bubbles over their heads. Each
-- person has a `root` object, which walks. The figure is added below it as soon as it has loaded.
local assets = require "assets"
local errors = require "errors"
local ways = require "ways"

local people = {}
local Person = {}
Person.__index = Person

local speed = 2.2         -- metres per second, unless the person has a `speed` of its own
local agility = 8         -- the speed of turning
local unclothed = 7       -- the number of the reason "has no clothes yet", for which a figure is hidden
local top = 30            -- higher than all ground; people are placed there and drop to the ground
local everybody = {}
local expected = {}       -- persons without a figure, each with the function that loads it
local isBringing = false
local shortest = 5        -- seconds until another figure is tried after one has failed to load
local pause = shortest
local missing = {}        -- for clothes that failed to load: the time until which all people go without them
local middle              -- the player's place; figures near it are loaded first
local eye = Vector3()     -- the camera's place when all name tags were last adapted to it

-- Sets up how a figure or its clothes are drawn: with less detail when far away, and with a shadow.
function people.Show(thing)
    local look = thing:GetComponent("ActorRender")
    look:SetUseMeshLODLevel(0)
    look:SetIsUseLODCulling(true, 0)
    look:SetIsCastShadow(true)
end

-- Dresses a figure. The clothes move with the body, and loose parts swing.
local function Wear(body, part)
    part.transform:SetParent(body.transform, false)
    people.Show(part)
    part:GetComponent("Bones"):BindBones(body:GetComponent("BindBones"))
    -- 0: a man's chains; 60 steps per second; damping, elasticity, stiffness, inertia, radius; gravity and force per step.
    body:GetComponent("Swaychain"):InitSwaychain(0, 60, 0.15, 0.06, 0.1, 0.4, 0, 0, -0.004, 0, 0, 0, 0)
end

-- Loads a figure and its clothes, if any, and shows them together. Returns both; nil for what fails to load.
function people.Bring(look, partName, parent)
    local part, isPartHere = nil, not partName or Engine.Time.realTime < (missing[partName] or 0)
    if not isPartHere then
        StartRoutine(function()
            part = assets.Create("actors/villager_" .. partName, partName)
            missing[partName] = not part and Engine.Time.realTime + 60 or nil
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

-- Fades a figure and its clothes in or out.
local function Fade(part, body, isIn, whenDone)
    if part then part:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, nil) end
    body:GetComponent("ActorRender"):PlayFadeEffect(isIn, 0.7, whenDone)
end

-- Adds the person's name tag to the transform `tags`, a part of the screen.
local function ShowName(person, tags)
    local tag = assets.Create("uis/screens", "tag", tags)
    if not tag or person.isGone then return assets.Release(tag) end
    tag:Find("Name"):GetComponent("Text").text = person.name
    local follow = tag:GetComponent("UIFollowTarget")
    follow.Target, follow.Canvas = person.head, tags.parent.sceneObject:GetComponent("Canvas")
    follow.Camera = require("world").GetCamera()    -- or it would choose the camera of a running cutscene, and keep it
    tag:GetComponent("UIFollowDistance").TargetTransform = person.head
    person.tag = tag
    person:ShowWords()    -- a reused tag may still show another person's words
end

-- Adds the person's figure. Its animations are in villager.controller.json.
local function Appear(person, look, partName)
    local body, part = people.Bring(look, partName, person.root.transform)
    if not body then return end
    people.Show(body)
    body:GetComponent("BindBones").OpenCullingTest = true    -- no animation outside of the camera's view
    person.body, person.part, person.animator = body, part, body:GetComponent("Animator")
    Fade(part, body, true, nil)
end

local function FindNearest()
    local nearest, least
    for person in pairs(expected) do
        local distance = (person.place - middle).magnitude + 1000 * person.failures    -- after an error, the others come first
        if not nearest or distance < least then nearest, least = person, distance end
    end
    return nearest
end

local function IsAnyoneShown()
    for person in pairs(everybody) do
        if person.body then return true end
    end
    return false
end

-- Loads the figures one after the other, the nearest first. In a crowd, the player soon sees the people around him.
local function BringAll()
    isBringing = true
    WaitFrames()    -- someone who is added in the same frame may be nearer
    while next(expected) do
        local person = FindNearest()
        local bring = expected[person]
        expected[person], person.isOnHisWay = nil, true
        errors.Guard(bring)()    -- after an error, continue with the others
        person.isOnHisWay = false
        if person.isGone then
            person:Remove(true)    -- removed while loading
        elseif not person.body then
            person.failures = person.failures + 1
            expected[person] = bring
            -- All figures are in the same file. While it can't be downloaded, the pause grows, so that it costs the server little.
            -- As soon as anyone is shown, the file is there, and the pause is short again.
            pause = IsAnyoneShown() and shortest or pause
            WaitSeconds(pause)
            pause = math.min(pause * 2, 60)
        end
    end
    isBringing = false
end

function Person:Expect(bring)
    if self.isGone then return end
    expected[self] = bring
    if not isBringing then StartRoutine(BringAll) end
end

-- Adds a person at x and z, and returns it at once. The name tag, on the transform `tags` of the screen, and the figure follow
-- when they have loaded. `part` names the clothes; nil for none.
function people.Add(look, name, x, z, tags, part)
    local person = setmetatable({name = name, way = {}, failures = 0}, Person)
    person.root = Engine.SceneObject(name)
    person.feet = person.root.transform
    person.head = Engine.SceneObject("Head", person.root).transform    -- the name tag follows it
    person:SetHeight()
    person.legs = person.root:AddComponent("MoveableObject")
    person.legs:SetMoveCallback(function(reason)
        if reason == 1 then person:GoOn() end    -- the place is reached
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

-- Removes the person. The figure fades out or, with `isAtOnce`, disappears immediately, as when its map is left. The client keeps
-- it for the next person with the same look.
function Person:Remove(isAtOnce)
    everybody[self], expected[self], self.isGone = nil, nil, true
    assets.Release(self.tag)
    self.tag = nil
    local root, body, part = self.root, self.body, self.part
    if self.isOnHisWay or not root then return end    -- the figure is still loading; `BringAll` calls this again afterwards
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

-- Sets the height of the name tag, in metres.
function Person:SetHeight(height) self.head.localPosition = Vector3(0, height or 2.2, 0) end

-- Moves the person to a place without walking.
function Person:Place(x, z)
    self:Stop()
    self.legs:SetPosition(x, top, z)
    self.place = self.feet.position
end

-- Whether the person stands on the ground, which may load later than the people.
function Person:HasGround() return self.place.y < top end

function Person:Stop()
    self.goal = nil
    self.legs:StopMove()
end

-- Walks to the next place on the way.
function Person:GoOn()
    local goal = table.remove(self.way, 1)
    self.goal = goal
    if not goal then return self.legs:StopMove() end
    self.legs:RotateTo(goal.x, goal.y, goal.z, agility)
    self.legs:MoveTo(goal.x, goal.y, goal.z, self.speed or speed)
end

-- Walks to a place around all obstacles, or as near to it as possible. Returns the end of the way; nil if there is no way.
function Person:WalkTo(x, z)
    self.way = ways.Find(self.place, x, z)
    local last = self.way[#self.way]
    self:GoOn()
    return last
end

-- Takes one step for the joystick. Returns nil, and does nothing, when the way to the place is longer than `longest` metres.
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

-- The animation is downloaded on first use.
function Person:Wave()
    local animator = self.animator
    if not animator then return end
    self.body:GetComponent("ActorRender"):PreActiveAnimationClip("villager_wave.clip", false, function()
        animator:SetTrigger("wave")
    end)
end

-- Shows the person's current words above the name, or hides the bubble.
function Person:ShowWords()
    self.shownWords = self.words
    local bubble = self.tag:Find("Bubble")
    bubble:SetActive(self.words ~= nil)
    if self.words then bubble:Find("Text"):GetComponent("Text").text = self.words end
end

-- Tells the animator the walking speed.
function Person:Animate(pace)
    self.pace = pace
    self.animator:SetInteger("status", pace > 0 and 1 or 0)
    self.animator:SetFloat("speed", pace)
end

-- Call it when something on the map opens or closes.
function people.FindNewWays()
    for person in pairs(everybody) do
        local last = person.goal and (person.way[#person.way] or person.goal)
        if last then person:WalkTo(last.x, last.z) end
    end
end

-- Adapts the size of all name tags to a camera that has moved far. They also do this by themselves, but in a crowd their turns
-- come late.
local function FollowCamera()
    local camera = Engine.Camera.main    -- nil while a window hides the world
    if not camera or (camera.transform.position - eye).magnitude < 2 then return end
    eye = camera.transform.position
    for person in pairs(everybody) do
        if person.tag then person.tag:GetComponent("UIFollowDistance"):UpdateDistance() end
    end
end

-- Call it once a frame with the player's place. In a crowd each call to the client costs time, so only changes are passed on.
function people.Update(place)
    middle = place
    FollowCamera()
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
