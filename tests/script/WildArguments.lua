-- Calls all members of a class with all kinds of values that scripts can pass, for WildArgumentsTest.cpp:
--   1. with values of the wrong types;
--   2. with each unusual value of the right type for each parameter, usual ones for the others, and a frame after each call;
--   3. in random order on one object, with unusual values for any number of parameters.
-- The types of the parameters are found from error messages. A class whose objects can't be created needs a line in `makers`.

local Tweens = Tween.Tweens.TweenManager
local function Nothing() end
local function Frame() coroutine.yield(true) end
local function Const(value) return function() return value end end

-- Lists of values contain functions that create them, so that each call gets a new value. The first one is the usual value.
local function Consts(values)
    local list = {}
    for i, value in ipairs(values) do list[i] = Const(value) end
    return list
end

local function NewTween() return Tweens.To(function() return 0 end, function() end, 1, 0.25) end
local function NewSequence() return Tweens.Sequence():Append(NewTween():SetLoops(2)):AppendCallback(function() end) end

-- Objects that need more than a constructor to be useful.
local makers = {
    AudioSourcePool = function()
        return AudioSourcePool(Engine.SceneObject('used').transform, Engine.SceneObject('spare').transform)
    end,
    BaseNetClient = WebGLSocketNetClient.CreateNetClient,
    LuaInt64 = function() return LuaInt64(1) end,
    LuaUInt64 = function() return LuaUInt64(1) end,
    OverrideOrderGroupMgr = function() return OverrideOrderGroupMgr.Instance end,
    RuntimeGUIMgr = function() return RuntimeGUIMgr.Instance end,
    ['Engine.Web.WebRequest'] = function() return Engine.Web.WebRequest.Get('text') end,
    ['Engine.Web.WebRequestOperation'] = function() return Engine.Web.WebRequest.Get('text'):Send() end,
    ['Engine.LegacyWebRequest'] = function() return Engine.LegacyWebRequest('text') end,
    ['Tween.Tweens.Tween'] = NewTween,
    ['Tween.Tweens.Sequence'] = NewSequence,
}

-- Records that consist of numbers.
local records = {
    Vector2 = function(n) return Vector2(n, n) end,
    Vector3 = function(n) return Vector3(n, n, n) end,
    Vector4 = function(n) return Vector4(n, n, n, n) end,
    Quaternion = function(n) return Quaternion(n, n, n, n) end,
    Color = function(n) return Color(n, n, n, n) end,
    Rectangle = function(n) return Engine.Rectangle(n, n, n, n) end,
    Bounds = function(n) return Bounds(Vector3(n, 0, 0), Vector3(n, n, n)) end,
    Ray = function(n) return Ray(Vector3(0, n, 0), Vector3(n, 0, n)) end,
    RectangleOffset = function(n)
        n = n == n and math.max(-2^31, math.min(n, 2^31 - 1)) or 0
        return Engine.RectangleOffset(n, n, n, n)
    end,
}

local function New(class)
    if records[class] then return records[class](1) end
    return (makers[class] or Make)(class)
end

local function PartOf(object, name)
    local isThere, part = pcall(function() return object[name] end)
    return isThere and part or nil
end
local function DestroyWhole(object) pcall(Engine.SceneObject.DestroyImmediate, PartOf(object, 'sceneObject') or object) end

local subject    -- the object whose member is being called
local deep, round = {}, {}
for _ = 1, 300 do deep = {deep} end
round[1], round.self = round, round

local kinds = {
    number = Consts({1, 0, -1, 3, 0.5, 32, 70000, 1e-30, 2^31 - 1, -2^31, 2^32 - 1, 2^63, 1e30, -1e30, 1 / 0, -1 / 0, 0 / 0}),
    string = Consts({'text', '', ('x'):rep(10000), '%s%n{0}{', '\0\255', '../../../x', '12', '<b><size=2147483647>a', '[]{}"'}),
    boolean = Consts({true, false}),
    table = Consts({{}, {1, 2, 3}, {-1, 2^31 - 1}, {'a', ''}, {'a', {}}, {Vector3(), Vector3(0 / 0, 1e30, 0)}, deep, round}),
    one = Consts({'a', 0, 255}),    -- character
    -- A function can only be used for callbacks of one signature, so each call gets a new one.
    ['function'] = {
        function() return function() return 1 end end,
        Nothing,
        function() return function() end end,
        function() return function() return 2^31 - 1 end end,
        function() return function() return -1 end end,
        function() return function() error('on purpose') end end,
        function() return function() DestroyWhole(subject) end end,
    },
}
kinds['64'], kinds.unsigned = kinds.number, kinds.number    -- for "64-bit integer"

setmetatable(kinds, {__index = function(_, name)
    local list = {}
    if ValuesOf(name) then
        list = Consts(ValuesOf(name))
    elseif records[name] then
        for i, n in ipairs({1, 0, -1, 1e-30, 2^31, -1e30, 1 / 0, 0 / 0}) do list[i] = function() return records[name](n) end end
    else
        list = {
            isOfObjects = true,
            function() return New(name) end,
            Nothing,
            function() return subject end,
            function() return PartOf(subject, 'sceneObject') end,
            function() return PartOf(subject, 'transform') end,
            function()
                local gone = New(name)
                DestroyWhole(gone)
                return gone
            end,
        }
    end
    kinds[name] = list
    return list
end})

