-- The connection to the game server. A message is its number, 16 bits of zero, and its fields; tools/server/GameProtocol.h
-- lists them all. `struct` turns fields into bytes and back.
local cjson = require "cjson"
local errors = require "errors"

local server = {}
local client            -- nil while there is no connection
local handlers = {}     -- by number
local unanswered = 0    -- pings since the server last said something

local usual = 5         -- so many, two seconds apart, until we give it up. While the phone sleeps nobody counts
local patience = usual
local places            -- of the game servers

-- Where to play stands in the reply to the client's first question. The client gives it away once.
local function FindPlace()
    places = places or cjson.decode(GameRoot.GetQueryContent()).param_list.server_list
    return places[1]
end

local function Receive(bytes)
    unanswered = 0
    local handler = handlers[struct.unpack("<H", bytes)]
    if handler then handler(bytes) end
end

-- The client holds back all messages behind an order to change the map until that has arrived or is given up. On a dead line that
-- takes four minutes for the map's file, and as long again for what the map begins with.
function server.SetPatient(isPatient) patience = isPatient and 250 or usual end

-- `call` gets the fields of each message of this number.
function server.On(number, format, call)
    handlers[number] = function(bytes) call(struct.unpack("<" .. format, bytes, 5)) end
end

function server.Send(number, format, ...)
    if client then client:SendMsg(struct.pack("<HH" .. format, number, 0, ...)) end
end

-- Texts travel behind their length.
function server.SendText(number, text) server.Send(number, "Hc0", #text, text) end

-- Waits for the connection, and answers whether there is one. `onLost` is called when it breaks later.
function server.Connect(onLost)
    server.Close()
    local place = FindPlace()
    if not place then return false end    -- all are being looked after
    local mine = WebGLSocketNetClient.CreateNetClient()
    local isConnected
    client = mine
    WebGLSocketNetClient.ListenMessage(mine, errors.Guard(Receive))
    WebGLSocketNetClient.ListenDisconnect(mine, function()
        if client ~= mine then return end
        server.Close()
        onLost()
    end)
    mine:Connect(place.host, place.port, false, function(isGood) isConnected = isGood end)
    while isConnected == nil do WaitFrames() end
    if not isConnected then
        server.Close()
        return false
    end
    mine:StartReceive()
    unanswered = 0
    server.SetPatient(false)
    StartRoutine(function()
        while client == mine do
            server.Send(1003, "I", 0)    -- a ping: the server answers
            unanswered = unanswered + 1
            WaitSeconds(2)
            if client == mine and unanswered >= patience then mine:Disconnect() end
        end
    end)
    return true
end

function server.Close()
    local old = client
    client = nil    -- first: nobody needs to hear of a connection that we end ourselves
    if not old then return end
    old:Disconnect()
    old:Clear()
end

return server
