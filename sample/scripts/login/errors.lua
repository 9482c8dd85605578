-- Logs script errors with a prefix by which the client's report counts them.
local errors = {}

-- Adds the place of the called function to an error that lacks it: a function that ends with `return object:Method()` is missing
-- in the traceback.
local function WithPlace(text, call)
    local called = type(call) == "function" and debug.getinfo(call, "S")
    if not called or called.linedefined <= 0 then return text end    -- functions of the libraries have no line
    local place = "function <" .. called.short_src .. ":" .. called.linedefined .. ">"
    return text:find(place, 1, true) and text or text .. "\n\tin a call of " .. place
end

-- Wraps a function so that its errors are logged and don't reach the caller.
function errors.Guard(call)
    local function Report(problem)
        print_error("[Lua报错] " .. WithPlace(debug.traceback(tostring(problem), 2), call))
    end
    return function(...) return select(2, xpcall(call, Report, ...)) end
end

local start = StartRoutine
function StartRoutine(call, ...) return start(errors.Guard(call), ...) end

return errors
