-- Measures the time, memory and calls of script functions, for the window of the profiles. A function's own cost excludes the
-- functions that it calls. The most expensive functions are listed first. The summary runs as long as the game, so it measures
-- only some of the frames and multiplies its sums.
local profiler = {}

local Cpu, Summary, Memory = 0, 1, 2    -- the kinds of measurement that the client can start
local longCall = 0.001                  -- seconds; shorter calls are not listed one by one
local mostCalls = 5000                  -- listed calls, at most; the client then ends the measurement
local mostFunctions = 100               -- rows in a table, at most
local mostGarbage = 64 * 1024           -- KB; see Collect
local summaryFrames = 97                -- one frame in 97 is measured; a prime, as much work is done every second or fifth frame

local now, getinfo, running = Engine.Time.ReadStopwatch, debug.getinfo, coroutine.running
local function Used() return collectgarbage("count") end

local kind                      -- the running kind of measurement; nil if there is none
local functions                 -- the cost of each function, by its file and line
local known                     -- the same, by the function itself; false for functions of the client
local stacks, current           -- the active calls of each routine; those of the routine that ran last
local lastTime, lastMemory      -- time and memory use after the last call or return was handled
local calls, start              -- the long calls, and the time at which the measurement began
local limit                     -- of the memory in KB; see Collect
local listener                  -- the routine that measures for the summary

local function Find(func, level)
    local info = getinfo(func, "S")
    local cost = false
    if info.what ~= "C" and info.source ~= "@profiler.lua" then
        local place = info.source .. info.linedefined
        cost = functions[place]
        if not cost then
            local file = info.source:match("([^/@]*)%.lua$") or info.source:match("^=(.*)") or "text"
            cost = {
                file = file:gsub('[%c",\\]', "_"), line = info.linedefined, name = getinfo(level, "n").name, calls = 0,
                time = 0, longest = 0, ownTime = 0, memory = 0, largest = 0, ownMemory = 0, ownLargest = 0,
            }
            functions[place] = cost
        end
    end
    known[func] = cost
    return cost
end

-- Returns the cost entry of the function that made the call which the hook reports.
local function FindCaller()
    for level = 4, 1000 do
        local info = getinfo(level, "f")
        if not info then return nil end
        local cost = known[info.func]
        if cost == nil then cost = Find(info.func, level + 1) end
        if cost then return cost end
    end
end

