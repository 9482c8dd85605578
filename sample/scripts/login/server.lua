-- The connection to the game server. A message consists of its number, 16 zero bits and its fields, which
-- tools/server/GameProtocol.h describes. `struct` converts fields to bytes and back.
local cjson = require "cjson"
local errors = require "errors"

local server = {}
local numbers = {    -- of the messages, as in GameProtocol.h
    Login = 1001, Chat = 1002, Ping = 1003, Move = 1004, Travel = 1005, Arrive = 1006, Throw = 1007,
    ChangeScene = 1100, Welcome = 1101, Said = 1102, Pong = 1103, Moved = 1104, Left = 1105, Thrown = 1106,
}
local client            -- nil while there is no connection
local isOpen = false    -- whether the client can send; sending during the attempt to connect would end it
local handlers = {}     -- by message number
local unanswered = 0    -- pings since the last message from the server

local usual = 5         -- unanswered pings, two seconds apart, until we give up the connection; a sleeping phone does not count
local patience = usual
local places            -- host and port of each game server

-- The list of game servers is in the reply to the client's first query. The client returns that reply only once, so it is kept.
local function FindPlace()
    places = places or cjson.decode(GameRoot.GetQueryContent()).param_list.server_list
    return places[1]
end

local function Receive(bytes)
    unanswered = 0
    local handler = handlers[struct.unpack("<H", bytes)]
    if handler then handler(bytes) end
end

-- A message that changes the map makes the client hold back all later messages until the map has loaded or failed. On a dead line
-- that takes four minutes for the map's file, and another four for the beginning of its content.
function server.SetPatient(isPatient) patience = isPatient and 250 or usual end

local function NumberOf(message) return numbers[message] or error("There is no message " .. message, 3) end

-- `call` gets the fields of each message with this name.
function server.On(message, format, call)
    handlers[NumberOf(message)] = function(bytes) call(struct.unpack("<" .. format, bytes, 5)) end
end

function server.Send(message, format, ...)
    local number = NumberOf(message)
    if isOpen then client:SendMsg(struct.pack("<HH" .. format, number, 0, ...)) end
end

-- A text is sent after its length.
function server.SendText(message, text) server.Send(message, "Hc0", #text, text) end

-- Connects, and returns whether that has succeeded. `onLost` is called if the connection breaks later.
function server.Connect(onLost)
    server.Close()
    local place = FindPlace()
    if not place then return false end    -- all servers are down for maintenance
    local mine = WebGLSocketNetClient.CreateNetClient()
    local isConnected
    client = mine
    WebGLSocketNetClient.ListenMessage(mine, errors.Guard(Receive))
    WebGLSocketNetClient.ListenDisconnect(mine, function()
        if client ~= mine then return end
        server.Close()
        if isConnected then onLost() end
    end)
    mine:Connect(place.host, place.port, false, function(isGood) isConnected = isGood end)
    -- A web socket reports a failed attempt only as a disconnect, which closes the client.
    while isConnected == nil and client == mine do WaitFrames() end
    if client ~= mine then return false end
    if not isConnected then
        server.Close()
        return false
    end
    isOpen = true
    mine:StartReceive()
    unanswered = 0
    server.SetPatient(false)
    StartRoutine(function()
        while client == mine do
            server.Send("Ping", "I", 0)    -- a ping, which the server answers
            unanswered = unanswered + 1
            WaitSeconds(2)
            if client == mine and unanswered >= patience then mine:Disconnect() end
        end
    end)
    return true
end

function server.Close()
    local old = client
    isOpen = false
    client = nil    -- first, so that `onLost` is not called for a connection that we close ourselves
    if not old then return end
    old:Disconnect()
    old:Clear()
end

return server
