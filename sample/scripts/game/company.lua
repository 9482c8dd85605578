-- Talks to the game server, and shows the other players on the same map.
local chat = require "chat"
local message = require "message"
local people = require "people"
local screens = require "screens"
local server = require "server"
local throw = require "throw"
local travel = require "travel"
local world = require "world"

local company = {}
local screen, player
local others = {}    -- persons by role id
local mine           -- the player's own role id; nil until the server has let him onto this map
local isSettled      -- the server has named all players who were there before
local mostOfName, mostOfText = 12, 80    -- characters, as in login.template.json and isle.template.json

-- Another player's client may send longer texts than our fields allow, so they are cut to `most` characters.
local function Shorten(text, most)
    local ends = 1
    for _ = 1, most do ends = text:match("^[^\128-\191]?[\128-\191]*()", ends) end
    return text:sub(1, ends - 1)
end

local function Count()
    local count = 1
    for _ in pairs(others) do count = count + 1 end
    screens.SetText(screen, "Company", count == 1 and "1 player here" or count .. " players here")
end

local function Clear()
    for _, person in pairs(others) do person:Remove(true) end
    others, mine, isSettled = {}, nil, false
    Count()
end

function company.TellPlace(place) server.Send("Move", "fff", place.x, place.y, place.z) end
function company.TellThrow(goal) server.Send("Throw", "fff", goal.x, goal.y, goal.z) end

local function Join()
    Clear()
    local isLost, isWelcome = false, false
    local isConnected = server.Connect(function()
        isLost = true
        if isWelcome then company.OnLost() end
    end)
    if not isConnected then return false end
    server.SendText("Login", player.name)
    server.SetPatient(true)    -- until the answer, which waits behind the downloads on a slow line
    local latest = Engine.Time.realTime + 15
    while isLost or not mine do
        if isLost or Engine.Time.realTime > latest then
            server.Close()
            return false
        end
        WaitFrames()
    end
    isWelcome = true
    return true
end

-- Tries until there is a connection, or until the player chooses to start over.
function company.JoinOrAsk(title)
    while not Join() do
        if message.Ask(title, "The server does not answer.\nTry again?", "Try again", "Start over") == false then
            GameRoot.Instance:Restart()
            return false
        end
    end
    return true
end

function company.OnLost()
    StartRoutine(function()
        chat.Show("The connection is lost...")
        WaitSeconds(1 + math.random())    -- a random delay, so that not all players reconnect to a server in trouble at once
        if company.JoinOrAsk("Connection lost") then chat.Show("Connected again.") end
    end)
end

function company.Open(isle, tags, me)
    screen, player = isle, me
    world.OnShow(Clear)

    server.On("Welcome", "Ii", function(role, scene)
        server.SetPatient(false)
        Clear()
        mine = role
        server.Send("Ping", "I", role)    -- the server names all players on the map before it answers this
        -- After a lost connection, the player may be on another map than the server assumes.
        if scene == world.GetScene() then company.TellPlace(player.place) else travel.Ask(world.GetScene()) end
    end)

    server.On("Pong", "I", function(value) isSettled = isSettled or value == mine end)

    server.On("Said", "IHc0Hc0", function(role, name, text)
        local speaker = role == mine and player or others[role]
        if speaker then chat.ShowTalk(speaker, Shorten(name, mostOfName), Shorten(text, mostOfText)) end
    end)

    server.On("Moved", "IHc0fff", function(role, name, x, y, z)
        if not mine then return end    -- that player is on the map that ours has just left
        if others[role] then return others[role]:WalkTo(x, z) or others[role]:Place(x, z) end
        name = Shorten(name, mostOfName)
        others[role] = people.Add("villager", name, x, z, tags, "scarf")    -- the same look as our own player's
        if isSettled then chat.Show(chat.Plain(name) .. " has come.") end
        Count()
    end)

    server.On("Left", "I", function(role)
        if not others[role] then return end
        chat.Show(chat.Plain(others[role].name) .. " has left.")
        others[role]:Remove()
        others[role] = nil
        Count()
    end)

    server.On("Thrown", "Ifff", function(role, x, y, z)
        if others[role] then throw.Star(others[role], Vector3(x, y, z)) end
    end)
end

return company