local misfit = coroutine.create(Nothing)    -- no member accepts a coroutine
local anything = Consts({1, 0 / 0, 'text', true, round, misfit, io.stdout, Vector3(1, 2, 3), Engine.LogType.Error})
anything[#anything + 1] = Nothing
anything[#anything + 1] = kinds['function'][1]

local seed = 1
local function Random(count)
    seed = (seed * 16807) % 2147483647
    return seed % count + 1
end
local function Pick(list) return list[Random(#list)] end

-- Words that don't help the author of a script.
local libraryWords = {'std::', 'basic_string', 'vector::', 'array::', 'map::', 'bad_function_call', 'bad optional access',
                      'json.exception', 'filesystem error'}

local function Words(value)
    if type(value) == 'string' then return ('%q'):format(value:sub(1, 20)) end
    return (select(2, pcall(tostring, value)):gsub(': 0x%x+', ''):sub(1, 60))
end

function TryClass(class, isForContentAlone, mixedCalls)
    local members = MembersOf(class)
    local lastCalls = {}

    -- Returns the error, or nil.
    local function Call(member, self, arguments)
        local words = {}
        for i = 1, member.count do words[i] = Words(arguments[i]) end
        table.insert(lastCalls, ('%s(%s)'):format(member.name, table.concat(words, ', ')))
        if #lastCalls > 5 then table.remove(lastCalls, 1) end
        Note(class .. ': ' .. table.concat(lastCalls, ' '))

        subject = self
        local isGood, result
        if member.hasSelf then
            isGood, result = pcall(member.call, self, unpack(arguments, 1, member.count))
        else
            isGood, result = pcall(member.call, unpack(arguments, 1, member.count))
        end
        if isGood or not (tostring(result):find(': argument %d+: ') or tostring(result):find(': object: ')) then
            member.isReached = true
        end
        if isGood then
            if IsNameless(result) and not isForContentAlone then error('scripts have no name for ' .. ClassOf(result)) end
            return nil
        end
        result = tostring(result)
        if result:find('undescribed', 1, true) then error('it gives scripts a value of an undescribed class') end
        for _, word in ipairs(libraryWords) do
            if result:find(word, 1, true) then error('it fails in the words of a library: ' .. result) end
        end
        return result
    end

    -- Fills `member.places` with the list of values for each argument.
    local function Learn(member, self)
        local arguments = {}
        member.places = {}
        for i = 1, member.count do arguments[i], member.places[i] = misfit, anything end
        for _ = 1, member.count do
            local text = Call(member, self, arguments) or ''
            local place, kind = text:match('argument (%d+): ([%w_.]+)')
            place = tonumber(place)
            if member.name == '__call' then
                place, kind = place and place + 1 or text:find(': object: ') and 1, kind or 'function'
            end
            if not place or member.places[place] ~= anything then return end
            member.places[place] = kinds[kind]
            arguments[place] = kinds[kind][1]()
            if IsNameless(arguments[place]) and not isForContentAlone then error('scripts have no name for ' .. kind) end
        end
    end

    local function Tame(member)
        local arguments = {}
        for i, list in ipairs(member.places) do arguments[i] = list[1]() end
        return arguments
    end

    -- An object with all other objects that it refers to: a list with its content, an image with its sprite.
    local function NewSubject()
        local self = New(class)
        for _, member in ipairs(members) do
            if member.isSetter and member.places[1].isOfObjects then Call(member, self, Tame(member)) end
        end
        return self
    end

    local function TryWrongTypes(member, self)
        for _, make in ipairs(anything) do
            local arguments = {}
            for i = 1, member.count do arguments[i] = make() end
            if member.count > 0 then Call(member, self, arguments) end
            if member.hasSelf then Call(member, make(), arguments) end
        end
    end

    local function TryEachValue(member)
        local self = member.hasSelf and (member.isGetter and New(class) or NewSubject())
        if member.count == 0 and not Call(member, self, {}) and not member.isGetter then Frame() end
        for place, list in ipairs(member.places) do
            for i = place == 1 and 1 or 2, #list do
                if self and ClassOf(self):find('^destroyed') then self = NewSubject() end
                subject = self
                local arguments = Tame(member)
                arguments[place] = list[i]()
                if not Call(member, self, arguments) and not member.isOperator then Frame() end
            end
        end
    end

    local function TryMixed(count)
        local self = Random(2) == 1 and New(class) or NewSubject()
        for _ = 1, count do
            local member = Pick(members)
            local arguments = {}
            subject = self
            for i, list in ipairs(member.places) do arguments[i] = (Random(3) == 1 and list[1] or Pick(list))() end
            Call(member, self, arguments)
            if Random(3) == 1 then Frame() end
        end
        Frame()
    end

    return coroutine.wrap(function()
        NewTween():SetLoops(-1)    -- something that runs over time
        for _, member in ipairs(members) do Learn(member, member.hasSelf and New(class)) end
        for _, member in ipairs(members) do
            ClearStage()
            TryEachValue(member)
            if not member.isReached then error('no call gets through to ' .. member.name .. ': a maker is missing') end
            if member.isOwn then TryWrongTypes(member, member.hasSelf and New(class)) end
        end
        for turn = 1, math.ceil(#members * mixedCalls / 25) do
            ClearStage()
            if turn % 10 == 0 then collectgarbage() end    -- the collector does not know the real size of fonts
            TryMixed(25)
        end
        return false
    end)
end