-- Adds a call's measurements to its function and its caller, when the call is over or its routine pauses.
local function Settle(stack, index)
    local call, caller = stack[index], stack[index - 1]
    local cost = call.cost
    cost.time, cost.ownTime = cost.time + call.time, cost.ownTime + call.ownTime
    cost.memory, cost.ownMemory = cost.memory + call.memory, cost.ownMemory + call.ownMemory
    cost.longest = math.max(cost.longest, call.time)
    cost.largest, cost.ownLargest = math.max(cost.largest, call.memory), math.max(cost.ownLargest, call.ownMemory)
    if caller then
        caller.time, caller.memory = caller.time + call.time, caller.memory + call.memory
        caller.start = caller.start or call.start
    end
    if kind == Cpu and call.time >= longCall and #calls < mostCalls then
        calls[#calls + 1] = {cost = cost, start = call.start, time = call.time}
    end
    call.time, call.ownTime, call.memory, call.ownMemory, call.start = 0, 0, 0, 0, nil
end

-- Garbage collection during a call would distort the call's memory use. So memory is measured with the collector stopped, and
-- garbage is only collected here.
local function Collect()
    collectgarbage()
    collectgarbage("stop")
    limit = Used() + mostGarbage
end

local function OnCallOrReturn(event)
    local time, memory = now(), Used()
    local func = getinfo(2, "f").func
    local cost = known[func]
    if cost == nil then cost = Find(func, 3) end
    if not cost then
        lastTime, lastMemory = lastTime + now() - time, lastMemory + Used() - memory
        return
    end

    local routine = running() or "main"
    local stack = stacks[routine]
    if not stack then
        stack = {depth = 0}
        stacks[routine] = stack
    end
    if stack ~= current then
        -- A routine may run for ever, so its calls are added up each time it pauses.
        if current ~= stacks.main then
            for i = current.depth, 1, -1 do Settle(current, i) end
        end
        current = stack
    end

    -- The hook does not report the end of calls that an error or a tail call has ended. Remove them from the stack.
    local active = cost
    if event == "call" then active = FindCaller() end
    while stack.depth > 0 and stack[stack.depth].cost ~= active do
        Settle(stack, stack.depth)
        stack.depth = stack.depth - 1
    end
    local call = stack[stack.depth]
    if call then
        local spent, taken = time - lastTime, math.max(memory - lastMemory, 0)
        call.start = call.start or lastTime
        call.time, call.ownTime, call.memory, call.ownMemory =
            call.time + spent, call.ownTime + spent, call.memory + taken, call.ownMemory + taken
    end
    lastTime = time
    if event == "call" then
        cost.calls = cost.calls + 1
        stack.depth = stack.depth + 1
        local new = stack[stack.depth] or {time = 0, ownTime = 0, memory = 0, ownMemory = 0}
        stack[stack.depth], new.cost = new, cost
    elseif call then
        Settle(stack, stack.depth)
        stack.depth = stack.depth - 1
    end
    if kind == Memory and memory > limit then Collect() end
    lastTime, lastMemory = now(), Used()
end

-- Returns the most expensive functions in order, each with a name that is unique in its file.
local function List(own)
    local list, count = {}, {}
    for _, cost in pairs(functions) do
        local module = package.loaded[cost.file]
        for name, member in pairs(type(module) == "table" and module or {}) do
            if known[member] == cost then cost.name = tostring(name) end
        end
        cost.title = cost.name or "line " .. cost.line
        local title = cost.file .. "." .. cost.title
        count[title] = (count[title] or 0) + 1
        list[#list + 1] = cost
    end
    for _, cost in ipairs(list) do
        if count[cost.file .. "." .. cost.title] > 1 then cost.title = cost.title .. " " .. cost.line end
    end
    table.sort(list, function(a, b) return a[own] > b[own] end)
    for i = #list, mostFunctions + 1, -1 do list[i] = nil end
    return list
end

local function Round(number) return math.floor(number + 0.5) end

local function WriteCpu()
    local rows, events = {}, {}
    for i, cost in ipairs(List("ownTime")) do
        rows[i] = ('{"name": "%s.%s", "line": %d, "ownMs": %.3f, "ms": %.3f, "longestMs": %.3f, "calls": %d}'):format(
            cost.file, cost.title, cost.line, cost.ownTime * 1000, cost.time * 1000, cost.longest * 1000, cost.calls)
    end
    for i, call in ipairs(calls) do
        events[i] = ('{"name": "%s.%s", "ph": "X", "pid": 0, "tid": 0, "ts": %d, "dur": %d}'):format(
            call.cost.file, call.cost.title or call.cost.line, (call.start - start) * 1e6, call.time * 1e6)
    end
    return '{"functions": [\n' .. table.concat(rows, ",\n") .. '\n], "traceEvents": [\n' .. table.concat(events, ",\n") .. "\n]}"
end

local function WriteTable()
    local lines, frames = {}, kind == Summary and summaryFrames or 1
    for _, cost in ipairs(List(kind == Memory and "ownMemory" or "ownTime")) do
        local numbers = kind == Memory and {cost.largest, cost.memory, cost.ownLargest, cost.ownMemory, cost.calls}
            or {cost.longest * 1000, cost.time * 1000 * frames, cost.largest, cost.memory * frames, cost.calls * frames}
        for i, number in ipairs(numbers) do numbers[i] = Round(number) end
        if numbers[2] + numbers[4] > 0 then
            lines[#lines + 1] = cost.file .. "," .. cost.title .. "," .. table.concat(numbers, ",")
        end
    end
    return table.concat(lines, "\n")
end

local function Listen()
    stacks = setmetatable({main = {depth = 0}}, {__mode = "k"})
    current = stacks.main
    lastTime, lastMemory = now(), Used()
    debug.sethook(OnCallOrReturn, "cr")
end

local function ListenNowAndThen()
    while true do
        Listen()
        WaitFrames()
        debug.sethook()
        WaitFrames(summaryFrames - 1)
    end
end

-- Starts a measurement of one of the three kinds.
function profiler.Start(newKind)
    if kind then profiler.Stop() end
    kind = newKind
    functions, calls, known = {}, {}, setmetatable({}, {__mode = "k"})
    if kind == Memory then Collect() end
    start = now()
    if kind == Summary then
        listener = StartRoutine(ListenNowAndThen)
    else
        Listen()
    end
end

-- Returns the measurements so far, as a text for the client's file of that kind.
function profiler.Read()
    if not kind then return "" end
    return kind == Cpu and WriteCpu() or WriteTable()
end

function profiler.Stop()
    debug.sethook()
    StopRoutine(listener)
    local text = profiler.Read()
    if kind == Memory then collectgarbage("restart") end
    kind, listener = nil, nil
    return text
end

function profiler.IsFull() return kind == Cpu and #calls >= mostCalls end

return profiler
