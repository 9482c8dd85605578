-- The game: the player walks on the isle, meets the villagers, and talks with whoever else is there.
local chat = require "chat"
local effects = require "effects"
local ground = require "ground"
local hints = require "hints"
local message = require "message"
local people = require "people"
local screens = require "screens"
local server = require "server"
local sounds = require "sounds"
local villagers = require "villagers"
local water = require "water"
local world = require "world"

local isle = {}
local screen, tags
local player                -- our own person
local others = {}           -- persons of the other players, by role
local isFar, isNight, isTouched = false, false, false
local pointers = Engine.SceneObject.FindByPath("GameRoot/EventSystem"):GetComponent("EventSystem")

local function ShowCompany()
    local count = 1
    for _ in pairs(others) do count = count + 1 end
    screens.SetText(screen, "Company", count == 1 and "1 player here" or count .. " players here")
end

-- ---- Messages from the server

server.On(1102, "IHc0Hc0", function(role, name, text)
    chat.ShowTalk(others[role] or player, name, text)
end)

server.On(1104, "IHc0fff", function(role, name, x, y, z)
    if others[role] then return others[role]:WalkTo(x, z) end
    others[role] = people.Add("villager", name, x, z, tags)
    chat.Show(chat.Plain(name) .. " has come ashore.")
    ShowCompany()
end)

server.On(1105, "I", function(role)
    if not others[role] then return end
    chat.Show(chat.Plain(others[role].name) .. " has left.")
    others[role]:Remove()
    others[role] = nil
    ShowCompany()
end)

-- ---- Joining

local function TellPlace(place) server.Send(1004, "fff", place.x, place.y, place.z) end

local function Join(name)
    for role, person in pairs(others) do
        person:Remove()
        others[role] = nil
    end
    local isWelcome, isLost = false, false
    local isConnected = server.Connect(function()
        isLost = true
        if isWelcome then isle.OnLost() end
    end)
    if not isConnected then return false end
    server.On(1101, "Ii", function() isWelcome = true end)
    server.SendText(1001, name)
    local latest = Engine.Time.realTime + 5
    while not isWelcome do
        if isLost or Engine.Time.realTime > latest then
            server.Close()
            return false
        end
        WaitFrames()
    end
    TellPlace(player.place)
    ShowCompany()
    return true
end

-- Asks until there is a connection, or until the player has enough.
local function JoinOrAsk(title)
    while not Join(player.name) do
        if not message.Ask(title, "The isle's server does not answer.\nTry again?", "Try again", "Start over") then
            GameRoot.Instance:Restart()
            return false
        end
    end
    return true
end

function isle.OnLost()
    StartRoutine(function()
        chat.Show("The connection is lost...")
        WaitSeconds(1 + math.random())    -- a server in trouble needs a rest, and not all of its players at once
        if JoinOrAsk("Connection lost") then chat.Show("Connected again.") end
    end)
end

-- ---- What the player does

local function Say()
    local field = screens.Part(screen, "Words", "InputField")
    if field.text == "" then return end
    server.SendText(1002, field.text)
    field.text = ""
end

-- A finger on the ground, or the mouse, says where to go.
local function WalkToTouch()
    local touch = Engine.Input.touchCount > 0 and Engine.Input.GetTouch(0)
    local isNew = touch and not isTouched
    isTouched = touch ~= false
    if not isNew or pointers:IsTouchOnUI(touch) then return end
    local place = world.FindGround(touch.position)
    if not place then return end
    ground.ShowTap(place)
    player:WalkTo(place.x, place.z)
    TellPlace(place)
end

local function LiveAsVillager(villager)
    local person = people.Add(villager.look, villager.name, villager.way[1][1], villager.way[1][2], tags)
    sounds.Walk(person)
    while true do
        for _, place in ipairs(villager.way) do
            person:WalkTo(place[1], place[2])
            while person.goal do WaitFrames(5) end
            if math.random() < 0.6 then person:Say(villager.says[math.random(#villager.says)]) end
            WaitSeconds(2 + math.random() * 3)
        end
    end
end

local function Run()
    local canvas = screen:GetComponent("Canvas")
    while true do
        local seconds = Engine.Time.frameTime
        WalkToTouch()
        world.Update(seconds, player.place, isFar)
        people.Update(seconds, world.GetCamera(), canvas.scaleFactor)
        WaitFrames()
    end
end

-- Waits until the player stands on the isle; false when that failed.
function isle.Enter(name)
    if not world.Open() then
        message.Ask("The isle is missing", "Some files did not arrive.\nPlease try again.", "OK")
        return false
    end
    water.Show()
    screen = screens.Open("isle")
    tags = screens.Find(screen, "Tags").transform
    local landing = world.GetLanding()
    player = people.Add("villager", name, landing.x, landing.z, tags, "scarf")
    screens.SetText(screen, "Name", name)
    chat.Open(screen)
    screens.OnClick(screen, "Say", Say)
    screens.OnReturn(screen, "Words", Say)
    screens.OnClick(screen, "View", function()
        isFar = not isFar
        screens.SetText(screen, "ViewLabel", isFar and "Near" or "Far")
    end)
    screens.OnClick(screen, "Time", function()
        isNight = not isNight
        world.SetNight(isNight)
        effects.SetNight(isNight)
        screens.SetText(screen, "TimeLabel", isNight and "Day" or "Night")
    end)
    screens.OnClick(screen, "Again", function()
        StartRoutine(function()
            if message.Ask("Start over", "Back to the login screen?", "Start over", "Stay") then GameRoot.Instance:Restart() end
        end)
    end)
    effects.Light()
    ground.Grow()
    StartRoutine(Run)
    sounds.GoAshore(player, world.GetCamera())
    for _, villager in ipairs(villagers) do StartRoutine(LiveAsVillager, villager) end
    if not JoinOrAsk("No way ashore") then return false end
    StartRoutine(hints.Tell, chat.Show)
    return true
end

return isle
