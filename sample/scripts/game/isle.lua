-- The game: the player walks on the isle, meets the villagers, and talks with other players.
local air = require "air"
local arrival = require "arrival"
local bag = require "bag"
local chat = require "chat"
local company = require "company"
local control = require "control"
local effects = require "effects"
local gate = require "gate"
local glow = require "glow"
local ground = require "ground"
local hints = require "hints"
local message = require "message"
local minimap = require "minimap"
local mirror = require "mirror"
local people = require "people"
local pony = require "pony"
local quick = require "quick"
local rest = require "rest"
local screens = require "screens"
local server = require "server"
local shadow = require "shadow"
local sounds = require "sounds"
local stick = require "stick"
local talks = require "talks"
local throw = require "throw"
local travel = require "travel"
local view = require "view"
local villagers = require "villagers"
local water = require "water"
local ways = require "ways"
local world = require "world"

local isle = {}
local screen, tags
local player                -- the player's own person
local neighbours = {}       -- the villagers' persons
local isNight = false

-- ---- What the player does

local function Say()
    local field = screens.Part(screen, "Words", "InputField")
    if field.text == "" then return end
    server.SendText("Chat", field.text)
    field.text = ""
end

-- Sends the player to a place, or as near to it as possible.
local function GoTo(place)
    local last = player:WalkTo(place.x, place.z)
    if not last then return end
    local goal = ClientUtil.GetFloorY(Vector3(last.x, 30, last.z), 80)
    ground.ShowTap(goal)
    company.TellPlace(goal)
end

local function LiveAsVillager(villager)
    local person = people.Add(villager.look, villager.name, villager.way[1][1], villager.way[1][2], tags)
    neighbours[#neighbours + 1] = person
    sounds.Walk(person)
    control.OnTap(person, function()
        local words = villager.says[math.random(#villager.says)]
        person:Greet(player.place, words)
        chat.Overhear(villager.name, words)
    end)
    while not person.isGone do
        for _, place in ipairs(villager.way) do
            person:WalkTo(place[1], place[2])
            while person.goal and not person.isGone do WaitFrames(5) end
            if person.isGone then return end
            if not person.words and math.random() < 0.6 then
                local words = villager.says[math.random(#villager.says)]
                person:Say(words)
                chat.Overhear(villager.name, words)
            end
            WaitSeconds(2 + math.random() * 3)
            while person.words and not person.isGone do WaitFrames(5) end    -- finishes what he says to a player who has tapped him
            if person.isGone then return end
        end
    end
end

-- Adds the villagers. They live only on the isle.
local function Inhabit(map)
    for _, person in ipairs(neighbours) do person:Remove(true) end
    neighbours = {}
    if map.name ~= "isle_main" then return end
    for _, villager in ipairs(villagers) do StartRoutine(LiveAsVillager, villager) end
end

-- Waits for the ground, which the client tries to download several times. Without it the player can't walk.
local function WaitForGround()
    local here, latest = world.GetScene(), Engine.Time.realTime + 20
    while not player:HasGround() do
        if world.GetScene() ~= here then return end
        if Engine.Time.realTime > latest then
            local text = "The ground did not arrive.\nPlease check the network,\nthen start over."
            if message.Ask(world.GetTitle(here), text, "Start over") then return GameRoot.Instance:Restart() end
            latest = Engine.Time.realTime + 20    -- another question has replaced this one
        end
        WaitFrames()
    end
end

local function Run()
    while true do
        local seconds = Engine.Time.frameTime
        travel.Update(player.place)
        world.Update(seconds, player.place)
        minimap.Update(player.place)
        people.Update(player.place)
        -- Picking an emoji takes the focus from the field. While the field has it, `Say` is called later in this frame, because the
        -- field may not have its last letters yet.
        local isPressed = Engine.Input.GetKeyDown(Engine.KeyCode.Return)
        if isPressed and not screens.Part(screen, "Words", "InputField").isFocused then Say() end
        WaitFrames()
    end
end

-- Opens the isle and waits until the player is there. False when that has failed.
function isle.Enter(name)
    if not world.Open(1) then
        message.Ask("The isle is missing", "Some files did not arrive.\nPlease try again.", "OK")
        return false
    end
    world.OnShow(ways.Open)    -- first, because people need it to walk
    screen = screens.Open("isle")
    tags = screens.Find(screen, "Tags").transform
    local landing = world.GetLanding()
    player = people.Add("villager", name, landing.x, landing.z, tags, "scarf")
    view.Follow(player.root)
    screens.SetText(screen, "Name", name)
    chat.Open(screen)
    screens.OnClick(screen, "Say", Say)
    screens.OnReturn(screen, "Words", Say)
    screens.OnClick(screen, "View", function() screens.SetText(screen, "ViewLabel", view.Next()) end)
    screens.OnClick(screen, "Time", function()
        isNight = not isNight
        world.SetNight(isNight)
        effects.SetNight(isNight)
        screens.SetText(screen, "TimeLabel", isNight and "Day" or "Night")
    end)
    screens.OnClick(screen, "Who", function() StartRoutine(mirror.Open, player) end)
    screens.OnClick(screen, "Bag", function() StartRoutine(bag.Open) end)
    screens.OnClick(screen, "Talks", function() StartRoutine(talks.Open) end)
    screens.OnClick(screen, "Throw", function()
        local goal = throw.FindGoal(player)
        throw.Star(player, goal)
        company.TellThrow(goal)
    end)
    screens.OnClick(screen, "Again", function()
        StartRoutine(function()
            if message.Ask("Start over", "Back to the login screen?", "Start over", "Stay") then GameRoot.Instance:Restart() end
        end)
    end)
    world.OnShow(function(map)
        local place, isIsle = world.GetLanding(), map.name == "isle_main"
        -- 0.7 m beside the landing, so that two players don't stand inside each other. The clock chooses the direction, because
        -- `math.random` starts with the same number in every client.
        place = place + Quaternion.Euler(0, Engine.Time.realTime * 1e5 % 360, 0) * Vector3(0, 0, 0.7)
        player:Place(place.x, place.z)
        view.Jump()
        effects.Open(isIsle)
        sounds.SetAtSea(isIsle)
        if isIsle then ground.Grow(player) end
        gate.Open()
        StartRoutine(minimap.Open, map, GoTo)
        StartRoutine(WaitForGround)
    end)
    shadow.Open(player)
    water.Open()
    air.Open()
    glow.Open()
    rest.Open(tags.sceneObject)
    travel.Open(GoTo)
    company.Open(screen, tags, player)
    control.Open(GoTo)
    stick.Open(player)
    quick.Open(bag.Use)
    screens.Open("clicks")
    pony.Open(player)
    StartRoutine(Run)
    sounds.GoAshore(player, world.GetCamera())
    world.OnShow(Inhabit)
    if not company.JoinOrAsk("No way ashore") then return false end
    arrival.Open(player)
    StartRoutine(hints.Tell, chat.Show, screen)
    return true
end

return isle
