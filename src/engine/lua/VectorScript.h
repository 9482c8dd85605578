#pragma once

namespace engine::lua {

/// The members of vectors, rotations and colours that scripts use most. The script adds them to the metatable that already has
/// the described members, and returns the function that completes the class.
///
/// Each type loads the script again, so that `size` is a constant for the script compiler, which then creates no intermediate
/// values. Results are in brackets, because the compiler gives up on a loop with more than 15 tail calls.
inline constexpr const char* vectorScript = R"lua(
local meta, name, letters, rename, typeName = ...
local error, getmetatable, setmetatable, tonumber, type, sqrt = error, getmetatable, setmetatable, tonumber, type, math.sqrt
local size = #letters
local isVector = name ~= "Quaternion" and name ~= "Color"
local statics, properties = {}, {}

-- Rounds to the nearest float. Every result is rounded, so that it does not change on its way to C++ and back.
local function float(x)
    local spread = x * 2^29    -- exact, so it does no harm that LuaJIT on ARM rounds a product and a difference in one step
    local rounded = spread - (spread - x)    -- drops 29 of the 53 bits
    if rounded * rounded < 2^256 then return rounded * 2^-925 * 2^925 end    -- also drops what is below the smallest float
    return x * (1 / 0)
end

local function make(x, y, z, w)
    if size == 2 then return (setmetatable({float(x), (float(y))}, meta)) end
    if size == 3 then return (setmetatable({float(x), float(y), (float(z))}, meta)) end
    return (setmetatable({float(x), float(y), float(z), (float(w))}, meta))
end

-- Members read their arguments with `number` and `components`. An error names the line that called the member.
local function refuse(value, member, place, expected)
    error(name .. "." .. member .. ": argument " .. place .. ": " .. expected .. " expected, found " .. typeName(value), 4)
end

local function number(value, member, place, default)
    if value == nil and default then return default end
    return (float(type(value) == "number" and value or type(value) == "string" and tonumber(value) or
        refuse(value, member, place, "number")))
end

local function components(value, member, place)
    if getmetatable(value) ~= meta then refuse(value, member, place, name) end
    return value[1], value[2], size > 2 and value[3] or 0, size > 3 and value[4] or 0
end

-- What all types have.
local function construct(_, x, y, z, w)
    return (make(number(x, name, 1, 0), number(y, name, 2, 0), size > 2 and number(z, name, 3, 0),
        size > 3 and number(w, name, 4, isVector and 0 or 1)))
end

local first, second = rename(letters:sub(1, 1)), rename(letters:sub(2, 2))
local third, fourth = rename(letters:sub(3, 3)), rename(letters:sub(4, 4))
local function slotOf(key)
    return key == first and 1 or key == second and 2 or size > 2 and key == third and 3 or size > 3 and key == fourth and 4
end

local readDescribed, writeDescribed = meta.__index, meta.__newindex

function meta.__index(self, key)
    local slot = slotOf(key)
    if slot then return self[slot] end
    if properties[key] then return (properties[key](self)) end
    return readDescribed(self, key)
end

function meta.__newindex(self, key, value)
    local slot = slotOf(key)
    if slot then
        self[slot] = number(value, letters:sub(slot, slot), 1)
    elseif properties[key] then
        error(name .. "." .. key .. " can't be written", 2)
    else
        return writeDescribed(self, key, value)
    end
end

function meta.__eq(a, b)
    local ax, ay, az, aw = components(a, "__eq", 1)
    local bx, by, bz, bw = components(b, "__eq", 2)
    return ax == bx and ay == by and az == bz and aw == bw
end

-- What vectors and colours have.
if name ~= "Quaternion" then
    function meta.__mul(a, factor)
        if isVector and type(a) == "number" then a, factor = factor, a end
        if isVector and type(factor) ~= "number" then
            error(name .. ".__mul: no overload takes (" .. typeName(a) .. ", " .. typeName(factor) .. ")", 2)
        end
        local x, y, z, w = components(a, "__mul", 1)
        factor = number(factor, "__mul", 2)
        return (make(x * factor, y * factor, z * factor, w * factor))
    end

    local function mix(from, to, part) return from + float(float(to - from) * part) end

    function statics.Lerp(a, b, part)
        local ax, ay, az, aw = components(a, "Lerp", 1)
        local bx, by, bz, bw = components(b, "Lerp", 2)
        part = number(part, "Lerp", 3)
        part = part > 1 and 1 or part > 0 and part or 0
        return (make(mix(ax, bx, part), mix(ay, by, part), mix(az, bz, part), mix(aw, bw, part)))
    end
end

-- What only vectors have.
if isVector then
    function meta.__add(a, b)
        local ax, ay, az, aw = components(a, "__add", 1)
        local bx, by, bz, bw = components(b, "__add", 2)
        return (make(ax + bx, ay + by, az + bz, aw + bw))
    end

    function meta.__sub(a, b)
        local ax, ay, az, aw = components(a, "__sub", 1)
        local bx, by, bz, bw = components(b, "__sub", 2)
        return (make(ax - bx, ay - by, az - bz, aw - bw))
    end

    function meta.__div(a, divisor)
        local x, y, z, w = components(a, "__div", 1)
        divisor = number(divisor, "__div", 2)
        return (make(x / divisor, y / divisor, z / divisor, w / divisor))
    end

    function meta.__unm(a)
        local x, y, z, w = components(a, "__unm", 1)
        return (make(-x, -y, -z, -w))
    end

    local function dot(ax, ay, az, aw, bx, by, bz, bw)
        local sum = float(float(ax * bx) + float(ay * by))
        if size == 2 then return sum end
        if size == 3 then return (float(sum + float(az * bz))) end
        return (float(sum + float(float(az * bz) + float(aw * bw))))
    end

    local function length(x, y, z, w) return (float(sqrt(dot(x, y, z, w, x, y, z, w)))) end

    function statics.Dot(a, b)
        local ax, ay, az, aw = components(a, "Dot", 1)
        return (dot(ax, ay, az, aw, components(b, "Dot", 2)))
    end

    function statics.Distance(a, b)
        local ax, ay, az, aw = components(a, "Distance", 1)
        local bx, by, bz, bw = components(b, "Distance", 2)
        return (length(float(ax - bx), float(ay - by), float(az - bz), float(aw - bw)))
    end

    local function magnitude(self) return (length(components(self, "magnitude", 1))) end
    properties[rename("magnitude")] = magnitude

    if size < 4 then
        properties[rename("normalized")] = function(self)
            local whole = magnitude(self)
            return whole > float(1e-5) and self / whole or make(0, 0, 0)
        end
    end
end

return function(class)
    getmetatable(class).__call = construct
    for member, call in pairs(statics) do rawset(class, rename(member), call) end
end
)lua";

}    // namespace engine::lua
